/*
 * Draws the icon of a shape on a grid of 24 by 24, which paint() scales to the size of the item.
 * The polygon and the eraser have their own points, the others come from PenShape::between().
 */
#include "pen_sign.h"

#include <QPainter>

PenSign::PenSign(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &PenSign::changed, this, [this] { update(); });
}

static QPainterPath pathOf(PenShape::Shape shape)
{
    QPainterPath path;
    switch (shape) {
    case PenShape::Polygon:
        path.addPolygon(QPolygonF({{4, 9}, {13, 3}, {21, 11}, {16, 21}, {6, 19}}));
        path.closeSubpath();
        return path;
    case PenShape::Eraser:
        path.addPolygon(QPolygonF({{8, 20.5}, {3, 15.5}, {14.5, 4}, {21, 10.5}, {11, 20.5}}));
        path.closeSubpath();
        path.moveTo(8.5, 10);
        path.lineTo(15, 16.5);
        path.moveTo(11, 20.5);
        path.lineTo(20, 20.5);
        return path;
    case PenShape::Frame: return PenShape::between(shape, {3, 5}, {21, 19}, 2);
    case PenShape::Circle:
    case PenShape::Hexagon: return PenShape::between(shape, {3, 3.5}, {21, 20.5}, 2);
    // With width 0 the head of the arrow is 10 long. Shapes without a form of their own get the
    // plain slanted line.
    default: return PenShape::between(shape, {4, 20}, {20, 4}, 0);
    }
}

void PenSign::paint(QPainter *painter)
{
    QPen pen(m_color, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    if (m_shape == PenShape::Dashes || m_shape == PenShape::DashDots) {
        // Dashes are measured in pen widths, so a gap of 1.7 is 3.4 units here; round caps would
        // take 2 of them.
        pen.setCapStyle(Qt::FlatCap);
        pen.setDashPattern(m_shape == PenShape::Dashes ? QList<qreal>{2.6, 1.7} : QList<qreal>{3.4, 1.4, 1, 1.4});
    }
    painter->scale(width() / 24, height() / 24);
    painter->strokePath(pathOf(m_shape), pen);
}
