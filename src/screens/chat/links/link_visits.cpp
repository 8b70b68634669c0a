/*
 * Decides where a link to a person or a group leads, and carries out the joining. visit() opens
 * what it can through the chat door and returns false when a card or a question has to come first;
 * cardOf() and join() serve those next steps. enter() and askToJoin() then talk to the service,
 * have the handle resolved again and report a refusal through the linked places.
 */
#include "link_visits.h"

#include "chat_door.h"
#include "l10n/texts.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/links/linked_places.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/groups/group_service.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "utils/background.h"

LinkVisits::LinkVisits(SessionProviders &providers, AppToast &toast, const Texts &texts, ChatDoor &door)
    : m_providers(providers), m_toast(toast), m_texts(texts), m_door(door)
{
}

bool LinkVisits::visit(const LinkedPlace &place)
{
    if (place.isPerson)
        return openPerson(place);
    // The place may be an older answer, so the chat list is asked too: with isMember false, a
    // group that is listed and not marked as removed still opens.
    const ChatPtr group = m_providers.chat.list().getChat(place.id);
    const bool isIn = place.isMember || (group && !group->isRemovedFromGroup);      // perhaps only since it was asked for
    if (isIn && place.id != 0) {
        m_door.open(place.id);
    } else if (place.hasAsked && !place.isPublic) {
        m_toast.show(fixedText<"joinRequestPending">());
        inBackground(m_providers.linkedPlaces.resolve(place.handle));       // it may have been turned down
    } else {
        return false;
    }
    return true;
}

// True means that no card is needed: a chat was opened, or the service named nobody (id 0). A
// known person without a chat gives false, and so does the user's own link when there is neither a
// chat id nor a self chat.
bool LinkVisits::openPerson(const LinkedPlace &place)
{
    const ChatPtr notes = m_providers.chat.list().selfChat();
    if (place.chatId != 0)
        m_door.open(place.chatId);
    else if (place.id == m_providers.chat.session().currentUserId && notes)
        m_door.open(notes->id);
    else
        return place.id == 0;
    return true;
}

// No chat is made until the user wants to write: it would tell the other person who has followed the link.
CardSubject LinkVisits::cardOf(const LinkedPlace &person) const
{
    CardSubject subject{.user = {.id = person.id, .name = person.name, .zid = person.zid, .avatar = person.avatar, .videoAllowed = false},
                        .contactStatus = person.isContact ? QStringLiteral("accepted") : QStringLiteral("none")};
    // The callback may run after the place or the door is gone, so it copies the id and holds the
    // door by a QPointer.
    subject.onWrite = [door = QPointer(&m_door), userId = person.id] {
        if (door)
            door->openWith(userId);
    };
    return subject;
}

void LinkVisits::join(const LinkedPlace &place)
{
    if (place.id != 0)
        inBackground(place.isPublic ? enter(place) : askToJoin(place));
}

// Takes the place by value: the coroutine goes on after join() has returned, when the caller's
// reference may no longer hold.
QCoro::Task<> LinkVisits::enter(LinkedPlace place)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    ChatList &list = m_providers.chat.list();
    LinkedPlaces &places = m_providers.linkedPlaces;
    // Fetched before the wait, like the two references above, because this object may be gone
    // after it.
    const QString refusal = m_texts.get<"couldNotJoin">();
    bool isIn = false;
    try {
        co_await m_providers.engine.groupService.joinGroup(place.id);
        // Set before the list is loaded, so that a failed load doesn't pass for a refused entry.
        // The load comes before the door is asked, which can then find the group in the list.
        isIn = true;
        if (session.isCurrent())
            co_await list.loadChats();
    } catch (const std::exception &error) {
        qInfo("the group %lld can't be joined: %s", static_cast<long long>(place.id), error.what());
    }
    if (!session.isCurrent())
        co_return;
    inBackground(places.resolve(place.handle));             // its card says so from now on
    // A refusal is sent even when this object's life is over, as it needs just locals; the door is
    // reached through a member, so life has to be current.
    if (!isIn)
        emit places.refused(place.id, refusal);
    else if (life.isCurrent())
        m_door.open(place.id, true);
}

QCoro::Task<> LinkVisits::askToJoin(LinkedPlace place)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    LinkedPlaces &places = m_providers.linkedPlaces;
    const QString failure = m_texts.get<"couldNotAskToJoin">();
    QString refusal;
    try {
        co_await m_providers.engine.groupService.requestJoinGroup(place.id);
    } catch (const ApiException &error) {
        // A message containing "уже" ("already") is passed on in the service's own words; other
        // errors become the general failure text.
        const bool isPending = error.message.contains(QStringLiteral("уже"), Qt::CaseInsensitive);
        refusal = isPending ? error.message : failure;
    } catch (const std::exception &) {
        refusal = failure;
    }
    if (!session.isCurrent())
        co_return;
    inBackground(places.resolve(place.handle));
    // Null marks success, since refusal is set in the catch blocks alone.
    if (!refusal.isNull())
        emit places.refused(place.id, refusal);
    else if (life.isCurrent())
        m_toast.show(fixedText<"joinRequestSent">());
}
