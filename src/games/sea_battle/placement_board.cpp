/*
 * Shows the fleet model on a square of paper and hands pointer input back to it. Taps arrive
 * through a signal, while drags are turned into cells by cellAt and applied through the model's
 * edit, so the lock during sending holds for them too. Each change in the model is passed on as
 * the board's own changed signal.
 */
#include "placement_board.h"

#include "games/notebook/notebook_style.h"
#include "rules/board_geometry.h"
#include "texts/interface_text.h"

#include <QPainter>

using namespace notebook;

void PlacementBoard::setFleet(FleetPlacement *fleet)
{
    m_fleet = fleet;
    if (!fleet)
        return;
    connect(fleet, &FleetPlacement::changed, this, &NotebookBoard::changed);
    connect(this, &NotebookBoard::tapped, fleet, &FleetPlacement::tap);
}

void PlacementBoard::beginDrag(QPointF point)
{
    // Dragging needs a fleet to be set; it is not checked here or in the two methods below.
    m_fleet->edit([&](FleetDraft &draft) { draft.beginDrag(cellAt(point)); });
}

void PlacementBoard::dragTo(QPointF point)
{
    m_fleet->edit([&](FleetDraft &draft) { draft.dragTo(cellAt(point)); });
}

void PlacementBoard::endDrag()
{
    m_fleet->edit(&FleetDraft::endDrag);
}

// The first row and column hold the labels.
NotebookBoard::Grid PlacementBoard::grid() const
{
    // The minimum of 1 keeps the cell size positive while the item has no width. With a sectorSide
    // of 10, a width of 330 gives cells of 30.
    const qreal cell = std::max(1.0, width() / (sectorSide + 1));
    return {{cell, cell}, cell, {sectorSide, sectorSide}};
}

QRectF PlacementBoard::onPaper(const QRect &cells) const
{
    const qreal cell = grid().cell;
    return {grid().origin + QPointF(cells.topLeft()) * cell, QSizeF(cells.size()) * cell};
}

void PlacementBoard::draw(QPainter &painter, const NotebookPalette &palette) const
{
    const qreal cell = grid().cell;
    drawPaper(painter, size(), palette, cell);
    const QString letters = fixedText<"seaColumnLetters">();
    for (int line = 0; line < sectorSide; ++line) {
        // One index serves both strips: it is the column for the letter and the row for the
        // number.
        drawLabel(painter, letters[line], QPointF(line + 1.5, 0.5) * cell, 0.4 * cell, faded(palette.ink, 0.75));
        drawLabel(painter, QString::number(line + 1), QPointF(0.5, line + 1.5) * cell, 0.4 * cell, faded(palette.ink, 0.75));
    }
    const QRectF frame = onPaper({0, 0, sectorSide, sectorSide}).adjusted(0, 0, -3.5, -3.5);    // or the item's edge cuts it
    painter.strokePath(wobblyRect(frame, 42), stroke(palette.ink, 2));
    // Without a fleet, the paper, labels and frame are still shown.
    if (!m_fleet)
        return;
    for (int ship = 0; ship < m_fleet->draft().ships().size(); ++ship)
        drawShip(painter, ship);
    // Drawn last, so that the cross lies over any ship on that cell.
    if (const std::optional<QPoint> refused = m_fleet->refusedCell())
        drawHitCross(painter, onPaper({*refused, *refused}), refused->x() * 31 + refused->y(), NotebookPalette::selection());
}

void PlacementBoard::drawShip(QPainter &painter, int index) const
{
    const FleetDraft &draft = m_fleet->draft();
    const PlacedShip &ship = draft.ships()[index];
    const bool isSelected = index == draft.selected();
    // Only the selected ship can turn to the warning colour; the others keep the pen.
    const QColor color = isSelected && !draft.isDragValid() ? NotebookPalette::selection() : m_pen;
    const qreal cell = grid().cell;
    const QRectF hull = shrunk(onPaper(ship.cells()), 0.12 * cell);
    // Built from length and position, so a ship at rest keeps its strokes from one drawing to the
    // next.
    const int seed = ship.len * 131 + ship.x * 17 + ship.y * 7;
    painter.strokePath(wobblyRect(hull, seed), stroke(color, isSelected ? 2.8 : 2));
    hatchRect(painter, hull, stroke(faded(color, 140 / 255.0), 1.1), seed + 3, 0.28 * cell);
    // The hull is 0.12 of a cell inside its cells, so growing it by 0.16 puts this second outline
    // 0.04 outside them. It is left out during a drag.
    if (isSelected && !draft.isDragging())
        painter.strokePath(wobblyRect(shrunk(hull, -0.16 * cell), seed + 9), stroke(faded(color, 115 / 255.0), 1.2));
}
