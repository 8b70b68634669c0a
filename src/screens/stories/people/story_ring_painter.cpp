#include "story_ring_painter.h"

#include "painters/stroke.h"

#include <cmath>
#include <numbers>

void StoryRingPainter::paint(ColorMesh &mesh) const
{
    if (m_segmentCount <= 0 || m_colors.isEmpty())
        return;
    // In parts of a turn. With very many stories the gaps shrink, or nothing but gaps would be left.
    constexpr qreal usualGap = 8.0 / 360, mostForGaps = 0.6, hairline = 0.001 / (2 * std::numbers::pi), threeOClock = 0.25;
    const bool isWhole = m_segmentCount == 1;
    const qreal gap = isWhole ? hairline : std::min(usualGap, mostForGaps / m_segmentCount);
    const qreal sweep = 1.0 / m_segmentCount - gap;
    const qreal radius = (std::min(width(), height()) - m_strokeWidth) / 2;
    for (int segment = 0; segment < m_segmentCount; ++segment) {
        const qreal start = isWhole ? threeOClock : gap / 2 + segment * (sweep + gap);
        const auto color = [&](qreal fraction) { return m_viewedFlags.value(segment) ? m_viewedColor : shade(fraction - start); };
        stroke::shadedArc(mesh, boundingRect().center(), radius, m_strokeWidth, color, start, start + sweep);
    }
}

QColor StoryRingPainter::shade(qreal share) const
{
    const QColor from = m_colors.first(), to = m_colors.last();
    const float way = float(std::clamp(share, 0.0, 1.0));
    return QColor::fromRgbF(std::lerp(from.redF(), to.redF(), way), std::lerp(from.greenF(), to.greenF(), way),
                            std::lerp(from.blueF(), to.blueF(), way), std::lerp(from.alphaF(), to.alphaF(), way));
}
