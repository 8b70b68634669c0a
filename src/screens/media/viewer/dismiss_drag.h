#pragma once

#include "utils/clock.h"

#include <QList>
#include <QObject>
#include <QPointF>
#include <QtQml/qqmlregistration.h>

// A picture or film that fills the window is thrown out of it, up or down. This follows the finger or the mouse.
class DismissDrag : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal offset MEMBER m_offset WRITE setOffset NOTIFY moved)       // downwards; whoever leads it back writes it
    Q_PROPERTY(qreal enough MEMBER m_enough NOTIFY changed)                     // further than this, and it is out
    Q_PROPERTY(qreal enoughSpeed MEMBER m_enoughSpeed NOTIFY changed)           // so it is when it is faster, a second; 0: no matter
    Q_PROPERTY(bool isDragging READ isDragging NOTIFY moved)
    Q_PROPERTY(qreal scale READ scale NOTIFY moved)                             // of what is dragged
    Q_PROPERTY(qreal backgroundOpacity READ backgroundOpacity NOTIFY moved)

public:
    using QObject::QObject;

    bool isDragging() const { return m_phase == Dragging; }
    qreal scale() const { return 1 - 0.35 * progress(); }
    qreal backgroundOpacity() const { return 1 - 0.85 * progress(); }
    void setOffset(qreal offset);

    Q_INVOKABLE void press(const QPointF &point);
    Q_INVOKABLE void move(const QPointF &point);
    Q_INVOKABLE void release();
    Q_INVOKABLE void cancel();              // also when a second finger comes

signals:
    void changed();
    void moved();
    void dismissed();
    void letGo();                           // it is to go back

private:
    qreal progress() const;
    qreal speed() const;                    // of the last moment

    enum { Idle, Undecided, Dragging, Elsewhere } m_phase = Idle;
    QPointF m_pressed, m_last;
    qreal m_offset = 0;
    qreal m_enough = 100;
    qreal m_enoughSpeed = 0;
    QList<std::pair<milliseconds, qreal>> m_way;        // when it was where
};
