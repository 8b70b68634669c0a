/*
 * Builds message text piece by piece and keeps its markers in places where the parser will read
 * them as formatting. White space isn't written at once but waits in m_space, so that switchTo()
 * can end styles before it and begin new ones after it. For each piece add() first calls
 * switchTo(), then append(), which writes the waiting space and clears it. finish() comes last, as
 * it ends the styles still switched on.
 */
#include "markup_writer.h"

#include <algorithm>

using namespace Qt::Literals::StringLiterals;

namespace {

// The order matters: m_openings is indexed by the same positions.
constexpr struct
{
    bool MarkupRun::*flag;
    QLatin1StringView text;
} s_markers[] = {
    {&MarkupRun::bold, "**"_L1}, {&MarkupRun::italic, "__"_L1}, {&MarkupRun::strike, "~~"_L1}, {&MarkupRun::spoiler, "||"_L1}};

// A run of code ends with its line, and can't hold the sign that ends it.
QString inlineCode(const QString &text)
{
    if (text.contains(u'`'))
        return text;
    // Code can't span lines, so every line gets backticks of its own. An empty one gets none,
    // since "``" would be read as text.
    QStringList lines = text.split(u'\n');
    for (QString &line : lines) {
        if (!line.isEmpty())
            line = u'`' + line + u'`';
    }
    return lines.join(u'\n');
}

} // namespace

void MarkupWriter::add(const MarkupRun &run)
{
    const auto isText = [](QChar c) { return !c.isSpace(); };
    const auto first = std::find_if(run.text.begin(), run.text.end(), isText) - run.text.begin();
    // Added to what the piece before left behind. A piece of white space alone ends here without
    // switching any style.
    m_space += QStringView(run.text).left(first);
    if (first == run.text.size())
        return;
    const auto end = std::find_if(run.text.rbegin(), run.text.rend(), isText).base() - run.text.begin();
    const QString words = run.text.mid(first, end - first);
    const QString written = run.code ? inlineCode(words) : words;
    switchTo(run, written);
    append(written);
    m_space = run.text.mid(end);
    m_hasMarkup |= run.bold || run.italic || run.strike || run.code || run.spoiler;
}

void MarkupWriter::addCodeBlock(const QString &code)
{
    // Backticks within the code would end the block early, so it is written as ordinary text.
    if (code.contains("```"_L1))
        return add({.text = code});
    switchTo({});
    lineBreaks(1);
    append("```\n"_L1 + code + "\n```"_L1);
    lineBreaks(1);
    m_hasMarkup = true;
}

void MarkupWriter::lineBreaks(int atLeast)
{
    if (atLeast == 0)
        return;
    const auto present = m_space.count(u'\n');
    // Blanks give way to line breaks: " \n" with at least 2 becomes two breaks, while three that
    // are already there stay three.
    m_space = QString(std::max<qsizetype>(present, atLeast), u'\n');
}

QString MarkupWriter::finish()
{
    switchTo({});
    m_space.clear();
    return m_text;
}

// Styles end before the white space and begin after it.
void MarkupWriter::switchTo(const MarkupRun &style, const QString &words)
{
    QString opening;
    for (const auto &[flag, marker] : s_markers) {
        if (!(m_style.*flag) && style.*flag)
            opening += marker;
    }
    // What will stand right after a closing marker: the waiting white space, or else the new
    // opening markers and words. closeStyle() needs it to foresee how the marker will be read.
    const QString next = m_space.isEmpty() ? opening + words : m_space;
    // Old styles end before new ones open, while m_space still waits. They needn't be nested,
    // because the parser switches each style by itself.
    for (int i = 0; i < int(std::size(s_markers)); ++i) {
        if (m_style.*s_markers[i].flag && !(style.*s_markers[i].flag))
            closeStyle(i, next);
    }
    if (!opening.isEmpty())
        append(opening);
    // Counted back from the end, as append() may have put white space before the markers. With
    // "**__" ending a text of 10 characters, bold stands at 6 and italic at 8.
    qsizetype place = m_text.size() - opening.size();
    for (int i = 0; i < int(std::size(s_markers)); ++i) {
        if (!(m_style.*s_markers[i].flag) && style.*s_markers[i].flag)
            m_openings[i] = std::exchange(place, place + 2);
        m_style.*s_markers[i].flag = style.*s_markers[i].flag;
    }
}

// Within a word the markers would be read as signs: there the style is left out.
void MarkupWriter::closeStyle(int marker, const QString &next)
{
    const qsizetype opening = m_openings[marker];
    const auto at = [this](qsizetype place) { return place >= 0 && place < m_text.size() ? m_text[place] : QChar(); };
    // With a bold "b" between a plain "a" and "c", "a**b**c" would be read as signs. The opening
    // marker is taken out again and "abc" remains.
    if (!areSigns({at(opening - 1), at(opening + 2)}, {at(m_text.size() - 1), next.isEmpty() ? QChar() : next.front()}, next)) {
        m_text += s_markers[marker].text;
        return;
    }
    m_text.remove(opening, 2);
    // Markers behind the removed one have moved two characters to the left.
    for (qsizetype &other : m_openings)
        other -= other > opening ? 2 : 0;
}

void MarkupWriter::append(const QString &text)
{
    const auto lineBreaks = m_space.count(u'\n');
    // White space before the first text is dropped. Later, a space holding line breaks keeps just
    // those, and any other becomes one blank.
    if (!m_text.isEmpty() && !m_space.isEmpty())
        m_text += lineBreaks > 0 ? QString(lineBreaks, u'\n') : u" "_s;
    m_space.clear();
    m_text += text;
}
