/*
 * Turns HTML into the text markup of MarkupWriter, or into an empty string when the writer has met
 * no markup. HtmlTokens reports tags and texts in order to a Converter, which keeps a stack of
 * open elements. Opening an element saves the current style and changes it, leaving it brings the
 * saved one back, and texts go to the writer as runs in the style of the moment. Code inside pre
 * is gathered apart and handed over as one block.
 */
#include "html_markup.h"

#include "html_tokens.h"
#include "markup_writer.h"

#include <QRegularExpression>

using namespace Qt::Literals::StringLiterals;

namespace {

bool isOneOf(const QString &name, std::initializer_list<QLatin1String> names)
{
    return std::find(names.begin(), names.end(), name) != names.end();
}

bool isHeading(const QString &name)
{
    // The size is asked first, as name[1] must exist; "hr" and "h7" fail.
    return name.size() == 2 && name[0] == u'h' && name[1] >= u'1' && name[1] <= u'6';
}

// The line breaks that an element sets around itself; 0 for one that stands within a line.
int breaksAround(const QString &name)
{
    if (isHeading(name) || isOneOf(name, {"p"_L1, "blockquote"_L1, "pre"_L1, "ul"_L1, "ol"_L1, "table"_L1}))
        return 2;
    return isOneOf(name, {"div"_L1, "li"_L1, "tr"_L1, "section"_L1, "article"_L1, "header"_L1, "footer"_L1}) ? 1 : 0;
}

MarkupRun styled(MarkupRun style, const HtmlTokens::Tag &tag)
{
    static const QRegularExpression weight(u"font-weight:(\\w+)"_s);
    style.bold |= isHeading(tag.name) || isOneOf(tag.name, {"b"_L1, "strong"_L1, "th"_L1});
    style.italic |= isOneOf(tag.name, {"i"_L1, "em"_L1});
    style.strike |= isOneOf(tag.name, {"s"_L1, "strike"_L1, "del"_L1}) || tag.style.contains("line-through"_L1);
    style.code |= isOneOf(tag.name, {"code"_L1, "kbd"_L1, "samp"_L1, "tt"_L1});
    // A weight in the style attribute outdoes the tag: "normal" reads as 0 and switches bold off
    // even in a b element, while "700" and "bolder" switch it on.
    if (const QString value = weight.match(tag.style).captured(1); !value.isEmpty())
        style.bold = value.startsWith("bold"_L1) || value.toInt() >= 600;
    if (tag.style.contains("font-style:"_L1))
        style.italic = tag.style.contains("font-style:italic"_L1) || tag.style.contains("font-style:oblique"_L1);
    return style;
}

class Converter
{
public:
    QString convert(const QString &html)
    {
        HtmlTokens tokens;
        tokens.onTag = [this](const HtmlTokens::Tag &tag) { tag.isClosing ? close(tag.name) : open(tag); };
        tokens.onText = [this](const QString &text) { add(text); };
        tokens.read(html);
        // Elements left open must be left, too: a pre hands over its code only then.
        while (!m_elements.isEmpty())
            leave();
        const QString text = m_writer.finish();
        return m_writer.hasMarkup() ? text : QString();
    }

private:
    struct Element
    {
        QString name;
        MarkupRun styleBefore;
        int items = 0;
    };

    void open(const HtmlTokens::Tag &tag)
    {
        // Outside pre the break goes straight to the writer, since add() would turn it into a
        // space.
        if (tag.name == "br"_L1)
            return isIn(u"pre"_s) ? add(u"\n"_s) : m_writer.add({.text = u"\n"_s});
        // On the stack they would stay open and take in whatever follows.
        if (isOneOf(tag.name, {"img"_L1, "hr"_L1, "input"_L1, "meta"_L1, "link"_L1, "wbr"_L1, "col"_L1}))
            return;                                     // nothing closes these
        if (isOneOf(tag.name, {"p"_L1, "li"_L1}) && !m_elements.isEmpty() && m_elements.last().name == tag.name)
            leave();                                    // its end may be left out
        // Keeps the texts of neighbouring cells apart.
        if (isOneOf(tag.name, {"td"_L1, "th"_L1}))
            add(u" "_s);
        // Comes before the element counts as open, so that a pre still gets its breaks, and before
        // beginItem(), so that the mark starts on the new line.
        breakLine(tag.name);
        if (tag.name == "li"_L1)
            beginItem();
        m_elements.append({tag.name, m_style});
        ++m_open[tag.name];
        m_style = styled(m_style, tag);
    }

    void beginItem()
    {
        // The count lives in the list's own element, so a list inside an item starts at 1 and the
        // outer one goes on afterwards.
        const bool isNumbered = !m_elements.isEmpty() && m_elements.last().name == "ol"_L1;
        m_writer.add({.text = isNumbered ? QString::number(++m_elements.last().items) + ". "_L1 : u"• "_s});
        m_atItemStart = true;
    }

    void breakLine(const QString &element)
    {
        // Within an item one break is the most: a paragraph there asks for 2 and gets 1.
        if (!isIn(u"pre"_s) && !m_atItemStart)          // an item's first paragraph stands beside its mark
            m_writer.lineBreaks(std::min(breaksAround(element), isIn(u"li"_s) ? 1 : 2));
    }

    void close(const QString &name)
    {
        if (!isIn(name))
            return;
        // Ends what was left open inside: a closing b also leaves an i within it. The check above
        // makes sure that the name is on the stack, so the loop finds it.
        while (m_elements.last().name != name)
            leave();
        leave();
    }

    void leave()
    {
        const Element element = m_elements.takeLast();
        m_style = element.styleBefore;
        --m_open[element.name];
        // m_open is already lowered here, so only the outermost pre hands over the code, and
        // breakLine() below sets breaks again.
        if (element.name == "pre"_L1 && !isIn(u"pre"_s)) {
            while (m_code.endsWith(u'\n'))
                m_code.chop(1);
            if (!m_code.isEmpty())
                m_writer.addCodeBlock(std::exchange(m_code, {}));
        }
        m_atItemStart &= element.name != "li"_L1;       // an empty one ends its line, too
        breakLine(element.name);
    }

    void add(const QString &text)
    {
        static const QRegularExpression space(u"\\s+"_s);
        if (isIn(u"style"_s) || isIn(u"script"_s) || isIn(u"title"_s))
            return;
        if (isIn(u"pre"_s)) {
            m_code += text;
            return;
        }
        MarkupRun run = m_style;
        run.text = QString(text).replace(space, u" "_s);
        m_writer.add(run);
        // White space alone does not end the start of an item, so a paragraph after it still
        // stands beside the mark.
        m_atItemStart &= run.text == u" ";
    }

    bool isIn(const QString &name) const { return m_open.value(name) > 0; }

    MarkupWriter m_writer;
    QList<Element> m_elements;
    // Has to change together with m_elements, in open() and leave(): close() relies on both
    // agreeing.
    QHash<QString, int> m_open;             // how many of a name
    MarkupRun m_style;
    QString m_code;
    bool m_atItemStart = false;
};

} // namespace

QString htmlToMarkup(const QString &html)
{
    return Converter().convert(html);
}
