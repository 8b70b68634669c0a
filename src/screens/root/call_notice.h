#pragma once

#include "models/call.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class AppToast;
class CallProvider;
struct CallPeer;
class DesktopWindow;
class SessionProviders;
class Texts;

// Says on the desktop who calls, while another program's window is in front. It goes when the call no longer rings here.
// The window comes up from the tray by itself. One that is on the desktop is left alone when that tells of the call.
// Of a quiet call there is nothing but such a notice, in the window and on the desktop.
class CallNotice : public QObject
{
    Q_OBJECT

public:
    CallNotice(SessionProviders &providers, const Texts &texts, AppToast &toast, DesktopWindow &window);

    void open();                                // the one on the desktop was clicked

signals:
    void windowWanted();

private:
    void announce();
    void mention(const Call &call);
    void showMention();
    void tellOfQuiet();
    void openQuiet();
    QCoro::Task<> tellOrShow();
    QCoro::Task<bool> tell(Call call);          // answers whether the desktop does
    CallPeer callerOf(const Call &call) const;
    void takeAway();

    SessionProviders &m_providers;
    CallProvider &m_call;
    const Texts &m_texts;
    AppToast &m_toast;
    DesktopWindow &m_window;
    Timer m_waiting;
    Turns m_calls;
    bool m_isTold = false;
    bool m_isOfQuiet = false;                   // what the desktop tells
    std::optional<Call> m_quiet;                // until the user has sent its notice away
    int m_mention = 0;                          // that notice's key among the toasts; 0 while another one keeps it away
};
