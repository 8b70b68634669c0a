#include "hexagon_border_painter.h"

#include "stroke.h"

void HexagonBorderPainter::paint(ColorMesh &mesh) const
{
    constexpr qreal lineWidth = 2;
    stroke::circle(mesh, {width() / 2, height() / 2}, std::min(width(), height()) / 2 - lineWidth / 2, lineWidth, m_color);
}
