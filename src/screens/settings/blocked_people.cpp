/*
 * Shows the known blocked people at once, then loads them from the service and follows each change
 * of the contacts. Unblocking runs as an Errand, so its outcome is told even after the dialog has
 * closed.
 */
#include "blocked_people.h"

#include "errand.h"
#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/session_providers.h"
#include "utils/background.h"

void BlockedPeople::classBegin()
{
    m_contacts = &engineObject<SessionProviders>(qmlEngine(this))->contacts;
    connect(m_contacts, &ContactProvider::changed, this, &BlockedPeople::refresh);
    refresh();
    inBackground(load());
}

QCoro::Task<> BlockedPeople::load()
{
    const Turn dialog = m_life.current();
    const bool isKnown = co_await m_contacts->loadBlockedUsers();
    // The object may be gone after the wait, so no member is touched before this check.
    if (!dialog.isCurrent())
        co_return;
    m_isLoading = false;
    m_isKnown = isKnown;
    emit loaded();
}

void BlockedPeople::refresh()
{
    QList<ListedPerson> people;
    for (const User &user : m_contacts->blockedUsers()) {
        // Someone released in this dialog stays out of the rows, even if the contacts still list
        // them.
        if (!m_released.contains(user.id))
            people.append({user.id, user.name, user.fullAvatarUrl()});
    }
    m_rows.show(people);
}

void BlockedPeople::unblock(qint64 userId)
{
    inBackground(release(userId));
}

QCoro::Task<> BlockedPeople::release(qint64 userId)
{
    const Errand errand(qmlEngine(this));
    const Turn dialog = m_life.current();
    const bool isReleased = co_await m_contacts->unblockUser(userId);
    if (!errand.counts())
        co_return;
    if (!isReleased)
        errand.complain(errand.texts().get<"personStaysBlocked">());
    else if (dialog.isCurrent())
        m_released.insert(userId);
    // The chats are loaded again after a refusal too, as long as the errand counts.
    co_await errand.providers().chat.list().loadChats();
}
