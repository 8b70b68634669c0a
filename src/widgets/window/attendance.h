#pragma once

#include "utils/timer.h"
#include "widgets/engine/engine_object.h"

#include <QPointer>
#include <QQuickWindow>

// Whether somebody is at the window: it is the active one, and a hand was on the mouse or the keyboard a moment ago.
// What only decorates rests while nobody is. Apart from that, whether anything of the window is seen for certain, and whether
// it may be: what goes on by itself waits while it can't.
class Attendance : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isHere READ isHere NOTIFY changed)
    Q_PROPERTY(bool isSeen READ isSeen NOTIFY seenChanged)
    Q_PROPERTY(bool isInView READ isInView NOTIFY viewChanged)
    Q_PROPERTY(bool isOnScreen READ isOnScreen NOTIFY screenChanged)
    Q_PROPERTY(bool isBehindLock READ isBehindLock NOTIFY lockChanged)      // the desktop's

public:
    explicit Attendance(QObject *parent) : QObject(parent) {}
    static Attendance *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Attendance>(engine); }

    void watch(QQuickWindow &window);
    bool isHere() const { return m_isHere; }
    bool isSeen() const { return m_isSeen; }
    void setSeen(bool isSeen);
    bool isInView() const { return m_isInView; }        // on Wayland also without the focus, where nobody knows what covers it
    bool isBehindLock() const { return m_isBehindLock; }
    void setBehindLock(bool isBehindLock);
    bool isOnScreen() const { return m_isOnScreen; }    // not in the tray, minimised or behind the lock

signals:
    void changed();
    void seenChanged();
    void viewChanged();
    void screenChanged();
    void lockChanged();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void follow();
    void followExposure();
    void followView();
    void lookAgain();

    QPointer<QQuickWindow> m_window;
    milliseconds m_lastHand{0};                 // on the clock's elapsed time
    bool m_isHere = true;                       // while nobody watches
    bool m_isSeen = true;
    bool m_isInView = true;
    bool m_isOnScreen = true;
    bool m_isExposed = true;
    bool m_isBehindLock = false;
    Timer m_looking;
    Timer m_hiding;
};
