#pragma once

#include "models/account_scope.h"
#include "platform/secure_store.h"
#include "services/account/account_registry.h"

// The device id of each account slot: made once, then kept in the secure store.
class DeviceIdentity
{
public:
    DeviceIdentity(SecureStore &store, const AccountRegistry &accounts);

    QCoro::Task<QString> get();                         // of the active slot; throws SecureStoreError
    QCoro::Task<QString> getFor(AccountScope scope);    // never fails
    QString cached() const;                             // null unless in memory

private:
    SecureStore &m_store;
    const AccountRegistry &m_accounts;
    QHash<int, QString> m_ids;
};
