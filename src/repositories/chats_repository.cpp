/*
 * Emits the whole chat list at the start and after writes to db_chats, counting changes until a
 * queued call reads them.
 */
#include "chats_repository.h"

ChatStream::ChatStream(AccountDatabase &database)
    : m_database(&database), m_reader(std::make_shared<chat_rows::ListReader>())
{
    connect(&database, &AccountDatabase::tablesChanged, this, [this](const QSet<QString> &tables) {
        if (!tables.contains(QStringLiteral("db_chats")))
            return;
        ++m_changes;
        QMetaObject::invokeMethod(this, [this] {            // whoever wrote goes on first
            // Three changes before the queue runs make one refresh: the first call takes 3, the
            // others find 0.
            if (std::exchange(m_changes, 0) > 0)
                refresh();
        }, Qt::QueuedConnection);
    });
    refresh();
}

QCoro::Task<> ChatStream::run(Turn turn)
{
    if (!m_database)
        co_return;
    // The shared reader outlives a stream destroyed during the read.
    auto reading = m_database->read([reader = m_reader](SQLite::Database &db) { return reader->read(db); });
    const QList<Chat> chats = co_await reading;
    if (turn.isCurrent())
        emit emitted(chats);
}
