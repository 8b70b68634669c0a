#pragma once

#include "battle_state.h"

#include <QSet>

struct SunkShip
{
    QList<QPoint> cells;
    std::optional<qint64> ownerUserId;

    QRect bounds() const;
    bool operator==(const SunkShip &) const = default;
};

// Hits that lie side by side, in one sector and on one owner, are one ship.
QList<SunkShip> computeSunkShips(const QList<BattleShot> &shots, const BoardGeometry &geometry);
// The cells around them in which no ship can lie. Outside the sectors the rule doesn't hold.
QSet<QPoint> sunkHalo(const QList<SunkShip> &sunkShips, const BoardGeometry &geometry);
