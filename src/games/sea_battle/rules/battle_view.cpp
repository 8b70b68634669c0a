/*
 * Answers how a battle looks to one player: how many rows are shown, whether the board is turned
 * upside down, and what a cell means as a target. Taps arrive in shown cells and go through
 * flipped() before target(), which works in cells of the board.
 */
#include "battle_view.h"

#include "sunk_ships.h"

#include <cmath>

int BattleView::rows() const
{
    int lowest = 0;
    for (const QPoint origin : state.geometry.sectorOrigins)
        lowest = std::max(lowest, origin.y() + sectorSide);
    // With sectors only in rows 0 to 7 of a 20-row board, 8 rows are shown until a shot, the aim
    // or the neutral ship reaches row 8; then all 20 are.
    const bool isUsedBelow = (state.myNeutralShip && state.myNeutralShip->cells().bottom() >= lowest)
        || (selected && selected->y() >= lowest)
        || std::ranges::any_of(state.shots, [lowest](const BattleShot &shot) { return shot.cell.y() >= lowest; });
    return lowest == 0 || isUsedBelow ? state.geometry.boardHeight : std::min(lowest, state.geometry.boardHeight);
}

bool BattleView::isFlipped() const
{
    const std::optional<QPoint> origin = state.geometry.originOf(state.myQuadrantResolved(myId));
    return state.players.size() == 2 && origin && origin->y() == 0;
}

QPoint BattleView::flipped(QPoint cell) const
{
    // The same formula goes both ways: with 20 rows, 0 becomes 19 and 19 becomes 0.
    return isFlipped() ? QPoint(cell.x(), rows() - 1 - cell.y()) : cell;
}

BattleView::Target BattleView::target(QPoint cell) const
{
    const std::optional<int> mine = state.myQuadrantResolved(myId);
    if (mine && state.geometry.sectorOf(cell) == mine)
        return Target::ownSector;
    const bool isSpent = state.wasShotAt(cell) || sunkHalo(computeSunkShips(state.shots, state.geometry), state.geometry).contains(cell);
    return isSpent ? Target::spent : Target::open;
}

BoardLayout BoardLayout::fit(int columns, int rows, QSizeF area, qreal topReserve, qreal bottomReserve)
{
    const qreal available = std::max(1.0, area.height() - topReserve - bottomReserve);
    // The margin takes one cell on each side, and half a row is spare. A width of 440 and 20
    // columns allow 440 / 22 = 20. Below 8 the cell doesn't shrink, even if the board then
    // overflows.
    const qreal cell = std::max(8.0, std::min(area.width() / (columns + 2), available / (rows + 2.5)));
    const qreal slack = std::max(0.0, (available - (rows + 2) * cell) / 2);
    const auto snapped = [cell](qreal distance) { return std::round(distance / cell) * cell; };
    return {cell, snapped((area.width() - (columns + 2) * cell) / 2), snapped(topReserve + slack)};
}
