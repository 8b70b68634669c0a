/*
 * Tracks how far each member has read a chat, and which messages have reached or been read by
 * whom. A read walks the messages past the member's stored position, stamps them, moves the
 * position on and leaves an event in the journal. A delivery only marks messages and tells the
 * chat, and receipts are answered from the stamps that reads leave.
 */
#include "reads.h"

#include "service/world/records.h"

namespace standin {

Reads::Reads(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/chats/{chat}/read", [this](const Call &call) {
        read(m_world.chatOf(call), 0, call.cause(), call.text("socket_id"));
        return Answer();
    });
    router.add("POST", "/chats/{chat}/delivered", [this](const Call &call) {
        deliver(m_world.chatOf(call), call.me, call.text("socket_id"));
        return Answer();
    });
    router.add("GET", "/chats/{chat}/messages/{msg}/reads", [this](const Call &call) { return receipts(call); });
}

const Event &Reads::read(Chat &chat, Id upTo, const Cause &cause, const QString &socket)
{
    // A repeated key gets its first event back before anything is stamped or sent again.
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    Member &member = *chat.member(cause.user);
    const Id end = upTo > 0 ? upTo : chat.lastMessageId();
    const QDateTime now = m_world.deadlines.time();
    QJsonArray ids;
    // Starts after the stored position: at 10 with an end of 14 it looks at ids 11 to 14, with an
    // end below 10 at none.
    for (auto it = chat.messages.upper_bound(member.readUpTo); it != chat.messages.end() && it->first <= end; ++it) {
        if (it->second.user == cause.user || !member.sees(it->second))
            continue;
        it->second.reads[cause.user] = now;
        ids << it->first;
    }
    // The position also passes the messages skipped above, and an older end can't move it back.
    member.readUpTo = qMax(member.readUpTo, end);

    const QJsonObject what{{"chat_id", chat.id}, {"user_id", cause.user}, {"message_ids", ids}, {"read_at", timeText(now)}};
    QJsonObject own{{"chat_id", chat.id}, {"up_to_message_id", end}};
    if (!cause.device.isEmpty())
        own["device_id"] = cause.device;
    m_world.hub.toUser(cause.user, "chat.read", own, nullptr, socket);
    // Static because the caller gets a reference. A keyed read is recorded even without ids, so
    // that a repetition finds it.
    static const Event nothing;
    if (ids.isEmpty() && cause.key.isEmpty())
        return nothing;
    const Event &event = m_world.journal.add(chat, "message_read", what, cause);
    m_world.hub.toChat(chat, "message.read", what, &event, socket);
    return event;
}

void Reads::deliver(Chat &chat, Id user, const QString &socket)
{
    for (auto &[id, message] : chat.messages) {
        if (message.user == user || message.deliveredTo.contains(user))
            continue;
        // Taken before the user is added: the status before this delivery decides whether the chat
        // is told.
        const bool isNews = message.status() == u"sent";
        message.deliveredTo << user;
        if (isNews)
            m_world.hub.toChat(chat, "message.status", {{"message_id", id}, {"status", "delivered"}}, nullptr, socket);
    }
}

QJsonObject Reads::receipts(const Call &call) const
{
    const Chat &chat = m_world.chatOf(call);
    const Message &message = m_world.messageOf(call);
    QJsonArray reads;
    for (auto [user, time] : message.reads.asKeyValueRange()) {
        const User &reader = m_world.user(user);
        reads << QJsonObject{{"user_id", user}, {"user_name", reader.name}, {"user_avatar", reader.avatar},
                             {"read_at", timeText(time)}};
    }
    // The author is no reader: 5 members give 4 while the author is among them, and 5 once the
    // author has left.
    const qint64 others = qint64(chat.members.size()) - (chat.member(message.user) ? 1 : 0);
    return {{"reads", reads}, {"total_members", others}, {"read_count", reads.size()}};
}

}
