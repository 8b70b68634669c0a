/*
 * Keeps the log of events in db_chat_events, and the mark of which were applied. Records come in
 * through insertEvents(), wait with applied_at NULL until pending() returns them in the order of
 * their ids, and leave that state through markApplied(); markPending() and applyChangesAgain()
 * send them back for another round. The static methods work on the database the caller has open,
 * while the others go through a read or write of m_database.
 */
#include "chat_events_repository.h"

#include "database/sql_query.h"
#include "models/message_meta.h"
#include "utils/clock.h"
#include "utils/json.h"

// readAll() reads these columns by position, so a change of their order must be made there too.
#define SELECT_EVENTS \
    "SELECT id, chat_id, seq, type, actor_user_id, client_op_id, payload_json, created_at, applied_at FROM db_chat_events "

#define IS_CHANGE "type IN ('message_edited', 'message_reacted', 'message_deleted', 'message_deleted_for_me') "

namespace {

std::optional<qint64> number(const QJsonValue &value)
{
    // A number sent as text, such as "7", gives none.
    return value.isDouble() ? json::looseInt(value) : std::nullopt;
}

// The ids as one bound value, for "IN (SELECT value FROM json_each(?))".
QByteArray idList(const QList<qint64> &ids)
{
    QJsonArray list;
    for (const qint64 id : ids)
        list.append(id);
    return json::compact(list);
}

bool insert(SQLite::Database &db, const DbChatEvent &event)
{
    // run() gives the rows changed: 0 when the id is already logged, and that row stays as it was.
    // appliedAt is not written, so a new event starts as pending.
    return SqlQuery(db, "INSERT OR IGNORE INTO db_chat_events "
                        "(id, chat_id, seq, type, actor_user_id, client_op_id, payload_json, created_at) "
                        "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                    event.id, event.chatId, event.seq, event.type, event.actorUserId, event.clientOpId,
                    event.payloadJson, event.createdAt).run() > 0;
}

QList<DbChatEvent> readAll(SqlQuery query)
{
    QList<DbChatEvent> events;
    while (query.next()) {
        events.append(DbChatEvent{.id = query.integer(0), .chatId = query.integer(1), .seq = query.integer(2),
                                  .type = query.text(3), .actorUserId = query.maybeInteger(4),
                                  .clientOpId = query.text(5), .payloadJson = query.bytes(6),
                                  .createdAt = query.time(7), .appliedAt = query.maybeTime(8)});
    }
    return events;
}

std::optional<DbChatEvent> first(const QList<DbChatEvent> &events)
{
    return events.isEmpty() ? std::nullopt : std::optional(events.first());
}

// Lets a method that returns a task answer without asking the database for a write.
QCoro::Task<int> nothing()
{
    co_return 0;
}

} // namespace

std::optional<DbChatEvent> DbChatEvent::fromRecord(const QJsonObject &record)
{
    const auto id = number(record["id"]);
    const auto chatId = number(record["chat_id"]);
    const auto seq = number(record["seq"]);
    const QJsonValue type = record["type"];
    const QJsonValue actor = record["actor_user_id"];
    const QJsonValue clientOpId = record["client_op_id"];
    const auto isAbsent = [](const QJsonValue &value) { return value.isNull() || value.isUndefined(); };
    // The actor and the operation id may be missing or null, but not of another type: an actor "7"
    // rejects the record.
    if (!id || !chatId || !seq || !type.isString() || !(isAbsent(actor) || actor.isDouble())
        || !(isAbsent(clientOpId) || clientOpId.isString()))
        return {};
    const QJsonValue payload = record["payload"];
    const QJsonValue known = payload.isObject() ? message_meta::withKnown(payload.toObject()) : payload;
    // A missing payload becomes {} and an unreadable time becomes now, so neither costs the event.
    return DbChatEvent{.id = *id, .chatId = *chatId, .seq = *seq, .type = type.toString(), .actorUserId = number(actor),
                       .clientOpId = json::text(clientOpId),
                       .payloadJson = isAbsent(payload) ? QByteArray("{}") : json::compact(known),
                       .createdAt = json::time(record["created_at"]).value_or(Clock::current().now())};
}

QCoro::Task<bool> ChatEventsRepository::insertEvent(DbChatEvent event)
{
    return m_database.write([event = std::move(event)](SQLite::Database &db) { return insert(db, event); });
}

QCoro::Task<int> ChatEventsRepository::insertEvents(QJsonArray records)
{
    if (records.isEmpty())
        return nothing();
    return m_database.write([records = std::move(records)](SQLite::Database &db) {
        QList<qint64> ids;
        for (const QJsonValue &record : records) {
            if (const auto id = number(record["id"]))
                ids.append(*id);
        }
        QSet<qint64> seen;
        // One query finds what is logged, so that known records are skipped before they are
        // parsed. With 5 logged, valid records 5, 6, 6 write one event and return 1.
        SqlQuery logged(db, "SELECT id FROM db_chat_events WHERE id IN (SELECT value FROM json_each(?))", idList(ids));
        while (logged.next())
            seen.insert(logged.integer(0));

        int written = 0;
        for (const QJsonValue &record : records) {
            const auto id = number(record["id"]);
            if (!id || seen.contains(*id))
                continue;
            seen.insert(*id);
            const auto event = DbChatEvent::fromRecord(record.toObject());
            if (event && insert(db, *event))
                ++written;
        }
        return written;
    });
}

QList<DbChatEvent> ChatEventsRepository::pending(SQLite::Database &db)
{
    // Lowest ids first; the same ones come back until they are marked applied.
    return readAll(SqlQuery(db, SELECT_EVENTS "WHERE applied_at IS NULL ORDER BY id LIMIT ?", batchSize));
}

std::optional<DbChatEvent> ChatEventsRepository::lastCreatedUpTo(SQLite::Database &db, qint64 chatId, qint64 seq)
{
    // Other types take sequence numbers too and are passed over: with new messages at 3 and 8 and
    // an edit at 5, seq 5 gives 3 here and 8 in firstCreatedAfter().
    return first(readAll(SqlQuery(db, SELECT_EVENTS "WHERE chat_id = ? AND seq <= ? AND type = 'message_created' "
                                      "ORDER BY seq DESC LIMIT 1", chatId, seq)));
}

std::optional<DbChatEvent> ChatEventsRepository::firstCreatedAfter(SQLite::Database &db, qint64 chatId, qint64 seq)
{
    return first(readAll(SqlQuery(db, SELECT_EVENTS "WHERE chat_id = ? AND seq > ? AND type = 'message_created' "
                                      "ORDER BY seq LIMIT 1", chatId, seq)));
}

QList<DbChatEvent> ChatEventsRepository::changesAppliedBefore(SQLite::Database &db, qint64 id)
{
    // For an event 50 that arrives late, an edit 60 that was applied is returned; a pending 70 is
    // not, as pending() still brings it.
    return readAll(SqlQuery(db, SELECT_EVENTS "WHERE id > ? AND applied_at IS NOT NULL AND " IS_CHANGE "ORDER BY id", id));
}

QCoro::Task<QList<DbChatEvent>> ChatEventsRepository::getPending()
{
    return m_database.read(pending);
}

int ChatEventsRepository::markApplied(SQLite::Database &db, const QList<qint64> &ids, const QDateTime &now)
{
    if (ids.isEmpty())
        return 0;
    // Events that were applied before get the new time and count as well.
    return SqlQuery(db, "UPDATE db_chat_events SET applied_at = ? WHERE id IN (SELECT value FROM json_each(?))",
                    now, idList(ids)).run();
}

void ChatEventsRepository::markPending(SQLite::Database &db, const QList<qint64> &ids)
{
    if (!ids.isEmpty())
        SqlQuery(db, "UPDATE db_chat_events SET applied_at = NULL WHERE id IN (SELECT value FROM json_each(?))", idList(ids)).run();
}

QCoro::Task<int> ChatEventsRepository::markAppliedBulk(QList<qint64> ids)
{
    if (ids.isEmpty())
        return nothing();
    // The time is taken at the call, not when the write runs, and is the same for all ids.
    return m_database.write([ids = std::move(ids), now = Clock::current().now()](SQLite::Database &db) {
        return markApplied(db, ids, now);
    });
}

QCoro::Task<QList<qint64>> ChatEventsRepository::newestIds(int count)
{
    return m_database.read([count](SQLite::Database &db) {
        QList<qint64> ids;
        // Pending and applied events count alike here.
        SqlQuery newest(db, "SELECT id FROM db_chat_events ORDER BY id DESC LIMIT ?", count);
        while (newest.next())
            ids.append(newest.integer(0));
        return ids;
    });
}

QCoro::Task<int> ChatEventsRepository::applyChangesAgain(qint64 chatId, qint64 behindId)
{
    // With behindId 50, an edit 60 of this chat becomes pending and an edit 40 stays applied;
    // message_created events are not touched.
    return m_database.write([=](SQLite::Database &db) {
        // The sign keeps the chat's index out of it: few events are later, and a chat may have had very many.
        return SqlQuery(db, "UPDATE db_chat_events SET applied_at = NULL WHERE id > ? AND +chat_id = ? AND " IS_CHANGE,
                        behindId, chatId).run();
    });
}

QCoro::Task<std::optional<DbChatEvent>> ChatEventsRepository::findByClientOpId(QString clientOpId)
{
    return m_database.read([clientOpId](SQLite::Database &db) -> std::optional<DbChatEvent> {
        return first(readAll(SqlQuery(db, SELECT_EVENTS "WHERE client_op_id = ? LIMIT 1", clientOpId)));
    });
}
