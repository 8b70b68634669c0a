#include "account_prefs.h"

namespace {

// Settings of the machine. They have no slot's prefix, as the keys of slot 0 have none.
const QSet<QString> deviceWideKeys{
    "app_theme_mode", "app_locale", "cache_limit_mb", "proxy_mode", "proxy_nodes_cache", "performance_mode",
    "show_in_menu_bar", "send_on_enter", "fullscreen_images", "auto_transcribe", "hidden_chats_reveal_mode",
    "notification_mode", "sound_enabled", "notify_reactions", "desktop_sidebar_width_v1", "erudit_sound_muted",
    "sea_battle_bubble_fx", "sea_battle_bubble_fy", "debug_floating_button_visible_v2", "perf_monitor_visible",
    "trusted_file_formats", "emoji_anim_seen_ids",
    "accounts.v1", "accounts.active_slot", "accounts.ending", "outdated_secrets"};

} // namespace

std::optional<QString> AccountPrefs::getString(const QString &key) const
{
    return m_store->getString(m_scope.prefsKey(key));
}

std::optional<bool> AccountPrefs::getBool(const QString &key) const
{
    return m_store->getBool(m_scope.prefsKey(key));
}

std::optional<QStringList> AccountPrefs::getStringList(const QString &key) const
{
    return m_store->getStringList(m_scope.prefsKey(key));
}

void AccountPrefs::setString(const QString &key, const QString &value)
{
    m_store->setString(m_scope.prefsKey(key), value);
}

void AccountPrefs::setBool(const QString &key, bool value)
{
    m_store->setBool(m_scope.prefsKey(key), value);
}

void AccountPrefs::setStringList(const QString &key, const QStringList &value)
{
    m_store->setStringList(m_scope.prefsKey(key), value);
}

void AccountPrefs::remove(const QString &key)
{
    m_store->remove(m_scope.prefsKey(key));
}

QStringList AccountPrefs::getKeys() const
{
    const QString prefix = m_scope.prefsKey(QString());
    QStringList keys;
    for (const QString &key : m_store->keys()) {
        if (AccountScope::slotOfPrefsKey(key) == m_scope.slot())
            keys.append(key.mid(prefix.size()));
    }
    return keys;
}

QStringList sweepAccountPrefs(Preferences &store, AccountScope scope)
{
    QStringList removed;
    for (const QString &key : store.keys()) {
        if (AccountScope::slotOfPrefsKey(key) != scope.slot() || (scope.slot() == 0 && deviceWideKeys.contains(key)))
            continue;
        store.remove(key);
        removed.append(key);
    }
    return removed;
}
