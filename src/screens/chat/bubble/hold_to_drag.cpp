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
    if (!m_isDragging) {
        watch(mouse);
        return false;
    }
    if (event->type() == QEvent::MouseMove) {
        grabMouse();                        // the content hears that its press is over
        follow(mouse);
        return true;
    }
    end();                                  // released where it was held
    return false;
}

void HoldToDrag::watch(const QMouseEvent &event)
{
    if (event.type() == QEvent::MouseButtonPress) {
        m_pointer = event.scenePosition();
        if (event.button() == Qt::LeftButton)
            m_holding.start(200ms, [this] { begin(); });
        return;
    }
    const qreal moved = (event.scenePosition() - m_pointer).manhattanLength();
    if (event.type() == QEvent::MouseButtonRelease || moved >= QGuiApplication::styleHints()->startDragDistance())
        m_holding.stop();
}

void HoldToDrag::follow(const QMouseEvent &event)
{
    m_pointer = event.scenePosition();
    emit pointerChanged();
}

void HoldToDrag::mousePressEvent(QMouseEvent *event)
{
    watch(*event);
}

void HoldToDrag::mouseMoveEvent(QMouseEvent *event)
{
    if (m_isDragging)
        follow(*event);
    else
        watch(*event);
}

void HoldToDrag::mouseReleaseEvent(QMouseEvent *event)
{
    m_holding.stop();
    if (m_isDragging)
        emit dropped();
    end();
}

void HoldToDrag::mouseUngrabEvent()
{
    m_holding.stop();
    end();
}

void HoldToDrag::begin()
{
    const QQuickItem *holder = window()->mouseGrabberItem();
    if (holder && holder != this && !isAncestorOf(holder))
        return;                             // a selection has begun
    m_isDragging = true;
    setKeepMouseGrab(true);
    emit pointerChanged();
    emit draggingChanged();
}

void HoldToDrag::end()
{
    setKeepMouseGrab(false);
    if (std::exchange(m_isDragging, false))
        emit draggingChanged();
}
