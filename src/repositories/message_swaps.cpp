#include "message_swaps.h"

#include "database/sql_query.h"
#include "message_rows.h"

namespace message_swaps {

static bool exists(SQLite::Database &db, qint64 id)
{
    return SqlQuery(db, "SELECT 1 FROM db_messages WHERE id = ?", id).next();
}

std::optional<qint64> confirmedCopyOf(SQLite::Database &db, const Message &temporary)
{
    if (!temporary.isTemporary() || temporary.clientOpId().isEmpty() || exists(db, temporary.id))
        return std::nullopt;
    SqlQuery copy(db, "SELECT id FROM db_messages WHERE client_op_id = ? AND +chat_id = ? AND +id > 0 LIMIT 1",
                  temporary.clientOpId(), temporary.chatId);
    return copy.next() ? std::optional(copy.integer(0)) : std::nullopt;
}

static void keepStatus(SQLite::Database &db, Message &message)
{
    if (message.isTemporary())
        return;
    SqlQuery stored(db, "SELECT status FROM db_messages WHERE id = ?", message.id);
    if (stored.next())
        message.status = std::max(message.status, messageStatusOf(stored.text(0)));
}

void store(SQLite::Database &db, Message message)
{
    keepStatus(db, message);
    message_rows::upsert(db, message);
}

void update(SQLite::Database &db, const Message &message)
{
    if (exists(db, message.id))
        store(db, message);
}

void setStatus(SQLite::Database &db, qint64 id, MessageStatus status)
{
    SqlQuery stored(db, "SELECT status FROM db_messages WHERE id = ?", id);
    if (!stored.next())
        return;
    const MessageStatus present = messageStatusOf(stored.text(0));
    if (id < 0 ? status != present : status > present)
        SqlQuery(db, "UPDATE db_messages SET status = ? WHERE id = ?", nameOf(status), id).run();
}

void replace(SQLite::Database &db, qint64 temporaryId, Message message)
{
    if (const auto temporary = message_rows::find(db, temporaryId)) {
        if (temporary->meta) {
            QJsonObject merged = *temporary->meta;
            const QJsonObject confirmed = message.meta.value_or(QJsonObject());
            for (auto entry = confirmed.begin(); entry != confirmed.end(); ++entry)
                merged.insert(entry.key(), entry.value());
            message.meta = merged;
        }
    }
    keepStatus(db, message);
    if (message.attachments.isEmpty())
        message.createdAt = message_rows::floorPastEarlierTemps(db, message.chatId, temporaryId, message.createdAt);
    message_rows::remove(db, temporaryId);
    message_rows::upsert(db, message);
    message_rows::bumpLaterTempsPastAdopted(db, message.chatId, temporaryId, message.createdAt);
}

bool heal(SQLite::Database &db, qint64 temporaryId, const Message &message)
{
    if (!exists(db, temporaryId))
        return false;
    message_rows::remove(db, temporaryId);
    if (!exists(db, message.id))
        message_rows::upsert(db, message);
    return true;
}

} // namespace message_swaps
