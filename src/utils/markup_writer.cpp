#include "markup_writer.h"

#include <algorithm>

using namespace Qt::Literals::StringLiterals;

namespace {

// A run of code ends with its line, and can't hold the sign that ends it.
QString inlineCode(const QString &text)
{
    if (text.contains(u'`'))
        return text;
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
    m_space += QStringView(run.text).left(first);
    if (first == run.text.size())
        return;
    const auto end = std::find_if(run.text.rbegin(), run.text.rend(), isText).base() - run.text.begin();
    const QString words = run.text.mid(first, end - first);
    switchTo(run);
    append(run.code ? inlineCode(words) : words);
    m_space = run.text.mid(end);
    m_hasMarkup |= run.bold || run.italic || run.strike || run.code || run.spoiler;
}

void MarkupWriter::addCodeBlock(const QString &code)
{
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
    m_space = QString(std::max<qsizetype>(present, atLeast), u'\n');
}

QString MarkupWriter::finish()
{
    switchTo({});
    m_space.clear();
    return m_text;
}

// Styles end before the white space and begin after it.
void MarkupWriter::switchTo(const MarkupRun &style)
{
    constexpr std::pair<bool MarkupRun::*, const char *> markers[] = {
        {&MarkupRun::bold, "**"}, {&MarkupRun::italic, "__"}, {&MarkupRun::strike, "~~"}, {&MarkupRun::spoiler, "||"}};
    QString opening;
    for (const auto &[flag, marker] : markers) {
        if (m_style.*flag && !(style.*flag))
            m_text += QLatin1String(marker);
        else if (!(m_style.*flag) && style.*flag)
            opening += QLatin1String(marker);
        m_style.*flag = style.*flag;
    }
    if (!opening.isEmpty())
        append(opening);
}

void MarkupWriter::append(const QString &text)
{
    const auto lineBreaks = m_space.count(u'\n');
    if (!m_text.isEmpty() && !m_space.isEmpty())
        m_text += lineBreaks > 0 ? QString(lineBreaks, u'\n') : u" "_s;
    m_space.clear();
    m_text += text;
}
