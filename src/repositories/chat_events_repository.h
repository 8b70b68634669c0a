#pragma once

#include "database/account_database.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>

// One numbered event of the service, as the local log keeps it.
struct DbChatEvent
{
    qint64 id = 0;                          // counts over all chats of the account
    qint64 chatId = 0;
    qint64 seq = 0;                         // counts within the chat
    QString type;
    std::optional<qint64> actorUserId;
    QString clientOpId;                     // null = not caused by a keyed write
    QByteArray payloadJson = "{}";
    QDateTime createdAt;
    std::optional<QDateTime> appliedAt = {}; // none = pending

    // From a record of the service; none when something is missing or of another type.
    static std::optional<DbChatEvent> fromRecord(const QJsonObject &record);
};

// The log of the service's events. The first copy of an event stays; later ones are ignored.
class ChatEventsRepository
{
public:
    static constexpr int batchSize = 100;

    explicit ChatEventsRepository(AccountDatabase &database) : m_database(database) {}

    QCoro::Task<bool> insertEvent(DbChatEvent event);           // false when it was there
    QCoro::Task<int> insertEvents(QJsonArray records);          // the number of events written
    QCoro::Task<QList<DbChatEvent>> getPending();               // the first ones, ascending
    QCoro::Task<int> markAppliedBulk(QList<qint64> ids);
    QCoro::Task<QList<qint64>> newestIds(int count);            // the newest first
    // Makes the changes to a chat's messages behind an event pending once more.
    QCoro::Task<int> applyChangesAgain(qint64 chatId, qint64 behindId);
    QCoro::Task<std::optional<DbChatEvent>> findByClientOpId(QString clientOpId);

    // The same inside the caller's transaction
    static QList<DbChatEvent> pending(SQLite::Database &db);
    static int markApplied(SQLite::Database &db, const QList<qint64> &ids, const QDateTime &now);
    static void markPending(SQLite::Database &db, const QList<qint64> &ids);
    // Of a chat's new messages: the last one up to a sequence number, and the first one behind it
    static std::optional<DbChatEvent> lastCreatedUpTo(SQLite::Database &db, qint64 chatId, qint64 seq);
    static std::optional<DbChatEvent> firstCreatedAfter(SQLite::Database &db, qint64 chatId, qint64 seq);
    // Changes to messages that came before some event, although they happened after it.
    static QList<DbChatEvent> changesAppliedBefore(SQLite::Database &db, qint64 id);

private:
    AccountDatabase &m_database;
};
