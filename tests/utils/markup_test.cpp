/*
 * Checks the parsing of marked-up text into blocks, its stripping, and the conversion of HTML into
 * markup. Qt Test feeds each row of a _data method to the slot of the same name, which fetches the
 * columns by name and compares. Parsed blocks are flattened into one string by a helper, so a row
 * can state a whole nested result as text. Slots without a table check stripping, the number of
 * blocks and the processor time that long repetitive input takes.
 */
#include "utils/html_markup.h"
#include "utils/markup.h"
#include "utils/text_links.h"

#include <QTest>

#include <ctime>

namespace {

// Runs as text: the styles' letters before each, as in "b:bold| and |bi:both".
QString shown(const QList<MarkupBlock> &blocks)
{
    QStringList lines;
    for (const MarkupBlock &block : blocks) {
        QStringList runs;
        for (const MarkupRun &run : block.runs) {
            // The letters keep the order b, i, s, c, h however the styles are nested in the text,
            // so code within a hidden part reads "ch:x".
            const QString styles = QString(run.bold ? "b" : "") + (run.italic ? "i" : "") + (run.strike ? "s" : "")
                + (run.code ? "c" : "") + (run.spoiler ? "h" : "");
            runs += styles.isEmpty() ? run.text : styles + ":" + run.text;
        }
        // Texts are not escaped here: a bar or a colon in a row's own text would look like a
        // border between runs or styles.
        lines += block.isCode ? "code(" + block.language + "):" + block.code : runs.join("|");
    }
    return lines.join(" / ");
}

} // namespace

class MarkupTest : public QObject
{
Q_OBJECT

private slots:
    void parse_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("blocks");
        // What hasMarkup says, which is more than "a style was found": "2 ** 3, __init" parses to
        // one plain run and still counts as marked, while single * and _ do not.
        QTest::addColumn<bool>("isMarked");
        QTest::newRow("plain") << "a * b_c" << "a * b_c" << false;
        QTest::newRow("empty") << "" << "" << false;
        QTest::newRow("only a line break") << "\n" << "\n" << false;
        QTest::newRow("all styles") << "**a**__b__~~c~~||d||`e`" << "b:a|i:b|s:c|h:d|c:e" << true;
        // Pairs may overlap. The text is cut wherever the set of styles changes: "b " is bold, "c"
        // is both, " d" is italic alone.
        QTest::newRow("nested") << "a **b __c** d__" << "a |b:b |bi:c|i: d" << true;
        QTest::newRow("over lines") << "**a\nb**" << "b:a\nb" << true;
        QTest::newRow("never closed") << "2 ** 3, __init" << "2 ** 3, __init" << true;
        // The ** in 2**8 and 3**2 has a digit on both sides and stays text; the pair around 9 has
        // a blank before it and the end of the text behind it.
        QTest::newRow("calculations") << "2**8 is 256, 3**2 is **9**" << "2**8 is 256, 3**2 is |b:9" << true;
        QTest::newRow("names of files") << "see __init__.py, a__b.c__d" << "see __init__.py, a__b.c__d" << true;
        // The last __ is followed by a dot and a blank and closes its style; in __init__.py above,
        // a letter follows the dot and the markers stay text.
        QTest::newRow("one of them within a word") << "**a**b, c__d__. E" << "b:a|b, c|i:d|. E" << true;
        QTest::newRow("markers within code") << "`a**b` **" << "c:a**b| **" << true;
        QTest::newRow("code ends with its line") << "`a\nb`" << "`a\nb`" << false;
        QTest::newRow("empty code") << "``a" << "``a" << false;
        QTest::newRow("hidden code") << "||see `x`||" << "h:see |ch:x" << true;
        // The line break before the closing fence belongs to the fence, so one of the two after
        // "a;" is left in the code.
        QTest::newRow("block of code") << "see\n```c++\nint **a;\n\n```\nthere\n" << "see / code(c++):int **a;\n / there" << true;
        // Without a line break behind the fence there is no language: "reboot" is part of the
        // code.
        QTest::newRow("block in one line") << "```reboot now```" << "code():reboot now" << true;
        QTest::newRow("block never closed") << "```js\nx" << "```js\nx" << true;
        QTest::newRow("styles end at a block") << "**a```b```c**" << "**a / code():b / c**" << true;
    }
    void drawsNoThousandsOfBlocks()
    {
        // The number of blocks is bounded, but no text may be lost by it: all 3000 letters must
        // still be there after stripping.
        const QList<MarkupBlock> blocks = parseMarkup(QString("```x``` ").repeated(3000));
        QVERIFY(blocks.size() < 100);
        QCOMPARE(stripMarkup(QString("```x``` ").repeated(3000)).count('x'), 3000);
    }

    void parse()
    {
        QFETCH(QString, text);
        QFETCH(QString, blocks);
        QFETCH(bool, isMarked);
        QCOMPARE(shown(parseMarkup(text)), blocks);
        QCOMPARE(hasMarkup(text), isMarked);
    }

    void strip()
    {
        QCOMPARE(stripMarkup("  two  blanks\n"), "  two  blanks\n");
        // Once there is markup, blanks and line breaks shrink to one blank, even within code: "ls
        // -l" becomes "ls -l". The plain text above keeps both of its blanks.
        QCOMPARE(stripMarkup("**see**\n```sh\nls  -l\n```\n ||this||"), "see ls -l this");
    }

    void html_data()
    {
        QTest::addColumn<QString>("html");
        QTest::addColumn<QString>("markup");
        QTest::newRow("no formatting") << "<p>just <a href='x'>a link</a></p>" << QString();
        QTest::newRow("styles") << "<b>a</b> <em>b</em>, <del>c</del> <code>d()</code>" << "**a** __b__, ~~c~~ `d()`";
        QTest::newRow("blanks stay outside") << "x<b> a </b>y" << "x **a** y";
        // The b has letters on both sides, where the parser would not read markers either, so its
        // style is dropped; d has a blank before it and keeps its own.
        QTest::newRow("within a word") << "a<b>b</b>c <b>d</b>e, <i>f</i>.g" << "abc **d**e, f.g";
        // The style attribute wins over the tag: 700 makes a span bold, and normal takes the
        // boldness from a b.
        QTest::newRow("css") << "<span style=\"font-weight: 700\">a</span><b style='font-weight:normal'>b</b>" << "**a**b";
        QTest::newRow("paragraphs") << "<h2>Title</h2>\n <p>one<br>two</p>\n<p>three" << "**Title**\n\none\ntwo\n\nthree";
        QTest::newRow("lists") << "<b>x</b><ul>\n<li><p>a</p></li>\n<li>b</ul><ol><li>c<li>d</ol>"
                               << "**x**\n\n• a\n• b\n\n1. c\n2. d";
        QTest::newRow("item of a picture") << "<ul><li><img src='x'></li><li><b>a</b></li></ul>" << "•\n• **a**";
        QTest::newRow("code") << "<p>run</p><pre><code>if (a &lt; b)\n  <span>go</span>();\n</code></pre>then"
                              << "run\n\n```\nif (a < b)\n  go();\n```\n\nthen";
        QTest::newRow("not for eyes") << "<style>b{}</style><!-- <i>x</i> --><b>1 &lt; 2 &amp;&#x1F600; &what;</b><script>y</script>"
                                      << "**1 < 2 &😀 &what;**";
        // The </b> closes nothing, so the italics last until </i>; the unfinished tag at the end
        // vanishes, while the < before a blank is text.
        QTest::newRow("broken") << "a < b <i>c</b> d</i> <b" << "a < b __c d__";
        QTest::newRow("quoted end of tag") << "<b title='>'>a</b>" << "**a**";
    }
    void html()
    {
        QFETCH(QString, html);
        QFETCH(QString, markup);
        QCOMPARE(htmlToMarkup(html), markup);
        // QCOMPARE takes a null and an empty QString for equal, so null, the answer for HTML
        // without formatting, needs a check of its own.
        QCOMPARE(htmlToMarkup(html).isNull(), markup.isNull());
    }

    void hostileTextsAreQuick()
    {
        const std::clock_t start = std::clock();            // of the processor: others may need it, too
        parseMarkup(QString("`**a__").repeated(100'000));
        // An odd number of fences, so that the last one has no partner.
        parseMarkup(QString("```a").repeated(100'001));
        htmlToMarkup(QString("<a<b \"").repeated(100'000));
        htmlToMarkup(QString("<i>").repeated(100'000) + "a");
        withLinks(TextRun{{.text = QString("a.").repeated(100'000)}});
        // One limit for all five calls together. Work that looks through the rest of the text
        // again at each of 100,000 pieces would take billions of steps and miss it.
        QVERIFY(std::clock() - start < 5 * CLOCKS_PER_SEC);
    }
};

QTEST_GUILESS_MAIN(MarkupTest)
#include "markup_test.moc"
