/*
 * Checks where ships may lie in a sector and draws random fleets by trial, through the same
 * shipFits() that placing by hand uses.
 */
#include "fleet.h"

#include "board_geometry.h"

namespace {

std::optional<PlacedShip> anyPlace(const QList<PlacedShip> &ships, int length, QRandomGenerator &chance)
{
    for (int attempt = 0; attempt < 120; ++attempt) {
        const bool horizontal = chance.bounded(2) == 0;
        // bounded() excludes its limit: a ship of 4 starts at 0 to 4 along its direction and so
        // ends at 7 at the latest.
        const int along = chance.bounded(sectorSide - length + 1), across = chance.bounded(sectorSide);
        const PlacedShip ship{horizontal ? along : across, horizontal ? across : along, length, horizontal};
        if (shipFits(ships, ship))
            return ship;
    }
    return std::nullopt;
}

} // namespace

bool isInSector(const PlacedShip &ship)
{
    return QRect(0, 0, sectorSide, sectorSide).contains(ship.cells());
}

bool shipFits(const QList<PlacedShip> &ships, const PlacedShip &ship, int ignore)
{
    // One cell of water on every side makes ships that touch at a corner intersect too.
    const QRect withWater = ship.cells().adjusted(-1, -1, 1, 1);
    for (int other = 0; other < ships.size(); ++other) {
        if (other != ignore && ships[other].cells().intersects(withWater))
            return false;
    }
    return isInSector(ship);
}

QList<PlacedShip> randomLayout(QRandomGenerator &chance)
{
    for (int attempt = 0; attempt < 200; ++attempt) {
        QList<PlacedShip> ships;
        // The count of placed ships is the index of the next length, longest first. If one finds
        // no place, the whole fleet is begun anew.
        while (const auto ship = anyPlace(ships, fleetLengths[ships.size()], chance)) {
            ships << *ship;
            // Must return here, before the loop reads a length past the end of the list.
            if (ships.size() == fleetLengths.size())
                return ships;
        }
    }
    return {};
}
