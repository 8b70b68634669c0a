#include "message_stream.h"

#include "message_rows.h"

MessageStream::MessageStream(AccountDatabase &database, const MessagesRepository &repository, qint64 chatId)
    : m_database(&database), m_repository(&repository), m_chatId(chatId)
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
    const QList<Message> messages = co_await m_database->read([chatId = m_chatId, size](SQLite::Database &db) {
        return message_rows::newest(db, chatId, size);
    });
    if (turn.isCurrent())
        emit emitted(messages);
}
