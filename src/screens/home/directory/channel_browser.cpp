/*
 * Lists the directory's channels for a query, lets the user follow or leave them, and opens a chat
 * with a person by zid. load() keeps the fetched channels and passes their subscription flags to
 * m_followed; refresh() builds the rows from both. Work that waits takes a Turn beforehand and
 * checks it afterwards, to drop results that belong to an older search, a closed dialog or another
 * account.
 */
#include "channel_browser.h"

#include "l10n/texts.h"
#include "platform/clipboard.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/list/chat_list.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "services/chat/contact_service.h"
#include "services/news/news_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

namespace {

// A channel from the directory begins without notifications. False after the third failure.
QCoro::Task<bool> muteAtLast(NewsService &news, qint64 channelId, Turn session)
{
    // The pauses come before the tries, so three failures cost 600 ms beside the requests
    // themselves.
    for (const milliseconds pause : {0ms, 200ms, 400ms}) {
        if (pause > 0ms)
            co_await sleepFor(pause);
        if (!session.isCurrent())               // it would be another account's
            co_return false;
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

// QML calls this before it assigns properties, so m_providers is there when setQuery() starts a
// load.
void ChannelBrowser::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
}

void ChannelBrowser::componentComplete()
{
    // A query set in QML may have begun a load already; this one takes a newer turn, and only its
    // answer is used.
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
    NewsService &news = m_providers->news.service;
    // Taken before the request, so that learn() can tell which changes were made here while the
    // answer was on its way.
    const int asked = m_followed.moment();
    const QString query = m_query.trimmed();
    auto request = query.isEmpty() ? news.getAllChannels() : news.searchChannels(query);
    const QList<NewsChannel> channels = co_await request;
    // An outdated load leaves m_isLoading alone, as the newer one will clear it.
    if (!search.isCurrent())
        co_return;
    m_channels = channels;
    m_followed.learn(channels, asked);
    m_isLoading = false;
    refresh();
}

void ChannelBrowser::refresh()
{
    QList<FoundRow> rows;
    for (const NewsChannel &channel : std::as_const(m_channels))
        rows.append(FoundRow::of(channel, m_followed.ids().contains(channel.id)));
    m_rows.setRows(rows);
    emit changed();
}

void ChannelBrowser::toggleSubscription(qint64 channelId)
{
    inBackground(changeSubscription(channelId));
    // toggle() changes the set of ids before its first wait, so the rows show the new choice
    // without waiting for the service.
    refresh();
}

// It goes on when the dialog is closed.
QCoro::Task<> ChannelBrowser::changeSubscription(qint64 channelId)
{
    // What is needed after the waits is fetched now, since this object may be gone by then; its
    // members are touched later only while life is current.
    const Turn life = m_life.current(), session = m_providers->chat.session().generation.current();
    SessionProviders &all = *m_providers;
    const QPointer<AppToast> toast(engineObject<AppToast>(qmlEngine(this)));
    const auto outcome = co_await m_followed.toggle(all.news.service, channelId);
    // No outcome means that an earlier change of this channel carries this one along, or that the
    // account was switched.
    if (!outcome || !session.isCurrent())
        co_return;
    if (outcome->isRefused && life.isCurrent()) {
        refresh();
        // After a refusal isFollowed is what the service still holds: true means that leaving
        // failed.
        if (toast)
            toast->show(outcome->isFollowed ? fixedText<"couldNotUnsubscribe">() : fixedText<"couldNotSubscribe">(), {.isError = true});
    }
    // A refusal can follow a change that went through, so isChanged alone decides whether the
    // chats are loaded again.
    if (!outcome->isChanged)
        co_return;
    // A channel that was left counts as muted, which skips the request and the warning below.
    const bool isMuted = !outcome->isFollowed || co_await muteAtLast(all.news.service, channelId, session);
    if (!session.isCurrent())
        co_return;
    if (!isMuted && toast)
        toast->show(fixedText<"subscribedButLoud">());
    inBackground(all.chat.list().loadChats());
}

void ChannelBrowser::openZid(const QString &zid)
{
    inBackground(findPerson(zid));
}

// It goes on when the dialog is closed.
QCoro::Task<> ChannelBrowser::findPerson(QString zid)
{
    // The zid is taken by value and these objects are looked up before the first wait, because
    // neither the caller's string nor this object need outlast it.
    const QPointer<ChatProvider> chats(&m_providers->chat);
    const QPointer<AppToast> toast(engineObject<AppToast>(qmlEngine(this)));
    const QString refusal = engineObject<Texts>(qmlEngine(this))->get<"couldNotOpenChat">();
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
        // A chat that is already in the list is used before a new one is created.
        ChatPtr chat = chats->list().getChatByUserId(person->id);
        if (!chat)
            chat = co_await chats->list().createChat(person->id);
        // Creating the chat was another wait, so the provider and the session are checked once
        // more.
        if (!chats || !session.isCurrent())
            co_return;
        if (chat)
            emit chats->openChatRequested(*chat, 0);
        else if (toast)
            toast->show(refusal, {.isError = true});
        co_return;
    }
    // Reached when nobody has this zid, and also when the search itself failed.
    clipboard.setText(zid);
    if (toast)
        toast->show(fixedText<"wishZidCopied">().arg(zid));
}
