#pragma once

#include "utils/timer.h"

#include <QObject>

class CallProvider;
class OutsideRequests;
class RootScreen;
class WindowController;

// What comes up without a click in this window takes no key until none has been pressed for a second, or the user clicks: a
// call, or what another program opens here. Who is typing means somebody else, and Enter would answer, join or send.
// A window that has come up for a call takes none at all, but who was typing the PIN goes on.
class HeldKeys : public QObject
{
    Q_OBJECT

public:
    HeldKeys(QObject &window, const CallProvider &calls, const OutsideRequests &requests, const RootScreen &screen,
             const WindowController &controller);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void hold();
    void holdForPage();
    void release();

    const CallProvider &m_calls;
    const RootScreen &m_screen;
    Timer m_pause;                              // keys are held as long as it runs
    bool m_hasIntruded = false;
};
