/*
 * Offers people to add to a group: the user's contacts and, once something is typed, those whom
 * the global search finds. Changes of the contacts, the query or the choice lead to refresh(),
 * which builds all rows anew. addChosen() sends the choice and tells how it ended. The contact
 * provider outlives this object, so its search is cleared at the start and at the end.
 */
#include "member_choice.h"

#include "config/api_config.h"
#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "screens/groups/group_notices.h"
#include "utils/background.h"
#include "utils/dead_media_urls.h"

using namespace std::chrono_literals;

MemberChoice::~MemberChoice()
{
    // Nothing was connected if the component was never completed.
    if (!m_contacts)
        return;
    // Disconnected first, so that no change signal from clearing the search can call refresh() on
    // an object that is being destroyed.
    m_contacts->disconnect(this);
    m_contacts->clearSearch();
}

void MemberChoice::componentComplete()
{
    // Set before the base class completes, since refresh() uses it without a check.
    m_contacts = &providers().contacts;
    m_contacts->clearSearch();              // others leave what they have found
    connect(m_contacts, &ContactProvider::changed, this, &MemberChoice::refresh);
    GroupFollower::componentComplete();
}

void MemberChoice::refresh()
{
    const ChatPtr chat = group();
    const QHash<qint64, QString> avatars = avatarsInChats();
    // Starts with the members and grows with each person met below, so nobody is offered who is in
    // the group already or listed twice.
    QSet<qint64> known;
    for (const User &member : chat->members)
        known.insert(member.id);

    QList<MemberCandidate> rows;
    // The heading goes to the first row that is really added and is emptied by that, so a section
    // without rows has none.
    const auto list = [&](const QList<User> &people, bool areContacts, QString heading) {
        for (const User &person : people) {
            if (known.contains(person.id))
                continue;
            // Noted before the query is tried, so a contact never turns up among the global
            // results.
            known.insert(person.id);
            if (areContacts && !matches(person))
                continue;
            const QString nickname = providers().nicknames.nickname(person.id);
            rows.append({.id = person.id,
                         .name = nickname.isNull() ? person.name : nickname,
                         .ownName = nickname.isNull() ? QString() : person.name,
                         .avatarUrl = avatars.value(person.id, DeadMediaUrls::avatarUrl(person.avatar)),
                         .heading = std::exchange(heading, {}),
                         .isContact = areContacts,
                         .isChosen = m_chosen.contains(person.id)});
        }
    };
    list(m_contacts->contacts(), true, m_query.isEmpty() ? QString() : texts().get<"contacts">());
    const qsizetype contactCount = rows.size();
    if (!m_query.isEmpty())
        list(m_contacts->searchResults(), false, texts().get<"globalSearch">());

    // Counts as searching only until the first global result is there: with 4 matching contacts, 4
    // rows mean waiting and 5 don't.
    m_isSearching = !m_query.isEmpty() && m_contacts->isSearching() && rows.size() == contactCount;
    m_rows.show(rows);
    emit changed();
}

bool MemberChoice::matches(const User &contact) const
{
    // Relies on search() having put the query in lower case. A missing nickname is null and
    // matches nothing.
    const QStringList known{contact.name, contact.phone, contact.zid, providers().nicknames.nickname(contact.id)};
    return m_query.isEmpty() || std::ranges::any_of(known, [this](const QString &text) { return text.toLower().contains(m_query); });
}

// Those of personal chats are kept up to date, and may be newer than the contacts'.
QHash<qint64, QString> MemberChoice::avatarsInChats() const
{
    QHash<qint64, QString> avatars;
    for (const ChatPtr &chat : providers().chat.list().chats()) {
        const User *other = chat->isPersonal() ? chat->otherMember(providers().chat.session().currentUserId) : nullptr;
        if (other && !other->avatar.isEmpty())
            avatars.insert(other->id, ApiConfig::mediaAddress(other->avatar));
    }
    return avatars;
}

void MemberChoice::search(const QString &text)
{
    const QString wanted = text.trimmed();
    m_query = wanted.toLower();
    m_pause.stop();
    // The contacts are filtered at once by refresh(), but the service is asked only after half a
    // second without typing; each new text stops the pause of the one before.
    if (wanted.isEmpty())
        m_contacts->clearSearch();
    else
        m_pause.start(500ms, [this, wanted] { inBackground(m_contacts->searchGlobal(wanted)); });
    refresh();
}

bool MemberChoice::hasSearchFailed() const
{
    // QML may read this before componentComplete() has set the provider.
    return m_contacts && m_contacts->hasSearchFailed();
}

void MemberChoice::toggle(qint64 userId)
{
    // The choice stays as it was sent until the answer is there.
    if (m_isAdding)
        return;
    if (!m_chosen.removeOne(userId))
        m_chosen.append(userId);
    refresh();
}

void MemberChoice::add()
{
    if (!m_chosen.isEmpty() && !m_isAdding)
        inBackground(addChosen());
}

QCoro::Task<> MemberChoice::addChosen()
{
    const Turn life = m_life.current();
    const GroupNotices notices(*this);
    m_isAdding = true;
    emit changed();
    const GroupActions::Outcome outcome = co_await actions().addGroupMembers(chatId(), m_chosen);
    const bool areAdded = outcome == GroupActions::Outcome::Done;
    // Told before `life` is checked, so the user hears of it even if the page has been left.
    notices.tell(outcome);
    if (!life.isCurrent())
        co_return;
    // After a success m_isAdding stays true, which keeps the choice locked and prevents a second
    // sending. After a failure it is free again, with the same people chosen.
    m_isAdding = m_isDone = areAdded;
    emit changed();
    if (areAdded)
        emit added();
}
