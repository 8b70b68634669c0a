/*
 * Finds where emoji begin and end in UTF-16 text and names the picture of each. The take functions
 * move a Reader over one part at a time; a try that may fail halfway runs on a copy, which
 * replaces the Reader only on success. emojiLength() goes by the narrower s_bases,
 * splitCharacters() and isEmoji() by the wider s_starts. splitEmojiSequences() tries the first way
 * and falls back to the second when the text holds no emoji, or more than emoji and white space.
 */
#include "emoji.h"

#include "config/api_config.h"

#include <QRegularExpression>

#include <algorithm>
#include <iterator>

using namespace Qt::Literals::StringLiterals;

namespace {

struct Range
{
    // Both ends belong to the range.
    char32_t first, last;
};

// Characters that begin an emoji in a text, or join one.
constexpr Range s_bases[] = {
    {0xA9, 0xA9},     {0xAE, 0xAE},     {0x203C, 0x203C}, {0x2049, 0x2049},   {0x2300, 0x23FF},
    {0x25AA, 0x25AB}, {0x25B6, 0x25B6}, {0x25C0, 0x25C0}, {0x25FD, 0x25FE},   {0x2600, 0x27BF},
    {0x2934, 0x2935}, {0x2B50, 0x2B50}, {0x2B55, 0x2B55}, {0x1F300, 0x1F9FF}, {0x1FA00, 0x1FAFF},
};

// Characters that begin one where a text falls into single characters: more than the above.
constexpr Range s_starts[] = {
    {0xA9, 0xA9},     {0xAE, 0xAE},     {0x203C, 0x203C}, {0x2049, 0x2049},    {0x2300, 0x23FF},
    {0x2600, 0x27BF}, {0x2934, 0x2935}, {0x2B00, 0x2BFF}, {0x1F000, 0x10FFFF},
};

template<size_t size>
bool holds(const Range (&ranges)[size], char32_t character)
{
    return std::any_of(std::begin(ranges), std::end(ranges), [character](const Range &range) {
        return character >= range.first && character <= range.last;
    });
}

constexpr char32_t s_joiner = 0x200D;
constexpr char32_t s_variationSelector = 0xFE0F;
constexpr char32_t s_keycap = 0x20E3;

bool isSkinTone(char32_t c) { return c >= 0x1F3FB && c <= 0x1F3FF; }
bool isTag(char32_t c) { return c >= 0xE0020 && c <= 0xE007F; }
bool isFlagLetter(char32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; }
bool isKeycapBase(char32_t c) { return (c >= U'0' && c <= U'9') || c == U'#' || c == U'*'; }

// Tells most characters of a text at a glance that no emoji begins with them.
bool mayBegin(char16_t c)
{
    // Below U+203C only the two signs and the keycap bases can begin one. Surrogates lie above it,
    // so emoji beyond 16 bits pass; a wrong yes only costs time, since the take functions decide.
    return c >= 0x203C || c == 0xA9 || c == 0xAE || isKeycapBase(c);
}

// Reads a text character by character; 0 past its end.
class Reader
{
public:
    explicit Reader(QStringView text) : m_text(text) {}

    char32_t next() const
    {
        if (m_position >= m_text.size())
            return 0;
        const QChar first = m_text[m_position];
        // A lone surrogate comes back as its own value, so that take() steps over one unit and not
        // two.
        if (first.isHighSurrogate() && m_position + 1 < m_text.size() && m_text[m_position + 1].isLowSurrogate())
            return QChar::surrogateToUcs4(first, m_text[m_position + 1]);
        return first.unicode();
    }
    void take() { m_position += next() > 0xFFFF ? 2 : 1; }
    template<typename Condition>
    bool take(Condition condition)
    {
        const bool isWanted = m_position < m_text.size() && condition(next());
        if (isWanted)
            take();
        return isWanted;
    }
    bool take(char32_t character)
    {
        return take([character](char32_t c) { return c == character; });
    }
    qsizetype position() const { return m_position; }
    bool isAtEnd() const { return m_position >= m_text.size(); }

private:
    QStringView m_text;
    qsizetype m_position = 0;
};

bool takeBase(Reader &reader)
{
    if (!reader.take([](char32_t c) { return holds(s_bases, c); }))
        return false;
    reader.take(isSkinTone);
    reader.take(s_variationSelector);
    return true;
}

bool takeFlag(Reader &reader)
{
    // A single letter leaves the reader where it was. Of three letters in a row, two make a flag
    // and the third is left over.
    Reader ahead = reader;
    if (!ahead.take(isFlagLetter) || !ahead.take(isFlagLetter))
        return false;
    reader = ahead;
    return true;
}

bool takeKeycap(Reader &reader)
{
    Reader ahead = reader;
    if (!ahead.take(isKeycapBase))
        return false;
    // The selector may be missing, the frame may not: a plain "1" is no emoji, while "1", U+FE0F,
    // U+20E3 is one of three units.
    ahead.take(s_variationSelector);
    if (!ahead.take(s_keycap))
        return false;
    reader = ahead;
    return true;
}

void takeJoinedStarts(Reader &reader)
{
    for (;;) {
        if (reader.take([](char32_t c) { return isSkinTone(c) || c == s_variationSelector || isTag(c); }))
            continue;
        // A joiner is taken only together with a start behind it; otherwise it stays and becomes a
        // piece of its own.
        Reader ahead = reader;
        if (!ahead.take(s_joiner) || !ahead.take([](char32_t c) { return holds(s_starts, c); }))
            return;
        reader = ahead;
    }
}

QStringList splitCharacters(const QString &text)
{
    QStringList pieces;
    Reader reader(text);
    while (!reader.isAtEnd()) {
        const qsizetype start = reader.position();
        // Flags go first: their letters lie in s_starts as well and would come out as two pieces.
        if (!takeFlag(reader) && !takeKeycap(reader)) {
            const bool isEmoji = holds(s_starts, reader.next());
            reader.take();
            if (isEmoji)
                takeJoinedStarts(reader);
        }
        pieces.append(text.mid(start, reader.position() - start));
    }
    return pieces;
}

} // namespace

qsizetype emojiLength(QStringView text)
{
    if (text.isEmpty() || !mayBegin(text.front().unicode()))
        return 0;
    Reader reader(text);
    if (takeFlag(reader) || takeKeycap(reader))
        return reader.position();
    if (!takeBase(reader))
        return 0;
    // A thumb with a skin tone ends after 4 units; man, joiner, woman, joiner, girl after
    // 2+1+2+1+2 = 8. A joiner without a base behind it is not counted.
    for (;;) {
        Reader ahead = reader;
        if (!ahead.take(s_joiner) || !takeBase(ahead))
            break;
        reader = ahead;
    }
    while (reader.take(isTag)) {}
    return reader.position();
}

bool isEmoji(const QString &character)
{
    Reader reader(character);
    return takeFlag(reader) || takeKeycap(reader) || holds(s_starts, reader.next());
}

QString emojiToCodepoint(const QString &emoji)
{
    QStringList codes;
    // A heart with its selector, 2764 fe0f, gives "2764", the same as without; joiners stay in the
    // name as 200d.
    for (const uint character : emoji.toUcs4()) {
        if (character != s_variationSelector)
            codes.append(QString::number(character, 16));
    }
    return codes.join(u'-');
}

static QString pictureFolder()
{
    return ApiConfig::current().emojiImageUrl + "/npm/emoji-datasource-apple/img/apple/64/"_L1;
}

QString appleEmojiUrl(const QString &emoji)
{
    return pictureFolder() + emojiToCodepoint(emoji) + ".png"_L1;
}

bool isAppleEmojiUrl(const QUrl &url)
{
    static const QRegularExpression picture(u"^[0-9a-f-]+\\.png$"_s);
    // RemoveFilename keeps a query, so a query fails the comparison just as another scheme, host
    // or folder does. In the encoded name, whatever is still escaped shows a percent sign, which
    // the pattern does not allow.
    return url.adjusted(QUrl::RemoveFilename) == QUrl(pictureFolder()) && picture.match(url.fileName(QUrl::FullyEncoded)).hasMatch();
}

QStringList splitEmojiSequences(const QString &text)
{
    QStringList emojis;
    bool isOnlyEmoji = true;
    forEachEmoji(text,
        [&](qsizetype start, qsizetype length) {
            const QStringView plain = QStringView(text).mid(start, length);
            isOnlyEmoji = isOnlyEmoji && std::all_of(plain.begin(), plain.end(), [](QChar c) { return c.isSpace(); });
        },
        [&](qsizetype start, qsizetype length) { emojis.append(text.mid(start, length)); });
    // Two thumbs with a space between them give two entries, without the space; with a letter
    // added, the space and the letter become entries, too. An empty text gives an empty list.
    return isOnlyEmoji && !emojis.isEmpty() ? emojis : splitCharacters(text);
}
