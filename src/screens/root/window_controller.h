#pragma once

#include "services/shell/desktop_window_fx.h"
#include "utils/timer.h"

#include <QObject>

class DesktopPresenceService;
class DesktopWindow;
class TrayService;

// The window's comings and goings: closing hides it to the tray, from where it comes back, and the rest of the program
// learns whether somebody looks at it.
class WindowController : public QObject
{
    Q_OBJECT

public:
    WindowController(DesktopWindow &window, TrayService &tray, DesktopPresenceService &presence);

    QCoro::Task<> show(WantedBy whom);
    void invite();                              // the user has clicked on what stands for it elsewhere
    void hideToTray();
    void onTrayClick();
    void lookAround();                          // something is about to be shown in the window: does anybody see it?
    bool isInUse() const;                       // it hasn't come up just now: whoever types means it

signals:
    void attentionChanged(bool isLooking);      // may come again with the same value
    void focused();
    void shown();                               // by show()
    void intruding();                           // it comes up though nobody has asked for it
    void invited();                             // whoever types now means this window

private:
    void onFocus();
    void onBlur();
    void leave();
    void onRestore();
    void followLock();
    void probeVisibility();
    bool isOnScreen() const;

    DesktopWindow &m_window;
    DesktopPresenceService &m_presence;
    DesktopWindowFx m_fx;
    std::optional<milliseconds> m_lastFocus, m_lastBlur;
    std::optional<milliseconds> m_lastRaise;    // by a click on the tray
    Timer m_probe;
    Turns m_life;
};
