/*
 * Passes chats to the database in batches: store() only fills m_waiting while a write runs, and
 * run() flushes it when the last one ends.
 */
#include "chat_writer.h"

#include "database/database_service.h"

void ChatWriter::store(const ChatPtr &chat)
{
    m_waiting.insert(chat->id, chat);
    if (!isWriting())
        flush();
}

void ChatWriter::store(const QList<ChatPtr> &chats)
{
    for (const ChatPtr &chat : chats)
        m_waiting.insert(chat->id, chat);
    if (!isWriting())
        flush();
}

void ChatWriter::remove(qint64 chatId)
{
    // Else a waiting copy would bring the chat back after the delete.
    m_waiting.remove(chatId);
    run(m_database.deleteChat(chatId));
}

void ChatWriter::flush()
{
    if (m_waiting.isEmpty())
        return;
    QList<Chat> chats;
    chats.reserve(m_waiting.size());
    for (const ChatPtr &chat : std::exchange(m_waiting, {}))
        chats.append(*chat);
    run(m_database.upsertChats(chats));
}

QCoro::Task<> ChatWriter::run(QCoro::Task<> writing)
{
    const Turn life = m_life.current();
    // A count, as remove() and flush() can start a write beside a running one.
    ++m_running;
    co_await writing;
    if (!life.isCurrent())
        co_return;
    --m_running;
    if (onWritten)
        onWritten();
    if (!isWriting())
        flush();
}
