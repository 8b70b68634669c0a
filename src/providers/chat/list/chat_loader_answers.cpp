// How the service's answers join what is known here. Each tells of the moment when it was asked for.

#include "chat_changes.h"
#include "chat_list.h"
#include "chat_loader.h"
#include "chat_previews.h"
#include "providers/chat/chat_ends.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/public_profiles.h"
#include "read_marks.h"
#include "utils/background.h"

// Builds the rows in the order of the answer and keeps the local object where nothing visible
// differs. What was joined or left after the request is decided by what is known here, not by the
// answer.
void ChatLoader::mergeChats(const QList<Chat> &chats, int asked)
{
    const bool isFirst = m_parts.list.table().rows().isEmpty();
    QList<ChatPtr> listed, changed;
    QSet<qint64> ids;
    for (const Chat &server : chats) {
        const ChatPtr local = m_parts.list.getChat(server.id);
        // One has left this chat since the request, or joined and left it; the older answer
        // mustn't bring it back.
        if (!local && m_parts.changes.hasJoinedOrLeft(server.id, asked))
            continue;
        ChatPtr chat = std::make_shared<const Chat>(merged(local, server, asked));
        m_parts.previews.lookBehindNotice(server);
        if (local && local->hasSameVisibleState(*chat))
            chat = local;
        else
            changed.append(chat);
        // Chats of the first list aren't marked as joining, since an empty table says nothing
        // about which of them are new.
        if (local)
            m_parts.changes.note(*local, *chat, asked);
        else if (!isFirst)
            m_joining.insert(chat->id);
        m_parts.ends.noteListed(chat->id);
        listed.append(chat);
        ids.insert(server.id);
    }
    QList<ChatPtr> dropped;
    for (const ChatPtr &chat : m_parts.list.table().rows()) {
        // With rows 1, 2 and 3 and an answer of 1 and 3, chat 2 is dropped, unless it was joined
        // or left since the request; then it is kept behind the others.
        if (!ids.contains(chat->id))
            (m_parts.changes.hasJoinedOrLeft(chat->id, asked) ? listed : dropped).append(chat);
    }
    if (changed.isEmpty() && dropped.isEmpty())
        return;
    // The rows are replaced first, so endUnlisted runs when the dropped chats are no longer among
    // them.
    m_parts.list.assign(listed, changed);
    for (const ChatPtr &chat : std::as_const(dropped))
        m_parts.ends.endUnlisted(chat);
}

Chat ChatLoader::merged(const ChatPtr &local, Chat answer, int asked)
{
    answer.unreadCount = m_parts.reads.merged(local, answer, asked);
    answer.lastMessage = m_parts.previews.merged(local, answer, asked);
    if (!local)
        return answer;
    m_parts.changes.keepNewer(answer, *local, asked);
    // The answer may not know of a mute that is still being sent, so the local value stays until
    // that is done.
    if (m_parts.list.isMuteUnderWay(answer.id))
        answer.isMuted = local->isMuted;
    // This only gathers the differences, while the old row is still at hand. The caller has to
    // send them with tellChangedPeople.
    findChangedPeople(*local, answer);
    return answer;
}

// Messages show their names and pictures, too, and nobody told of these while this device was offline.
void ChatLoader::findChangedPeople(const Chat &local, const Chat &answer)
{
    if (local.members == answer.members)
        return;
    // The pointers lead into local.members, which outlives this map.
    QHash<qint64, const User *> known;
    for (const User &member : local.members)
        known.insert(member.id, &member);
    for (const User &member : answer.members) {
        const User *before = known.value(member.id);
        // Somebody new to the chat has no earlier state in this row to compare with.
        if (!before || *before == member)
            continue;
        const UserPatch profile = UserPatch::of(member);
        // Only what the patch carries counts. If the two records differ in something else,
        // applying it changes nothing and nobody is told.
        if (profile.apply(*before) != *before)
            m_changedPeople.insert(member.id, profile);
        if (!before->avatar.isEmpty() && member.avatar.isEmpty())
            m_parts.profiles.forgetUserInfo(member.id);           // it still has the picture
    }
}

void ChatLoader::tellChangedPeople()
{
    // Emptied before the signal, so a merge set off by a listener gathers into a fresh set.
    const UserPatches changed = std::exchange(m_changedPeople, {});
    if (!changed.isEmpty())
        emit m_parts.notices.profilesChanged(changed);
}

// A record that names more people than it counts is wrong about them.
void ChatLoader::takeFreshInfo(const Chat &fresh, bool isWhole, int asked)
{
    const ChatPtr local = m_parts.list.getChat(fresh.id);
    if (!local)
        return;
    Chat chat = fresh;
    if (!isWhole) {
        // A record that counts 3 but names 5 keeps the local members and the count of 3. One that
        // names 5 without a count gets 5.
        if (fresh.membersCount && *fresh.membersCount < fresh.members.size())
            chat.members = local->members;
        chat.membersCount = fresh.membersCount.value_or(int(chat.members.size()));
    }
    chat = merged(local, chat, asked);
    m_parts.list.put(std::make_shared<const Chat>(chat), asked);
    tellChangedPeople();
    if (chat.unreadCount == 0 && local->unreadCount > 0)
        m_parts.reads.cancelNotificationsOf(chat.id);
    takeUnseenReactions(fresh, asked);
    m_parts.notify();
    inBackground(m_parts.previews.findPreviews());
}

// Where reactions came or went since, only a new answer can tell what is left.
void ChatLoader::takeUnseenReactions(const Chat &answer, int asked)
{
    // A current answer without unseen reactions clears those known here. An outdated one is asked
    // for again if either side has some; if neither has, there is nothing to settle.
    const bool isOutdated = m_parts.changes.hasNewReaction(answer.id, asked);
    const bool hasUnseen = answer.unseenReactionsCount > 0;
    if (!isOutdated && !hasUnseen)
        m_parts.reactions.forgetUnseen(answer.id);
    else if (isOutdated && (hasUnseen || !m_parts.reactions.getUnseenReactionIds(answer.id).isEmpty()))
        m_infoCalls.request(answer.id);
}

void ChatLoader::noteLostReaction(qint64 chatId)
{
    // Noted first, so that takeUnseenReactions treats answers to earlier requests as outdated.
    m_parts.changes.noteReaction(chatId);
    if (const ChatPtr chat = m_parts.list.getChat(chatId); chat && chat->unseenReactionsCount > 0)
        m_infoCalls.request(chatId);
}
