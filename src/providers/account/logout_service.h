#pragma once

#include <QCoroTask>

class SessionProviders;

// Ends the active account's session: everything of it leaves this machine.
class LogoutService
{
public:
    explicit LogoutService(SessionProviders &providers) : m_providers(providers) {}

    QCoro::Task<> endExpiredSession();              // the service has ended it already

private:
    SessionProviders &m_providers;
};
