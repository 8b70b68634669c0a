#pragma once

#include "account_registry.h"

// The preferences of one account. The object stays with its slot when another one becomes active.
class AccountPrefs
{
public:
    AccountPrefs(Preferences &store, AccountScope scope) : m_store(&store), m_scope(scope) {}

    AccountScope scope() const { return m_scope; }
    std::optional<QString> getString(const QString &key) const;
    std::optional<bool> getBool(const QString &key) const;
    std::optional<QStringList> getStringList(const QString &key) const;
    void setString(const QString &key, const QString &value);
    void setBool(const QString &key, bool value);
    void setStringList(const QString &key, const QStringList &value);
    void remove(const QString &key);
    QStringList getKeys() const;                        // without the slot's prefix

private:
    Preferences *m_store;
    AccountScope m_scope;
};

// Removes what one account kept, and answers the removed keys as they were stored.
QStringList sweepAccountPrefs(Preferences &store, AccountScope scope);
