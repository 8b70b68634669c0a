/*
 * Declares the board on which the fleet is placed by tapping and dragging. It keeps no ships
 * itself but reads them from the fleet model at each drawing, and both input and drawing rely on
 * grid for their measures.
 */
#pragma once

#include "fleet_placement.h"
#include "games/notebook/notebook_board.h"

#include <QPointer>

// The user's own sector, with the fleet that is being placed in it. A square.
class PlacementBoard : public NotebookBoard
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(FleetPlacement *fleet READ fleet WRITE setFleet NOTIFY changed)
    Q_PROPERTY(QColor pen MEMBER m_pen NOTIFY changed)

public:
    FleetPlacement *fleet() const { return m_fleet; }
    void setFleet(FleetPlacement *fleet);

    Q_INVOKABLE void beginDrag(QPointF point);
    Q_INVOKABLE void dragTo(QPointF point);
    Q_INVOKABLE void endDrag();

protected:
    Grid grid() const override;
    void draw(QPainter &painter, const NotebookPalette &palette) const override;

private:
    void drawShip(QPainter &painter, int index) const;
    QRectF onPaper(const QRect &cells) const;

    // Becomes null by itself when the model is destroyed.
    QPointer<FleetPlacement> m_fleet;
    QColor m_pen;
};
