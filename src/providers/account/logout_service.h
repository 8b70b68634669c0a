#pragma once

#include "utils/deferred.h"
#include "utils/turns.h"

#include <QCoroTask>

class SessionProviders;

// Ends the active account's session: everything of it leaves this machine. Then the program goes on with another
// signed-in account, or asks somebody to sign in. While one session ends, no other one does.
//
// The user is out at once, also when neither the service nor the keyring answers. Only the slot takes its time: it is
// free when all that was stored for it is gone.
class LogoutService
{
public:
    explicit LogoutService(SessionProviders &providers) : m_all(providers) {}

    bool isRunning() const { return m_running.has_value(); }
    bool isDeleting() const { return m_isDeleting; }            // the service has yet to say whether the account is gone
    QCoro::Task<> finished() const;                 // the active slot is free for somebody else
    QCoro::Task<bool> losesSomething();             // that the service doesn't have yet
    QCoro::Task<> performFullLogout();              // the user wants it
    QCoro::Task<> endExpiredSession();              // the service has ended it already: what is unsent waits for the user
    QCoro::Task<> deleteAccountAndEndSession();     // throws what ApiService throws: nothing has changed then
    QCoro::Task<> finishInterrupted();              // the program ended before the slot was free

private:
    enum Reason { userRequested, sessionExpired, accountDeleted, interrupted };

    QCoro::Task<> endSession(Reason reason);
    QCoro::Task<> clear(Reason reason);

    SessionProviders &m_all;
    std::optional<Deferred<>> m_running;
    bool m_isDeleting = false;
    Turns m_life;
};
