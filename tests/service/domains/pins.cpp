/*
 * Keeps each chat's list of pinned messages, newest pin first, and reports changes to it. The
 * routes check the request and hand over to pin or unpin, which change chat.pins and then call
 * tell to journal the change and send it to the chat. A request whose key is already in the
 * journal changes nothing. Both also add a notice to the chat through m_world.messages, whereas
 * forget, for deleted messages, only reports the change.
 */
#include "pins.h"

#include "messages.h"

namespace standin {

namespace {

QJsonArray idList(const QList<Id> &ids)
{
    QJsonArray list;
    for (const Id id : ids)
        list << id;
    return list;
}

}

// Works on a copy, so the chat's shared list stays whole. The user must be a member of the chat
// and each pinned id must still be in chat.messages, since neither lookup is checked here.
QList<Id> pinsFor(const Chat &chat, Id user)
{
    QList<Id> pins = chat.pins;
    pins.removeIf([&](Id id) { return !chat.member(user)->sees(chat.messages.at(id)); });
    return pins;
}

Pins::Pins(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/chats/pins", [this](const Call &call) {
        QJsonObject pins;
        for (const auto &[id, chat] : m_world.chats) {
            const Member *member = chat.member(call.me);
            // The member test has to come first, because pinsFor dereferences the member. Chats
            // with nothing to show are left out of the answer altogether.
            const QList<Id> seen = member && !member->isBlocked ? pinsFor(chat, call.me) : QList<Id>();
            if (!seen.isEmpty())
                pins[QString::number(id)] = idList(seen);
        }
        return QJsonObject{{"pins", pins}};
    });
    router.add("POST", "/chats/{chat}/pin", [this](const Call &call) {
        const Chat &chat = m_world.chatOf(call);
        const Message &message = m_world.message(call.body["message_id"].toInteger());
        if (message.chat != chat.id)
            throw Refusal(404, "Message not found");
        pin(message.id, call.cause());
        return Answer();
    });
    router.add("DELETE", "/chats/{chat}/pin/{msg}", [this](const Call &call) {
        Chat &chat = m_world.chatOf(call);
        if (!chat.pins.contains(call.id("msg")))
            return Answer(204, QByteArray());
        unpin(chat, call.id("msg"), call.cause());
        return Answer();
    });
    router.add("DELETE", "/chats/{chat}/pin", [this](const Call &call) {
        Chat &chat = m_world.chatOf(call);
        Cause cause = call.cause();
        // Checked before the loop, so that a repeated request does not remove pins set since the
        // first one.
        if (m_world.journal.byKey(cause))
            return Answer();
        // Iterates over a copy because unpin removes from chat.pins. With pins 5 and 3, the event
        // for 5 carries the request's key and the one for 3 has none; with the key kept, unpin
        // would take 3 for a repeat and return early.
        for (const Id id : QList<Id>(chat.pins)) {
            unpin(chat, id, cause);
            cause.key.clear();              // it stands for all of them
        }
        return Answer();
    });
}

const Event &Pins::pin(Id id, const Cause &cause)
{
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    const Message &message = m_world.message(id);
    Chat &chat = m_world.chat(message.chat);
    // The limit applies to new pins only. In a full chat, a message that is already pinned can be
    // pinned again, which moves it to the front: pinning 3 in [5, 3] gives [3, 5].
    if (!chat.pins.contains(id) && chat.pins.size() >= 20)
        throw Refusal(422, "В чате может быть не больше 20 закреплённых сообщений");
    chat.pins.removeAll(id);
    chat.pins.prepend(id);
    const Event &event = tell(chat, "chat.pin.set", id, cause);
    m_world.messages->tell(chat, cause.user, "message_pinned", message.text.left(80));
    return event;
}

const Event &Pins::unpin(Chat &chat, Id id, const Cause &cause)
{
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    chat.pins.removeAll(id);
    const Event &event = tell(chat, "chat.pin.unset", id, cause);
    // The message may no longer be in the chat, in which case the notice has an empty text.
    const auto message = chat.messages.find(id);
    m_world.messages->tell(chat, cause.user, "message_unpinned",
                           message == chat.messages.end() ? QString() : message->second.text.left(80));
    return event;
}

void Pins::forget(Chat &chat, Id message)
{
    if (chat.pins.removeAll(message) > 0)
        tell(chat, "chat.pin.unset", message, {});
}

// Call this after chat.pins has changed, as message_ids carries the resulting list. The journal
// uses one type for setting and unsetting; only the name sent to the hub tells them apart.
const Event &Pins::tell(Chat &chat, const QString &name, Id message, const Cause &cause)
{
    const QJsonObject what{{"chat_id", chat.id}, {"message_id", message}, {"message_ids", idList(chat.pins)}};
    const Event &event = m_world.journal.add(chat, "message_pinned", what, cause);
    m_world.hub.toChat(chat, name, what, &event);
    return event;
}

}
