/*
 * Draws dashed lines across the sheet and solid rules between its columns.
 */
#include "moves_paper_painter.h"

#include "games/notebook/notebook_palette.h"

#include <QPainter>

MovesPaperPainter::MovesPaperPainter(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &MovesPaperPainter::changed, this, [this] { update(); });
}

void MovesPaperPainter::paint(QPainter *painter)
{
    const QColor dash = NotebookPalette::of(m_isDark).gridLine;
    for (int y = 58; y < height(); y += 30) {
        for (int x = 0; x < width(); x += 12)
            painter->fillRect(x, y, 6, 1, dash);
    }
    QColor rule = NotebookPalette::selection();
    rule.setAlphaF(0.55f);
    // One rule fewer than columns, each centred on its border: a width of 300 with 3 columns has
    // them at 100 and 200.
    for (int border = 1; border < m_columns; ++border)
        painter->fillRect(QRectF(border * width() / m_columns - 0.6, 44, 1.2, height() - 44), rule);
}
