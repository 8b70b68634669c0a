/*
 * Leaves a home on disk from which another process can start as a signed-in user, with the chats
 * written to the service before the account is opened.
 */
#pragma once

#include "kit/test_account.h"
#include "services/account/account_prefs.h"
#include "utils/json.h"

inline Folders foldersIn(const QString &home)
{
    return {home, home + "/files", home + "/cache", home + "/temporary"};
}

// Somebody signed in with chats, and went away. Answers the token, which a keyring would keep.
inline QString signInAndClose(TestAccount &account, standin::Service &service, int chats)
{
    for (int i = 0; i < chats; ++i) {
        const standin::Id other = service.addUser(QString("Человек %1").arg(i));
        service.write(other, service.personalChat(account.user, other), "Завтра пришлю остальные снимки");
    }
    account.open();
    User user;
    user.id = account.user;
    user.name = "Анна Петрова";
    account.accounts.remember(user.id, user.name, {}, {}, {});
    // The scope is asked for after remember, so the cached user goes under the account just
    // remembered.
    AccountPrefs(account.preferences, account.accounts.scope())
        .setString("cached_user_json", json::compact(user.toJson()));
    // Another process will read these preferences, so they have to be written out first.
    account.preferences.flush();
    account.close();
    return resultOf(account.secrets.read(account.accounts.scope().tokenKey())).value();
}
