/*
 * Builds the cards of the settings for QML from settingsTable() and builds them all anew whenever
 * one of the followed providers changes. The rows are snapshots, so a press reaches the dialog as
 * a new table by way of the provider's signal.
 */
#include "settings_cards.h"

#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/session_providers.h"
#include "providers/shell/cache_settings_provider.h"
#include "providers/transport/network_proxy_provider.h"
#include "settings_table.h"
#include "theme/theme_provider.h"
#include "utils/background.h"

void SettingsCards::classBegin()
{
    QQmlEngine *engine = qmlEngine(this);
    SessionProviders &all = *engineObject<SessionProviders>(engine);
    inBackground(all.cacheSettings.refreshCacheSize());     // it has grown since the start
    // The state's type is deduced, so whatever is followed needs a signal named changed.
    const auto follow = [this]<typename State>(const State &state) { connect(&state, &State::changed, this, &SettingsCards::refresh); };
    follow(all.auth);
    follow(all.security);
    follow(all.chatSettings);
    follow(all.cacheSettings);
    follow(all.network);
    follow(all.calls.settings);
    follow(*engineObject<ThemeProvider>(engine));
    follow(*engineObject<Texts>(engine));
    refresh();
}

void SettingsCards::refresh()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!engine)                            // the dialog is going
        return;
    m_cards.clear();
    for (const QList<Setting> &card : settingsTable(*engine)) {
        QVariantList rows;
        for (const Setting &setting : card)
            rows.append(QVariant::fromValue(setting));
        // The wrapping in a QVariant keeps the card as one element; appending the bare list would
        // add its rows singly to m_cards.
        m_cards.append(QVariant(rows));
    }
    emit changed();
}

// The setting is taken by value, so its act stays alive even if running it rebuilds the cards.
void SettingsCards::choose(Setting setting)
{
    if (setting.leadsOn())
        emit leaving();
    setting.act();
}
