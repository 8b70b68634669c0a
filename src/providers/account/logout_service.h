#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class AccountRegistry;
class AuthProvider;
class ChatEngine;
class MediaDimsCache;
class Preferences;
class SecurityProvider;

// Ends the active account's session: everything of it leaves this machine.
class LogoutService
{
public:
    struct Services
    {
        ChatEngine &engine;
        AuthProvider &auth;
        SecurityProvider &security;
        MediaDimsCache &mediaDims;
        AccountRegistry &accounts;
        Preferences &preferences;
    };
    explicit LogoutService(const Services &services) : m_services(services) {}

    QCoro::Task<> endExpiredSession();              // the service has ended it already

private:
    Services m_services;
};
