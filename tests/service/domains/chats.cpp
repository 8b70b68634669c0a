/*
 * Serves the requests about whole chats: listing, opening, muting, pinning, clearing and removing.
 * The chats live in the world, and what one person sees of a chat is held in their Member record,
 * so hiding or clearing it for one person moves marks there and leaves the messages to the others.
 * Clearing or deleting for everybody goes through dropMessages, which first unties the messages
 * from locations, storage and the message index. The world's locations, files and groups must
 * therefore be in place before such requests come.
 */
#include "chats.h"

#include "files.h"
#include "groups.h"
#include "locations.h"
#include "service/world/records.h"

namespace standin {

Chats::Chats(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/chats", [this](const Call &call) { return list(call.me); });
    router.add("GET", "/chats/{chat}", [this](const Call &call) {
        return chatRecord(m_world, m_world.chatOf(call), call.me);
    });
    router.add("GET", "/chats/unread-count", [this](const Call &call) { return QJsonObject{{"unread", unread(call.me)}}; });
    router.add("POST", "/chats", [this](const Call &call) {
        return chatRecord(m_world, personal(call.me, m_world.user(call.body["user_id"].toInteger()).id), call.me);
    });
    router.add("DELETE", "/chats/{chat}", [this](const Call &call) { return remove(call); });
    router.add("POST", "/chats/{chat}/clear", [this](const Call &call) {
        clear(m_world.chatOf(call), call.flag("for_all"), call.cause());
        return Answer();
    });
    // A toggle: no wanted state is read from the request, so sending it twice restores the first
    // one. The member is used unchecked, which relies on chatOf giving a chat that the caller
    // belongs to.
    router.add("POST", "/chats/{chat}/mute", [this](const Call &call) {
        Chat &chat = m_world.chatOf(call);
        Member &member = *chat.member(call.me);
        member.isMuted = !member.isMuted;
        const QJsonObject state{{"chat_id", chat.id}, {"is_muted", member.isMuted}};
        m_world.hub.toUser(call.me, "chat.muted", state);
        return state;
    });
    // The list sent replaces the old one whole and in its own order, so an empty or absent
    // chat_ids unpins everything.
    router.add("PUT", "/chats/pinned", [this](const Call &call) {
        QList<Id> &pinned = m_world.user(call.me).pinnedChats;
        pinned.clear();
        for (const QJsonValue id : call.body["chat_ids"].toArray())
            pinned << id.toInteger();
        m_world.hub.toUser(call.me, "chats.pinned", {{"chat_ids", call.body["chat_ids"]}});
        return Answer();
    });
}

Chat &Chats::personal(Id one, Id other)
{
    // A chat that this person took off the list is still found, since leaveList keeps the member.
    // It is listed again for them alone; the other's list stays as it is.
    for (auto &[id, chat] : m_world.chats) {
        if (chat.isPersonal() && chat.member(one) && chat.companion(one) == other)
            return chat.member(one)->isListed = true, chat;
    }
    Chat &chat = add("personal", {}, 0);
    join(chat, one);
    // Members are keyed by user, so in a chat with oneself the second join meets the same entry.
    join(chat, other);
    return chat;
}

Chat &Chats::add(const QString &type, const QString &name, Id creator)
{
    Chat chat;
    chat.id = m_world.newId();
    chat.type = type;
    chat.name = name;
    chat.creator = creator;
    chat.createdAt = m_world.deadlines.time();
    // The reference is to the stored chat, not to the local one, so callers change what the world
    // holds.
    return m_world.chats[chat.id] = chat;
}

Member &Chats::join(Chat &chat, Id user)
{
    Member &member = chat.members[user];
    member.user = user;
    // Both marks start at the newest message, so nothing said before lies past the read mark.
    // Joining again moves them forward for somebody who is a member already.
    member.joinedAfter = member.readUpTo = chat.lastMessageId();
    return member;
}

QJsonArray Chats::list(Id user) const
{
    QJsonArray list;
    for (const auto &[id, chat] : m_world.chats) {
        if (const Member *member = chat.member(user); member && member->isListed && !member->isBlocked)
            list << chatRecord(m_world, chat, user);
    }
    return list;
}

int Chats::unread(Id user) const
{
    int count = 0;
    for (const auto &[id, chat] : m_world.chats) {
        const Member *member = chat.member(user);
        // The same chats as in list(), less the muted ones and the channels.
        if (member && member->isListed && !member->isBlocked && !member->isMuted && chat.type != u"channel")
            count += unreadCount(chat, user);
    }
    return count;
}

Answer Chats::remove(const Call &call)
{
    if (const Chat &left = m_world.chat(call.id("chat")); left.type == "channel" && !left.member(call.me))
        return {};                          // who has unsubscribed has it in no list any more
    Chat &chat = m_world.chatOf(call);
    // A group goes for everybody when its manager removes it, whatever for_all says; a personal
    // chat does so only with the flag. Somebody who doesn't manage the group just leaves it.
    const bool isForAll = chat.isGroup() ? chat.isManagedBy(call.me) : chat.isPersonal() && call.flag("for_all");
    if (isForAll)
        erase(chat);
    else if (chat.isGroup())
        m_world.groups->leave(chat, call.me);
    else
        leaveList(chat, call.cause());
    return {};
}

// The person stays a member, which lets personal() bring the chat back later. With 40 as the last
// message, both marks become 40, and only message 41 and later ones lie past them.
void Chats::leaveList(Chat &chat, const Cause &cause)
{
    Member &member = *chat.member(cause.user);
    member.isListed = false;
    member.clearedUpTo = member.readUpTo = chat.lastMessageId();
    m_world.journal.addFor(cause.user, chat, "chat_cleared_for_me", {}, cause);
}

// The order matters: members are told while the chat still exists, and room is given back while
// Files can find the chat to lower its storageUsed. References to the chat are dead afterwards.
void Chats::erase(Chat &chat)
{
    m_world.hub.toChat(chat, "chat.deleted", {{"chat_id", chat.id}});
    dropMessages(chat);
    // The id is copied, because the chat that holds it is destroyed by this call.
    m_world.chats.erase(Id(chat.id));
}

void Chats::dropMessages(Chat &chat)
{
    // This has to run before the messages are cleared: their ids, senders and sizes say what to
    // stop, whom to give room back to and what to drop from the index.
    for (const auto &[id, message] : chat.messages) {
        m_world.locations->stop(id);
        m_world.files->giveBack(chat.payer(message.user), message.storage);
        m_world.chatByMessage.erase(id);
    }
    chat.messages.clear();
    chat.pins.clear();
    for (auto &[id, member] : chat.members)
        member.unseenReactions.clear();
}

const Event &Chats::clear(Chat &chat, bool forAll, const Cause &cause)
{
    // A request repeated with the same key gets the event of the first one, and messages written
    // in between survive.
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    if (forAll && !chat.isPersonal() && !chat.isManagedBy(cause.user))
        throw Refusal(403, "Only administrators clear a group for everybody");
    // Taken before the journal gets this clearing, so the bounds describe the state that was
    // cleared. The journal stores them alone; the live notice adds the chat and the flag.
    const QJsonObject bounds{{"cleared_until_seq", chat.seq}, {"cleared_until_event_id", m_world.journal.lastId()}};
    QJsonObject data = bounds;
    data["chat_id"] = chat.id;
    data["for_all"] = forAll;
    if (!forAll) {
        Member &member = *chat.member(cause.user);
        member.clearedUpTo = member.readUpTo = chat.lastMessageId();
        member.unseenReactions.clear();
        const Event &event = m_world.journal.addFor(cause.user, chat, "chat_cleared_for_me", bounds, cause);
        m_world.hub.toUser(cause.user, "chat.cleared", data, &event);
        return event;
    }
    dropMessages(chat);
    const Event &event = m_world.journal.add(chat, "chat_cleared_for_all", bounds, cause);
    m_world.hub.toChat(chat, "chat.cleared", data, &event);
    return event;
}

}
