#pragma once

#include "utils/timer.h"

#include <QQuickItem>

// Lets its content be pressed and held: who then moves drags it, who keeps still holds it long, and may drag it even
// so. What moves sooner is left to the content: there text is being selected.
class HoldToDrag : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isHeld READ isHeld NOTIFY phaseChanged)              // not long yet, nor dragged
    Q_PROPERTY(bool isDragging READ isDragging NOTIFY phaseChanged)
    Q_PROPERTY(QPointF pointer READ pointer NOTIFY pointerChanged)          // in the window

public:
    explicit HoldToDrag(QQuickItem *parent = nullptr);

    bool isHeld() const { return m_phase == Held; }
    bool isDragging() const { return m_phase == Dragging; }
    QPointF pointer() const { return m_pointer; }

signals:
    void phaseChanged();
    void pointerChanged();
    void heldLong();
    void dropped();                         // before the drag ends

protected:
    bool childMouseEventFilter(QQuickItem *item, QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;

private:
    enum Phase { Free, Held, HeldLong, Dragging };

    void watch(const QMouseEvent &event);
    bool hasMoved(const QMouseEvent &event) const;          // since it was pressed
    void follow(const QMouseEvent &event);
    void hold();
    void setPhase(Phase phase);

    Timer m_holding;
    QPointF m_pointer;
    Phase m_phase = Free;
};
