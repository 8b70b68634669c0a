// Which message stands for a chat in the list: the newest that can be read, in its latest state.

#include "chat_list.h"
#include "database/database_service.h"
#include "preview_order.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"
#include "utils/background.h"

#include <QDebug>

static constexpr int messagesToSearch = 20;

// A message competes here for the row's preview. Without a row it goes to fetchUnlisted, even if
// it is a system message; with one, system messages are ignored. It loses only to a shown message
// that is readable, not recently deleted and ahead of it.
void ChatList::updateChatLastMessage(qint64 chatId, const Message &message)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return fetchUnlisted(chatId, message);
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
    showPreview(chatId, loaded ? *loaded : message, m_changes.now());
}

void ChatList::syncPreviewFromMessages(qint64 chatId, const MessageList &messages)
{
    const MessageStore &store = m_parts.messages;
    const MessagePtr newest = newestReadable(messages, [&store](qint64 messageId) { return store.isRecentlyDeleted(messageId); });
    const ChatPtr chat = m_table.find(chatId);
    if (!chat || !newest)
        return;
    // Order matters only when the shown message is readable, not deleted and not loaded. If such a
    // message is ahead of the newest loaded one, it stays; otherwise the newest loaded one is
    // shown.
    const auto &shown = chat->lastMessage;
    // The list may know a later one than those that are loaded.
    const bool isAbsent = shown && !shown->isSystem() && !store.isRecentlyDeleted(shown->id)
        && !store.findLoadedMessage(chatId, shown->id);
    if (!isAbsent || !isAhead(*shown, *newest))
        showPreview(chatId, *newest, m_changes.now());
}

// Rows are shared and constant, so a changed copy replaces the old one through put(), together
// with the number that says how old the knowledge is. An empty message clears the preview, and an
// equal one changes nothing.
void ChatList::showPreview(qint64 chatId, const std::optional<Message> &message, int asked)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat || chat->lastMessage == message)
        return;
    Chat changed = *chat;
    changed.lastMessage = message;
    put(std::make_shared<const Chat>(std::move(changed)), asked);
}

bool ChatList::patchChatLastMessageStatus(qint64 messageId, MessageStatus status)
{
    return patchPreview(messageId, [status](Message preview) {
        // A status doesn't go back: with 2 shown and 1 reported it stays 2, and patchPreview then
        // returns false because nothing changed.
        preview.status = std::max(preview.status, status);
        return preview;
    });
}

bool ChatList::patchPreview(qint64 messageId, const std::function<Message(const Message &)> &change)
{
    const ChatPtr chat = m_table.findByPreview(messageId);
    // Dereferencing the preview relies on findByPreview returning only chats that have one.
    const Message changed = chat ? change(*chat->lastMessage) : Message();
    if (!chat || changed == *chat->lastMessage)
        return false;
    showPreview(chat->id, changed, m_changes.now());
    return true;
}

void ChatList::replacePreview(qint64 chatId)
{
    const MessageStore &store = m_parts.messages;
    const MessagePtr newest = newestReadable(store.getAllMessages(chatId), [&store](qint64 messageId) {
        return store.isRecentlyDeleted(messageId);
    });
    if (newest) {
        showPreview(chatId, *newest, m_changes.now());
        return;
    }
    // The 0 means that no particular notice is looked for. It also lets findPreview change the row
    // before the service answers, and findPreviews clear it when nothing is found.
    m_awaitingPreview.insert(chatId, 0);
    inBackground(findPreviews());
}

QCoro::Task<> ChatList::findPreviews()
{
    const Turn session = m_parts.session.generation.current();
    while (!m_awaitingPreview.isEmpty()) {
        const qint64 chatId = m_awaitingPreview.cbegin().key();
        // The entry is taken before the wait, so a chat that is queued again meanwhile gets
        // another search.
        const qint64 noticeId = m_awaitingPreview.take(chatId);
        // Numbered before the wait, so that a preview which changes during the search can be told
        // from one the answer already knew.
        const int asked = m_changes.ask();
        const auto found = co_await findPreview(chatId, noticeId);
        if (!session.isCurrent())
            co_return;
        const ChatPtr chat = m_table.find(chatId);
        // Finding nothing behind a notice leaves the row as it is; with 0 the empty result goes on
        // and may clear the preview.
        if (!chat || (!found && noticeId != 0))
            continue;
        Chat answer = *chat;
        answer.lastMessage = found;
        showPreview(chatId, mergedPreview(chat, answer, asked), asked);
        m_parts.notify();
    }
}

// What is stored is enough when the notice is among it, and nobody may have got or read the message since. Else only the
// service knows, and until it answers a row whose message is gone shows the best that is here.
QCoro::Task<std::optional<Message>> ChatList::findPreview(qint64 chatId, qint64 noticeId)
{
    const Turn session = m_parts.session.generation.current();
    const auto newestOf = [this](const QList<Message> &messages) {
        const MessagePtr newest = newestReadable(shared(messages), [this](qint64 messageId) {
            return m_parts.messages.isRecentlyDeleted(messageId);
        });
        return newest ? std::optional(*newest) : std::nullopt;
    };
    const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, messagesToSearch);
    // Empty here means that the session is over, not that the chat has no messages. The caller
    // makes the same check and drops it.
    if (!session.isCurrent())
        co_return std::nullopt;
    const auto known = newestOf(stored);
    const ChatPtr chat = m_table.find(chatId);
    const bool isCurrent = known && !(chat && mayHaveComeFurther(*chat, *known));
    if (isCurrent && std::any_of(stored.cbegin(), stored.cend(), [=](const Message &message) { return message.id == noticeId; }))
        co_return known;
    if (noticeId == 0) {
        showPreview(chatId, known, m_changes.now());
        m_parts.notify();
    }
    try {
        const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, messagesToSearch);
        if (!session.isCurrent())
            co_return std::nullopt;
        // Noted only once a page has come, so a failed request doesn't count as having looked
        // behind this notice.
        m_noticesLookedBehind.insert(chatId, noticeId);
        co_return newestOf(page);
    } catch (const std::exception &error) {
        qInfo() << "[ChatProvider] no preview for chat" << chatId << error.what();
    }
    // After a failure the stored message is the best answer left, though its state may be behind.
    co_return known;
}
