/*
 * Hands the store's messages of one chat to the row model, once at construction and again whenever
 * the provider signals a change.
 */
#include "message_list_model.h"

#include "message_store.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/sending/temp_reconciler.h"

MessageListModel::MessageListModel(ChatProvider &chats, qint64 chatId, QObject *parent)
    : SnapshotModel(parent), m_chats(chats), m_chatId(chatId)
{
    connect(&chats, &ChatProvider::changed, this, &MessageListModel::update);
    update();
}

qint64 MessageListModel::formerId(const Message &message) const
{
    // 0 means that no temporary id is known for this message.
    return m_chats.temps().tempIdForReal(message.id).value_or(0);
}

void MessageListModel::update()
{
    const MessageList messages = m_chats.messages().getMessages(m_chatId);
    Snapshot rows;
    rows.reserve(size_t(messages.size()));
    // The rows are pointers into `messages`, which therefore has to live until show() returns.
    for (const MessagePtr &message : messages)
        rows.push_back(&message);
    show(rows);
}
