/*
 * Writes what a sign-in leaves on a machine without running the program. For each person it stores
 * a token issued by the service, the user's record as cached JSON and an entry in the account
 * registry, under the slot that is the person's place in the list. The caller may change the
 * preferences last, on top of all this.
 */
#pragma once

#include "kit/scripted_machine.h"
#include "models/user.h"
#include "service/service.h"
#include "service/world/records.h"
#include "service/world/world.h"
#include "services/account/account_prefs.h"
#include "utils/json.h"

// A machine on which an earlier run has signed in these people, each on a slot of their own; the first is the active one.
inline ScriptedMachine signedInMachine(standin::Service &service, const QList<standin::Id> &people,
                                       const std::function<void(Preferences &)> &prepare = {})
{
    ScriptedMachine machine;
    Preferences preferences(machine.machine.folders.support + "/preferences.json");
    AccountRegistry accounts(preferences);
    // Counts down because each round makes its slot active: three people give 2, 1, 0, which
    // leaves slot 0 active.
    for (int slot = int(people.size()) - 1; slot >= 0; --slot) {
        const standin::Id person = people[slot];
        const QJsonObject record = service.with([=](standin::World &world) {
            return standin::userRecord(world, world.user(person), person);
        });
        const User user = User::fromJson(record);
        machine.secrets.write(AccountScope(slot).tokenKey(), service.issueToken(person));
        AccountPrefs(preferences, AccountScope(slot)).setString("cached_user_json", json::compact(record));
        accounts.setActive(slot);
        accounts.remember(user.id, user.name, user.zid, user.username, user.avatar);
    }
    if (prepare)
        prepare(preferences);
    return machine;
}
