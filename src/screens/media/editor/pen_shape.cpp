/*
 * Turns a shape and the two ends of a drag into a path, and tells which line style and filling go
 * with it.
 */
#include "pen_shape.h"

#include <QLineF>

#include <cmath>
#include <numbers>

bool PenShape::canBeFilled(Shape shape)
{
    return shape == Frame || shape == Circle || shape == Hexagon || shape == Polygon;
}

Qt::PenStyle PenShape::penStyle(Shape shape)
{
    return shape == Dashes ? Qt::DashLine : shape == DashDots ? Qt::DashDotLine : Qt::SolidLine;
}

static QPainterPath hexagonIn(const QRectF &place)
{
    QPolygonF corners;
    for (int i = 0; i < 6; ++i) {
        const qreal angle = std::numbers::pi / 3 * i;
        // The highest corners lie at sin 60°, about 0.87, so dividing by that makes the hexagon
        // reach the full height of the place.
        corners.append({place.center().x() + std::cos(angle) * place.width() / 2,
                        place.center().y() + std::sin(angle) / std::sin(std::numbers::pi / 3) * place.height() / 2});
    }
    QPainterPath path;
    path.addPolygon(corners);
    path.closeSubpath();
    return path;
}

QPainterPath PenShape::between(Shape shape, QPointF from, QPointF to, qreal width)
{
    const QRectF place = QRectF(from, to).normalized();
    QPainterPath path;
    switch (shape) {
    case Frame: path.addRect(place); return path;
    case Circle: path.addEllipse(place); return path;
    case Hexagon: return hexagonIn(place);
    default: break;
    }
    path.moveTo(from);
    path.lineTo(to);
    if (shape != Arrow || from == to)
        return path;
    // A line of width 4 gets a head of 10 + 10 = 20, but one that is 12 long gets only 12.
    const qreal length = std::min(QLineF(from, to).length(), 10 + 2.5 * width);
    for (const qreal turn : {-145.0, 145.0}) {
        // This goes on past the tip; turned by 145 degrees either way, it points back at 35
        // degrees to the shaft.
        QLineF side(to, to + (to - from));
        side.setLength(length);
        side.setAngle(side.angle() + turn);
        path.moveTo(to);
        path.lineTo(side.p2());
    }
    return path;
}
