// How the service's answers join what is known here. Each tells of the moment when it was asked for.

#include "chat_list.h"
#include "preview_order.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

void ChatList::mergeChats(const QList<Chat> &chats, int asked)
{
    const bool isFirst = m_table.rows().isEmpty();
    QList<ChatPtr> listed, changed;
    QSet<qint64> ids;
    for (const Chat &server : chats) {
        const ChatPtr local = m_table.find(server.id);
        if (!local && m_changes.hasJoinedOrLeft(server.id, asked))
            continue;
        ChatPtr chat = std::make_shared<const Chat>(merged(local, server, asked));
        if (local && local->hasSameVisibleState(*chat))
            chat = local;
        else
            changed.append(chat);
        if (local)
            m_changes.note(*local, *chat, asked);
        else if (!isFirst)
            m_joining.insert(chat->id);
        m_deleted.remove(chat->id);
        listed.append(chat);
        ids.insert(server.id);
    }
    QList<ChatPtr> dropped;
    for (const ChatPtr &chat : m_table.rows()) {
        if (!ids.contains(chat->id))
            (m_changes.hasJoinedOrLeft(chat->id, asked) ? listed : dropped).append(chat);
    }
    if (changed.isEmpty() && dropped.isEmpty())
        return;
    m_table.assign(listed);
    m_writer.store(changed);
    for (const ChatPtr &chat : std::as_const(dropped)) {
        tellEnd(*chat, false);
        if (!chat->isPersonal())                        // left on another device
            m_parts.uploads.endUploadsOf(chat->id);
        m_parts.messages.dropChat(chat->id);
        if (!chat->isPersonal() || m_parts.session.activeChatId != chat->id)       // its page is told when it is deleted
            m_parts.services.socket.unsubscribeFromChat(chat->id);
        m_unread.forget(chat->id);
        storeAsRemoved(chat);
        emit m_parts.notices.nothingNewIn(chat->id);
    }
}

Chat ChatList::merged(const ChatPtr &local, Chat answer, int asked)
{
    answer.unreadCount = mergedUnread(local, answer, asked);
    answer.lastMessage = mergedPreview(local, answer, asked);
    if (!local)
        return answer;
    m_changes.keepNewer(answer, *local, asked);
    if (m_mutesUnderWay.contains(answer.id))
        answer.isMuted = local->isMuted;
    findChangedPeople(*local, answer);
    return answer;
}

// Messages show their names and pictures, too, and nobody told of these while this device was offline.
void ChatList::findChangedPeople(const Chat &local, const Chat &answer)
{
    if (local.members == answer.members)
        return;
    QHash<qint64, const User *> known;
    for (const User &member : local.members)
        known.insert(member.id, &member);
    for (const User &member : answer.members) {
        const User *before = known.value(member.id);
        if (!before || *before == member)
            continue;
        const UserPatch profile = UserPatch::of(member);
        if (profile.apply(*before) != *before)
            m_changedPeople.insert(member.id, profile);
        if (!before->avatar.isEmpty() && member.avatar.isEmpty())
            m_parts.memory.forgetUserInfo(member.id);           // it still has the picture
    }
}

void ChatList::tellChangedPeople()
{
    const UserPatches changed = std::exchange(m_changedPeople, {});
    if (!changed.isEmpty())
        emit m_parts.notices.profilesChanged(changed);
}

int ChatList::mergedUnread(const ChatPtr &local, const Chat &answer, int asked)
{
    const qint64 chatId = answer.id;
    const bool isWatched = answer.unreadCount > 0 && m_parts.session.isLookingAt(chatId);
    const bool isCertain = isWatched || m_unread.take(chatId, {
        .unread = answer.unreadCount,
        .upTo = answer.lastMessage ? answer.lastMessage->id : 0,
        .asked = asked,
        .readUpTo = m_parts.memory.readWatermark(chatId).value_or(0),
    });
    if (!isCertain)
        m_infoCalls.request(chatId);
    const int count = isWatched ? (local ? local->unreadCount : 0) : m_unread.count(chatId);
    if (count != answer.unreadCount) {
        const char *reason = isWatched ? "active" : count < answer.unreadCount ? "watermark" : "newer";
        unreadLog(u"MERGE clamp chat=%1 server=%2→%3 (%4)"_s.arg(chatId).arg(answer.unreadCount).arg(count)
                      .arg(QLatin1String(reason)));
    }
    return count;
}

std::optional<Message> ChatList::mergedPreview(const ChatPtr &local, const Chat &answer, int asked)
{
    const MessageStore &messages = m_parts.messages;
    std::optional<Message> shown = local ? local->lastMessage : std::nullopt;
    if (shown && (shown->isSystem() || messages.isRecentlyDeleted(shown->id)))
        shown.reset();
    const bool isNewer = shown && (shown->isTemporary() || m_changes.hasNewPreview(answer.id, asked));
    std::optional<Message> told = answer.lastMessage;
    if (told && told->isSystem())
        told = messageBehindNotice(answer, shown);
    if (!told)
        return isNewer ? shown : std::nullopt;
    told = m_parts.fetcher.withUntold(*told);
    if (shown && shown->id == told->id)
        shown->status = told->status = std::max(told->status, shown->status);
    if (messages.isGone(answer.id, told->id) || m_changes.hasLost(answer.id, told->id, asked))
        return shown;
    if (isNewer && (shown->id == told->id || isAhead(*shown, *told)))
        return shown;
    return told;
}

// A notice doesn't stand for a chat that has messages. Those here are enough when the notice is among them.
Message ChatList::messageBehindNotice(const Chat &answer, const std::optional<Message> &shown)
{
    const qint64 chatId = answer.id;
    const Message &notice = *answer.lastMessage;
    const MessageStore &messages = m_parts.messages;
    const MessagePtr newest = newestReadable(messages.getAllMessages(chatId), [&messages](qint64 messageId) {
        return messages.isRecentlyDeleted(messageId);
    });
    const bool isFound = newest || shown;
    const bool isComplete = isFound && messages.findLoadedMessage(chatId, notice.id);
    if (!isComplete && m_noticesLookedBehind.value(chatId) != notice.id)
        m_awaitingPreview.insert(chatId, notice.id);
    Message behind = shown.value_or(notice);
    if (newest && (!shown || !isAhead(*shown, *newest)))
        behind = *newest;
    if (mayHaveComeFurther(answer, behind))
        inBackground(m_parts.loader.refreshAfresh(chatId));
    return behind;
}

// An own message of which the service may know more by now. Who has read it is told in personal chats only.
bool ChatList::mayHaveComeFurther(const Chat &chat, const Message &message) const
{
    const ChatSession &session = m_parts.session;
    const MessageStatus last = chat.isPersonal() ? MessageStatus::read : MessageStatus::delivered;
    return session.isMe(message.userId) && !message.isTemporary() && !message.isSystem() && message.status < last
        && !chat.isSelfChat(session.currentUserId);
}

// Single chats

QCoro::Task<> ChatList::refreshChatInfo(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> fresh;
    QList<Chat> all;
    int asked = m_changes.ask();
    try {
        fresh = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo via getChatInfo failed:" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    if (fresh) {
        takeFreshInfo(*fresh, false, asked);
        co_return;
    }
    asked = m_changes.ask();
    try {
        all = co_await fetchChats();
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo fallback also failed:" << error.what();
        co_return;
    }
    if (!session.isCurrent())
        co_return;
    const auto found = std::find_if(all.cbegin(), all.cend(), [chatId](const Chat &chat) { return chat.id == chatId; });
    if (found != all.cend())
        takeFreshInfo(*found, true, asked);
    else                                        // left on another device
        takeServerChats(all, asked);
}

// A record that names more people than it counts is wrong about them.
void ChatList::takeFreshInfo(const Chat &fresh, bool isWhole, int asked)
{
    const ChatPtr local = m_table.find(fresh.id);
    if (!local)
        return;
    Chat chat = fresh;
    if (!isWhole) {
        if (fresh.membersCount && *fresh.membersCount < fresh.members.size())
            chat.members = local->members;
        chat.membersCount = fresh.membersCount.value_or(int(chat.members.size()));
    }
    chat = merged(local, chat, asked);
    put(std::make_shared<const Chat>(chat), asked);
    tellChangedPeople();
    if (chat.unreadCount == 0 && local->unreadCount > 0)
        cancelNotificationsOf(chat.id);
    takeUnseenReactions(fresh, asked);
    m_parts.notify();
    inBackground(findPreviews());
}

// Where reactions came or went since, only a new answer can tell what is left.
void ChatList::takeUnseenReactions(const Chat &answer, int asked)
{
    const bool isOutdated = m_changes.hasNewReaction(answer.id, asked);
    const bool hasUnseen = answer.unseenReactionsCount > 0;
    if (!isOutdated && !hasUnseen)
        m_parts.reactions.forgetUnseen(answer.id);
    else if (isOutdated && (hasUnseen || !m_parts.reactions.getUnseenReactionIds(answer.id).isEmpty()))
        m_infoCalls.request(answer.id);
}

// The first message of a chat that isn't in the list brings it there; so does the notice that somebody was added.

void ChatList::fetchUnlisted(qint64 chatId, const Message &message)
{
    const auto known = m_unlistedPreviews.constFind(chatId);
    const bool isFetching = known != m_unlistedPreviews.cend();
    if (!isFetching || !message.isSystem())
        m_unlistedPreviews.insert(chatId, message);
    if (!isFetching)
        fetchUnlistedChat(chatId);
}

QCoro::Task<> ChatList::fetchUnlistedChat(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    const int asked = m_changes.ask();
    std::optional<Chat> chat;
    std::exception_ptr failure;
    try {
        chat = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] ⚠️ Failed to fetch chat" << chatId << ":" << error.what();
        failure = std::current_exception();
    }
    if (!session.isCurrent())
        co_return;
    const Message message = m_unlistedPreviews.take(chatId);
    if (m_table.contains(chatId)) {
        updateChatLastMessage(chatId, message);
    } else if (failure) {
        noteRefusal(asked, failure);            // the list holds that chat, too
    } else if (chat && !chat->isRemovedFromGroup && !m_changes.hasJoinedOrLeft(chatId, asked)) {
        Chat listed = merged(nullptr, *chat, asked);
        const auto &told = listed.lastMessage;
        if (!told || (!message.isSystem() && (told->isSystem() || !isAhead(*told, message))))
            listed.lastMessage = message;
        put(std::make_shared<const Chat>(listed), asked);
        m_parts.services.socket.subscribeToChat(chatId);
        inBackground(findPreviews());
    }
    m_parts.notify();
}
