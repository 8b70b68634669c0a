/*
 * Sums up distances that each shrink to 0 along the same curve from their own start, so that rows
 * that come during a glide join without a jump.
 */
#include "glide_simulation.h"

#include "theme/motion.h"

#include <algorithm>

GlideSimulation::GlideSimulation(qreal startOffset)
    : m_curve(Motion::glideStyle().curve), m_length(Motion::glideStyle().duration / 1000.0), m_segments{{startOffset, 0}}
{
}

void GlideSimulation::add(qreal distance)
{
    // Starts at the time last asked for, where it still counts in full.
    m_segments.push_back({distance, m_lastTime});
}

qreal GlideSimulation::x(qreal time)
{
    m_lastTime = time;
    qreal offset = 0;
    for (const GlideSegment &segment : m_segments) {
        if (time < segment.startTime + m_length)
            offset += segment.distance * (1 - m_curve.valueForProgress((time - segment.startTime) / m_length));
    }
    return offset;
}

bool GlideSimulation::isDone(qreal time) const
{
    return std::all_of(m_segments.begin(), m_segments.end(),
                       [&](const GlideSegment &segment) { return time - segment.startTime >= m_length; });
}
