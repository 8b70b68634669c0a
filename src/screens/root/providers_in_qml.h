#pragma once

#include "providers/chat/chat_settings_provider.h"
#include "providers/emoji/reaction_motion.h"
#include "providers/media/audio_provider.h"
#include "providers/session_providers.h"
#include "providers/transport/network_proxy_provider.h"
#include "services/chat/recent_reactions.h"
#include "services/emoji/emoji_status_registry.h"
#include "widgets/engine/engine_object.h"

// The providers that QML itself reads, as singletons by their own names.

template<typename T>
T *lent(T &provider)                            // QML would delete it with the engine
{
    QJSEngine::setObjectOwnership(&provider, QJSEngine::CppOwnership);
    return &provider;
}

struct ChatSettingsProviderInQml
{
    Q_GADGET
    QML_FOREIGN(ChatSettingsProvider)
    QML_NAMED_ELEMENT(ChatSettingsProvider)
    QML_SINGLETON

public:
    static ChatSettingsProvider *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->chatSettings); }
};

struct ReactionMotionInQml
{
    Q_GADGET
    QML_FOREIGN(ReactionMotion)
    QML_NAMED_ELEMENT(ReactionMotion)
    QML_SINGLETON

public:
    static ReactionMotion *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->reactionMotion); }
};

struct EmojiStatusesInQml
{
    Q_GADGET
    QML_FOREIGN(EmojiStatusRegistry)
    QML_NAMED_ELEMENT(EmojiStatuses)
    QML_SINGLETON

public:
    static EmojiStatusRegistry *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->emojiStatuses); }
};

struct RecentReactionsInQml
{
    Q_GADGET
    QML_FOREIGN(RecentReactions)
    QML_NAMED_ELEMENT(RecentReactions)
    QML_SINGLETON

public:
    static RecentReactions *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->recentReactions); }
};

struct AudioPlayerInQml
{
    Q_GADGET
    QML_FOREIGN(AudioProvider)
    QML_NAMED_ELEMENT(AudioPlayer)
    QML_SINGLETON

public:
    static AudioProvider *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->audio); }
};

struct NetworkStateInQml
{
    Q_GADGET
    QML_FOREIGN(NetworkProxyProvider)
    QML_NAMED_ELEMENT(NetworkState)
    QML_SINGLETON

public:
    static NetworkProxyProvider *create(QQmlEngine *engine, QJSEngine *) { return lent(engineObject<SessionProviders>(engine)->network); }
};
