#pragma once

#include "utils/timer.h"

#include <QWindow>

class CallProvider;
class RootScreen;
class WindowController;

// What comes up without a click in this window takes no key until none has been pressed for a second, or the user clicks: a
// call, or where a link of another program leads. Who is typing means somebody else, and Enter would answer, join or send.
// A window that has come up for it takes none at all, but who was typing the PIN goes on.
class HeldKeys : public QObject
{
    Q_OBJECT

public:
    HeldKeys(QWindow &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller);

    void intrude();                             // something comes up by itself: now, or once the PIN is entered
    void intrudeWithWindow();                   // the window itself does, perhaps with its PIN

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
