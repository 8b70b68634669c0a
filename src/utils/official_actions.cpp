#include "official_actions.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

OfficialText splitOfficialActions(const QString &text)
{
    // Some keyboards put a sign after the icon that asks for its coloured form.
    static const QRegularExpression line(u"^[ \\t]*([✅❌🔗➡\\x{FE0F}]?)\\x{FE0F}?[ \\t]*([^\\n:]{2,60}?):[ \\t]*(https?://\\S+)[ \\t]*$"_s,
                                         QRegularExpression::MultilineOption | QRegularExpression::UseUnicodePropertiesOption);
    static const QRegularExpression emptyLines(u"\\n{3,}"_s);
    OfficialText split;
    qsizetype position = 0;
    for (auto found = line.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        split.actions.append({match.captured(1), match.captured(2).trimmed(), match.captured(3)});
        split.text += QStringView(text).mid(position, match.capturedStart() - position);
        position = match.capturedEnd();
    }
    if (split.actions.isEmpty())
        return {text, {}};
    split.text += QStringView(text).mid(position);
    split.text = split.text.replace(emptyLines, u"\n\n"_s).trimmed();
    return split;
}
