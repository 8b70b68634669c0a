#pragma once

#include "utils/timer.h"
#include "widgets/engine/engine_object.h"

#include <QPointer>
#include <QQuickWindow>

// Whether somebody is at the window: it is the active one, and a hand was on the mouse or the keyboard a moment ago.
// What only decorates rests while nobody is.
class Attendance : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isHere READ isHere NOTIFY changed)

public:
    explicit Attendance(QObject *parent) : QObject(parent) {}
    static Attendance *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Attendance>(engine); }

    void watch(QQuickWindow &window);
    bool isHere() const { return m_isHere; }

signals:
    void changed();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void follow();
    void lookAgain();

    QPointer<QQuickWindow> m_window;
    milliseconds m_lastHand{0};                 // on the clock's elapsed time
    bool m_isHere = true;                       // while nobody watches
    Timer m_looking;
};
