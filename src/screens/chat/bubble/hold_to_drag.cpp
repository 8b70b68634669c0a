/*
 * Tells a press that is held from a click or a quick movement, and turns it into a drag. Mouse
 * events reach it by two ways: through the filter while they are meant for its content, and
 * through its own handlers once it has the mouse. Both lead to watch() while the phase is Free and
 * to follow() afterwards. One timer serves both waits, and setPhase() stops it at each call.
 */
#include "hold_to_drag.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <QStyleHints>

using namespace std::chrono_literals;

HoldToDrag::HoldToDrag(QQuickItem *parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setFiltersChildMouseEvents(true);
}

bool HoldToDrag::childMouseEventFilter(QQuickItem *, QEvent *event)
{
    if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseMove && event->type() != QEvent::MouseButtonRelease)
        return false;
    auto &mouse = static_cast<QMouseEvent &>(*event);
    if (m_phase == Free) {
        watch(mouse);
        return false;
    }
    if (event->type() == QEvent::MouseMove) {
        follow(mouse);
        return true;
    }
    // After a short hold the release goes on to the content, which may still take it for a click;
    // after a long one it is kept back.
    const bool wasLong = m_phase == HeldLong;
    if (wasLong)
        grabMouse();                        // the content hears that this is no click
    setPhase(Free);
    return wasLong;
}

void HoldToDrag::watch(const QMouseEvent &event)
{
    if (event.type() == QEvent::MouseButtonPress) {
        m_pointer = event.scenePosition();
        if (event.button() == Qt::LeftButton)
            m_holding.start(200ms, [this] { hold(); });
        return;
    }
    // Only a new press starts the timer again, so moving back doesn't revive the hold.
    if (event.type() == QEvent::MouseButtonRelease || hasMoved(event))
        m_holding.stop();
}

bool HoldToDrag::hasMoved(const QMouseEvent &event) const
{
    return (event.scenePosition() - m_pointer).manhattanLength() >= QGuiApplication::styleHints()->startDragDistance();
}

void HoldToDrag::follow(const QMouseEvent &event)
{
    // Until the drag begins m_pointer stays where the press was, so slow small steps add up: 6
    // across and 4 down make 10.
    if (m_phase != Dragging && !hasMoved(event))
        return;
    m_pointer = event.scenePosition();
    emit pointerChanged();
    if (m_phase == Dragging)
        return;
    grabMouse();                            // the content hears that its press is over
    setPhase(Dragging);
}

void HoldToDrag::mousePressEvent(QMouseEvent *event)
{
    watch(*event);
}

void HoldToDrag::mouseMoveEvent(QMouseEvent *event)
{
    if (m_phase == Free)
        watch(*event);
    else
        follow(*event);
}

void HoldToDrag::mouseReleaseEvent(QMouseEvent *)
{
    if (m_phase == Dragging)
        emit dropped();
    setPhase(Free);
}

void HoldToDrag::mouseUngrabEvent()
{
    // A mouse lost in the middle of a drag ends it without dropped().
    setPhase(Free);
}

void HoldToDrag::itemChange(ItemChange change, const ItemChangeData &data)
{
    // hold() uses the window unchecked, so the timer mustn't fire without one.
    if (change == ItemSceneChange && !data.window)
        m_holding.stop();                   // its message is gone
    QQuickItem::itemChange(change, data);
}

void HoldToDrag::hold()
{
    const QQuickItem *holder = window()->mouseGrabberItem();
    if (holder && holder != this && (holder->keepMouseGrab() || !isAncestorOf(holder)))
        return;                             // a sound is being wound, or a selection has begun
    setPhase(Held);
    // Started after setPhase(), which would stop it; the long hold thus comes 500 ms after the
    // press.
    m_holding.start(300ms, [this] {
        emit heldLong();
        setPhase(HeldLong);
    });
}

void HoldToDrag::setPhase(Phase phase)
{
    m_holding.stop();
    setKeepMouseGrab(phase != Free);
    if (std::exchange(m_phase, phase) != phase)
        emit phaseChanged();
}
