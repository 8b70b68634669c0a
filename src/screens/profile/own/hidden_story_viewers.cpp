/*
 * Lets the user choose who is kept from seeing their stories. Loading, searching and toggling
 * change m_list, and refresh then shows it in two places: the chosen people in m_hidden and those
 * to pick from in m_offered. beginEditing gathers the candidates, search asks for more once typing
 * pauses, and endEditing drops whatever search is under way. Loads and searches are numbered by
 * turns, so a late answer to an older one changes nothing.
 */
#include "hidden_story_viewers.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "screens/settings/errand.h"
#include "services/stories/stories_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

static constexpr milliseconds typingPause{300};

// Returns the state that was asked for, and only after the request has gone through: if it throws,
// the exception passes on to whoever awaits this.
static QCoro::Task<bool> sendHidden(StoriesService &stories, qint64 userId, bool isHidden)
{
    auto request = isHidden ? stories.addHiddenFrom(userId) : stories.removeHiddenFrom(userId);
    co_await request;
    co_return isHidden;
}

void HiddenStoryViewers::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->nicknames, &NicknameProvider::changed, this, &HiddenStoryViewers::refresh);
    inBackground(load());
}

QCoro::Task<> HiddenStoryViewers::load()
{
    const Turn load = m_loads.next();
    std::optional<QList<User>> people;
    try {
        people = co_await m_providers->stories.service.getHiddenFrom();
    } catch (const std::exception &failure) {
        qWarning("[Profile] those who see no stories are not known: %s", failure.what());
    }
    // Stands behind the catch so that a failed load is dropped as well when a newer one has begun;
    // otherwise it would reset m_isKnown.
    if (!load.isCurrent())
        co_return;
    for (const User &person : people.value_or(QList<User>())) {
        if (m_switches.contains(person.id))                 // what the user did is newer
            continue;
        m_list.know(person);
        m_list.choose(person.id, true);
    }
    // After a failure the loop had nobody to go through, and this stays false, which makes the
    // next beginEditing load again.
    m_isKnown = people.has_value();
    m_isLoading = false;
    refresh();
}

bool HiddenStoryViewers::isMe(const User &person) const
{
    return person.id == m_providers->chat.session().currentUserId;
}

void HiddenStoryViewers::beginEditing()
{
    if (!m_isKnown)                         // else nobody could be taken off the list
        inBackground(load());
    m_query.clear();
    m_list.keepChosenOnly();
    QList<User> people = m_providers->contacts.contacts();
    for (const ChatPtr &chat : m_providers->chat.list().chats()) {
        if (chat->isPersonal())
            people += chat->members;
    }
    // Personal chats can have the user among their members, hence the test. Through as_const the
    // loop doesn't detach the shared list.
    for (const User &person : std::as_const(people)) {
        if (!isMe(person))
            m_list.know(person);
    }
    refresh();
}

void HiddenStoryViewers::endEditing()
{
    m_pause.stop();
    // The new turn is not kept: taking it is enough to make a find that is still waiting stale.
    m_searches.next();
    m_isSearching = m_hasSearchFailed = false;
}

void HiddenStoryViewers::search(const QString &text)
{
    // Must come first: it stops the pause and the request of the previous text, but also clears
    // m_isSearching, which is set below.
    endEditing();
    m_query = text.trimmed();
    m_isSearching = !m_query.isEmpty();
    m_list.setFound({});                    // for another text
    // When "an" becomes "ann" within 300 ms, the first pause is stopped and only "ann" is asked
    // for. An empty text asks nothing.
    if (m_isSearching)
        m_pause.start(typingPause, [this] { inBackground(find()); });
    refresh();
}

QCoro::Task<> HiddenStoryViewers::find()
{
    const Turn search = m_searches.next();
    ContactProvider &contacts = m_providers->contacts;
    co_await contacts.searchGlobal(m_query);
    // The results are read from the provider, not returned by the call, so after a newer search
    // they might belong to another text.
    if (!search.isCurrent())
        co_return;
    QList<User> found = contacts.searchResults();
    found.removeIf([this](const User &person) { return isMe(person); });
    m_list.setFound(found);
    m_hasSearchFailed = contacts.hasSearchFailed();
    m_isSearching = false;
    refresh();
}

// The closures hold the person or the id by value, because the switch stays in m_switches long
// after the argument is gone.
OptimisticSwitch::Ends HiddenStoryViewers::switchOf(const User &person)
{
    return {.shown = [this, id = person.id] { return m_list.isChosen(id); },
            .show = [this, person](bool isHidden) {
                m_list.know(person);        // a refusal may come when the list has been made anew
                m_list.choose(person.id, isHidden);
                refresh();
            },
            .send = [this, id = person.id](bool isHidden) { return sendHidden(m_providers->stories.service, id, isHidden); }};
}

void HiddenStoryViewers::toggle(qint64 userId)
{
    // try_emplace adds a switch only at the first toggle; later ones for the same person get the
    // one already there. Its entry also keeps load from overwriting the choice. An id the list
    // doesn't know is ignored.
    if (const std::optional<User> person = m_list.person(userId))
        inBackground(Errand::flip(Errand(qmlEngine(this)), m_switches.try_emplace(userId, switchOf(*person)).first->second));
}

void HiddenStoryViewers::refresh()
{
    QList<ListedPerson> hidden;
    for (const User &person : m_list.chosen())
        hidden.append({person.id, person.name, person.fullAvatarUrl()});
    m_hidden.show(hidden);
    // During a search m_offered keeps its earlier rows; find clears m_isSearching before it
    // refreshes, so that they are replaced then. The chosen people are shown anew in either case.
    if (!m_isSearching)                     // else nobody sees the rows
        m_offered.show(m_list.listed(m_query, [this](const User &person) { return m_providers->nicknames.displayName(person.id, person.name); }));
    emit changed();
}
