#pragma once

#include "utils/timer.h"

#include <QObject>

class CallProvider;
class RootScreen;
class WindowController;

// Who types while a call comes must not answer it by chance: its page takes no key until none has been pressed for a second.
// A window that has come up by itself takes none at all, but who was typing the PIN goes on.
class CallKeys : public QObject
{
    Q_OBJECT

public:
    CallKeys(QObject &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void hold();
    void holdForPage();

    const CallProvider &m_calls;
    const RootScreen &m_screen;
    Timer m_pause;                              // keys are held as long as it runs
    bool m_hasIntruded = false;
};
