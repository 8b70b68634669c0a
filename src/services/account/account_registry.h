#pragma once

#include "account_entry.h"
#include "platform/preferences.h"

#include <QMap>
#include <QObject>

// The signed-in accounts of this machine (at most three) and the slot that is active.
class AccountRegistry
{
public:
    explicit AccountRegistry(Preferences &preferences);

    void load();
    QList<AccountEntry> accounts() const;               // ascending slot
    QList<AccountEntry> others() const;                 // all but the active one
    std::optional<AccountEntry> active() const;
    int activeSlot() const { return m_activeSlot; }
    AccountScope scope() const { return AccountScope(m_activeSlot); }
    std::optional<AccountEntry> entryForUser(qint64 userId) const;
    std::optional<int> freeSlot() const;
    bool canAddAccount() const { return freeSlot().has_value(); }

    void remember(qint64 userId, const QString &name, const QString &zid, const QString &username,
                  const QString &avatar);
    int forget(int slot);                               // the slot that is active afterwards
    void setActive(int slot);                           // throws std::out_of_range

private:
    void persist();

    Preferences &m_preferences;
    QMap<int, AccountEntry> m_entries;
    int m_activeSlot = 0;
};
