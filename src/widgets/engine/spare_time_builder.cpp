/*
 * Lets the engine build objects in small shares of time: 4 ms after a frame, and once 50 ms have
 * passed without another, 10 ms at a time with pauses of 5 ms. New frames, new work and the end of
 * each share all lead to goOn(), which chooses the next share or stops when nothing is left to
 * build.
 */
#include "spare_time_builder.h"

#include <QQmlEngine>

using namespace std::chrono_literals;

namespace {
constexpr int frameShare = 4, stillShare = 10;              // ms
constexpr auto longestFrame = 50ms;
constexpr auto breath = 5ms;                                // between two goes in a still window
}

SpareTimeBuilder::SpareTimeBuilder()
{
    m_waiting.setSingleShot(true);
    m_waiting.callOnTimeout(this, [this] {
        m_isStill = true;
        build(stillShare);
    });
}

void SpareTimeBuilder::serve(QQuickWindow &window)
{
    connect(&window, &QQuickWindow::afterAnimating, this, [this] { beginFrame(); });
    qmlEngine(&window)->setIncubationController(this);
    goOn();
}

void SpareTimeBuilder::incubatingObjectCountChanged(int count)
{
    if (count == 0)
        m_waiting.stop();
    else
        goOn();
}

void SpareTimeBuilder::beginFrame()
{
    m_hasHadShare = m_isStill = false;
    m_waiting.stop();
    goOn();
}

// As soon as this frame is handed over; after the next one, when this has given its share.
void SpareTimeBuilder::goOn()
{
    // Building can change the count and so lead back here; build() goes on by itself afterwards.
    if (m_isBuilding || incubatingObjectCount() == 0)
        return;
    if (m_hasHadShare) {
        // A running wait isn't started anew, or steady new work would keep putting it off.
        if (!m_waiting.isActive())
            m_waiting.start(m_isStill ? breath : longestFrame);
    } else if (!std::exchange(m_isDue, true)) {
        const auto give = [this] {
            m_isDue = false;
            build(frameShare);
        };
        QMetaObject::invokeMethod(this, give, Qt::QueuedConnection);
    }
}

void SpareTimeBuilder::build(int longest)
{
    m_isBuilding = true;
    incubateFor(longest);
    m_isBuilding = false;
    m_hasHadShare = true;
    goOn();
}
