/*
 * Writes to db_chat_clears how far each chat was cleared, and reads it back as a map.
 */
#include "chat_clears_repository.h"

#include "database/sql_query.h"

void ChatClearsRepository::record(SQLite::Database &db, const DbChatClear &clear)
{
    // The chat's earlier row is replaced whole, not merged, so the caller must fill all four
    // values.
    SqlQuery(db, "INSERT OR REPLACE INTO db_chat_clears (chat_id, cleared_until_seq, cleared_until_event_id, cleared_at) "
                 "VALUES (?, ?, ?, ?)",
             clear.chatId, clear.clearedUntilSeq, clear.clearedUntilEventId, clear.clearedAt).run();
}

QCoro::Task<> ChatClearsRepository::recordClear(DbChatClear clear)
{
    // The lambda holds its own copy, independent of this call's argument.
    return m_database.write([clear](SQLite::Database &db) { record(db, clear); });
}

QCoro::Task<QHash<qint64, qint64>> ChatClearsRepository::getAllAsSeqCutoffMap()
{
    return m_database.read([](SQLite::Database &db) {
        QHash<qint64, qint64> cutoffs;
        SqlQuery row(db, "SELECT chat_id, cleared_until_seq FROM db_chat_clears");
        while (row.next())
            cutoffs.insert(row.integer(0), row.integer(1));
        return cutoffs;
    });
}
