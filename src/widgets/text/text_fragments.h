/*
 * Cuts a laid-out document into pieces that each lie on one line and have one format, so that
 * callers can measure and paint them as simple rectangles. forEachFragment() steps through
 * paragraphs, their formats and their lines together, and hands each piece to the callback in
 * document order.
 */
#pragma once

#include <QAbstractTextDocumentLayout>
#include <QTextBlock>
#include <QTextDocument>
#include <QTextLayout>

// What one line of a document holds in one format.
struct TextFragment
{
    QPointF origin;                         // of the paragraph
    QTextLine line;
    int start = 0;                          // in the paragraph
    int length = 0;
    int position = 0;                       // in the document
    QTextCharFormat format;

    QRectF rect(int from, int count) const
    {
        // In right-to-left text the later position lies further left, so the two are sorted to
        // keep the width positive.
        const qreal one = line.cursorToX(from), other = line.cursorToX(from + count);
        return {origin.x() + std::min(one, other), origin.y() + line.y(), std::abs(other - one), line.height()};
    }
    QRectF rect() const { return rect(start, length); }
    qreal baseline() const { return origin.y() + line.y() + line.ascent(); }
};

template<typename Use>
void forEachFragment(const QTextDocument &document, Use use)
{
    const QAbstractTextDocumentLayout &layout = *document.documentLayout();
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        const QPointF origin = layout.blockBoundingRect(block).topLeft();
        // Counts lines across the formats of a paragraph, since the next format may begin on the
        // line where the last one ended.
        int number = 0;
        for (auto it = block.begin(); !it.atEnd(); ++it) {
            const int end = it.fragment().position() - block.position() + it.fragment().length();
            const QTextCharFormat format = it.fragment().charFormat();
            for (int from = it.fragment().position() - block.position(); from < end;) {
                QTextLine line = block.layout()->lineAt(number);
                while (from >= line.textStart() + line.textLength() && number + 1 < block.layout()->lineCount())
                    line = block.layout()->lineAt(++number);
                const int to = std::min(end, line.textStart() + line.textLength());
                // Past the end of the last line nothing is gained, and the loop would never end.
                if (to <= from)
                    break;
                use(TextFragment{origin, line, from, to - from, block.position() + from, format});
                from = to;
            }
        }
    }
}
