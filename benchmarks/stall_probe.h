#pragma once

#include "measure.h"

#include <QTimer>

// Tells how long the program's thread keeps a frame waiting: a timer that is always due next notes what ran between
// two of its turns. Counted in the thread's own time, so that a busy machine is not taken for a slow program.
class StallProbe
{
public:
    StallProbe()
    {
        m_timer.setTimerType(Qt::PreciseTimer);
        QObject::connect(&m_timer, &QTimer::timeout, [this] { turn(); });
        m_begin = m_last = measure::threadTime();
        m_wall.start();
        m_timer.start(1);
    }

    double longestMs() const { return double(m_longest) / 1e6; }
    double longestWallMs() const { return double(m_longestWall) / 1e6; }
    double usedMs() const { return double(measure::threadTime() - m_begin) / 1e6; }

private:
    void turn()
    {
        const qint64 now = measure::threadTime();
        m_longest = std::max(m_longest, now - std::exchange(m_last, now));
        m_longestWall = std::max(m_longestWall, m_wall.nsecsElapsed());
        m_wall.start();
    }

    QTimer m_timer;
    QElapsedTimer m_wall;
    qint64 m_begin = 0;
    qint64 m_last = 0;
    qint64 m_longest = 0;
    qint64 m_longestWall = 0;
};
