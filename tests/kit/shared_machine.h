#pragma once

#include "kit/test_providers.h"
#include "providers/account/account_switcher.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "service/world/world.h"
#include "utils/background.h"

// One program with several people signed in, each on a slot of their own. The first one is the active one.
class SharedMachine : public QObject
{
public:
    explicit SharedMachine(standin::Service &service, const QList<standin::Id> &people)
        : client(service, people.value(0)), m_service(service)
    {
        for (int slot = int(people.size()) - 1; slot >= 0; --slot)
            signIn(slot, people[slot]);
        connect(&all.auth, &AuthProvider::changed, this, &SharedMachine::followSession);
    }

    // As an earlier run of the program has left it.
    void signIn(int slot, standin::Id person)
    {
        const QString token = m_service.issueToken(person);
        client.secrets.write(AccountScope(slot).tokenKey(), token);
        const QString name = m_service.with([=](standin::World &world) { return world.user(person).name; });
        client.accounts.setActive(slot);
        client.accounts.remember(person, name, {}, {}, {});
    }
    QString token(int slot) { return resultOf(client.secrets.read(AccountScope(slot).tokenKey())).value_or(QString()); }
    qint64 user() const { return all.auth.user() ? all.auth.user()->id : 0; }       // 0 = nobody

    TestAccount client;
    TestProviders providers{client};
    SessionProviders &all = providers.all;
    AccountSwitcher &switcher = all.switcher;
    bool opensAccounts = true;                              // as the signed-in screen does

private:
    void followSession()
    {
        const AuthProvider &auth = all.auth;
        if (!opensAccounts || auth.inAccountTransition() || auth.state() != AuthState::authenticated
            || std::exchange(m_opened, auth.loginCounter()) == auth.loginCounter())
            return;
        inBackground(client.engine->open(user()));
    }

    standin::Service &m_service;
    int m_opened = -1;
};
