/*
 * Writes, lists, edits, deletes and forwards the messages of chats. A request to write becomes a
 * Draft, write() checks the right to write and makes a Message of it, and add() gives that an id,
 * stores it in the chat and in chatByMessage, and announces it. A change goes into the journal
 * first, and the event that comes back goes along with the hub's message. write(), edit() and
 * remove() begin by asking the journal for an event with the same cause and return it if there is
 * one, so a repeated request does not change things twice.
 */
#include "messages.h"

#include "contacts.h"
#include "files.h"
#include "focus.h"
#include "locations.h"
#include "pins.h"
#include "pushes.h"
#include "reads.h"
#include "service/world/records.h"

namespace standin {

namespace {

// A live place goes on as the place that it was: nobody follows it from there.
QJsonArray forwarded(QJsonArray attachments)
{
    for (QJsonValueRef entry : attachments) {
        QJsonObject attached = entry.toObject();
        for (const char *key : {"live", "active", "expires_at", "track", "destination", "checkpoint"})
            attached.remove(key);
        // entry refers into the array that was passed by value, so this changes the copy and
        // leaves the original message's attachments alone.
        entry = attached;
    }
    return attachments;
}

}

Messages::Messages(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/chats/{chat}/messages", [this](const Call &call) { return page(call); });
    router.add("POST", "/chats/{chat}/messages", [this](const Call &call) {
        return write(draftOf(call)).payload["message"].toObject();
    });
    router.add("PUT", "/chats/{chat}/messages/{msg}", [this](const Call &call) {
        edit(m_world.messageOf(call).id, call.text("text"), call.body["custom_emoji"], call.cause());
        return messageRecord(m_world, m_world.messageOf(call), call.me);
    });
    router.add("DELETE", "/messages/{msg}", [this](const Call &call) {
        remove(m_world.messageOf(call).id, call.flag("for_all"), call.cause());
        return QJsonObject{{"deleted", true}};
    });
    router.add("POST", "/messages/forward", [this](const Call &call) { return forward(call); });
    router.add("POST", "/messages/{msg}/report", [this](const Call &call) {
        m_world.messageOf(call);
        return Answer();
    });
}

Draft Messages::draftOf(const Call &call)
{
    const Chat &chat = m_world.chatOf(call);
    const QJsonObject meta = call.body["meta"].toObject();
    if (meta.contains("story_reply")) {
        const Id author = meta["story_reply"]["author_id"].toInteger();
        if (!chat.isPersonal() || author != chat.companion(call.me))
            throw Refusal(422, "A story is answered in the chat with its author");
    }
    Draft draft{chat.id, call.cause(), call.text("text")};
    draft.replyTo = call.body["reply_to_id"].toInteger();
    draft.meta = meta;
    draft.stickerPath = call.text("sticker_path");
    // A sticker may come without text; without a sticker, text that is empty or only spaces is
    // refused.
    if (!draft.stickerPath.isEmpty())
        draft.type = "sticker";
    else if (draft.text.trimmed().isEmpty())
        throw Refusal::field("text", "The text field is required.");
    return draft;
}

QJsonArray Messages::page(const Call &call) const
{
    const Chat &chat = m_world.chatOf(call);
    const Member &member = *chat.member(call.me);
    const Id before = call.query("before_id").toLongLong();
    const int limit = call.query("limit").isEmpty() ? 50 : call.query("limit").toInt();
    QList<const Message *> newestFirst;
    // The reversed lower_bound() starts at the message just below before_id: with ids 3, 5 and 8,
    // before 8 gives 5, then 3. Without before_id it starts at the newest.
    auto it = std::make_reverse_iterator(before > 0 ? chat.messages.lower_bound(before) : chat.messages.end());
    for (; it != chat.messages.rend() && newestFirst.size() < limit; ++it) {
        // Messages that the member does not see do not count towards the limit, so a page falls
        // short of it only when the chat has no more to show.
        if (member.sees(it->second))
            newestFirst << &it->second;
    }
    QJsonArray list;
    for (auto message = newestFirst.rbegin(); message != newestFirst.rend(); ++message)
        list << messageRecord(m_world, **message, call.me);
    return list;
}

void Messages::checkMayWrite(const Chat &chat, Id user) const
{
    const Member *member = chat.member(user);
    if (!member || member->isBlocked)
        throw Refusal(403, "You are not a member of this chat");
    if (member->isSilenced || ((chat.isBroadcast || chat.type == u"channel") && !chat.isManagedBy(user)))
        throw Refusal(403, "Вам запрещено писать в этот чат");
    const Id other = chat.companion(user);
    // A block in either direction stops a personal chat for both.
    if (chat.isPersonal() && (m_world.contacts->hasBlocked(other, user) || m_world.contacts->hasBlocked(user, other)))
        throw Refusal(403, "This person takes no messages from you");
}

const Event &Messages::write(const Draft &draft)
{
    if (const Event *done = m_world.journal.byKey(draft.cause))
        return *done;
    Chat &chat = m_world.chat(draft.chat);
    checkMayWrite(chat, draft.cause.user);
    Message message;
    message.user = draft.cause.user;
    message.text = draft.text;
    message.type = draft.type;
    // A reply to something that is not in this chat, or is deleted by now, is written as an
    // ordinary message.
    message.replyTo = chat.messages.contains(draft.replyTo) ? draft.replyTo : 0;
    message.createdAt = draft.at;
    message.attachments = draft.attachments;
    message.honeycomb = draft.honeycomb;
    message.forwardedFrom = draft.forwardedFrom;
    message.mediaGroupId = draft.mediaGroupId;
    message.stickerPath = draft.stickerPath;
    message.storage = draft.storage;
    message.meta = draft.meta;
    if (!draft.cause.key.isEmpty())
        message.meta["client_op_id"] = draft.cause.key;
    return add(chat, message, draft.cause);
}

const Event &Messages::add(Chat &chat, Message message, const Cause &cause)
{
    message.id = m_world.newId();
    message.chat = chat.id;
    if (!message.createdAt.isValid())
        message.createdAt = m_world.deadlines.time();
    if (!message.honeycomb.isEmpty())
        message.honeycomb["message_id"] = message.id;
    // Stored before the calls below, as reads->read() is given only the chat and the id.
    chat.messages[message.id] = message;
    m_world.chatByMessage[message.id] = chat.id;
    QList<Id> lookers;
    QJsonArray readers;
    for (auto &[id, member] : chat.members) {
        member.isListed = true;
        // The author does not count as looking. The others who look are named in
        // auto_read_by_user_ids at once, but read() runs for them only after the event is sent, so
        // the message is announced before it is marked as read.
        const bool isLooking = id != message.user && m_world.focus->looksAt(id, chat.id);
        if (isLooking)
            lookers << id;
        if (isLooking || message.reads.contains(id))
            readers << id;
    }
    const QJsonObject record = messageRecord(m_world, message);
    const QJsonObject payload{{"message_id", message.id}, {"created_at", record["created_at"]}, {"message", record}};
    const Event &event = m_world.journal.add(chat, "message_created", payload, cause);
    m_world.hub.toChat(chat, "message.sent", {{"message", record}, {"auto_read_by_user_ids", readers}}, &event);
    // The event is still returned after these calls, so the journal must not move it if they add
    // others.
    for (const Id id : lookers)
        m_world.reads->read(chat, message.id, {id});
    m_world.pushes->written(chat, message);
    if (onAdded)
        onAdded(message);
    return event;
}

void Messages::tell(Chat &chat, Id user, const QString &action, const QString &target)
{
    Message message;
    message.user = user;
    message.type = "system";
    message.meta = {{"action", action}, {"user_name", m_world.user(user).name}};
    if (!target.isEmpty())
        message.meta["target_name"] = target;
    // Goes past write() and its checkMayWrite(), so a member who may not write can still be the
    // one a system message tells of.
    add(chat, message, {user});
}

const Event &Messages::edit(Id id, const QString &text, const QJsonValue &customEmoji, const Cause &cause)
{
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    Message &message = m_world.message(id);
    if (message.user != cause.user)
        throw Refusal(403, "Only the author changes a message");
    message.text = text;
    message.editedAt = m_world.deadlines.time();
    // An empty array takes the emoji away, a filled one replaces them, and anything else, such as
    // a missing field, leaves them as they were.
    if (customEmoji.isArray() && customEmoji.toArray().isEmpty())
        message.meta.remove("custom_emoji");
    else if (customEmoji.isArray())
        message.meta["custom_emoji"] = customEmoji;

    QJsonObject record = messageRecord(m_world, message);
    // Given even when empty, so that receivers learn that the emoji were taken away.
    record["custom_emoji"] = message.meta["custom_emoji"].toArray();
    Chat &chat = m_world.chat(message.chat);
    const Event &event = m_world.journal.add(chat, "message_edited", {{"message_id", id}, {"message", record}}, cause);
    m_world.hub.toChat(chat, "message.edited", {{"message", record}}, &event);
    return event;
}

const Event &Messages::remove(Id id, bool forAll, const Cause &cause)
{
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    Message &message = m_world.message(id);
    Chat &chat = m_world.chat(message.chat);
    const QJsonObject what{{"message_id", id}, {"chat_id", chat.id}};
    if (!forAll) {
        // The message stays in the chat for the others, and the event goes to this user alone.
        message.hiddenFrom << cause.user;
        const Event &event = m_world.journal.addFor(cause.user, chat, "message_deleted_for_me", what, cause);
        m_world.hub.toUser(cause.user, "message.deleted_for_me", what, &event);
        return event;
    }
    // In a personal chat either side may delete a message for both, whoever wrote it.
    if (!chat.isPersonal() && message.user != cause.user && !chat.isManagedBy(cause.user))
        throw Refusal(403, "Only the author and administrators delete a message for everybody");
    if (const auto author = chat.member(message.user))
        author->unseenReactions.remove(id);
    // These need the message still in place: stop() stores the ended state through chatByMessage,
    // and giveBack() is given the message's size. After erase() the reference is dead, so the
    // event uses the ids copied above.
    m_world.locations->stop(id);
    m_world.files->giveBack(chat.payer(message.user), message.storage);
    chat.messages.erase(id);
    m_world.chatByMessage.erase(id);
    const Event &event = m_world.journal.add(chat, "message_deleted", what, cause);
    m_world.hub.toChat(chat, "message.deleted", what, &event);
    m_world.pins->forget(chat, id);
    return event;
}

Answer Messages::forward(const Call &call)
{
    for (const QJsonValue target : call.body["chat_ids"].toArray()) {
        for (const QJsonValue id : call.body["message_ids"].toArray()) {
            const Message &original = m_world.message(id.toInteger());
            const Chat &source = m_world.chat(original.chat);
            if (!source.member(call.me) || !m_world.chat(target.toInteger()).member(call.me))
                throw Refusal(403, "You are not a member of this chat");
            const auto known = m_world.users.find(original.user);       // none for the posts of a channel
            const User author = known == m_world.users.end() ? User() : known->second;
            // The cause has no key: with one key for the whole request, the second write() would
            // return the event of the first message instead of writing. storage stays 0 too, so
            // deleting the copy gives back no bytes of the original.
            Draft draft{target.toInteger(), {call.me, {}, call.device}, original.text, original.type};
            draft.attachments = forwarded(original.attachments);
            draft.honeycomb = original.honeycomb;
            draft.stickerPath = original.stickerPath;
            draft.meta = original.meta;
            draft.meta.remove("client_op_id");
            // A message that was forwarded before keeps its first source, so a chain of forwards
            // names where it began.
            draft.forwardedFrom = original.forwardedFrom;
            if (draft.forwardedFrom.isEmpty()) {
                draft.forwardedFrom = {{"user_id", author.id}, {"user_name", author.name},
                    {"user_avatar", author.avatar}, {"message_id", original.id}, {"chat_id", source.id},
                    {"chat_name", source.name}, {"chat_avatar", source.avatar}, {"chat_type", source.type},
                    {"is_private_group", source.isGroup() && !source.isPublic}, {"is_searchable", author.isSearchable}};
            }
            write(draft);
        }
    }
    return {};
}

}
