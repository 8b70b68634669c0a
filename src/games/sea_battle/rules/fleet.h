#pragma once

#include <QJsonObject>
#include <QRandomGenerator>
#include <QRect>

// A ship by its top or left end: within its sector, or on the board when it is a neutral one.
struct PlacedShip
{
    int x = 0;
    int y = 0;
    int len = 1;
    bool horizontal = true;

    QRect cells() const { return {x, y, horizontal ? len : 1, horizontal ? 1 : len}; }
    bool contains(QPoint cell) const { return cells().contains(cell); }
    QJsonObject toJson() const { return {{"x", x}, {"y", y}, {"len", len}, {"horizontal", horizontal}}; }

    bool operator==(const PlacedShip &) const = default;
};

inline const QList<int> fleetLengths{4, 3, 2, 2, 1, 1, 1};

bool isInSector(const PlacedShip &ship);
// Within the sector, and touching none of `ships`, not even at a corner. The one at `ignore` is being moved.
bool shipFits(const QList<PlacedShip> &ships, const PlacedShip &ship, int ignore = -1);
QList<PlacedShip> randomLayout(QRandomGenerator &chance = *QRandomGenerator::global());       // empty when none was found
