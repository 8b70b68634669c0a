#pragma once

#include "models/account_scope.h"
#include "platform/secure_store.h"
#include "services/account/account_registry.h"
#include "utils/single_flight.h"
#include "utils/turns.h"

#include <map>

// The device id of each account slot: made once, then kept in the secure store.
class DeviceIdentity
{
public:
    DeviceIdentity(SecureStore &store, const AccountRegistry &accounts);

    QCoro::Task<QString> get();                         // of the active slot; throws SecureStoreError
    QCoro::Task<QString> getFor(AccountScope scope);    // never fails
    QString cached() const;                             // null unless in memory

private:
    QCoro::Task<QString> idOf(AccountScope scope);
    QCoro::Task<QString> readOrCreate(AccountScope scope);

    SecureStore &m_store;
    const AccountRegistry &m_accounts;
    QHash<int, QString> m_ids;
    QHash<int, QString> m_spareIds;                     // for this run, where the store can't be asked
    std::map<int, SingleFlight<QString>> m_readings;
    Turns m_life;
};
