/*
 * Searches in two steps: setQuery() filters the contacts in memory at once, and after a pause
 * findElsewhere() asks the service for people and then channels. Both end in refresh(), which
 * builds the rows from the contacts, people, channels and subscribed ids. The rest opens a chat, a
 * card or a feed from a result, or changes a subscription. Separate turns for searches and
 * openings make the latest of each win.
 */
#include "people_search.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "screens/news/news_feed.h"
#include "screens/profile/card/card_subject.h"
#include "services/chat/chat_service.h"
#include "services/news/news_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

void PeopleSearch::classBegin()
{
    // Set before QML assigns properties, because setQuery() uses the providers straight away.
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    m_texts = engineObject<Texts>(qmlEngine(this));
    // Headings and hint are texts in the current language, so a change of language rebuilds the
    // rows.
    connect(m_texts, &Texts::changed, this, &PeopleSearch::refresh);
}

void PeopleSearch::setQuery(const QString &text)
{
    if (std::exchange(m_query, text) == text)
        return;
    m_pause.stop();
    // Outdates an answer still on its way. findElsewhere() then returns without touching the
    // flags, which is why they can be reset here.
    m_searches.next();
    m_isLoading = false;
    m_hasFoundNobody = m_hasFailed = false;
    m_contacts.clear();
    const QString sought = text.trimmed().toLower();
    // An empty field starts no timer and drops the earlier results. With other text, people and
    // channels from the last search stay listed until the next one begins.
    if (sought.isEmpty()) {
        m_people.clear();
        m_channels.clear();
        refresh();
        return;
    }
    const auto me = m_providers->chat.session().currentUserId;
    // A contact matches if the name, nickname or zid contains the text, whatever the case; the
    // user's own entry is left out.
    for (const User &contact : m_providers->contacts.contacts()) {
        const QString nickname = m_providers->nicknames.nickname(contact.id);
        const QString names[] = {contact.name, nickname, contact.zid};
        if (contact.id != me && std::any_of(std::begin(names), std::end(names), [&](const QString &name) { return name.toLower().contains(sought); }))
            m_contacts.append(contact);
    }
    m_pause.start(800ms, [this] { search(); });
    refresh();
}

void PeopleSearch::search()
{
    // Stops a second request for the same text; setQuery() clears m_isLoading, so new text isn't
    // held up by an old search.
    if (m_query.trimmed().isEmpty() || m_isLoading)
        return;
    // search() can also be called from QML before the pause is over, and the timer would otherwise
    // start the same search again.
    m_pause.stop();
    inBackground(findElsewhere());
}

// Only the newest search counts: an older answer doesn't belong to what stands in the field.
QCoro::Task<> PeopleSearch::findElsewhere()
{
    const Turn search = m_searches.next();
    const QString query = m_query.trimmed();
    m_isLoading = true;
    m_people.clear();
    m_channels.clear();
    refresh();
    ContactProvider &contacts = m_providers->contacts;
    co_await contacts.searchGlobal(query);
    if (!search.isCurrent())
        co_return;
    // The provider keeps only its own latest results, so they are copied before the next wait.
    const QList<User> people = contacts.searchResults();
    const bool hasFailed = contacts.hasSearchFailed();
    NewsService &news = m_providers->news.service;
    const QList<NewsChannel> channels = co_await news.searchChannels(query);
    if (!search.isCurrent())
        co_return;
    const auto me = m_providers->chat.session().currentUserId;
    m_people = people;
    m_people.removeIf([&](const User &person) { return person.id == me; });
    m_channels = channels;
    for (const NewsChannel &channel : channels) {
        // Only adds ids: an answer without the flag doesn't undo a subscription made here, and
        // removal is left to changeSubscription().
        if (channel.isSubscribed)
            m_subscribedIds.insert(channel.id);
    }
    m_hasFailed = hasFailed;
    // A failed search for people isn't reported as nobody found, even if both lists are empty.
    m_hasFoundNobody = !hasFailed && m_people.isEmpty() && m_channels.isEmpty();
    m_isLoading = false;
    refresh();
}

QString PeopleSearch::hint() const
{
    if (m_hasFailed)
        return m_texts->get<"searchDoesNotAnswer">();
    return m_hasFoundNobody ? m_texts->get<"noContactsFound">() : m_texts->get<"zidOrUsername">();
}

void PeopleSearch::refresh()
{
    QList<FoundRow> rows;
    const auto add = [&](FoundRow row) {
        // Puts the kind above the lowest 56 bits and the subject into them, so that a header with
        // subject 2 and a person with id 2 get different row ids. The subject must fit into those
        // 56 bits.
        row.id = qint64(row.kind) << 56 | row.subject;
        rows.append(std::move(row));
    };
    const auto addPerson = [&](const User &person) {
        add({.kind = FoundRow::Person, .subject = person.id, .title = m_providers->nicknames.displayName(person.id, person.name),
             .avatarUrl = person.fullAvatarUrl(), .zid = person.zid});
    };
    // The subjects 2, 3 and 4 of the headers need only differ from one another, to give each
    // header its own id.
    if (!m_contacts.isEmpty())
        add({.kind = FoundRow::Header, .subject = 2, .title = fixedText<"foundContacts">()});
    // Someone found both among the contacts and by the service is listed once, as a contact.
    QSet<qint64> listed;
    for (const User &contact : std::as_const(m_contacts)) {
        listed.insert(contact.id);
        addPerson(contact);
    }
    // The heading for others appears only between two groups: with contacts 5 and 8 and a found
    // person 8 there is nobody left to stand under it.
    const bool hasOthers = std::any_of(m_people.begin(), m_people.end(), [&](const User &person) { return !listed.contains(person.id); });
    if (!m_contacts.isEmpty() && hasOthers)
        add({.kind = FoundRow::Header, .subject = 3, .title = m_texts->get<"globalSearch">()});
    for (const User &person : std::as_const(m_people)) {
        if (!listed.contains(person.id))
            addPerson(person);
    }
    if (!m_channels.isEmpty())
        add({.kind = FoundRow::Header, .subject = 4, .title = fixedText<"foundChannels">()});
    for (const NewsChannel &channel : std::as_const(m_channels))
        add(FoundRow::of(channel, m_subscribedIds.contains(channel.id)));
    m_rows.setRows(rows);
    emit changed();
}

// Opening

void PeopleSearch::writeTo(qint64 userId)
{
    inBackground(openPersonalChat(userId));
}

QCoro::Task<> PeopleSearch::openPersonalChat(qint64 userId)
{
    // When a second result is pressed before the first chat is there, only the second opens.
    const Turn latest = m_openings.next();
    ChatProvider &chats = m_providers->chat;
    const ChatPtr chat = co_await chats.list().createChat(userId);
    if (!latest.isCurrent() || !chat)
        co_return;
    // Sent first, so that the dialog can make way before the chat is asked for.
    emit opened();
    emit chats.openChatRequested(*chat, 0);
}

void PeopleSearch::showCard(qint64 userId)
{
    // Contacts come first, so the contact's entry wins over the service's for the same person. An
    // id in neither list shows nothing.
    const QList<User> people = m_contacts + m_people;
    const auto person = std::find_if(people.begin(), people.end(), [userId](const User &found) { return found.id == userId; });
    if (person != people.end())
        showUserProfileModal(qmlEngine(this), {.user = *person, .contactStatus = person->contactStatus});
}

// The pointer leads into m_channels and holds only until that list changes; openChannel()
// therefore hands on copies.
const NewsChannel *PeopleSearch::channel(qint64 id) const
{
    const auto found = std::find_if(m_channels.begin(), m_channels.end(), [id](const NewsChannel &channel) { return channel.id == id; });
    return found == m_channels.end() ? nullptr : &*found;
}

void PeopleSearch::openChannel(qint64 channelId)
{
    const NewsChannel *found = channel(channelId);
    if (!found)
        return;
    if (m_subscribedIds.contains(channelId))
        inBackground(openChatOf(*found));
    else
        openFeed(*found);
}

void PeopleSearch::openFeed(NewsChannel channel)
{
    // Outdates a chat that is still being opened, so that it doesn't turn up over the feed.
    m_openings.next();
    // The copy may date from before a subscription was changed here, so the flag is brought up to
    // date.
    channel.isSubscribed = m_subscribedIds.contains(channel.id);
    emit opened();
    NewsFeed::show(qmlEngine(this), channel);
}

QCoro::Task<> PeopleSearch::openChatOf(NewsChannel channel)
{
    const Turn latest = m_openings.next();
    ChatProvider &chats = m_providers->chat;
    // Looks in the loaded list, then in a reloaded one, then asks for the chat by its id; if all
    // of that fails, the feed opens instead.
    ChatPtr chat = chats.list().chatOfChannel(channel.chatId, channel.name);
    if (!chat) {
        co_await chats.list().loadChats();
        if (!latest.isCurrent())
            co_return;
        chat = chats.list().chatOfChannel(channel.chatId, channel.name);
    }
    // Without a chat id there is nothing to ask for.
    if (!chat && channel.chatId) {
        try {
            const Chat fetched = co_await m_providers->chatService.getChatInfo(*channel.chatId);
            chat = std::make_shared<const Chat>(fetched);
        } catch (const std::exception &error) {
            qWarning("[Search] the channel's chat can't be fetched: %s", error.what());
        }
    }
    // Fetching was another wait, during which something else may have been opened.
    if (!latest.isCurrent())
        co_return;
    if (!chat) {
        openFeed(channel);
        co_return;
    }
    emit opened();
    emit chats.openChatRequested(*chat, 0);
}

void PeopleSearch::toggleSubscription(qint64 channelId)
{
    inBackground(changeSubscription(channelId));
}

// Shown once the service has accepted it. A channel from the search begins without notifications.
QCoro::Task<> PeopleSearch::changeSubscription(qint64 channelId)
{
    const Turn life = m_life.current();
    const QPointer<ChatProvider> chats(&m_providers->chat);
    NewsService &news = m_providers->news.service;
    // The wish is settled before the wait, from what the rows show now.
    const bool isWanted = !m_subscribedIds.contains(channelId);
    try {
        co_await news.subscribe(channelId, isWanted);
        // Only the shown state depends on this object; muting and loading the chats go on after it
        // is closed.
        if (life.isCurrent()) {
            if (isWanted)
                m_subscribedIds.insert(channelId);
            else
                m_subscribedIds.remove(channelId);
            refresh();
        }
        // Comes after the subscription was recorded, so a failure to mute is only logged and the
        // channel stays shown as followed.
        if (isWanted)
            co_await news.mute(channelId, true);
    } catch (const std::exception &error) {
        qWarning("[Search] channel %lld: %s", static_cast<long long>(channelId), error.what());
    }
    // Also runs after a failure, which brings the chat list up to date with whatever the service
    // did accept.
    if (chats)
        co_await chats->list().loadChats();
}
