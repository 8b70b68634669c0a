#pragma once

#include "utils/timer.h"

#include <QQuickItem>

// Lets its content be pressed and held, and then follows the pointer. What moves sooner is left to the content: there
// text is being selected.
class HoldToDrag : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isDragging READ isDragging NOTIFY draggingChanged)
    Q_PROPERTY(QPointF pointer READ pointer NOTIFY pointerChanged)          // in the window

public:
    explicit HoldToDrag(QQuickItem *parent = nullptr);

    bool isDragging() const { return m_isDragging; }
    QPointF pointer() const { return m_pointer; }

signals:
    void draggingChanged();
    void pointerChanged();
    void dropped();                         // before the drag ends

protected:
    bool childMouseEventFilter(QQuickItem *item, QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseUngrabEvent() override;

private:
    void watch(const QMouseEvent &event);
    void follow(const QMouseEvent &event);
    void begin();
    void end();

    Timer m_holding;
    QPointF m_pointer;
    bool m_isDragging = false;
};
