#include "channel_membership.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "services/news/news_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"
#include "widgets/toast/app_toast.h"

void ChannelMembership::subscribe()
{
    inBackground(subscribeTo(chatId(), record()->name));
}

QCoro::Task<> ChannelMembership::subscribeTo(qint64 chatId, QString name)
{
    const Turn life = m_life.current();
    ChatProvider &chats = providers().chat;
    NewsService &news = providers().news.service;
    bool isDone = false;
    try {
        const QList<NewsChannel> channels = co_await news.searchChannels(name);
        if (const NewsChannel *channel = NewsChannel::ofChat(channels, chatId, name)) {
            co_await news.subscribe(channel->id, true);
            isDone = true;
            co_await news.mute(channel->id, true);
        }
    } catch (const std::exception &error) {
        qWarning("[News] subscription error: %s", error.what());
    }
    if (!life.isCurrent())
        co_return;
    if (isDone)
        co_await chats.list().loadChats();
    else
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"couldNotSubscribe">(), {.isError = true});
}

void ChannelMembership::toggleMute()
{
    inBackground(providers().chat.list().toggleMute(chatId()));
}

void ChannelMembership::refresh()
{
    const ChatPtr chat = listed();
    const bool wasSubscribed = std::exchange(m_isSubscribed, chat != nullptr);
    const bool wasMuted = std::exchange(m_isMuted, chat && chat->isMuted);
    if (wasSubscribed != m_isSubscribed || wasMuted != m_isMuted)
        emit changed();
}
