/*
 * Derives sunk ships from the shots alone. computeSunkShips() gathers neighbouring hits into
 * groups and keeps those with a sinking shot; sunkHalo() then finds the cells around them, which
 * BattleView::target() treats as spent.
 */
#include "sunk_ships.h"

#include <QHash>

QRect SunkShip::bounds() const
{
    QRect all;
    for (const QPoint cell : cells)
        all |= QRect(cell, cell);
    return all;
}

QList<SunkShip> computeSunkShips(const QList<BattleShot> &shots, const BoardGeometry &geometry)
{
    QHash<QPoint, BattleShot> unvisited;
    // A QHash has no dependable order; this list makes the ships come out in the order of the
    // shots.
    QList<QPoint> order;
    for (const BattleShot &shot : shots) {
        if (shot.result == u"hit" || shot.hasSunk()) {
            unvisited.insert(shot.cell, shot);
            order << shot.cell;
        }
    }
    QList<SunkShip> sunk;
    for (const QPoint first : order) {
        // Already part of an earlier group, or a cell that was listed twice.
        if (!unvisited.contains(first))
            continue;
        // Taking a hit out of the map as it goes on the stack keeps it from being added again by
        // another neighbour.
        QList<BattleShot> stack{unvisited.take(first)};
        SunkShip ship{{}, stack.first().ownerUserId};
        bool hasSunk = false;
        while (!stack.isEmpty()) {
            const BattleShot shot = stack.takeLast();
            ship.cells << shot.cell;
            // One sinking shot is enough to mark the whole group, wherever in it that shot lies.
            hasSunk = hasSunk || shot.hasSunk();
            for (const QPoint step : {QPoint(1, 0), QPoint(-1, 0), QPoint(0, 1), QPoint(0, -1)}) {
                const auto next = unvisited.constFind(shot.cell + step);
                // Two cells outside all sectors compare equal as nullopt, so a ship in open water
                // is joined as well.
                if (next != unvisited.cend() && next->ownerUserId == ship.ownerUserId
                    && geometry.sectorOf(next->cell) == geometry.sectorOf(shot.cell))
                    stack << unvisited.take(shot.cell + step);
            }
        }
        if (hasSunk)
            sunk << ship;
    }
    return sunk;
}

QSet<QPoint> sunkHalo(const QList<SunkShip> &sunkShips, const BoardGeometry &geometry)
{
    QSet<QPoint> halo;
    for (const SunkShip &ship : sunkShips) {
        // The first cell can speak for all, because a group never crosses a sector's border.
        const std::optional<int> sector = ship.cells.isEmpty() ? std::nullopt : geometry.sectorOf(ship.cells.first());
        if (!sector)
            continue;
        for (const QPoint cell : ship.cells) {
            for (int near = 0; near < 9; ++near) {
                // Counts through the 3 by 3 block around the cell: 5 gives column step 1 and row
                // step 0, the cell to the right.
                const QPoint beside = cell + QPoint(near % 3 - 1, near / 3 - 1);
                if (geometry.contains(beside) && !ship.cells.contains(beside) && geometry.sectorOf(beside) == sector)
                    halo << beside;
            }
        }
    }
    return halo;
}
