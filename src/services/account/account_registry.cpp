#include "account_registry.h"

#include "utils/json.h"

namespace {

const auto accountsKey = QStringLiteral("accounts.v1");
const auto activeSlotKey = QStringLiteral("accounts.active_slot");
const auto endingKey = QStringLiteral("accounts.ending");

bool isSlot(qint64 slot)
{
    return slot >= 0 && slot < AccountScope::slotCount;
}

} // namespace

AccountRegistry::AccountRegistry(Preferences &preferences) : m_preferences(preferences)
{
}

void AccountRegistry::load()
{
    m_entries.clear();
    const QByteArray stored = m_preferences.getString(accountsKey).value_or(QString()).toUtf8();
    for (const QJsonValue &value : QJsonDocument::fromJson(stored).array()) {
        const auto entry = AccountEntry::tryFromJson(value);
        if (entry && isSlot(entry->slot) && !m_entries.contains(entry->slot))
            m_entries.insert(entry->slot, *entry);
    }
    const qint64 slot = m_preferences.getInt(activeSlotKey).value_or(0);
    m_activeSlot = isSlot(slot) ? int(slot) : 0;
    m_isEnding = m_preferences.getBool(endingKey).value_or(false);
    if (!m_isEnding && !m_entries.isEmpty() && !m_entries.contains(m_activeSlot))
        m_activeSlot = m_entries.firstKey();
}

QList<AccountEntry> AccountRegistry::accounts() const
{
    return m_entries.values();
}

QList<AccountEntry> AccountRegistry::others() const
{
    QMap<int, AccountEntry> entries = m_entries;
    entries.remove(m_activeSlot);
    return entries.values();
}

std::optional<AccountEntry> AccountRegistry::active() const
{
    const auto entry = m_entries.find(m_activeSlot);
    return entry == m_entries.end() ? std::nullopt : std::optional(*entry);
}

std::optional<AccountEntry> AccountRegistry::entryForUser(qint64 userId) const
{
    for (const AccountEntry &entry : m_entries) {
        if (entry.userId == userId)
            return entry;
    }
    return std::nullopt;
}

std::optional<int> AccountRegistry::freeSlot() const
{
    for (int slot = 0; slot < AccountScope::slotCount; ++slot) {
        if (!m_entries.contains(slot))
            return slot;
    }
    return std::nullopt;
}

void AccountRegistry::remember(qint64 userId, const QString &name, const QString &zid, const QString &username,
                               const QString &avatar)
{
    const auto old = active();
    const bool isSame = old && old->userId == userId;
    const bool notificationsOff = isSame && old->notificationsOff;
    if (!isSame)
        m_stays.at(size_t(m_activeSlot)).next();
    m_entries.insert(m_activeSlot, {m_activeSlot, userId, name, zid, username, avatar, notificationsOff});
    persist();
}

void AccountRegistry::beginEnding()
{
    m_isEnding = true;
    leave(m_activeSlot);
    persist();
}

void AccountRegistry::leave(int slot)
{
    m_entries.remove(slot);
    m_stays.at(size_t(slot)).next();
}

int AccountRegistry::forget(int slot)
{
    leave(slot);
    if (slot == m_activeSlot)
        m_isEnding = false;
    if (slot == m_activeSlot && !m_entries.isEmpty())
        m_activeSlot = m_entries.firstKey();
    persist();
    return m_activeSlot;
}

void AccountRegistry::setActive(int slot)
{
    if (!isSlot(slot))
        throw std::out_of_range("slot");
    m_activeSlot = slot;
    persist();
}

void AccountRegistry::persist()
{
    QJsonArray entries;
    for (const AccountEntry &entry : m_entries)
        entries.append(entry.toJson());
    m_preferences.setString(accountsKey, json::compact(entries));
    m_preferences.setInt(activeSlotKey, m_activeSlot);
    if (m_isEnding)
        m_preferences.setBool(endingKey, true);
    else
        m_preferences.remove(endingKey);
}
