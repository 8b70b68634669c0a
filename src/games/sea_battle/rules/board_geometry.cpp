/*
 * Sets up the sectors of a board and translates between cells and sector numbers, which are
 * indexes into sectorOrigins.
 */
#include "board_geometry.h"

#include <QRect>

BoardGeometry BoardGeometry::forPlayers(std::optional<int> width, std::optional<int> height, const QList<QPoint> &origins)
{
    BoardGeometry geometry{width.value_or(20), height.value_or(20), origins};
    // Given origins are kept as they are. Otherwise an 8 by 20 board gets two sectors with rows 8
    // to 11 as water between them, and any other size gets the four-sector layout.
    if (origins.isEmpty() && width == 8 && height == 20)
        geometry.sectorOrigins = {{0, 0}, {0, 12}};
    else if (origins.isEmpty())
        geometry.sectorOrigins = {{0, 0}, {12, 0}, {0, 12}, {12, 12}};
    return geometry;
}

std::optional<int> BoardGeometry::sectorOf(QPoint cell) const
{
    // Water between the sectors belongs to none and gives nullopt.
    for (int sector = 0; sector < sectorOrigins.size(); ++sector) {
        if (QRect(sectorOrigins[sector], QSize(sectorSide, sectorSide)).contains(cell))
            return sector;
    }
    return std::nullopt;
}

std::optional<QPoint> BoardGeometry::originOf(std::optional<int> sector) const
{
    return sector && *sector >= 0 && *sector < sectorOrigins.size() ? std::optional(sectorOrigins[*sector]) : std::nullopt;
}

bool BoardGeometry::contains(QPoint cell) const
{
    return cell.x() >= 0 && cell.x() < boardWidth && cell.y() >= 0 && cell.y() < boardHeight;
}
