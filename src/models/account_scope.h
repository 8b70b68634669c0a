#pragma once

#include <QString>

// Names everything that belongs to one of the three account slots. Slot 0 keeps every name bare.
class AccountScope
{
public:
    static constexpr int slotCount = 3;

    explicit AccountScope(int slot = 0) : m_slot(slot) {}

    int slot() const { return m_slot; }
    QString prefsKey(const QString &key) const;
    QString secureKey(const QString &key) const;
    QString tokenKey() const;
    QString deviceIdKey() const;
    QString dbFileName() const;
    QString toString() const;

    // The slot that a key of the preferences belongs to.
    static int slotOfPrefsKey(const QString &key);

    bool operator==(const AccountScope &) const = default;

private:
    int m_slot;
};
