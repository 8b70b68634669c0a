#include "dismiss_drag.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

qreal DismissDrag::progress() const
{
    return std::clamp(std::abs(m_offset) / 400, 0.0, 1.0);
}

void DismissDrag::setOffset(qreal offset)
{
    if (std::exchange(m_offset, offset) != offset)
        emit moved();
}

void DismissDrag::press(const QPointF &point)
{
    m_phase = Undecided;
    m_pressed = m_last = point;
}

void DismissDrag::move(const QPointF &point)
{
    constexpr qreal decision = 10;
    const QPointF way = point - m_pressed;
    if (m_phase == Undecided && QLineF(m_pressed, point).length() >= decision) {
        m_phase = std::abs(way.y()) > 1.5 * std::abs(way.x()) ? Dragging : Elsewhere;
        emit moved();
    } else if (m_phase == Dragging) {
        setOffset(m_offset + point.y() - m_last.y());
    }
    m_last = point;
}

void DismissDrag::release()
{
    constexpr qreal enough = 100;
    if (m_phase == Dragging && std::abs(m_offset) > enough) {
        m_phase = Idle;
        emit dismissed();
        return;
    }
    cancel();
}

void DismissDrag::cancel()
{
    const bool wasDragging = isDragging();
    m_phase = Idle;
    if (!wasDragging)
        return;
    emit moved();
    emit letGo();
}
