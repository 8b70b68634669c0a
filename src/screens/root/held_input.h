#pragma once

#include "utils/timer.h"

#include <QWindow>

class CallProvider;
class RootScreen;
class WindowController;

// What comes up without a click in this window takes no key until none has been pressed for a second, or the user clicks: a
// call, where a link of another program leads, or the chat below one that somebody has deleted. Who is typing means somebody
// else, and Enter would answer, join or send. A window that has come up for it takes none at all, but who was typing the PIN
// goes on. Nor does it take a click before the user can have seen it: that was meant for what lay there.
class HeldInput : public QObject
{
    Q_OBJECT

public:
    HeldInput(QWindow &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller);

    void intrude();                             // something comes up by itself: now, or once the PIN is entered
    void intrudeWithWindow();                   // the window itself does, perhaps with its PIN
    void intrudeOnWriter();                     // the same, unless it follows a click

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void hold();
    void holdUntilSeen();
    void holdForPage();
    void release();

    const CallProvider &m_calls;
    const RootScreen &m_screen;
    Timer m_pause;                              // keys are held as long as it runs
    Timer m_unseen;                             // and so are clicks
    bool m_hasIntruded = false;
    bool m_isWriting = false;                   // since the last click
};
