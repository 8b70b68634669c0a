#pragma once

#include "utils/timer.h"

#include <QQmlEngine>
#include <QQuickItem>

// Tells a press from a hold. A pointer that wanders off before the hold has begun means neither; afterwards it is
// followed until it lets go, wherever it is.
class PressHoldArea : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int holdDelay MEMBER m_holdDelay NOTIFY holdDelayChanged)        // in ms; 0 = there is no hold
    Q_PROPERTY(bool isPressed READ isPressed NOTIFY pressedChanged)

public:
    explicit PressHoldArea(QQuickItem *parent = nullptr);

    bool isPressed() const { return m_pressedAt.has_value(); }

    // A key in place of the pointer; it stays where it is.
    Q_INVOKABLE void press() { begin({}); }
    Q_INVOKABLE void release();
    Q_INVOKABLE void leave();               // it went to somebody else: that ends a hold, and is no press

signals:
    void tapped();
    void holdStarted();
    void holdMoved(QPointF offset);         // from where it was pressed
    void holdEnded();
    void holdDelayChanged();
    void pressedChanged();

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { release(); }
    void mouseUngrabEvent() override { leave(); }

private:
    void begin(QPointF position);
    void reset();

    int m_holdDelay = 0;
    std::optional<QPointF> m_pressedAt;
    bool m_isHolding = false;
    Timer m_hold;
};
