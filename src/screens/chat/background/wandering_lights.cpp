#include "wandering_lights.h"

#include <cmath>

QPointF WanderingLights::place(int light, qreal phase)
{
    struct Way
    {
        qreal speed;
        QPointF centre;
        QPointF reach;
        qreal start;
    };
    static constexpr Way ways[]{
        {0.9, {0.5, 0.55}, {0.42, 0.4}, 0},
        {0.7, {0.5, 0.14}, {0.52, 0.1}, 2.1},
        {1.15, {0.5, 0.55}, {0.4, 0.45}, 4.2},
        {0.55, {0.5, 0.5}, {0.55, 0.42}, 1.1},
    };
    const Way &way = ways[light];
    const qreal angle = phase * way.speed + way.start;
    return {way.centre.x() + way.reach.x() * std::sin(angle),
            way.centre.y() + way.reach.y() * std::cos(1.31 * angle + way.start)};
}

QVector4D WanderingLights::places(int first) const
{
    const QPointF one = place(first, m_phase), other = place(first + 1, m_phase);
    return QVector4D(one.x(), one.y(), other.x(), other.y());
}
