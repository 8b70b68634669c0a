#include "channel_membership.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "services/news/news_service.h"
#include "utils/background.h"

void ChannelMembership::subscribe()
{
    inBackground(subscribeTo(chatId(), record()->name));
}

QCoro::Task<> ChannelMembership::subscribeTo(qint64 chatId, QString name)
{
    const Turn life = m_life.current();
    ChatProvider &chats = providers().chat;
    NewsService &news = providers().news.service;
    const QList<NewsChannel> channels = co_await news.searchChannels(name);
    const NewsChannel *channel = NewsChannel::ofChat(channels, chatId, name);
    if (!channel)
        co_return;
    co_await news.subscribe(channel->id, true);
    co_await news.mute(channel->id, true);
    if (life.isCurrent())
        co_await chats.list().loadChats();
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
