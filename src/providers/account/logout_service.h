#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class SessionProviders;

// Ends the active account's session: everything of it leaves this machine. Then the program goes on with another
// signed-in account, or asks somebody to sign in. While one session ends, no other one does.
class LogoutService
{
public:
    explicit LogoutService(SessionProviders &providers) : m_all(providers) {}

    bool isRunning() const { return m_isRunning; }
    QCoro::Task<> performFullLogout();              // the user wants it
    QCoro::Task<> endExpiredSession();              // the service has ended it already
    QCoro::Task<> deleteAccountAndEndSession();     // throws what ApiService throws: nothing has changed then

private:
    enum Reason { userRequested, sessionExpired, accountDeleted };

    QCoro::Task<> endSession(Reason reason);

    SessionProviders &m_all;
    bool m_isRunning = false;
    Turns m_life;
};
