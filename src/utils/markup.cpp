/*
 * Reads message text with markup into blocks, and strips it back to plain words. parseMarkup()
 * cuts out the blocks of code first and gives the stretches between them to ParagraphParser, so
 * that markers within such code are left alone. The parser walks a paragraph once, switching
 * styles on and off in a current run that is stored whenever the style changes. areSigns() decides
 * which pairs of markers are ordinary text.
 */
#include "markup.h"

#include <QRegularExpression>
#include <QSet>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr auto s_fence = "```"_L1;

struct Marker
{
    QLatin1String text;
    bool MarkupRun::*style;
};

// ParagraphParser counts on markers of exactly two characters when it steps over them and looks
// beside them.
constexpr Marker s_markers[] = {
    {"**"_L1, &MarkupRun::bold},
    {"__"_L1, &MarkupRun::italic},
    {"~~"_L1, &MarkupRun::strike},
    {"||"_L1, &MarkupRun::spoiler},
};

const Marker *markerAt(QStringView text)
{
    for (const Marker &marker : s_markers) {
        if (text.startsWith(marker.text))
            return &marker;
    }
    return nullptr;
}

// The length of the code that a backtick before `text` opens; 0 when it opens none.
qsizetype codeLength(QStringView text)
{
    const auto end = std::find_if(text.begin(), text.end(), [](QChar c) { return c == u'`' || c == u'\n'; });
    // "``" holds nothing and gives 0 as well, so both backticks stay in the text.
    return end != text.end() && *end == u'`' ? end - text.begin() : 0;
}

// Holds a view, so the text has to outlive the parser. Meant for one parse(), since the place and
// the runs aren't reset.
class ParagraphParser
{
public:
    explicit ParagraphParser(QStringView text) : m_text(text) {}

    QList<MarkupRun> parse()
    {
        // takeNext() uses at least one character, so the loop comes to an end.
        while (m_place < m_text.size())
            m_place += takeNext(m_text.mid(m_place));
        finishRun();
        return m_runs;
    }

private:
    // Answers how many characters it used.
    qsizetype takeNext(QStringView text)
    {
        const Marker *marker = markerAt(text);
        // A marker known as a sign is crossed off and written as text. Otherwise it ends its style
        // if that is on, or begins it if opens() finds an end for it. In "**a** b" the marker at 0
        // finds the one at 3, which then switches bold off.
        if (marker && !m_signs.remove(m_place) && (m_run.*marker->style || opens(*marker))) {
            finishRun();
            m_run.*marker->style = !(m_run.*marker->style);
            return 2;
        }
        if (marker) {
            m_run.text += marker->text;
            return 2;
        }
        if (const qsizetype code = text.front() == u'`' ? codeLength(text.mid(1)) : 0) {
            // Stores the text so far, then the code as a run of its own. The styles around it stay
            // on, and markers inside it are stepped over together with both backticks.
            finishRun();
            m_run.code = true;
            m_run.text = text.mid(1, code).toString();
            finishRun();
            m_run.code = false;
            return code + 2;
        }
        m_run.text += text.front();
        return 1;
    }

    // In "2**8 - 3**2" the markers at 1 and 8 both stand between digits. The second is remembered
    // in m_signs, or it would later be tried as the beginning of a style itself.
    bool opens(const Marker &marker)
    {
        const qsizetype closing = m_text.indexOf(marker.text, m_place + 2);
        if (closing >= 0 && areSigns(around(m_place), around(closing), m_text.mid(closing + 2))) {
            m_signs.insert(closing);
            return false;
        }
        return closing >= 0;
    }

    std::pair<QChar, QChar> around(qsizetype marker) const
    {
        // Past either edge stands a null character, which is no letter or digit, so a marker there
        // isn't within a word.
        return {marker > 0 ? m_text[marker - 1] : QChar(), marker + 2 < m_text.size() ? m_text[marker + 2] : QChar()};
    }

    // Clears only the text: the styles carry over to the next run.
    void finishRun()
    {
        if (!m_run.text.isEmpty())
            m_runs.append(m_run);
        m_run.text.clear();
    }

    const QStringView m_text;
    qsizetype m_place = 0;
    QSet<qsizetype> m_signs;                            // markers further on that belong to the text
    QList<MarkupRun> m_runs;
    MarkupRun m_run;
};

void appendParagraph(QList<MarkupBlock> &blocks, QStringView text)
{
    if (!blocks.isEmpty() && text.startsWith(u'\n'))
        text = text.mid(1);                             // the line break that ends a block of code
    // Drops a single line break, such as the one before a block of code; further ones stay as
    // empty lines.
    if (text.endsWith(u'\n'))
        text.chop(1);
    if (!text.isEmpty())
        blocks.append({.runs = ParagraphParser(text).parse()});
}

} // namespace

bool areSigns(std::pair<QChar, QChar> aroundFirst, std::pair<QChar, QChar> aroundSecond, QStringView afterwards)
{
    const auto isInWord = [](std::pair<QChar, QChar> around) { return around.first.isLetterOrNumber() && around.second.isLetterOrNumber(); };
    const bool goesOnAsName = afterwards.size() > 1 && afterwards[0] == u'.' && afterwards[1].isLetter();
    // "a**b** c" is formatting, because only its first marker stands within a word. "__init__.py"
    // is a name, because a dot and a letter follow the second.
    return goesOnAsName || (isInWord(aroundFirst) && isInWord(aroundSecond));
}

QList<MarkupBlock> parseMarkup(const QString &text)
{
    // A language has a line of its own: "```reboot now```" is all code.
    static const QRegularExpression codeBlock(u"```(?:([A-Za-z0-9_+#.\\-]{0,20})\\n)?(.*?)```"_s,
                                              QRegularExpression::DotMatchesEverythingOption);
    QList<MarkupBlock> blocks;
    qsizetype position = 0;
    if (hasCodeBlock(text)) {
        for (auto found = codeBlock.globalMatch(text); found.hasNext();) {
            const QRegularExpressionMatch match = found.next();
            appendParagraph(blocks, QStringView(text).mid(position, match.capturedStart() - position));
            // The line break before the closing backticks isn't part of the code: "```cpp\nint
            // a;\n```" gives the language "cpp" and the code "int a;".
            QString code = match.captured(2);
            if (code.endsWith(u'\n'))
                code.chop(1);
            blocks.append({.isCode = true, .code = code, .language = match.captured(1)});
            position = match.capturedEnd();
        }
    }
    // The rest after the last block, or the whole text when no block was found, as with backticks
    // that are never closed.
    appendParagraph(blocks, QStringView(text).mid(position));
    // An empty text or a lone line break leaves no paragraph. Callers still get one block.
    if (blocks.isEmpty())
        blocks.append({.runs = {{.text = text}}});
    return blocks;
}

bool hasMarkup(const QString &text)
{
    // A quick look that doesn't ask whether the marker has a partner: "2**8" answers true.
    if (std::any_of(std::begin(s_markers), std::end(s_markers), [&](const Marker &m) { return text.contains(m.text); }))
        return true;
    static const QRegularExpression code(u"`[^`\\n]+`"_s);
    return text.contains(u'`') && (hasCodeBlock(text) || text.contains(code));
}

bool hasCodeBlock(const QString &text)
{
    return text.contains(s_fence);
}

QString stripMarkup(const QString &text)
{
    if (!hasMarkup(text))
        return text;
    QStringList plain;
    for (const MarkupBlock &block : parseMarkup(text)) {
        // A block fills either its code or its runs, so joining both gives its words.
        QString words = block.code;
        for (const MarkupRun &run : block.runs)
            words += run.text;
        plain.append(words);
    }
    return plain.join(u' ').simplified();
}
