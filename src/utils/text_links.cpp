#include "text_links.h"

#include <QRegularExpression>

using namespace Qt::Literals::StringLiterals;

namespace {

// What ends an address. White space is written out: \s alone would leave a no-break space inside.
const QString s_inAddress = u"[^\\s\\x{A0}\\x{1680}\\x{2000}-\\x{200A}\\x{2028}\\x{2029}\\x{202F}\\x{205F}\\x{3000}\\x{FEFF}"
                            "<>\\[\\](){}\"'«»]"_s;

const QRegularExpression &addresses()
{
    static const QRegularExpression pattern(
        u"(?:https?://|www\\.)%1+"                                              // with a scheme
        "|(?<![a-z0-9._%+-])[a-z0-9._%+-]+@(?:[a-z0-9-]+\\.)+[a-z]{2,}"         // mail
        // A bare domain; not the rest of a word after "@", which is somebody's name.
        "|(?<![@a-z0-9])(?<![@a-z0-9]-)(?:[a-z0-9][-a-z0-9]*\\.)+[a-z]{2,}(?:[/?#]%1*)?"
        // Where none begins, the dotted word is passed over as a whole: from each of its letters it would take for ever.
        "|(?:(?!https?://|www\\.)[a-z0-9]-*+\\.?)++(*SKIP)(*FAIL)"_s.replace(u"%1"_s, s_inAddress),
        QRegularExpression::CaseInsensitiveOption);
    return pattern;
}

// Also what turns the letters after it around: the address would be read as another.
QString withoutInvisible(QString text)
{
    static const QRegularExpression invisible(u"[\\x{200B}-\\x{200F}\\x{202A}-\\x{202E}\\x{2060}\\x{2066}-\\x{2069}\\x{FEFF}\\x{AD}]"_s);
    return text.remove(invisible);
}

// What ends the sentence doesn't belong to the address.
QString withoutSentenceEnd(QString link)
{
    while (!link.isEmpty() && u".,:;!?)"_s.contains(link.back()))
        link.chop(1);
    return link;
}

} // namespace

TextRuns withLinks(const TextRun &run)
{
    if (!run.text.contains(u'.') && !run.text.contains("://"_L1))
        return {run};
    const QString text = withoutInvisible(run.text);
    TextRuns runs;
    qsizetype position = 0;
    const auto append = [&](qsizetype end, const QString &link) {
        if (end == position)
            return;
        TextRun part = run;
        part.text = text.mid(position, end - position);
        part.link = link;
        runs.append(part);
        position = end;
    };
    for (auto found = addresses().globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch address = found.next();
        append(address.capturedStart(), {});
        append(address.capturedEnd(), address.captured());
    }
    if (runs.isEmpty())
        return {run};
    append(text.size(), {});
    return runs;
}

QUrl addressOf(const QString &link)
{
    static const QRegularExpression mail(u"^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\\.[a-zA-Z]{2,}$"_s);
    const QString address = withoutSentenceEnd(link.trimmed());
    if (address.isEmpty())
        return {};
    if (mail.match(address).hasMatch())
        return QUrl("mailto:"_L1 + address);
    const auto begins = [&address](QLatin1String scheme) { return address.startsWith(scheme, Qt::CaseInsensitive); };
    return QUrl(begins("http://"_L1) || begins("https://"_L1) ? address : "https://"_L1 + address);
}

QString firstPageIn(const QString &text)
{
    for (const TextRun &run : withLinks(plainRuns(text).first())) {
        const QString link = withoutSentenceEnd(run.link);
        const auto begins = [&link](QLatin1String start) { return link.startsWith(start, Qt::CaseInsensitive); };
        if (link.contains(u'@') && !link.contains(u'/'))
            continue;                                                           // mail
        if (begins("www."_L1))
            return "https://"_L1 + link;
        if (begins("http://"_L1) || begins("https://"_L1))
            return link;
    }
    return {};
}

bool leadsTo(const QString &text, const QString &site)
{
    const TextRuns runs = withLinks(plainRuns(text).first());
    return std::any_of(runs.begin(), runs.end(), [&site](const TextRun &run) {
        const QString named = siteOf(addressOf(run.link));
        return !named.isEmpty() && (site.isEmpty() || named == site);
    });
}

QString siteOf(const QUrl &page)
{
    const QString host = page.host();
    return host.startsWith("www."_L1) ? host.mid(4) : host;
}
