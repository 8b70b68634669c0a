#pragma once

#include "account_entry.h"
#include "platform/preferences.h"

#include "utils/turns.h"

#include <QMap>
#include <QObject>

#include <array>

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

    // As long as the same person is signed in there.
    Turn stay(int slot) const { return m_stays.at(size_t(slot)).current(); }

    void remember(qint64 userId, const QString &name, const QString &zid, const QString &username,
                  const QString &avatar);
    // Nobody is signed in on the active slot any more, but it is not free yet: it stays the active one, also at the next
    // start, until it is forgotten.
    void beginEnding();
    bool isEnding() const { return m_isEnding; }
    int forget(int slot);                               // the slot that is active afterwards
    void setActive(int slot);                           // throws std::out_of_range

private:
    void leave(int slot);
    void persist();

    Preferences &m_preferences;
    QMap<int, AccountEntry> m_entries;
    int m_activeSlot = 0;
    bool m_isEnding = false;
    std::array<Turns, AccountScope::slotCount> m_stays;
};
