#pragma once

#include <QEasingCurve>

#include <vector>

// How far a list still is from its newest end while rows glide in. Rows that come meanwhile add a way of their own.
// Times are in seconds since the glide began.
class GlideSimulation
{
public:
    explicit GlideSimulation(qreal startOffset);

    void add(qreal distance);           // begins at the last time that was asked for
    qreal x(qreal time);
    bool isDone(qreal time) const;

private:
    struct GlideSegment
    {
        qreal distance;
        qreal startTime;
    };

    QEasingCurve m_curve;
    qreal m_length;                     // of one segment
    std::vector<GlideSegment> m_segments;
    qreal m_lastTime = 0;
};
