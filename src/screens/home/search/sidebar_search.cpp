/*
 * Drives a search from typed text to an opened chat. Each new query that isn't blank starts two
 * delayed searches, a quick one through stored messages and a later one for people and channels at
 * the services. Their finds are kept in members, and refresh() builds the rows anew from these and
 * the present chats and contacts. A Turn taken before a wait tells whether the query, or the
 * chosen chat, is still the same afterwards, and stale answers are dropped. Opening a row also
 * clears the query.
 */
#include "sidebar_search.h"

#include "l10n/texts.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "screens/home/open_chat.h"
#include "services/chat/chat_service.h"
#include "services/news/news_service.h"
#include "services/sync/v2_stack.h"
#include "utils/background.h"
#include "widgets/toast/app_toast.h"

using namespace std::chrono_literals;

SidebarSearch::SidebarSearch(SessionProviders &providers, OpenChat &openChat, const Texts &texts, AppToast &toast)
    : m_providers(providers), m_openChat(openChat), m_texts(texts), m_toast(toast)
{
    connect(&providers.chat, &ChatProvider::changed, this, &SidebarSearch::refresh);
    connect(&providers.chat, &ChatProvider::openChatRequested, this, &SidebarSearch::clear);
    connect(&providers.contacts, &ContactProvider::changed, this, &SidebarSearch::refresh);
    connect(&providers.nicknames, &NicknameProvider::changed, this, &SidebarSearch::refresh);
    connect(&providers.security, &SecurityProvider::changed, this, &SidebarSearch::refresh);
    connect(&texts, &Texts::changed, this, &SidebarSearch::refresh);
}

bool SidebarSearch::isSearching() const
{
    return m_providers.contacts.isSearching();
}

bool SidebarSearch::hasFailed() const
{
    return m_providers.contacts.hasSearchFailed();
}

void SidebarSearch::setQuery(const QString &text)
{
    // exchange stores the text and answers the old one, so the same text again restarts nothing.
    if (std::exchange(m_query, text) == text)
        return;
    m_local.stop();
    m_global.stop();
    // Makes the searches still waiting for an answer stale; stopping the timers only holds back
    // those not yet begun.
    m_searches.next();
    if (text.trimmed().isEmpty()) {
        m_people.clear();
        m_channels.clear();
        m_messages.clear();
        m_providers.contacts.clearSearch();
    } else {
        // Letters typed at 0, 200 and 400 ms search the messages three times, at 120, 320 and 520,
        // but ask the services once, at 900.
        m_local.start(120ms, [this] { inBackground(findMessages()); });
        m_global.start(500ms, [this] { inBackground(findElsewhere()); });
    }
    refresh();
    // Needed although refresh() emits too: with an empty query it returns before that.
    emit changed();
}

void SidebarSearch::clear()
{
    setQuery({});
}

void SidebarSearch::refresh()
{
    if (m_query.isEmpty()) {
        m_rows.setRows({});
        return;
    }
    const ChatProvider &chats = m_providers.chat;
    const ContactProvider &contacts = m_providers.contacts;
    Searched searched;
    searched.query = m_query;
    searched.myUserId = chats.session().currentUserId;
    searched.chats = m_providers.chat.list().chats();
    searched.contacts = contacts.contacts();
    searched.people = m_people;
    searched.channels = m_channels;
    searched.subscribedChannelIds = m_followed.ids();
    searched.messages = m_messages;
    searched.nickname = [this](qint64 userId) { return m_providers.nicknames.nickname(userId); };
    searched.isLocked = [this](qint64 chatId) { return m_providers.security.isChatLocked(chatId); };
    m_rows.setRows(foundRows(searched, m_texts));
    emit changed();
}

// Searching

// What was found may have been deleted or changed.
void SidebarSearch::followStored(const QSet<qint64> &chatIds)
{
    const bool isConcerned = std::any_of(m_messages.begin(), m_messages.end(), [&](const Message &message) { return chatIds.contains(message.chatId); });
    // A pending search isn't put off, so a stream of changes can't delay it further; changes at 0
    // and 100 ms give one search at 120.
    if (isConcerned && !m_local.isActive())
        m_local.start(120ms, [this] { inBackground(findMessages()); });
}

QCoro::Task<> SidebarSearch::findMessages()
{
    const Turn search = m_searches.current();
    QSet<qint64> excluded;
    ChatProvider &chats = m_providers.chat;
    for (const ChatPtr &chat : chats.list().chats()) {
        // addMessages drops these anyway; excluded here, they don't take up places among the
        // limited finds.
        if (chat->isChannel() || m_providers.security.isChatLocked(chat->id))
            excluded.insert(chat->id);
    }
    for (const qint64 chatId : chats.loader().lostChats()) {
        if (!chats.list().getChat(chatId))                  // nothing of it is shown, and only so many are found
            excluded.insert(chatId);
    }
    // On failure, or before the stack is ready, the list stays empty and replaces the earlier
    // finds.
    QList<Message> messages;
    try {
        if (m_providers.stack.isReady()) {
            // Each search comes by here; UniqueConnection keeps it at one connection, which needs
            // a member function rather than a lambda.
            connect(&m_providers.stack.database(), &AccountDatabase::messagesChanged, this, &SidebarSearch::followStored, Qt::UniqueConnection);
            messages = co_await m_providers.stack.messages().searchAll(excluded, m_query);
        }
    } catch (const std::exception &error) {
        qWarning("[HomeScreen] the messages can't be searched: %s", error.what());
    }
    if (!search.isCurrent())
        co_return;
    // m_query is still the one searched for, since every change of it makes the turn stale.
    for (Message &message : messages)
        message.text = partAround(message.text, m_query);
    m_messages = messages;
    refresh();
}

QCoro::Task<> SidebarSearch::findElsewhere()
{
    const Turn search = m_searches.current();
    // Runs alongside the search for people and shares its turn, so neither waits for the other.
    inBackground(findChannels(m_query, search));
    m_people.clear();
    co_await m_providers.contacts.searchGlobal(m_query);
    if (!search.isCurrent())
        co_return;
    m_people = m_providers.contacts.searchResults();        // later ones may answer somebody else
    refresh();
}

QCoro::Task<> SidebarSearch::findChannels(QString query, Turn search)
{
    // Taken before the request, so that learn() is told when the channels were asked for, not when
    // the answer came.
    const int asked = m_followed.moment();
    NewsService &news = m_providers.news.service;
    const QList<NewsChannel> channels = co_await news.searchChannels(query);
    if (!search.isCurrent())
        co_return;
    m_channels = channels;
    m_followed.learn(channels, asked);
    refresh();
}

// Opening

bool SidebarSearch::canOpen(int row) const
{
    return row >= 0 && row < m_rows.rowCount() && m_rows.at(row)->kind != FoundRow::Header;
}

void SidebarSearch::open(int row)
{
    if (!canOpen(row))
        return;
    // A copy, since clear() empties m_rows and could take the record with it.
    const FoundRow found = *m_rows.at(row);
    if (found.kind == FoundRow::ChatRow) {
        m_openChat.select(found.subject);
        clear();
    } else if (found.kind == FoundRow::Person) {
        inBackground(openChatWithUser(found.subject));
    } else if (found.kind == FoundRow::MessageRow) {
        openMessage(found.subject);
    } else {
        const auto channel = std::find_if(m_channels.begin(), m_channels.end(), [&](const NewsChannel &channel) { return channel.id == found.subject; });
        if (channel != m_channels.end())
            inBackground(openChannel(*channel));
    }
}

void SidebarSearch::openMessage(qint64 messageId)
{
    const auto message = std::find_if(m_messages.begin(), m_messages.end(), [&](const Message &message) { return message.id == messageId; });
    const ChatPtr chat = message == m_messages.end() ? nullptr : m_providers.chat.list().getChat(message->chatId);
    // With the message or its chat gone nothing opens, and the search stays as it is.
    if (!chat)
        return;
    m_openChat.open(chat, messageId);
    clear();
}

QCoro::Task<> SidebarSearch::openChatWithUser(qint64 userId)
{
    // Taken before the wait: if another chat is chosen while createChat runs, this one no longer
    // opens.
    const Turn opening = m_openChat.choose();
    ChatList &list = m_providers.chat.list();
    ChatPtr chat = list.getChatByUserId(userId);
    clear();
    if (!chat)
        chat = co_await list.createChat(userId);
    if (!opening.isCurrent())
        co_return;
    if (chat)
        m_openChat.open(chat);
    else
        m_toast.show(m_texts.get<"couldNotOpenChat">(), {.isError = true});
}

QCoro::Task<> SidebarSearch::openChannel(NewsChannel channel)
{
    const Turn opening = m_openChat.choose();
    // The listed chat is used first; the service is asked only without one, by chatId or, lacking
    // that, the channel's own id.
    ChatPtr chat = m_providers.chat.list().chatOfChannel(channel.chatId, channel.name);
    if (!chat) {
        try {
            const Chat fetched = co_await m_providers.chatService.getChatInfo(channel.chatId.value_or(channel.id));
            chat = std::make_shared<const Chat>(fetched);
        } catch (const std::exception &error) {
            qWarning("[HomeScreen] the channel's chat can't be fetched: %s", error.what());
        }
    }
    if (!opening.isCurrent())
        co_return;
    if (chat && chat->isChannel()) {                            // an old service's channel has the number of another chat
        m_openChat.open(chat);
    } else {
        // A toggle since the search may have changed it; m_followed has the present state.
        channel.isSubscribed = m_followed.ids().contains(channel.id);
        emit feedWanted(channel);
    }
    clear();
}

// Channels

void SidebarSearch::toggleSubscription(qint64 channelId)
{
    // The task runs up to its first wait before refresh(), which then shows what toggle() has set
    // by then.
    inBackground(changeSubscription(channelId));
    refresh();
}

// A channel from the search begins without notifications.
QCoro::Task<> SidebarSearch::changeSubscription(qint64 channelId)
{
    // Of m_life, not m_searches: typing on must not break off a change of subscription.
    const Turn life = m_life.current();
    const auto outcome = co_await m_followed.toggle(m_providers.news.service, channelId);
    if (!outcome || !life.isCurrent())
        co_return;
    if (outcome->isRefused)
        refresh();
    if (!outcome->isChanged)
        co_return;
    if (outcome->isFollowed) {
        NewsService &news = m_providers.news.service;
        try {
            // A failure to mute is only logged: the channel stays followed and the chats are
            // loaded all the same.
            co_await news.mute(channelId, true);
        } catch (const std::exception &error) {
            qWarning("[HomeScreen] channel %lld: %s", static_cast<long long>(channelId), error.what());
        }
        if (!life.isCurrent())
            co_return;
    }
    inBackground(m_providers.chat.list().loadChats());
}
