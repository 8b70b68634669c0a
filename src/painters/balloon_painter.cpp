#include "balloon_painter.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>

namespace {

// What a blur makes of the edge of a filled oval.
QRadialGradient softEdge(const QColor &color, qreal radius, qreal blur)
{
    const qreal reach = radius + 2 * blur;
    QRadialGradient gradient(QPointF(), reach);
    constexpr int steps = 12;
    for (int step = 0; step <= steps; ++step) {
        const qreal place = qreal(step) / steps;
        QColor blurred = color;
        blurred.setAlphaF(color.alphaF() * std::erfc((place * reach - radius) / (blur * M_SQRT2)) / 2);
        gradient.setColorAt(place, blurred);
    }
    return gradient;
}

} // namespace

BalloonPainter::BalloonPainter(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    setAntialiasing(true);
    connect(this, &BalloonPainter::changed, this, [this] { update(); });
}

void BalloonPainter::paint(QPainter *painter)
{
    const qreal w = width() / 2, h = height() / 2, unit = w / 20;
    painter->translate(w / 2, h / 2);
    const QRectF body(0.24 * w, 0.11 * h, 0.52 * w, 0.42 * h);
    const qreal middle = body.center().x(), bottom = body.bottom();

    QPainterPath string({middle, bottom + 2.5 * unit});
    string.cubicTo(middle + 3 * unit, bottom + 6 * unit, middle - 3 * unit, bottom + 9 * unit, middle, 0.95 * h);
    painter->setPen(QPen(m_stringColor, unit, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter->drawPath(string);
    painter->setPen(Qt::NoPen);

    QColor glow = m_color;
    glow.setAlphaF(0.75);
    const qreal radius = body.width() / 2 + 1.5 * unit, blur = 3.2 * unit;
    painter->save();
    painter->translate(body.center());
    painter->scale(1, (body.height() / 2 + 1.5 * unit) / radius);
    painter->setBrush(softEdge(glow, radius, blur));
    painter->drawEllipse(QPointF(), radius + 2 * blur, radius + 2 * blur);
    painter->restore();

    painter->setBrush(m_color);
    painter->drawEllipse(body);
    painter->drawPolygon(QPolygonF({{middle - 2 * unit, bottom}, {middle, bottom + 2.5 * unit}, {middle + 2 * unit, bottom}}));
    painter->setBrush(QColor(255, 255, 255, 128));
    painter->drawEllipse(QPointF(middle - 0.17 * body.width(), body.top() + 0.28 * body.height()), 0.1 * body.width(),
                         0.13 * body.height());
}
