/*
 * Cuts HTML into tags and the texts between them in one forward pass, handing both to the
 * callbacks in document order. read() looks for the next "<", delivers the text before it, then
 * lets endOfTag() find the closing ">" and parseTag() reduce what lies between to a name and a
 * style. Texts go through withoutEntities(), which asks entity() for each name it meets. Both
 * callbacks have to be set before read(), as calling an empty std::function throws.
 */
#include "html_tokens.h"

#include <QHash>
#include <QRegularExpression>

using namespace Qt::Literals::StringLiterals;

namespace {

// Answers null for what it doesn't know, which tells withoutEntities() to leave the source text as
// it stands.
QString entity(QStringView name)
{
    static const QHash<QString, QString> named{
        {u"amp"_s, u"&"_s},    {u"lt"_s, u"<"_s},      {u"gt"_s, u">"_s},     {u"quot"_s, u"\""_s},
        {u"apos"_s, u"'"_s},   {u"nbsp"_s, u" "_s},    {u"ndash"_s, u"–"_s},  {u"mdash"_s, u"—"_s},
        {u"laquo"_s, u"«"_s},  {u"raquo"_s, u"»"_s},   {u"hellip"_s, u"…"_s}, {u"bull"_s, u"•"_s},
        {u"ldquo"_s, u"“"_s},  {u"rdquo"_s, u"”"_s},   {u"lsquo"_s, u"‘"_s},  {u"rsquo"_s, u"’"_s},
        {u"copy"_s, u"©"_s},   {u"reg"_s, u"®"_s},     {u"trade"_s, u"™"_s},  {u"middot"_s, u"·"_s},
        {u"times"_s, u"×"_s},  {u"deg"_s, u"°"_s},     {u"euro"_s, u"€"_s},   {u"shy"_s, u""_s},
    };
    if (!name.startsWith(u'#'))
        return named.value(name.toString());
    // "#x41" is read from its third character as hexadecimal 41, "#65" from its second as decimal:
    // both give "A". A number that can't be read comes out as 0 and is refused below.
    const bool isHex = name.size() > 1 && name[1].toLower() == u'x';
    const char32_t code = isHex ? name.mid(2).toUInt(nullptr, 16) : name.mid(1).toUInt();
    const bool isCharacter = code > 0 && code <= 0x10FFFF && !QChar::isSurrogate(code);
    return isCharacter ? QString::fromUcs4(&code, 1) : QString();
}

QString withoutEntities(const QString &text)
{
    static const QRegularExpression pattern(u"&(#?\\w{1,10});"_s);
    QString plain;
    qsizetype position = 0;
    // One pass over the source, so that a result isn't resolved again: "&amp;lt;" ends as "&lt;".
    for (auto found = pattern.globalMatch(text); found.hasNext();) {
        const QRegularExpressionMatch match = found.next();
        const QString resolved = entity(match.capturedView(1));
        // The position stays put, so an unknown entity is copied along with the text after it.
        if (resolved.isNull())
            continue;
        plain += QStringView(text).mid(position, match.capturedStart() - position);
        plain += resolved;
        position = match.capturedEnd();
    }
    return plain + text.mid(position);
}

// Where the tag that begins `html` ends: a ">" within quotes belongs to an attribute.
qsizetype endOfTag(QStringView html)
{
    QChar quote;
    for (qsizetype i = 1; i < html.size(); ++i) {
        const QChar c = html[i];
        if (!quote.isNull())
            quote = c == quote ? QChar() : quote;
        else if (c == u'"' || c == u'\'')
            quote = c;
        else if (c == u'>')
            return i;
    }
    return -1;
}

HtmlTokens::Tag parseTag(QStringView inner)
{
    static const QRegularExpression style(u"\\bstyle\\s*=\\s*(?:\"([^\"]*)\"|'([^']*)')"_s,
                                          QRegularExpression::CaseInsensitiveOption);
    HtmlTokens::Tag tag;
    tag.isClosing = inner.startsWith(u'/');
    if (tag.isClosing)
        inner = inner.mid(1);
    // The name ends at the first character that is no letter or digit: "br/" gives "br",
    // "!DOCTYPE" an empty name.
    const auto end = std::find_if_not(inner.begin(), inner.end(), [](QChar c) { return c.isLetterOrNumber(); });
    tag.name = inner.left(end - inner.begin()).toString().toLower();
    const QRegularExpressionMatch match = style.match(inner.toString());
    // At most one of the two captures is filled, depending on the kind of quotes.
    tag.style = (match.captured(1) + match.captured(2)).toLower().remove(u' ');
    return tag;
}

} // namespace

void HtmlTokens::read(QStringView html) const
{
    const auto text = [this](QStringView raw) {
        if (!raw.isEmpty())
            onText(withoutEntities(raw.toString()));
    };
    qsizetype start = 0;
    while ((start = html.indexOf(u'<', start)) >= 0) {
        const QChar next = start + 1 < html.size() ? html[start + 1] : QChar();
        if (!next.isLetter() && next != u'/' && next != u'!' && next != u'?') {
            ++start;                                    // a plain "less than"
            continue;
        }
        text(html.left(start));
        html = html.mid(start);
        start = 0;
        // A comment may hold ">" and quotes, so only "-->" ends it.
        const bool isComment = html.startsWith("<!--"_L1);
        const qsizetype end = isComment ? html.indexOf("-->"_L1) : endOfTag(html);
        if (end < 0)
            return;                                     // cut off within a tag
        if (!isComment)
            onTag(parseTag(html.mid(1, end - 1)));
        html = html.mid(end + (isComment ? 3 : 1));
    }
    text(html);
}
