/*
 * Turns pointer and key events into taps and holds. begin() notes the place and starts the timer;
 * when that fires, the press is a hold. Release, loss of the grab and wandering off all go through
 * reset().
 */
#include "press_hold_area.h"

namespace {
constexpr qreal s_reach = 18;               // how far the pointer may move before the hold
}

PressHoldArea::PressHoldArea(QQuickItem *parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setKeepMouseGrab(true);                 // a list around it does not take the pointer away
}

void PressHoldArea::mousePressEvent(QMouseEvent *event)
{
    begin(event->position());
}

void PressHoldArea::begin(QPointF position)
{
    if (m_pressedAt)
        return;
    m_pressedAt = position;
    emit pressedChanged();
    if (m_holdDelay == 0)
        return;
    m_hold.start(milliseconds(m_holdDelay), [this] {
        m_isHolding = true;
        emit holdStarted();
    });
}

void PressHoldArea::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_pressedAt)
        return;
    const QPointF offset = event->position() - *m_pressedAt;
    if (m_isHolding)
        emit holdMoved(offset);
    else if (std::hypot(offset.x(), offset.y()) > s_reach)
        reset();
}

void PressHoldArea::release()
{
    // Kept before reset() clears them. The signals come after it, so that their receivers find the
    // area released, and a loss of the grab that follows finds no hold to end twice.
    const bool wasPressed = isPressed(), wasHolding = m_isHolding;
    reset();
    if (wasHolding)
        emit holdEnded();
    else if (wasPressed)
        emit tapped();
}

void PressHoldArea::leave()
{
    const bool wasHolding = m_isHolding;
    reset();
    if (wasHolding)
        emit holdEnded();
}

void PressHoldArea::reset()
{
    m_hold.stop();
    m_isHolding = false;
    if (std::exchange(m_pressedAt, std::nullopt))
        emit pressedChanged();
}
