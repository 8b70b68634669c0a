#include "hexagon_progress_painter.h"

#include "stroke.h"

void HexagonProgressPainter::paint(ColorMesh &mesh) const
{
    constexpr qreal lineWidth = 3;
    const QPointF centre(width() / 2, height() / 2);
    const qreal radius = std::min(width(), height()) / 2 - lineWidth / 2;
    stroke::circle(mesh, centre, radius, lineWidth, m_trackColor);
    stroke::arc(mesh, centre, radius, lineWidth, m_color, 0, std::clamp(m_progress, 0.0, 1.0));
}
