#include "text_links.h"

#include <QRegularExpression>

#include <set>

using namespace Qt::Literals::StringLiterals;

namespace {

// What ends an address. White space is written out: \s alone would leave a no-break space inside.
const QString s_endOfAddress = u"\\s\\x{A0}\\x{1680}\\x{2000}-\\x{200A}\\x{2028}\\x{2029}\\x{202F}\\x{205F}\\x{3000}\\x{FEFF}"
                               "<>\\[\\](){}\"'«»"_s;

const QRegularExpression &addresses()
{
    static const QRegularExpression pattern(
        u"(?:https?://|www\\.)(?=[^%1])[^%1/?#]*+(?:%2)?"                       // with a scheme
        "|(?<![a-z0-9._%+-])[a-z0-9._%+-]+@(?:[a-z0-9-]+\\.)+[a-z]{2,}"         // mail
        // A bare domain; not the rest of a word after "@", which is somebody's name.
        "|(?<![@a-z0-9])(?<![@a-z0-9]-)(?:[a-z0-9][-a-z0-9]*\\.)+[a-z]{2,}(?:%2)?"
        // Where none begins, the dotted word is passed over as a whole: from each of its letters it would take for ever.
        "|(?:(?!https?://|www\\.)[a-z0-9]-*+\\.?)++(*SKIP)(*FAIL)"_s
            .replace(u"%2"_s, u"[/?#](?:[^%1]++|\\([^%1]*+\\))*+"_s)            // a page's name may hold parentheses: Seal_(animal)
            .replace(u"%1"_s, s_endOfAddress),
        QRegularExpression::CaseInsensitiveOption);
    return pattern;
}

QString withoutInvisible(QString text)
{
    static const QRegularExpression invisible(u"[\\x{200B}\\x{2060}\\x{FEFF}\\x{AD}]"_s);
    text.removeIf(turnsLetters);
    return text.remove(invisible);
}

// Some marks join emoji or part letters, or begin and end words in the direction of their own language, as a phone number among
// Hebrew ones. Addresses are looked for and shown without them. Those from within one follow it, so that whatever begins also ends.
class GuidedText
{
public:
    explicit GuidedText(const QString &text)
    {
        for (const QChar character : text) {
            if (character.category() == QChar::Other_Format)
                m_marks.append({m_words.size(), character});
            else
                m_words += character;
        }
    }

    const QString &words() const { return m_words; }
    void passTo(qsizetype end) { m_position = end; }
    QString takeTo(qsizetype end)                           // with its marks
    {
        QString taken;
        for (; m_mark < m_marks.size() && m_marks[m_mark].place <= end; ++m_mark) {
            takeWords(taken, m_marks[m_mark].place);
            taken += m_marks[m_mark].character;
        }
        takeWords(taken, end);
        return taken;
    }

private:
    struct Mark
    {
        qsizetype place;                                    // in the words
        QChar character;
    };

    void takeWords(QString &taken, qsizetype end)
    {
        if (end <= m_position)
            return;
        taken += QStringView(m_words).mid(m_position, end - m_position);
        m_position = end;
    }

    QString m_words;
    QList<Mark> m_marks;
    qsizetype m_position = 0;
    qsizetype m_mark = 0;
};

// What ends the sentence doesn't belong to the address, but for a parenthesis that begins in it.
QString withoutSentenceEnd(QString link)
{
    qsizetype begunBefore = link.count(u')') - link.count(u'(');
    while (!link.isEmpty() && (link.back() == u')' ? begunBefore-- > 0 : u".,:;!?"_s.contains(link.back())))
        link.chop(1);
    return link;
}

// Its beginning reads as a site, but is only a name to sign in with at another one: https://bank.example@other.org
bool poses(const QString &link)
{
    return addressOf(link).userInfo().contains(u'.');
}

// Of its letters; digits and dashes belong to all.
std::set<QChar::Script> alphabetsOf(const QString &word)
{
    std::set<QChar::Script> alphabets;
    for (const uint letter : word.toUcs4()) {
        if (const QChar::Script alphabet = QChar::script(letter); alphabet > QChar::Script_Common)
            alphabets.insert(alphabet);
    }
    return alphabets;
}

} // namespace

bool turnsLetters(QChar character)
{
    return character.unicode() == 0x202D || character.unicode() == 0x202E;
}

TextRuns withLinks(const TextRun &run)
{
    if (!run.text.contains(u'.') && !run.text.contains("://"_L1))
        return {run};
    GuidedText text(withoutInvisible(run.text));
    TextRuns runs;
    const auto append = [&](const QString &words, const QString &link) {
        if (words.isEmpty())
            return;
        TextRun part = run;
        part.text = words;
        part.link = link;
        runs.append(part);
    };
    for (auto found = addresses().globalMatch(text.words()); found.hasNext();) {
        const QRegularExpressionMatch address = found.next();
        append(text.takeTo(address.capturedStart()), {});
        append(address.captured(), poses(address.captured()) ? QString() : address.captured());
        text.passTo(address.capturedEnd());
    }
    if (runs.isEmpty())
        return {run};
    append(text.takeTo(text.words().size()), {});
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
    QStringList parts = page.host().split(u'.');
    const QStringList encoded = page.host(QUrl::FullyEncoded).split(u'.');
    const auto known = alphabetsOf(parts.last());
    for (qsizetype i = 0; i < parts.size(); ++i) {
        const auto used = alphabetsOf(parts[i]);
        if (!std::includes(known.begin(), known.end(), used.begin(), used.end()))
            parts[i] = encoded[i];
    }
    if (parts.first() == "www"_L1)
        parts.removeFirst();
    return parts.join(u'.');
}
