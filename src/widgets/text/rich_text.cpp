/*
 * Lays out styled runs in a document of its own and takes the item's implicit size from it. New
 * runs, fonts or limits go through rebuild(), which fills the document, measures it at
 * maximumWidth and calls layOut(); a new item width calls layOut() alone. Characters carry the
 * index of their run in m_runs, by which a fragment finds its style again. Changes of colour or of
 * what is revealed keep the layout and ask only for a polish and a repaint. Before
 * componentComplete() rebuild() does nothing, so properties can be set in any order.
 */
#include "rich_text.h"

#include "utils/emoji.h"
#include "utils/endless_spaces.h"

#include <QAbstractTextDocumentLayout>
#include <QQmlEngine>
#include <QQuickWindow>
#include <QTextBlock>
#include <QTextCursor>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qreal s_emojiScale = 1.15;            // of the font's size
constexpr qreal s_customEmojiScale = 1.35;
constexpr qreal s_codeLineHeight = 1.35;        // of the font's size
constexpr qreal s_unlimited = std::numeric_limits<qreal>::infinity();
constexpr qreal s_tolerance = 0.01;
constexpr int s_longestLine = 1000;             // characters that a line of a cut text may need
constexpr int s_longestWord = 5000;             // that is looked through for a place to break it
constexpr int s_mostBreaks = 1000;              // then the text goes on in one line: each costs more than the one before

const QStringList s_codeFamilies{u"Menlo"_s, u"SF Mono"_s, u"Consolas"_s, u"Courier New"_s, u"Roboto Mono"_s, u"monospace"_s};

QTextOption textOption(bool breaksWords)
{
    QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(breaksWords ? QTextOption::WrapAnywhere : QTextOption::WrapAtWordBoundaryOrAnywhere);
    return option;
}

// Qt looks through the rest of a word for each line that it fills.
bool hasEndlessWord(const TextRuns &runs)
{
    // Counts on across runs, since a word may change its style midway. A word of 5000 characters
    // still passes; one of 5001 is endless.
    int length = 0;
    for (const TextRun &run : runs) {
        for (const QChar c : run.text) {
            length = c.isSpace() ? 0 : length + 1;
            if (length > s_longestWord)
                return true;
        }
    }
    return false;
}

// A document begins a line at each of these.
void unifyLineBreaks(QString &text)
{
    // The pair has to go first, or each "\r\n" would become two breaks.
    text.replace("\r\n"_L1, "\n"_L1);
    for (const char16_t other : {u'\r', u'\u2028', u'\u2029', u'\xFDD0', u'\xFDD1'})
        text.replace(QChar(other), QChar(u'\n'));
}

// The widest line, and whether some line was broken for want of width.
std::pair<qreal, bool> measure(const QTextDocument &document)
{
    qreal width = 0;
    bool isWrapped = false;
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        const QTextLayout &layout = *block.layout();
        for (int i = 0; i < layout.lineCount(); ++i)
            width = std::max(width, layout.lineAt(i).naturalTextWidth());
        // Line separators have become blocks of their own by now, so a second line within one
        // block can only come from wrapping.
        isWrapped = isWrapped || layout.lineCount() > 1;
    }
    return {width, isWrapped};
}

} // namespace

RichText::RichText(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    m_document.setUndoRedoEnabled(false);
    m_document.setDocumentMargin(0);
    m_document.setDefaultTextOption(textOption(false));
    // The layout must use the same kind of glyph widths as the renderer, or the text would drift
    // from its measured places.
    m_document.setUseDesignMetrics(QQuickWindow::textRenderType() != QQuickWindow::NativeTextRendering);
}

QString RichText::text() const
{
    QString text;
    for (const TextRun &run : m_runs)
        text += run.text;
    return text;
}

void RichText::setRuns(const TextRuns &runs)
{
    if (runs == m_runs)
        return;
    m_runs = runs;
    // The old positions belong to the old text and may lie beyond the end of the new one.
    m_selectionStart = m_selectionEnd = 0;
    rebuild();
    updatePointer();
    emit contentChanged();
}

void RichText::setFont(const QFont &font)
{
    if (font == m_font)
        return;
    m_font = font;
    rebuild();
    emit fontChanged();
}

void RichText::setIsCode(bool isCode)
{
    if (isCode == m_isCode)
        return;
    m_isCode = isCode;
    rebuild();
    emit fontChanged();
}

QColor RichText::color() const
{
    return m_color ? *m_color : m_theme ? m_theme->foregroundColor() : QColor();
}

void RichText::setColor(const QColor &color)
{
    // A colour equal to the theme's still counts as new when none was set: from then on the text
    // no longer follows the theme.
    if (m_color == color)
        return;
    m_color = color;
    polish();
    update();
    emit colorChanged();
}

void RichText::resetColor()
{
    m_color.reset();
    polish();
    update();
    emit colorChanged();
}

void RichText::setMaximumWidth(qreal width)
{
    if (width == m_maximumWidth)
        return;
    m_maximumWidth = width;
    rebuild();
    emit limitsChanged();
}

void RichText::setMaximumLineCount(int count)
{
    if (count == m_maximumLineCount)
        return;
    m_maximumLineCount = count;
    rebuild();
    emit limitsChanged();
}

void RichText::setRevealed(bool isRevealed)
{
    if (isRevealed == m_isRevealed)
        return;
    m_isRevealed = isRevealed;
    polish();
    update();
    emit revealedChanged();
}

void RichText::componentComplete()
{
    QQuickItem::componentComplete();
    QQmlEngine *engine = qmlEngine(this);
    m_theme = engineObject<Theme>(engine);
    m_emojiPictures = engineObject<EmojiPictures>(engine);
    // Comes before rebuild(), whose layout already asks for the room of the emoji.
    m_emojiPictures->room.serve(m_document);
    connect(m_theme, &Theme::colorsChanged, this, [this] {
        polish();
        update();
        if (!m_color)
            emit colorChanged();
    });
    rebuild();
}

void RichText::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    // Setting the implicit width in rebuild() also leads here when the item has no width of its
    // own, so layOut() may run twice in a row.
    if (now.width() != before.width() && isComponentComplete())
        layOut();
}

void RichText::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange) {
        polish();
        update();
    }
    QQuickItem::itemChange(change, data);
}

void RichText::rebuild()
{
    if (!isComponentComplete())
        return;
    // With a single line, breaking anywhere fills it up to the limit, rather than ending it before
    // a long word. An endless word is broken anywhere to spare the search for its end in each
    // line.
    const QTextOption option = textOption(m_maximumLineCount == 1 || hasEndlessWord(m_runs));
    if (option.wrapMode() != m_document.defaultTextOption().wrapMode())
        m_document.setDefaultTextOption(option);
    // Set before fill(), so that the new text is laid out at this width at once. It is
    // maximumWidth and not the item's width, because the implicit width must not depend on the
    // latter.
    m_document.setTextWidth(std::isinf(m_maximumWidth) ? -1 : m_maximumWidth);
    fill();
    const auto [width, isWrapped] = measure(m_document);
    // Has to be known before setImplicitWidth(), which can call layOut() through geometryChange().
    // Infinity stands for a wrapped text, so that no finite limit counts as wide enough for it.
    m_naturalWidth = isWrapped ? s_unlimited : width;
    setImplicitWidth(isWrapped ? m_maximumWidth : std::ceil(width));
    layOut();
}

void RichText::layOut()
{
    const qreal limit = widthValid() ? std::min(width(), m_maximumWidth) : m_maximumWidth;
    // What an earlier cut removed must be back before the text is broken at another width.
    if (m_isCut)
        fill();
    const qreal wanted = limit + s_tolerance >= m_naturalWidth || std::isinf(limit) ? -1 : limit;
    // Spares a second layout when the lines would break alike. A text 120.4 wide, filled at a
    // maximumWidth of 300, gets an item 121 wide: -1 is wanted, but at 300 nothing was broken
    // either, so the width stays.
    if (m_document.textWidth() != wanted && !(wanted < 0 && m_document.textWidth() + s_tolerance >= m_naturalWidth))
        m_document.setTextWidth(wanted);
    if (m_maximumLineCount > 0)
        cutTo(m_maximumLineCount);
    // The layout adds the gap below each row of pictures; the one below the last row is taken off.
    setImplicitHeight(std::ceil(m_document.size().height()) - (isPictures() ? m_runs.constFirst().pictureGap : 0));
    if (const QTextLayout *first = m_document.begin().layout(); first->lineCount() > 0)
        setBaselineOffset(first->lineAt(0).ascent());
    polish();
    update();
    emit laidOut();
}

void RichText::fill()
{
    m_isCut = false;
    QFont font = m_font;
    if (isPictures())
        font.setPixelSize(1);               // or the font would ask for room of its own
    if (m_isCode) {
        font.setFamilies(s_codeFamilies);
        font.setStyleHint(QFont::Monospace);
    }
    m_document.setDefaultFont(font);
    QTextCursor cursor(&m_document);
    // Within an edit block the document is laid out once at the end, not after each run.
    cursor.beginEditBlock();
    cursor.select(QTextCursor::Document);
    cursor.removeSelectedText();
    QTextBlockFormat lines;
    if (isPictures())
        lines.setLineHeight(m_runs.constFirst().pictureGap, QTextBlockFormat::LineDistanceHeight);
    // Lines of code have a fixed height, 18 for a font of 13, which an emoji can't stretch. Other
    // lines only get a least height and grow with a taller picture.
    if (m_isCode)
        lines.setLineHeight(std::round(font.pixelSize() * s_codeLineHeight), QTextBlockFormat::FixedHeight);
    else if (m_lineHeight > 0)
        lines.setLineHeight(std::round(font.pixelSize() * m_lineHeight), QTextBlockFormat::MinimumHeight);
    cursor.setBlockFormat(lines);
    int breaks = s_mostBreaks;
    for (int i = 0; i < m_runs.size(); ++i)
        insert(cursor, m_runs[i], formatOf(i), breaks);
    cursor.endEditBlock();
}

void RichText::insert(QTextCursor &cursor, const TextRun &run, const QTextCharFormat &format, int &breaks)
{
    const auto insertEmoji = [&](const InlineEmoji &emoji) {
        cursor.insertText(QString(QChar::ObjectReplacementCharacter), emoji.format(format));
    };
    const auto inText = [&](const QString &emoji, qreal scale) {
        // The format holds only what differs from the document's font; the two together give the
        // real size, as for code, which is smaller.
        const QFont font = format.font().resolve(m_document.defaultFont());
        return InlineEmoji::inText(emoji, font.pixelSize() * scale, QFontMetricsF(font));
    };
    if (run.pictureSize > 0 || run.customEmoji) {
        InlineEmoji emoji = run.pictureSize > 0 ? InlineEmoji::alone(run.text, run.pictureSize, run.pictureGap)
                                                : inText(run.text, s_customEmojiScale);
        emoji.custom = run.customEmoji;
        insertEmoji(emoji);
        return;
    }
    QString text = run.text;
    unifyLineBreaks(text);
    // Bounds the work for a long text of which only some lines will show: with two lines allowed,
    // 2000 characters of a run are kept.
    if (m_maximumLineCount > 0)
        text.truncate(m_maximumLineCount * s_longestLine);
    if (m_maximumLineCount == 1)
        text.replace(u'\n', u' ');
    // The number of breaks left is shared by all runs. With 3 left and 5 in this text it falls to
    // -2, and the loop turns the last two breaks into spaces until it is 0 again; later runs then
    // lose all of theirs.
    breaks -= int(text.count(u'\n'));
    for (qsizetype last = text.size(); breaks < 0; ++breaks)
        text[last = text.lastIndexOf(u'\n', last - 1)] = u' ';
    breakEndlessSpaces(text, cursor.position());
    const auto insertMargin = [&] {
        // The margin keeps the rest of the format, the index of the run too, so runOf() counts it
        // as part of the code.
        QTextCharFormat margin = format;                    // a monospaced font makes this space as wide as a letter
        margin.clearProperty(QTextFormat::FontFamilies);
        if (run.code)
            cursor.insertText(CodeMargin, margin);
    };
    insertMargin();
    forEachEmoji(text,
        [&](qsizetype start, qsizetype length) { cursor.insertText(text.mid(start, length), format); },
        [&](qsizetype start, qsizetype length) {
            const QString emoji = text.mid(start, length);
            m_emojiPictures->log.logMatch(emoji);
            insertEmoji(inText(emoji, s_emojiScale));
        });
    insertMargin();
}

QTextCharFormat RichText::formatOf(int index) const
{
    const TextRun &run = m_runs[index];
    QTextCharFormat format;
    format.setProperty(RunProperty, index);
    if (run.bold)
        format.setFontWeight(QFont::Bold);
    else if (run.mark == TextRun::CurrentlyFound || run.mark == TextRun::StandingOut)
        format.setFontWeight(QFont::DemiBold);
    if (run.italic)
        format.setFontItalic(true);
    if (run.code) {
        format.setFontFamilies(s_codeFamilies);
        format.setFontStyleHint(QFont::Monospace);
        format.setProperty(QTextFormat::FontPixelSize, m_font.pixelSize() - 2);
    }
    return format;
}

// Leaves so many lines, the last one ending in an ellipsis when there were more.
void RichText::cutTo(int lines)
{
    const QString ellipsis = u"…"_s;
    const qreal width = m_document.textWidth() < 0 ? s_unlimited : m_document.textWidth();
    for (QTextBlock block = m_document.begin(); block.isValid(); block = block.next()) {
        const QTextLayout &layout = *block.layout();
        if (lines > layout.lineCount()) {
            lines -= layout.lineCount();
            continue;
        }
        const QTextLine last = layout.lineAt(lines - 1);
        const int start = last.textStart();
        int end = start + last.textLength();
        // This line ends the whole text, so nothing is cut and no ellipsis is needed.
        if (block.position() + end >= length())
            return;
        const qreal room = width - QFontMetricsF(m_document.defaultFont()).horizontalAdvance(ellipsis);
        // For a width of 200 and an ellipsis of 12, room is 188. A line that ends at 195 is cut
        // back to the character at 188; one that ends at 150 takes as much from the next line of
        // its block as fits into 38.
        const qreal free = room - last.cursorToX(end);
        if (free < 0)
            end = last.xToCursor(room, QTextLine::CursorOnCharacter);
        else if (lines < layout.lineCount())
            end = layout.lineAt(lines).xToCursor(free, QTextLine::CursorOnCharacter);      // a part of the next word
        while (end > start && block.text().at(end - 1).isSpace())
            --end;
        QTextCursor cursor(&m_document);
        cursor.setPosition(block.position() + end);
        cursor.movePosition(QTextCursor::End, QTextCursor::KeepAnchor);
        // The format is made anew from the run, as the character there may be an emoji, whose
        // object format must not pass to the ellipsis.
        cursor.insertText(ellipsis, formatOf(cursor.charFormat().intProperty(RunProperty)));
        // Stands before the ellipsis from here on, so the loop below takes away text and keeps the
        // ellipsis. It stops at the latest where the last line began.
        cursor.movePosition(QTextCursor::Left);
        // The block may be another one by now: what was cut at its beginning has taken it along.
        while (cursor.block().layout()->lineCount() > lines && cursor.positionInBlock() > start)
            cursor.deletePreviousChar();                    // the shorter text breaks elsewhere
        // Tells the next layOut() to fill the document again first.
        m_isCut = true;
        return;
    }
}

std::optional<qreal> RichText::foundAt() const
{
    // A look at the runs spares most texts the walk through all their fragments.
    if (std::none_of(m_runs.begin(), m_runs.end(), [](const TextRun &run) { return run.mark == TextRun::CurrentlyFound; }))
        return std::nullopt;
    std::optional<qreal> place;
    forEachFragment(m_document, [&](const TextFragment &fragment) {
        // A hit may span several fragments; the first one gives the height. A hit that was cut
        // away leaves the result empty.
        if (!place && runOf(fragment).mark == TextRun::CurrentlyFound)
            place = fragment.rect().center().y();
    });
    return place;
}

std::optional<RichText::LastLine> RichText::lastLine() const
{
    const QTextBlock block = m_document.lastBlock();
    if (isPictures() || length() == 0 || block.layout()->lineCount() == 0)
        return std::nullopt;
    const QTextLine line = block.layout()->lineAt(block.layout()->lineCount() - 1);
    // Lines are placed relative to their block. With the block at 40 and a line at 18 that is 18
    // high with an ascent of 14, bottom is 76 and baseline 72.
    const QPointF origin = m_document.documentLayout()->blockBoundingRect(block).topLeft();
    return LastLine{origin.x() + line.naturalTextRect().right(), origin.y() + line.y() + line.height(),
                    origin.y() + line.y() + line.ascent()};
}
