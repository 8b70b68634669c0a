/*
 * Paints a faint full circle and over it an arc as long as the share, which is left out at 0.
 */
#include "minutes_ring.h"

#include "painters/stroke.h"

void MinutesRing::paint(ColorMesh &mesh) const
{
    const QPointF centre = boundingRect().center();
    const qreal radius = width() / 2 - 1.5;
    QColor faint = m_color;
    faint.setAlphaF(0.25);
    stroke::circle(mesh, centre, radius, 2, faint);
    if (m_share > 0)
        stroke::arc(mesh, centre, radius, 2, m_color, 0, m_share);
}
