#include "channel_membership.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "screens/settings/errand.h"
#include "services/news/news_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"

#include <QQmlEngine>

void ChannelMembership::subscribe()
{
    inBackground(subscribeTo(chatId(), record()->name));
}

// It goes on when the chat is closed.
QCoro::Task<> ChannelMembership::subscribeTo(qint64 chatId, QString name)
{
    const Errand errand(qmlEngine(this));
    ChatList &list = providers().chat.list();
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
    if (!isDone)
        errand.complain(fixedText<"couldNotSubscribe">());
    else if (errand.counts())
        co_await list.loadChats();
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
