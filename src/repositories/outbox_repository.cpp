#include "outbox_repository.h"

#include "database/sql_query.h"
#include "utils/clock.h"
#include "utils/json.h"

#include <QUuid>

namespace {

QDateTime now()
{
    return Clock::current().now();
}

QList<DbOutboxData> select(SQLite::Database &db, const char *condition, const auto &...values)
{
    const auto sql = QByteArray("SELECT id, client_op_id, op_type, chat_id, target_message_id, payload_json, attempts, "
                                "next_attempt_at, last_error, status, created_at FROM db_outbox WHERE ") + condition;
    QList<DbOutboxData> rows;
    SqlQuery row(db, sql, values...);
    while (row.next()) {
        rows.append(DbOutboxData{.id = row.integer(0), .clientOpId = row.text(1), .opType = row.text(2),
                                 .chatId = row.maybeInteger(3), .targetMessageId = row.maybeInteger(4),
                                 .payloadJson = row.bytes(5), .attempts = int(row.integer(6)),
                                 .nextAttemptAt = row.time(7), .lastError = row.text(8), .status = row.text(9),
                                 .createdAt = row.time(10)});
    }
    return rows;
}

#define FAILS_WITH_STATUS "status = 'failed', failure = CASE ? WHEN 401 THEN 'signed out' ELSE 'refusal' END"

// A time that lies further ahead than any wait says that the clock was set back.
#define IS_DUE "(status = 'pending' OR (status = 'retry' AND (next_attempt_at <= ?1 OR next_attempt_at > ?2))) "

QDateTime afterAnyWait(const QDateTime &now)
{
    return now.addSecs(OutboxRepository::longestWait.count());
}

// What was given up while a later text of its chat waited here goes ahead of it once more, or would be overtaken when the
// service is back.
void takeGivenUpAlong(SQLite::Database &db, std::optional<qint64> laterId = {})     // null = any
{
    SqlQuery(db, "UPDATE db_outbox AS earlier SET status = 'retry', next_attempt_at = later.next_attempt_at FROM db_outbox AS later "
                 "WHERE later.id = ifnull(?, later.id) AND later.op_type = 'send_message' AND later.status IN ('pending', 'retry') "
                 "AND earlier.id < later.id AND earlier.chat_id = later.chat_id AND earlier.op_type = 'send_message' "
                 "AND earlier.status = 'failed' AND earlier.failure = 'age' AND earlier.next_attempt_at > later.created_at",
             laterId).run();
}

qint64 insert(SQLite::Database &db, qint64 chatId, const QString &clientOpId, const QString &opType,
              const QJsonObject &payload, std::optional<qint64> targetMessageId, const QDateTime &madeAt, const QDateTime &now)
{
    // What waits for its next attempt in this chat gets it ahead of the new row.
    SqlQuery(db, "UPDATE db_outbox SET next_attempt_at = ? WHERE status = 'retry' AND chat_id = ?", now, chatId).run();
    SqlQuery(db, "INSERT INTO db_outbox (client_op_id, op_type, chat_id, target_message_id, payload_json, "
                 "next_attempt_at, created_at) VALUES (?, ?, ?, ?, ?, ?, ?)",
             clientOpId, opType, chatId, targetMessageId, json::compact(payload), now, madeAt.isValid() ? madeAt : now).run();
    return db.getLastInsertRowid();
}

QList<UnsentText> readTextsBefore(SQLite::Database &db, qint64 chatId, const PlaceInLine &place)
{
    QList<UnsentText> texts = UnsentText::ofChat(db, chatId);
    texts.removeIf([&place](const UnsentText &text) { return !place.isBehind(text); });
    return texts;
}

} // namespace

template<typename... Values>
QCoro::Task<int> OutboxRepository::change(const char *sql, Values... values)
{
    return m_database.write([=](SQLite::Database &db) { return SqlQuery(db, sql, values...).run(); });
}

QString OutboxRepository::newOpId()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces);      // drawn from the system's secure generator
}

QCoro::Task<qint64> OutboxRepository::enqueue(qint64 chatId, QString clientOpId, QString opType, QJsonObject payload,
                                              std::optional<qint64> targetMessageId, QDateTime madeAt)
{
    return m_database.write([=, now = now()](SQLite::Database &db) {
        return insert(db, chatId, clientOpId, opType, payload, targetMessageId, madeAt, now);
    });
}

QCoro::Task<bool> OutboxRepository::enqueueInTurn(qint64 chatId, PlaceInLine place, QString clientOpId, QJsonObject payload)
{
    return m_database.write([=, now = now()](SQLite::Database &db) {
        for (const UnsentText &earlier : readTextsBefore(db, chatId, place)) {
            if (!earlier.isQueued())
                return false;
        }
        insert(db, chatId, clientOpId, QStringLiteral("send_message"), payload, std::nullopt, now, now);
        return true;
    });
}

QCoro::Task<QList<UnsentText>> OutboxRepository::textsBefore(qint64 chatId, PlaceInLine place)
{
    return m_database.read([=](SQLite::Database &db) { return readTextsBefore(db, chatId, place); });
}

QCoro::Task<QList<DbOutboxData>> OutboxRepository::dueRows()
{
    return m_database.read([now = now()](SQLite::Database &db) {
        return select(db, IS_DUE "ORDER BY id LIMIT 10", now, afterAnyWait(now));
    });
}

QCoro::Task<int> OutboxRepository::countFirstSends()
{
    return m_database.read([](SQLite::Database &db) {
        return db.execAndGet("SELECT count(*) FROM db_outbox WHERE status IN ('pending', 'in_flight')").getInt();
    });
}

QCoro::Task<bool> OutboxRepository::hasUnsent()
{
    return m_database.read([](SQLite::Database &db) {
        return SqlQuery(db, "SELECT 1 FROM db_messages WHERE id < 0 AND status IN ('sending', 'failed') "
                            "AND ifnull(client_op_id, '') NOT IN (SELECT client_op_id FROM db_outbox WHERE status = 'done') "
                            "UNION ALL SELECT 1 FROM db_outbox WHERE status IN ('pending', 'retry', 'in_flight') "
                            "AND op_type NOT IN ('send_message', 'mark_read') LIMIT 1").next();
    });
}

QCoro::Task<std::optional<DbOutboxData>> OutboxRepository::findByClientOpId(QString clientOpId)
{
    return m_database.read([clientOpId](SQLite::Database &db) -> std::optional<DbOutboxData> {
        const auto rows = select(db, "client_op_id = ? LIMIT 1", clientOpId);
        return rows.isEmpty() ? std::nullopt : std::optional(rows.first());
    });
}

QCoro::Task<QString> OutboxRepository::statusByClientOpId(QString clientOpId)
{
    return m_database.read([clientOpId](SQLite::Database &db) {
        SqlQuery row(db, "SELECT status FROM db_outbox WHERE client_op_id = ? LIMIT 1", clientOpId);
        return row.next() ? row.text(0) : QString();
    });
}

QCoro::Task<int> OutboxRepository::markInFlight(qint64 id)
{
    return change("UPDATE db_outbox SET status = 'in_flight', next_attempt_at = ?1 WHERE " IS_DUE "AND id = ?3",
                  now(), afterAnyWait(now()), id);
}

QCoro::Task<int> OutboxRepository::markDone(qint64 id)
{
    return change("UPDATE db_outbox SET status = 'done' WHERE id = ?", id);
}

QCoro::Task<int> OutboxRepository::markRetry(int attempts, QString error, QDateTime nextAttemptAt, qint64 id)
{
    return change("UPDATE db_outbox SET status = 'retry', attempts = ?, last_error = ?, next_attempt_at = ? "
                  "WHERE id = ? AND status = 'in_flight'", attempts, error, nextAttemptAt, id);
}

QCoro::Task<int> OutboxRepository::holdFollowers(qint64 id, bool allOfChat)
{
    return m_database.write([=](SQLite::Database &db) {
        takeGivenUpAlong(db, id);
        SqlQuery(db, "UPDATE db_outbox AS earlier SET next_attempt_at = late.next_attempt_at FROM db_outbox AS late "
                     "WHERE late.id = ? AND late.op_type = 'send_message' AND late.status = 'retry' AND earlier.id < late.id "
                     "AND earlier.chat_id = late.chat_id AND earlier.op_type = 'send_message' AND earlier.status = 'retry' "
                     "AND earlier.next_attempt_at > late.next_attempt_at", id).run();
        return SqlQuery(db, "UPDATE db_outbox AS later SET status = 'retry', next_attempt_at = late.next_attempt_at "
                            "FROM (SELECT * FROM db_outbox WHERE id = ? AND status = 'retry') AS late "
                            "WHERE later.id > late.id AND later.chat_id = late.chat_id AND later.status IN ('pending', 'retry') "
                            "AND (? OR later.target_message_id = late.target_message_id "
                            "OR 'clear_chat' IN (later.op_type, late.op_type))",
                        id, allOfChat).run();
    });
}

QCoro::Task<QList<DbOutboxData>> OutboxRepository::giveUp(qint64 id, bool withFollowers, QString error)
{
#define IS_OF_LINE "op_type = 'send_message' AND status IN ('in_flight', 'pending', 'retry') AND (id = ?1 OR (?2 AND id > ?1)) " \
    "AND chat_id = (SELECT chat_id FROM db_outbox WHERE id = ?1 AND status = 'in_flight') "
    return m_database.write([=, oldest = now().addSecs(-sendLifetime.count())](SQLite::Database &db) {
        const QList<DbOutboxData> line = select(db, IS_OF_LINE "ORDER BY id", id, withFollowers);
        if (std::ranges::any_of(line, [&oldest](const DbOutboxData &text) { return text.createdAt >= oldest; }))
            return QList<DbOutboxData>();
        SqlQuery(db, "UPDATE db_outbox SET status = 'failed', failure = 'age', last_error = ?3 WHERE " IS_OF_LINE, id, withFollowers, error).run();
        return line;
    });
}

QCoro::Task<int> OutboxRepository::markFailed(std::optional<int> status, QString error, qint64 id)
{
    return change("UPDATE db_outbox SET " FAILS_WITH_STATUS ", last_error = ? WHERE id = ? AND status = 'in_flight'", status, error, id);
}

QCoro::Task<int> OutboxRepository::reclaimStaleInFlight(std::chrono::seconds olderThan)
{
    // One that seems to begin later was sent before the clock was set back.
    return change("UPDATE db_outbox SET status = 'pending', next_attempt_at = ?1 "
                  "WHERE status = 'in_flight' AND (next_attempt_at <= ?2 OR next_attempt_at > ?1)",
                  now(), now().addSecs(-olderThan.count()));
}

QCoro::Task<int> OutboxRepository::failStaleSends()
{
    return change("UPDATE db_outbox SET status = 'failed', failure = 'age', last_error = 'stale: queued before app start, not sent in 10m' "
                  "WHERE op_type = 'send_message' AND status IN ('pending', 'retry', 'in_flight') AND created_at < ?",
                  now().addSecs(-sendLifetime.count()));
}

QCoro::Task<int> OutboxRepository::kickRetriesNow()
{
    return m_database.write([now = now()](SQLite::Database &db) {
        takeGivenUpAlong(db);
        return SqlQuery(db, "UPDATE db_outbox SET next_attempt_at = ? WHERE status = 'retry'", now).run();
    });
}

QCoro::Task<int> OutboxRepository::retryFailedNow()
{
    return m_database.write([now = now()](SQLite::Database &db) {
        const int count = SqlQuery(db, "UPDATE db_outbox SET status = 'pending', next_attempt_at = ?, last_error = NULL "
                                       "WHERE status = 'failed' AND (failure = 'age' OR op_type = 'mark_read' "
                                       "OR (op_type = 'send_message' AND failure = 'signed out')) AND created_at >= ?",
                                   now, now.addSecs(-revivalWindow.count())).run();
        takeGivenUpAlong(db);               // those that are older
        return count;
    });
}

QCoro::Task<int> OutboxRepository::noteRefusal(QString clientOpId, std::optional<int> status, QString error)
{
    return change("UPDATE db_outbox SET " FAILS_WITH_STATUS ", last_error = ? "
                  "WHERE status IN ('pending', 'retry', 'failed') AND client_op_id = ?", status, error, clientOpId);
}

QCoro::Task<int> OutboxRepository::retryNowByClientOpId(QString clientOpId)
{
    return change("UPDATE db_outbox SET status = 'pending', next_attempt_at = ?, last_error = NULL "
                  "WHERE status = 'failed' AND client_op_id = ?", now(), clientOpId);
}

QCoro::Task<QString> OutboxRepository::withdraw(QString clientOpId)
{
    return m_database.write([clientOpId](SQLite::Database &db) {
        SqlQuery removed(db, "DELETE FROM db_outbox WHERE client_op_id = ? RETURNING status", clientOpId);
        return removed.next() ? removed.text(0) : QString();
    });
}

QCoro::Task<QList<DbOutboxData>> OutboxRepository::unsentChanges()
{
    return m_database.read([](SQLite::Database &db) {
        return select(db, "status IN ('pending', 'retry', 'in_flight') AND op_type IN ('edit_message', 'delete_message') ORDER BY id");
    });
}

QCoro::Task<QList<DbOutboxData>> OutboxRepository::refusedChanges()
{
    return m_database.read([](SQLite::Database &db) {
        return select(db, "status = 'failed' AND target_message_id IS NOT NULL AND target_message_id NOT IN (SELECT later.target_message_id "
                          "FROM db_outbox AS later WHERE later.status IN ('pending', 'retry', 'in_flight') "
                          "AND later.target_message_id IS NOT NULL) AND NOT EXISTS (SELECT 1 FROM db_outbox AS clear "
                          "WHERE clear.op_type = 'clear_chat' AND clear.chat_id = db_outbox.chat_id "
                          "AND clear.status IN ('pending', 'retry', 'in_flight')) ORDER BY id");
    });
}

QCoro::Task<QStringList> OutboxRepository::editsUpTo(qint64 id, qint64 messageId)
{
    return m_database.read([=](SQLite::Database &db) {
        QStringList texts;
        for (const DbOutboxData &row : select(db, "op_type = 'edit_message' AND target_message_id = ? AND id <= ?", messageId, id))
            texts.append(json::parseObject(row.payloadJson)["text"].toString());
        return texts;
    });
}

QCoro::Task<int> OutboxRepository::withdrawTexts(qint64 chatId)
{
    return change("DELETE FROM db_outbox WHERE chat_id = ? AND op_type = 'send_message' AND status <> 'done'", chatId);
}

QCoro::Task<int> OutboxRepository::failTexts(qint64 chatId, QString reason)
{
    return m_database.write([=](SQLite::Database &db) {
        SqlQuery(db, "UPDATE db_messages SET status = 'failed' WHERE id < 0 AND status = 'sending' AND +chat_id = ?", chatId).run();
        return SqlQuery(db, "UPDATE db_outbox SET status = 'failed', failure = 'refusal', last_error = ? "
                            "WHERE chat_id = ? AND op_type = 'send_message' AND status <> 'done'", reason, chatId).run();
    });
}

QCoro::Task<> OutboxRepository::correctFailed(QString clientOpId, QString text, QJsonArray customEmoji)
{
    return m_database.write([=](SQLite::Database &db) {
        for (const DbOutboxData &row : select(db, "client_op_id = ? AND status = 'failed'", clientOpId)) {
            QJsonObject payload = json::parseObject(row.payloadJson);
            QJsonObject meta = payload.take("meta").toObject();
            meta.remove("custom_emoji");
            if (!customEmoji.isEmpty())
                meta["custom_emoji"] = customEmoji;
            if (!meta.isEmpty())
                payload["meta"] = meta;
            payload["text"] = text;
            SqlQuery(db, "UPDATE db_outbox SET payload_json = ? WHERE id = ?", json::compact(payload), row.id).run();
        }
    });
}
