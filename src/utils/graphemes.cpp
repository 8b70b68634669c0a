/*
 * Counts and cuts texts at the grapheme boundaries that QTextBoundaryFinder reports, so that
 * surrogate pairs, accents and joined emoji stay whole. endOf() turns a number of characters into
 * a UTF-16 position, on which first(), shortened() and initial() rest. isOnlyEmoji() and
 * emojiCount() work on code points and the tables below instead.
 */
#include "graphemes.h"

#include <QTextBoundaryFinder>

#include <algorithm>
#include <iterator>

namespace {

struct Range
{
    char32_t first, last;
};

// Skin tones and the letters of flags lie within these ranges, so emojiCount() counts them by
// themselves: a thumb with a skin tone gives 2, and so does a flag.
constexpr Range s_emoji[] = {
    {0x2300, 0x23FF},   {0x2600, 0x27BF},   {0x2B50, 0x2B55},   {0x1F1E0, 0x1F1FF}, {0x1F300, 0x1F5FF},
    {0x1F600, 0x1F64F}, {0x1F680, 0x1F6FF}, {0x1F900, 0x1F9FF}, {0x1FA00, 0x1FAFF},
};

// Joiners, variation selectors, the keycap frame and the letters of regional flags.
constexpr Range s_emojiParts[] = {{0x200D, 0x200D}, {0x20E3, 0x20E3}, {0xFE00, 0xFE0F}, {0xE0020, 0xE007F}};

constexpr char32_t s_variationSelector = 0xFE0F;

template<size_t size>
bool holds(const Range (&ranges)[size], char32_t character)
{
    return std::any_of(std::begin(ranges), std::end(ranges), [character](const Range &range) {
        return character >= range.first && character <= range.last;
    });
}

// Where the text's first `number` characters end.
qsizetype endOf(const QString &text, int number)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    qsizetype end = 0;
    // Stops at the end, so a number beyond the text gives its size.
    while (number-- > 0 && end < text.size())
        end = finder.toNextBoundary();
    return end;
}

} // namespace

namespace graphemes {

bool isInvisible(QChar character)
{
    const QChar::Category category = character.category();
    // Unicode classes the characters in this string as letters or symbols, so the categories above
    // miss them although they show nothing.
    return character.isSpace() || category == QChar::Other_Control || category == QChar::Other_Format
        || QStringView(u"\u115F\u1160\u2800\u3164\uFFA0").contains(character);
}

int count(const QString &text)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    int found = 0;
    // The finder gives -1 behind the last boundary, which ends the loop; an empty text gives 0.
    while (finder.toNextBoundary() > 0)
        ++found;
    return found;
}

QString first(const QString &text, int number)
{
    return text.left(endOf(text, number));
}

qsizetype startAt(const QString &text, qsizetype place)
{
    constexpr int longestPart = 2;                          // of one character, behind the place
    // Cut here so that the finder need not analyse all of a long text. In "a" and a thumb, place 2
    // lies between the surrogates and gives 1.
    const QString beginning = text.left(place + longestPart);
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, beginning);
    finder.setPosition(place);
    return finder.isAtBoundary() ? place : std::max<qsizetype>(0, finder.toPreviousBoundary());
}

QString shortened(const QString &text, int longest, int kept, const QString &tail)
{
    // Looks no further than the longest allowed length. With 5 and 3, "abcde" stays as it is and
    // "abcdef" becomes "abc…".
    if (endOf(text, longest) == text.size())
        return text;
    return first(text, kept < 0 ? longest : kept) + tail;
}

QString initial(const QString &name)
{
    const QString visible = name.mid(std::find_if_not(name.begin(), name.end(), isInvisible) - name.begin());
    return visible.isEmpty() ? QStringLiteral("?") : first(visible).toUpper();
}

bool isOnlyEmoji(const QString &text)
{
    bool hasEmoji = false;
    bool mayPause = true;
    for (const char32_t character : text.toUcs4()) {
        if (mayPause && QChar::isSpace(character))
            continue;
        if (!holds(s_emoji, character) && !holds(s_emojiParts, character))
            return false;
        hasEmoji = true;
        mayPause = character == s_variationSelector;
    }
    // False for a text that is empty or blank.
    return hasEmoji;
}

int emojiCount(const QString &text)
{
    const QList<uint> characters = text.toUcs4();
    const auto isEmoji = [](uint character) { return holds(s_emoji, character); };
    return int(std::count_if(characters.begin(), characters.end(), isEmoji));
}

} // namespace graphemes
