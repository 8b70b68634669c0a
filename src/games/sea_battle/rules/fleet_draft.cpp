/*
 * Holds a fleet while the user places, moves, turns and removes ships. At most one of m_trayPick
 * and m_selected is set, and a drag always concerns the ship at m_selected. That is why the other
 * edits first call endDrag(), which settles the drag before the selection or the list changes.
 */
#include "fleet_draft.h"

#include <algorithm>
#include <utility>

QList<int> FleetDraft::tray() const
{
    QList<int> left = fleetLengths;
    // One entry goes per ship, so with one ship of 2 placed another 2 remains.
    for (const PlacedShip &ship : m_ships)
        left.removeOne(ship.len);
    return left;
}

bool FleetDraft::isDragValid() const
{
    // The dragged ship is already at its new place in m_ships and must not be compared with
    // itself.
    return !m_drag || shipFits(m_ships, m_ships[m_selected], m_selected);
}

int FleetDraft::shipAt(QPoint cell) const
{
    const auto found = std::ranges::find_if(m_ships, [cell](const PlacedShip &ship) { return ship.contains(cell); });
    return found == m_ships.end() ? -1 : int(found - m_ships.begin());
}

void FleetDraft::pick(int length)
{
    endDrag();
    m_trayPick = m_trayPick != length && tray().contains(length) ? length : 0;
    m_selected = -1;
}

bool FleetDraft::tap(QPoint cell)
{
    endDrag();
    const int ship = shipAt(cell);
    if (ship < 0 && m_trayPick != 0)
        return placeAt(cell);
    m_selected = ship == m_selected ? -1 : ship;
    m_trayPick = 0;
    return true;
}

// Beginning at the cell where it can, else ending there.
bool FleetDraft::placeAt(QPoint cell)
{
    const int x = cell.x(), y = cell.y(), length = m_trayPick;
    // With length 3 at (6, 2) the first way would reach column 8 and fails; the second, down to
    // (6, 4), is taken if it is free.
    const PlacedShip ways[] = {{x, y, length, true}, {x, y, length, false}, {x - length + 1, y, length, true}, {x, y - length + 1, length, false}};
    const auto ship = std::ranges::find_if(ways, [this](const PlacedShip &way) { return shipFits(m_ships, way); });
    if (ship == std::end(ways))
        return false;
    m_ships << *ship;
    // The pick stays for the next tap while the tray has another ship of that length.
    m_trayPick = tray().contains(length) ? length : 0;
    m_selected = -1;
    return true;
}

void FleetDraft::beginDrag(QPoint cell)
{
    const int ship = shipAt(cell);
    if (ship < 0 || m_drag)
        return;
    m_selected = ship;
    m_trayPick = 0;
    // A ship at (2, 3) held at (4, 3) has grab (2, 0); dragging to (6, 5) then moves its end to
    // (4, 5).
    m_drag = Drag{m_ships[ship], cell - m_ships[ship].cells().topLeft()};
}

void FleetDraft::dragTo(QPoint cell)
{
    if (!m_drag)
        return;
    PlacedShip moved = m_ships[m_selected];
    moved.x = cell.x() - m_drag->grab.x();
    moved.y = cell.y() - m_drag->grab.y();
    // Lying on or beside other ships is allowed during the drag; only leaving the sector is not.
    if (isInSector(moved))
        m_ships[m_selected] = moved;
}

void FleetDraft::endDrag()
{
    // Checked before the reset, since without a drag everything counts as valid.
    if (!isDragValid())
        m_ships[m_selected] = m_drag->from;
    m_drag.reset();
}

void FleetDraft::shuffle()
{
    *this = {};
    m_ships = randomLayout();
}

void FleetDraft::turn()
{
    endDrag();
    if (m_selected < 0)
        return;
    PlacedShip turned = m_ships[m_selected];
    // The top or left end stays put. If the turned ship doesn't fit, nothing changes.
    turned.horizontal = !turned.horizontal;
    if (shipFits(m_ships, turned, m_selected))
        m_ships[m_selected] = turned;
}

void FleetDraft::remove()
{
    endDrag();
    // The selection is cleared along with the removal, or its index would point at the next ship.
    if (m_selected >= 0)
        m_ships.removeAt(std::exchange(m_selected, -1));
}
