#pragma once

#include "table.h"

#include <map>
#include <optional>

namespace standin {

// Two to four fleets on one board, each in a sector of its own.
class SeaBattle : public Table
{
public:
    SeaBattle(const QList<Id> &players, bool hasNeutralShips);

    void place(Id player, const QJsonArray &ships, bool takesNeutral);      // refuses a fleet against the rules
    QString shoot(Id player, int x, int y);                                 // "miss", "hit", "sunk"

    bool isPlaced(Id player) const { return m_fleets.contains(player); }
    QList<std::pair<int, int>> targets(Id player) const;                    // where a ship of the others may still lie
    bool isAfloatAt(int x, int y) const;                                    // a ship was hit there that still swims

    void dismiss(Id player) override;
    bool isReady() const override { return m_fleets.size() == size_t(players().size()); }
    QJsonObject state(Id viewer) const override;
    QJsonObject playerState(Id player) const override;

private:
    using Cell = std::pair<int, int>;
    struct Ship
    {
        QJsonObject record;                                 // as it was placed
        QList<Cell> cells;                                  // of the board
    };

    int width() const { return players().size() == 2 ? 8 : 20; }
    QList<Cell> origins() const;
    Id ownerOfSector(const Cell &cell) const;
    bool isSunk(const Ship &ship) const;
    bool isBesideSunkShip(const Cell &cell) const;
    void checkMayShoot(Id player) const;
    Ship neutralShip(int index) const;

    bool m_hasNeutralShips;
    std::map<Id, QList<Ship>> m_fleets;
    std::map<Id, Ship> m_neutral;
    QJsonArray m_shots;
    QSet<Cell> m_struck;
};

}
