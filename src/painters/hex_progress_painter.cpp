#include "hex_progress_painter.h"

#include "stroke.h"

void HexProgressPainter::paint(ColorMesh &mesh) const
{
    const QPointF centre(width() / 2, height() / 2);
    const qreal radius = (std::min(width(), height()) - m_strokeWidth) / 2;
    if (radius <= 0)
        return;
    stroke::hexagon(mesh, centre, radius, m_strokeWidth, m_trackColor);
    if (!m_colors.isEmpty())
        stroke::hexagonSlice(mesh, centre, radius, m_strokeWidth, [this](qreal at) { return colorAt(at); }, m_from, m_to);
}

QColor HexProgressPainter::colorAt(qreal fraction) const
{
    const qreal place = fraction * (m_colors.size() - 1);
    const int before = std::min(int(place), int(m_colors.size()) - 1), after = std::min(before + 1, int(m_colors.size()) - 1);
    const auto mix = [share = float(place - before)](float a, float b) { return a + (b - a) * share; };
    const QColor a = m_colors[before], b = m_colors[after];
    return QColor::fromRgbF(mix(a.redF(), b.redF()), mix(a.greenF(), b.greenF()), mix(a.blueF(), b.blueF()),
                            mix(a.alphaF(), b.alphaF()));
}
