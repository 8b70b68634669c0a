/*
 * Follows a finger that drags something up or down to dismiss it. press() starts undecided, move()
 * settles once whether the gesture is a vertical drag and then shifts the offset, and release()
 * ends in dismissed() or, through cancel(), in letGo().
 */
#include "dismiss_drag.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

qreal DismissDrag::progress() const
{
    return std::clamp(std::abs(m_offset) / 400, 0.0, 1.0);
}

void DismissDrag::setOffset(qreal offset)
{
    if (std::exchange(m_offset, offset) != offset)
        emit moved();
}

qreal DismissDrag::speed() const
{
    constexpr milliseconds moment = 100ms;
    const milliseconds now = Clock::current().elapsed();
    // The oldest place of the last 100 ms. A finger that rested longer than that has none and so
    // no speed.
    const auto start = std::find_if(m_way.begin(), m_way.end(), [&](const auto &place) { return now - place.first <= moment; });
    if (start == m_way.end())
        return 0;
    // Per second: from 20 to 60 within 80 ms is 500. At least 1 ms avoids a division by zero.
    return (m_offset - start->second) * 1000 / qreal(std::max(1ms, now - start->first).count());
}

void DismissDrag::press(const QPointF &point)
{
    // The offset stays, so something caught on its way back is dragged on from there.
    m_phase = Undecided;
    m_pressed = m_last = point;
    m_way.clear();
}

void DismissDrag::move(const QPointF &point)
{
    constexpr qreal decision = 10;
    const QPointF way = point - m_pressed;
    if (m_phase == Undecided && QLineF(m_pressed, point).length() >= decision) {
        // A way of (4, 10) is a drag, as 10 > 6; (8, 10) isn't, as 10 < 12. The deciding move
        // itself shifts nothing, so there is no jump by the first 10.
        m_phase = std::abs(way.y()) > 1.5 * std::abs(way.x()) ? Dragging : Elsewhere;
        emit moved();
    } else if (m_phase == Dragging) {
        setOffset(m_offset + point.y() - m_last.y());
        m_way.append({Clock::current().elapsed(), m_offset});
    }
    m_last = point;
}

void DismissDrag::release()
{
    // An m_enoughSpeed of 0 means that only the distance counts.
    const bool isFast = m_enoughSpeed > 0 && std::abs(speed()) > m_enoughSpeed;
    if (m_phase == Dragging && (std::abs(m_offset) > m_enough || isFast)) {
        m_phase = Idle;
        emit dismissed();
        return;
    }
    cancel();
}

void DismissDrag::cancel()
{
    // Has to be read before the phase becomes Idle.
    const bool isAway = isDragging() || m_offset != 0;      // also when it was only stopped on its way back
    m_phase = Idle;
    if (!isAway)
        return;
    emit moved();
    emit letGo();
}
