#include "notebook_board.h"

#include <QPainter>
#include <QtMath>

NotebookBoard::NotebookBoard(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &NotebookBoard::changed, this, [this] {
        update();
        emit cursorMoved();
    });
}

void NotebookBoard::paint(QPainter *painter)
{
    painter->translate(m_pan);
    painter->scale(m_zoom, m_zoom);
    draw(*painter, NotebookPalette::of(m_isDark));
}

QRectF NotebookBoard::rectOf(QPoint cell) const
{
    const Grid cells = grid();
    return {(cells.origin + QPointF(cell) * cells.cell) * m_zoom + m_pan, QSizeF(cells.cell, cells.cell) * m_zoom};
}

QPointF NotebookBoard::placeAt(QPointF point) const
{
    const Grid cells = grid();
    return ((point - m_pan) / m_zoom - cells.origin) / cells.cell;
}

QPoint NotebookBoard::cellAt(QPointF point) const
{
    const QPointF place = placeAt(point);
    return {qFloor(place.x()), qFloor(place.y())};
}

void NotebookBoard::tap(QPointF point)
{
    const QPoint cell = cellAt(point);
    const QRect cells(QPoint(), grid().size);
    if (cells.isEmpty() || !cells.contains(cell))
        return;
    m_cursor = cell;
    emit cursorMoved();
    emit tapped(cell);
}

void NotebookBoard::moveCursor(int columns, int rows)
{
    const QSize cells = grid().size.expandedTo({1, 1});
    m_cursor = {std::clamp(m_cursor.x() + columns, 0, cells.width() - 1), std::clamp(m_cursor.y() + rows, 0, cells.height() - 1)};
    if (!boundingRect().contains(cursorRect()))
        panBy(boundingRect().center() - cursorRect().center());
    emit cursorMoved();
}

void NotebookBoard::zoomBy(qreal factor, QPointF around)
{
    const qreal zoom = std::clamp(m_zoom * factor, 1.0, m_maximumZoom);
    show(zoom, around - (around - m_pan) * zoom / m_zoom);
}

void NotebookBoard::panBy(QPointF distance)
{
    show(m_zoom, m_pan + distance);
}

void NotebookBoard::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickPaintedItem::geometryChange(now, before);
    if (now.size() == before.size())
        return;
    panBy({});
    emit changed();
}

// The page always covers the item.
void NotebookBoard::show(qreal zoom, QPointF pan)
{
    const QSizeF beyond = size().expandedTo({0, 0}) * (zoom - 1);
    pan = {std::clamp(pan.x(), -beyond.width(), 0.0), std::clamp(pan.y(), -beyond.height(), 0.0)};
    if (zoom == m_zoom && pan == m_pan)
        return;
    m_zoom = zoom;
    m_pan = pan;
    emit changed();
}
