/*
 * Reads the newest messages of one chat, as many as the repository's window allows, and emits them
 * at the start and again when the chat or its window changes.
 */
#include "message_stream.h"

#include "message_rows.h"

MessageStream::MessageStream(AccountDatabase &database, const MessagesRepository &repository, qint64 chatId, int firstPage)
    : m_database(&database), m_repository(&repository), m_chatId(chatId), m_firstPage(firstPage)
{
    connect(&database, &AccountDatabase::messagesChanged, this, [this](const QSet<qint64> &chatIds) {
        if (chatIds.contains(m_chatId))
            refresh();
    });
    connect(&repository, &MessagesRepository::windowChanged, this, [this](qint64 chatId) {
        if (chatId == m_chatId)
            refresh();
    });
    connect(&repository, &MessagesRepository::disposed, this, &WatchedQuery::close);
    refresh();
}

QCoro::Task<> MessageStream::run(Turn turn)
{
    if (!m_database || !m_repository)
        co_return;
    const int size = m_repository->windowSizeFor(m_chatId);
    // Spent by the first run, so even if that turn is outdated the next one reads the whole
    // window.
    const int first = std::exchange(m_firstPage, 0);
    const int count = first > 0 ? std::min(first, size) : size;
    const QList<Message> messages = co_await m_database->read([chatId = m_chatId, count](SQLite::Database &db) {
        return message_rows::newest(db, chatId, count);
    });
    if (!turn.isCurrent())
        co_return;
    // With a window of 50 and a first page of 15, 15 messages lead to a second, full read; 9 mean
    // the chat has no more.
    if (count < size && messages.size() == count)
        refresh();                              // there may be more
    emit emitted(messages);
}
