/*
 * Picks the message shown on a chat's row and keeps it current as messages arrive, change or
 * vanish. Changes made here pass through showPreview(), which puts a changed copy of the chat into
 * the list. Where only a notice or nothing readable is at hand, the chat goes into m_awaited, and
 * findPreviews() works that off, looking first in the database and then asking the service. What
 * it finds passes through merged(), which weighs it against changes made since the question.
 */
#include "chat_previews.h"

#include "chat_changes.h"
#include "chat_list.h"
#include "chat_loader.h"
#include "database/database_service.h"
#include "preview_order.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "utils/background.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

static constexpr int messagesToSearch = 20;

// Who was added is told by name alone.
bool ChatPreviews::tellsOfReturn(const Message &notice, const Chat &chat, std::optional<qint64> userId)
{
    // Who joined is the notice's userId. For an addition the target name must match the member
    // entry of the user, so there a chat whose members lack the user gives false.
    if (notice.systemAction() == "member_joined"_L1)
        return notice.userId == userId;
    const auto isAdded = [&](const User &member) { return member.id == userId && member.name == notice.systemTargetName(); };
    return notice.systemAction() == "member_added"_L1 && std::any_of(chat.members.begin(), chat.members.end(), isAdded);
}

void ChatPreviews::updateChatLastMessage(qint64 chatId, const Message &message)
{
    // Noted before the chat is looked up, so that a notice for an unlisted chat counts too once
    // the chat is listed.
    if (message.isSystem())
        m_noticesTold.insert(chatId, message.id);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat)
        return m_parts.chatLoader.fetchUnlisted(chatId, message);
    if (message.isSystem())
        return;
    const MessageStore &store = m_parts.messages;
    const auto &shown = chat->lastMessage;
    const MessagePtr loaded = store.findLoadedMessage(chatId, message.id);
    const bool isJustWritten = message.isTemporary() && loaded;     // and so the newest, however slow this machine's clock is
    if (shown && !isJustWritten && !shown->isSystem() && !store.isRecentlyDeleted(shown->id)) {
        const MessagePtr present = store.findLoadedMessage(chatId, shown->id);      // it may have moved since
        if (isAhead(present ? *present : *shown, message))
            return;
    }
    showPreview(chatId, loaded ? *loaded : message, m_parts.changes.now());
}

void ChatPreviews::syncPreviewFromMessages(qint64 chatId, const MessageList &messages)
{
    const MessageStore &store = m_parts.messages;
    const MessagePtr newest = newestReadable(messages, [&store](qint64 messageId) { return store.isRecentlyDeleted(messageId); });
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || !newest)
        return;
    const auto &shown = chat->lastMessage;
    // The list may know a later one than those that are loaded.
    const bool isAbsent = shown && !shown->isSystem() && !store.isRecentlyDeleted(shown->id)
        && !store.findLoadedMessage(chatId, shown->id);
    // A shown message that is loaded is replaced without comparing times, which also brings in its
    // latest state; a readable one that isn't loaded stays if it is later.
    if (!isAbsent || !isAhead(*shown, *newest))
        showPreview(chatId, *newest, m_parts.changes.now());
}

void ChatPreviews::showPreview(qint64 chatId, const std::optional<Message> &message, int asked)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || chat->lastMessage == message)
        return;
    Chat changed = *chat;
    changed.lastMessage = message;
    m_parts.list.put(std::make_shared<const Chat>(std::move(changed)), asked);
}

bool ChatPreviews::patchChatLastMessageStatus(qint64 messageId, MessageStatus status)
{
    return patchPreview(messageId, [status](Message preview) {
        // The status only rises, so a lower one that arrives late makes no change and
        // patchPreview() returns false.
        preview.status = std::max(preview.status, status);
        return preview;
    });
}

bool ChatPreviews::patchPreview(qint64 messageId, const std::function<Message(const Message &)> &change)
{
    const ChatPtr chat = m_parts.list.table().findByPreview(messageId);
    const Message changed = chat ? change(*chat->lastMessage) : Message();
    if (!chat || changed == *chat->lastMessage)
        return false;
    showPreview(chat->id, changed, m_parts.changes.now());
    return true;
}

void ChatPreviews::replacePreview(qint64 chatId)
{
    const MessageStore &store = m_parts.messages;
    const MessagePtr newest = newestReadable(store.getAllMessages(chatId), [&store](qint64 messageId) {
        return store.isRecentlyDeleted(messageId);
    });
    if (newest) {
        showPreview(chatId, *newest, m_parts.changes.now());
        return;
    }
    // Nothing loaded can take its place, so findPreviews() looks further; with 0 an empty result
    // may clear the row.
    m_awaited.insert(chatId, 0);
    inBackground(findPreviews());
}

// It may have been told, and the message before it not: neither what is loaded nor what is stored shows that.
void ChatPreviews::lookBehindNotice(const Chat &listed)
{
    const auto &last = listed.lastMessage;
    if (last && last->isSystem() && m_noticesTold.value(listed.id) == last->id)
        m_awaited.insert(listed.id, last->id);
}

QCoro::Task<> ChatPreviews::findPreviews()
{
    const Turn session = m_parts.session.generation.current();
    while (!m_awaited.isEmpty()) {
        const qint64 chatId = m_awaited.cbegin().key();
        // Taken out before the wait: a second run started meanwhile won't search for the same
        // entry, and a chat entered anew during the wait gets another turn.
        const qint64 noticeId = m_awaited.take(chatId);
        // Fixed before the search, so that merged() can tell whether the preview changed while it
        // ran.
        const int asked = m_parts.changes.ask();
        const auto found = co_await findPreview(chatId, noticeId);
        if (!session.isCurrent())
            co_return;
        const ChatPtr chat = m_parts.list.getChat(chatId);
        // Nothing found behind a notice leaves the row alone. With noticeId 0 it goes on, and
        // merged() then clears the preview unless a newer one is there.
        if (!chat || (!found && noticeId != 0))
            continue;
        Chat answer = *chat;
        answer.lastMessage = found;
        showPreview(chatId, merged(chat, answer, asked), asked);
        m_parts.notify();
    }
}

// What is stored is enough when the notice came with it, and nobody may have got or read the message since. Else only the
// service knows, and until it answers a row whose message is gone shows the best that is here. Of a chat that the user was
// out of nothing stored counts: it may have been cleared meanwhile.
QCoro::Task<std::optional<Message>> ChatPreviews::findPreview(qint64 chatId, qint64 noticeId)
{
    const Turn session = m_parts.session.generation.current();
    const auto newestOf = [this](const QList<Message> &messages) {
        const MessagePtr newest = newestReadable(shared(messages), [this](qint64 messageId) {
            return m_parts.messages.isRecentlyDeleted(messageId);
        });
        return newest ? std::optional(*newest) : std::nullopt;
    };
    const bool isLost = m_parts.loader.lostChats().contains(chatId);
    const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, messagesToSearch);
    if (!session.isCurrent())
        co_return std::nullopt;
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat)
        co_return std::nullopt;
    const auto known = isLost ? std::nullopt : newestOf(stored);
    const bool isCurrent = known && !mayHaveComeFurther(*chat, *known);
    // Without a noted notice value() gives 0, so noticeId 0 fails here and the service is asked.
    // Otherwise the stored message serves only if the notice wasn't noted as coming alone and is
    // itself stored.
    if (isCurrent && m_noticesTold.value(chatId) != noticeId && leadsTo(stored, noticeId, *known, *chat))
        co_return known;
    if (noticeId == 0) {
        showPreview(chatId, known, m_parts.changes.now());
        m_parts.notify();
    }
    try {
        const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, messagesToSearch);
        if (!session.isCurrent())
            co_return std::nullopt;
        // Marked only once the page is here: after a failed fetch the notice still counts as not
        // looked behind and can be asked about again.
        m_noticesLookedBehind.insert(chatId, noticeId);
        // Another notice may have been noted during the wait; that one must stay.
        if (m_noticesTold.value(chatId) == noticeId)
            m_noticesTold.remove(chatId);
        co_return newestOf(page);
    } catch (const std::exception &error) {
        qInfo() << "[ChatProvider] no preview for chat" << chatId << error.what();
        if (session.isCurrent())
            m_parts.chatLoader.noteRefusal(std::current_exception());
    }
    co_return known;
}

// Whether the stored messages hold all between that one and the notice.
bool ChatPreviews::leadsTo(const QList<Message> &stored, qint64 noticeId, const Message &known, const Chat &chat) const
{
    const auto isNotice = [=](const Message &message) { return message.id == noticeId; };
    // With message 10 known, notice 12 to look behind and a notice 11 that tells of the user's
    // return, the answer is false: messages from the time away may be missing between them.
    return std::any_of(stored.begin(), stored.end(), isNotice) && std::none_of(stored.begin(), stored.end(), [&](const Message &message) {
        return message.id > known.id && tellsOfReturn(message, chat, m_parts.session.currentUserId);
    });
}

std::optional<Message> ChatPreviews::merged(const ChatPtr &local, const Chat &answer, int asked)
{
    const MessageStore &messages = m_parts.messages;
    std::optional<Message> shown = local ? local->lastMessage : std::nullopt;
    if (shown && (shown->isSystem() || messages.isRecentlyDeleted(shown->id)))
        shown.reset();
    // The local message can outweigh the answer only if it is temporary or its preview changed
    // after the question.
    const bool isNewer = shown && (shown->isTemporary() || m_parts.changes.hasNewPreview(answer.id, asked));
    std::optional<Message> told = answer.lastMessage;
    if (told && told->isSystem())
        told = messageBehindNotice(answer, shown);
    if (!told)
        return isNewer ? shown : std::nullopt;
    told = m_parts.fetcher.withUntold(*told);
    // Both sides hold the same message: the higher status goes to both, so it survives whichever
    // is returned.
    if (shown && shown->id == told->id)
        shown->status = told->status = std::max(told->status, shown->status);
    // The answer may name a message that has gone since. With nothing local to show, the chat is
    // queued for findPreviews(), which merged() doesn't start itself.
    if (messages.isGone(answer.id, told->id) || m_parts.changes.hasLost(answer.id, told->id, asked)) {
        if (!shown)
            m_awaited.insert(answer.id, 0);
        return shown;
    }
    // If the local preview isn't newer than the question, the answer wins even when its message is
    // earlier.
    if (isNewer && (shown->id == told->id || isAhead(*shown, *told)))
        return shown;
    return told;
}

// A notice doesn't stand for a chat that has messages. Those here are enough when the notice is among them.
Message ChatPreviews::messageBehindNotice(const Chat &answer, const std::optional<Message> &shown)
{
    const qint64 chatId = answer.id;
    const Message &notice = *answer.lastMessage;
    const MessageStore &messages = m_parts.messages;
    const MessagePtr newest = newestReadable(messages.getAllMessages(chatId), [&messages](qint64 messageId) {
        return messages.isRecentlyDeleted(messageId);
    });
    const bool isFound = newest || shown;
    const bool isComplete = isFound && messages.findLoadedMessage(chatId, notice.id);
    // A notice already looked behind isn't queued again, or listings that end in it would keep
    // causing fetches.
    if (!isComplete && m_noticesLookedBehind.value(chatId) != notice.id)
        m_awaited.insert(chatId, notice.id);
    // With nothing readable here the notice itself is returned, until a search finds more.
    Message behind = shown.value_or(notice);
    if (newest && (!shown || !isAhead(*shown, *newest)))
        behind = *newest;
    if (mayHaveComeFurther(answer, behind))
        inBackground(m_parts.loader.refreshAfresh(chatId));
    return behind;
}

// An own message of which the service may know more by now. Who has read it is told in personal chats only.
bool ChatPreviews::mayHaveComeFurther(const Chat &chat, const Message &message) const
{
    const ChatSession &session = m_parts.session;
    const MessageStatus last = chat.isPersonal() ? MessageStatus::read : MessageStatus::delivered;
    // In a group a delivered message is final, while in a personal chat anything short of read
    // counts as open.
    return session.isMe(message.userId) && !message.isTemporary() && !message.isSystem() && message.status < last
        && !chat.isSelfChat(session.currentUserId);
}

void ChatPreviews::reset()
{
    m_awaited.clear();
    m_noticesLookedBehind.clear();
    m_noticesTold.clear();
}
