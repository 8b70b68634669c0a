#include "story_progress_ring.h"

#include "painters/stroke.h"

void StoryProgressRing::paint(ColorMesh &mesh) const
{
    if (m_value > 0)
        stroke::arc(mesh, boundingRect().center(), (std::min(width(), height()) - m_strokeWidth) / 2, m_strokeWidth, m_color, 0, std::min(m_value, 1.0));
}
