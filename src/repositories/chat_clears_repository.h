#pragma once

#include "database/account_database.h"

#include <QDateTime>

// How far each chat was cleared: what the service sent before that must not come back.
struct DbChatClear
{
    qint64 chatId = 0;
    qint64 clearedUntilSeq = 0;
    qint64 clearedUntilEventId = 0;
    QDateTime clearedAt;
};

class ChatClearsRepository
{
public:
    explicit ChatClearsRepository(AccountDatabase &database) : m_database(database) {}

    QCoro::Task<> recordClear(DbChatClear clear);                       // replaces the chat's earlier one
    QCoro::Task<QHash<qint64, qint64>> getAllAsSeqCutoffMap();          // chat id to sequence number

    static void record(SQLite::Database &db, const DbChatClear &clear); // inside the caller's transaction

private:
    AccountDatabase &m_database;
};
