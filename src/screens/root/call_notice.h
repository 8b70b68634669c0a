#pragma once

#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class DesktopWindow;
class SessionProviders;
class Texts;

// Says on the desktop who calls, while another program's window is in front. It goes when the call no longer rings here.
// The window comes up from the tray by itself. One that is on the desktop is left alone when that tells of the call.
class CallNotice : public QObject
{
    Q_OBJECT

public:
    CallNotice(SessionProviders &providers, const Texts &texts, DesktopWindow &window);

signals:
    void windowWanted();

private:
    void announce();
    QCoro::Task<> tellOrShow();
    QCoro::Task<bool> tell();                   // answers whether the desktop does
    void takeAway();

    SessionProviders &m_providers;
    const Texts &m_texts;
    DesktopWindow &m_window;
    Timer m_waiting;
    Turns m_calls;
    bool m_isTold = false;
};
