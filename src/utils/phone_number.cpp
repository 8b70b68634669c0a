#include "phone_number.h"

namespace phone_number {

QString digits(const QString &text)
{
    QString found;
    for (const QChar c : text) {
        if (c >= u'0' && c <= u'9')
            found.append(c);
    }
    return found;
}

QString international(const QString &text)
{
    const QString number = digits(text);
    if (number.size() < 10)
        return {};
    const bool isNational = number.size() == 10 || (number.size() == 11 && number.startsWith(u'8'));
    return isNational ? "+7" + number.right(10) : u'+' + number;
}

QString masked(const QString &text)
{
    const auto hasPrefix = [](const QString &number) { return number.startsWith(u'7') || number.startsWith(u'8'); };
    QString number = digits(text);
    if (hasPrefix(number))
        number.remove(0, 1);
    if (number.size() == 11 && hasPrefix(number) && !text.startsWith(QLatin1String("+7 (")))
        number.remove(0, 1);                        // pasted, with a prefix of its own, behind the one that was there
    QString mask = QStringLiteral("+7 ");
    for (qsizetype i = 0; i < std::min<qsizetype>(number.size(), 10); ++i) {
        if (i == 0)
            mask += u'(';
        else if (i == 3)
            mask += QStringLiteral(") ");
        else if (i == 6 || i == 8)
            mask += u'-';
        mask += number[i];
    }
    return mask;
}

QString shown(const QString &phone)
{
    const QString number = digits(phone);
    return number.size() == 11 && number.startsWith(u'7') ? masked(number) : phone;
}

} // namespace phone_number
