/*
 * Sets and removes reactions to messages and keeps track of those an author has not seen. react
 * changes the message, updates the author's unseenReactions, journals the event, sends it to the
 * chat and may ask for a push. The seen route clears the caller's entry for a message and informs
 * that user's clients.
 */
#include "reactions.h"

#include "pushes.h"
#include "service/world/records.h"

namespace standin {

Reactions::Reactions(World &world)
    : m_world(world)
{
    world.router.add("POST", "/messages/{msg}/react", [this](const Call &call) {
        const Message &message = m_world.messageOf(call);
        if (call.text("emoji").isEmpty())
            throw Refusal::field("emoji", "The emoji field is required.");
        react(message.id, call.text("emoji"), Toggle, call.cause());
        return QJsonObject{{"reactions", reactionRecords(m_world, message, call.me)}};
    });
    world.router.add("POST", "/chats/{chat}/reactions/seen", [this](const Call &call) {
        Chat &chat = m_world.chatOf(call);
        const Id id = call.body["message_id"].toInteger();
        chat.member(call.me)->unseenReactions.remove(id);
        QJsonObject what{{"chat_id", chat.id}, {"message_ids", QJsonArray{id}}, {"device_id", call.device}};
        m_world.hub.toUser(call.me, "chat.reaction.seen", what);
        return Answer();
    });
}

const Event &Reactions::react(Id id, const QString &emoji, Wish wish, const Cause &cause)
{
    if (const Event *done = m_world.journal.byKey(cause))
        return *done;
    Message &message = m_world.message(id);
    Chat &chat = m_world.chat(message.chat);
    const auto isOwn = [&](const Reaction &r) { return r.user == cause.user; };
    // Must be worked out before the list changes. A user has at most one reaction per message:
    // with "A" set, toggling "B" replaces it, while toggling "A" again removes it. A removal that
    // names an emoji the user has not set leaves the list alone.
    const bool hadIt = std::any_of(message.reactions.begin(), message.reactions.end(),
                                   [&](const Reaction &r) { return isOwn(r) && r.emoji == emoji; });
    const bool isAdded = wish == Add || (wish == Toggle && !hadIt);
    if (isAdded || hadIt)
        message.reactions.removeIf(isOwn);
    if (isAdded)
        message.reactions << Reaction{cause.user, emoji};

    Member *author = chat.member(message.user);
    const bool isByOther = author && message.user != cause.user;
    // Authors' own reactions never count as unseen. When the last reaction goes, the whole entry
    // goes; otherwise the user is taken out only while others remain in it, so with 7 and 9
    // waiting, a withdrawal by 7 leaves 9.
    if (isByOther && isAdded)
        author->unseenReactions[id] << cause.user;
    else if (isByOther && message.reactions.isEmpty())
        author->unseenReactions.remove(id);
    else if (isByOther && author->unseenReactions.value(id).size() > 1)
        author->unseenReactions[id].remove(cause.user);

    // Built after the change, without a viewer, because the same record goes to the whole chat.
    const QJsonObject what{{"message_id", id}, {"user_id", cause.user}, {"reactions", reactionRecords(m_world, message)}};
    const Event &event = m_world.journal.add(chat, "message_reacted", what, cause);
    m_world.hub.toChat(chat, "message.reaction", what, &event);
    // Withdrawing a reaction sends no push, nor does reacting to one's own message.
    if (isByOther && isAdded)
        m_world.pushes->reacted(chat, message, cause.user, emoji);
    return event;
}

}
