#include "channel_browser.h"

#include "platform/clipboard.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/news/news_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

namespace {

// A channel from the directory begins without notifications. False after the third failure.
QCoro::Task<bool> muteAtLast(NewsService &news, qint64 channelId)
{
    for (const milliseconds pause : {0ms, 200ms, 400ms}) {
        if (pause > 0ms)
            co_await sleepFor(pause);
        try {
            co_await news.mute(channelId, true);
            co_return true;
        } catch (const std::exception &error) {
            qWarning("[News] mute error: %s", error.what());
        }
    }
    co_return false;
}

} // namespace

void ChannelBrowser::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
}

void ChannelBrowser::componentComplete()
{
    inBackground(load());
}

void ChannelBrowser::setQuery(const QString &text)
{
    if (std::exchange(m_query, text) != text)
        inBackground(load());
}

QCoro::Task<> ChannelBrowser::load()
{
    const Turn search = m_searches.next();
    NewsService news(m_providers->api);
    const QString query = m_query.trimmed();
    auto request = query.isEmpty() ? news.getAllChannels() : news.searchChannels(query);
    const QList<NewsChannel> channels = co_await request;
    if (!search.isCurrent())
        co_return;
    m_channels = channels;
    for (const NewsChannel &channel : channels) {
        if (channel.isSubscribed && !m_toggledIds.contains(channel.id))
            m_subscribedIds.insert(channel.id);
    }
    m_isLoading = false;
    refresh();
}

void ChannelBrowser::refresh()
{
    QList<FoundRow> rows;
    for (const NewsChannel &channel : std::as_const(m_channels))
        rows.append(FoundRow::of(channel, m_subscribedIds.contains(channel.id)));
    m_rows.setRows(rows);
    emit changed();
}

void ChannelBrowser::toggleSubscription(qint64 channelId)
{
    m_toggledIds.insert(channelId);
    const bool isWanted = !m_subscribedIds.remove(channelId);
    if (isWanted)
        m_subscribedIds.insert(channelId);
    refresh();
    inBackground(changeSubscription(channelId, isWanted));
}

QCoro::Task<> ChannelBrowser::changeSubscription(qint64 channelId, bool isWanted)
{
    const Turn life = m_life.current();
    const QPointer<ChatProvider> chats(&m_providers->chat);
    const QPointer<AppToast> toast(engineObject<AppToast>(qmlEngine(this)));
    NewsService news(m_providers->api);
    bool isChanged = false;
    try {
        co_await news.subscribe(channelId, isWanted);
        isChanged = true;
    } catch (const std::exception &error) {
        qWarning("[News] subscription error: %s", error.what());
    }
    if (isChanged) {
        const bool isMuted = !isWanted || co_await muteAtLast(news, channelId);
        if (!isMuted && toast)
            toast->show(fixedText<"subscribedButLoud">());
        if (chats)
            inBackground(chats->list().loadChats());
        co_return;
    }
    if (!life.isCurrent())
        co_return;
    if (isWanted)
        m_subscribedIds.remove(channelId);
    else
        m_subscribedIds.insert(channelId);
    refresh();
    if (toast)
        toast->show(isWanted ? fixedText<"couldNotSubscribe">() : fixedText<"couldNotUnsubscribe">(), {.isError = true});
}

void ChannelBrowser::openZid(const QString &zid)
{
    inBackground(findPerson(zid));
}

// It goes on when the dialog is closed.
QCoro::Task<> ChannelBrowser::findPerson(QString zid)
{
    const QPointer<ChatProvider> chats(&m_providers->chat);
    const QPointer<AppToast> toast(engineObject<AppToast>(qmlEngine(this)));
    Clipboard &clipboard = *engineObject<Clipboard>(qmlEngine(this));
    const Turn session = chats->session().generation.current();
    std::optional<User> person;
    try {
        person = co_await m_providers->engine.contactService.searchByZid(zid);
    } catch (const std::exception &error) {
        qWarning("[Search] %s", error.what());
    }
    if (!chats || !session.isCurrent())
        co_return;
    if (person) {
        ChatPtr chat = chats->list().getChatByUserId(person->id);
        if (!chat)
            chat = co_await chats->list().createChat(person->id);
        if (chats && session.isCurrent() && chat)
            emit chats->openChatRequested(*chat, 0);
        co_return;
    }
    clipboard.setText(zid);
    if (toast)
        toast->show(fixedText<"wishZidCopied">().arg(zid));
}
