/*
 * Sizes a square board to its area and converts between points and cells, with all later answers
 * resting on the cell size, origin and count set by fitting().
 */
#include "erudit_layout.h"

#include <QLineF>

#include <cmath>

EruditLayout EruditLayout::fitting(QSizeF area, int count)
{
    // At least 0.8 of a cell stays free in height: 400 by 400 with 11 cells gives 400 / 11.8,
    // about 33.9, rather than 36.4.
    const qreal cell = std::max(0.0, std::min(area.width() / count, area.height() / (count + 0.8)));
    const QPointF origin((area.width() - count * cell) / 2, std::max(0.0, area.height() - count * cell - 6));
    return {cell, origin.toPoint(), count};     // between two pixels the board's picture would be blurred
}

EruditCell EruditLayout::anyCellFor(QPointF point) const
{
    // Far enough out that its neighbours are off the board too, and it avoids dividing by zero.
    if (cell <= 0)
        return {-2, -2};
    const QPointF inCells = (point - origin) / cell;
    // Rounding toward zero would put a point half a cell before the edge into the first cell.
    return {int(std::floor(inCells.y())), int(std::floor(inCells.x()))};
}

std::optional<EruditCell> EruditLayout::cellFor(QPointF point) const
{
    const EruditCell place = anyCellFor(point);
    return contains(place) ? std::optional(place) : std::nullopt;
}

QList<EruditCell> EruditLayout::neighbors(QPointF point) const
{
    const auto distance = [&](EruditCell place) { return QLineF(point, centreOf(place)).length(); };
    const EruditCell middle = anyCellFor(point);
    QList<EruditCell> near;
    for (int r = middle.r - 1; r <= middle.r + 1; ++r) {
        for (int c = middle.c - 1; c <= middle.c + 1; ++c) {
            // From the centre of a cell its side neighbours, 1 cell away, are in reach, the
            // diagonal ones, 1.41 away, are not.
            if (contains({r, c}) && distance({r, c}) <= 1.15 * cell)
                near.append({r, c});
        }
    }
    std::ranges::stable_sort(near, {}, distance);
    return near;
}

QRectF EruditLayout::squareIn(EruditCell place, qreal side) const
{
    return {centreOf(place) - QPointF(side, side) / 2, QSizeF(side, side)};
}

QRectF EruditLayout::cellRect(EruditCell place) const
{
    return squareIn(place, (1 - 0.045) * cell);
}

QRectF EruditLayout::tileRect(int row, int column) const
{
    return squareIn({row, column}, 0.94 * cell);
}
