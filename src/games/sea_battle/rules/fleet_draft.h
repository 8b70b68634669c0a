#pragma once

#include "fleet.h"

#include <optional>

// A fleet while it is being placed. Cells are those of the sector.
class FleetDraft
{
public:
    const QList<PlacedShip> &ships() const { return m_ships; }
    QList<int> tray() const;                                // the lengths still to place, the longest first
    bool isComplete() const { return m_ships.size() == fleetLengths.size(); }
    int trayPick() const { return m_trayPick; }             // 0 = none
    int selected() const { return m_selected; }             // among the ships; -1 = none
    bool isDragging() const { return m_drag.has_value(); }  // the selected one
    bool isDragValid() const;

    void pick(int length);                                  // again: none
    bool tap(QPoint cell);                                  // false: the picked ship has no room there
    void beginDrag(QPoint cell);
    void dragTo(QPoint cell);                               // the cell of the ship that is held goes there
    void endDrag();
    void shuffle();
    void turn();
    void remove();

    bool operator==(const FleetDraft &) const = default;

private:
    int shipAt(QPoint cell) const;
    bool placeAt(QPoint cell);

    struct Drag
    {
        PlacedShip from;
        QPoint grab;                                        // from the ship's end to the cell that is held

        bool operator==(const Drag &) const = default;
    };

    QList<PlacedShip> m_ships;
    int m_trayPick = 0;
    int m_selected = -1;
    std::optional<Drag> m_drag;
};
