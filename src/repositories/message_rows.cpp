/*
 * Reads and writes db_messages, with one column list shared by the INSERT, its update and the
 * reader. Records inside a message are stored as JSON text. Chat order is the second of
 * created_at, then the id without its sign, and the window queries share it. Temporary messages
 * have ids below zero that go down as they are written; two functions work out later times, so
 * that these messages keep their order once one is confirmed.
 */
#include "message_rows.h"

#include "message_reader.h"
#include "utils/json.h"

#include <algorithm>

namespace message_rows {

static QByteArray textOf(const auto &record)
{
    return record ? json::compact(record->toJson()) : QByteArray();
}

static QByteArray listOf(const auto &records)
{
    return records.isEmpty() ? QByteArrayLiteral("[]") : json::compact(json::array(records));
}

// Many messages come from few people: each one's record is written out once.
static QByteArray authorOf(const Message &message)
{
    static thread_local QHash<qint64, std::pair<User, QByteArray>> known;
    if (!message.user)
        return {};
    // Must come before the lookup below: clearing afterwards would leave user and text referring
    // to removed entries.
    if (known.size() > 500)
        known.clear();
    auto &[user, text] = known[message.user->id];
    // An empty text means a new entry; a record that differs from the remembered one is written
    // out again.
    if (text.isEmpty() || !(user == *message.user)) {
        user = *message.user;
        text = textOf(message.user);
    }
    return text;
}

// The replied message without its own one: a long exchange of replies would otherwise be stored in each of them.
static QByteArray quoteOf(const Message &message)
{
    if (!message.replyTo)
        return {};
    Message quoted = *message.replyTo;
    quoted.replyTo.reset();
    return json::compact(quoted.toJson());
}

std::optional<Message> find(SQLite::Database &db, qint64 id)
{
    SqlQuery query(db, MESSAGE_COLUMNS "WHERE id = ?", id);
    if (!query.next())
        return std::nullopt;
    return MessageRowReader().read(query);
}

std::optional<Message> findIn(SQLite::Database &db, qint64 chatId, qint64 id)
{
    auto message = find(db, id);
    return message && message->chatId == chatId ? message : std::nullopt;
}

// Each turns a field into its part of the statement: for text they give ?, stored.text and
// excluded.text, where excluded is the row that was to be inserted.
#define PLACE(name) "?"
#define STORED(name) "stored." #name
#define TOLD(name) "excluded." #name

// Values are bound in the order id, operation id, then MESSAGE_FIELDS; a column added there needs
// its value at the same place here. IS NOT compares NULLs as values: edited_at going from NULL to
// a time counts as a change, where <> could give NULL and skip the update.
void upsert(SQLite::Database &db, const Message &message)
{
    // A message keeps its operation id for good: copies from the service may come without it. What is stored already
    // is not written again, so nobody is told of a change.
    SqlQuery(db, "INSERT INTO db_messages AS stored (id, client_op_id, " MESSAGE_FIELDS(MESSAGE_FIELD_NAME) ") "
                 "VALUES (?, ?, " MESSAGE_FIELDS(PLACE) ") "
                 "ON CONFLICT (id) DO UPDATE SET (client_op_id, " MESSAGE_FIELDS(MESSAGE_FIELD_NAME) ") "
                 "= (ifnull(excluded.client_op_id, stored.client_op_id), " MESSAGE_FIELDS(TOLD) ") "
                 "WHERE (" MESSAGE_FIELDS(STORED) ") IS NOT (" MESSAGE_FIELDS(TOLD) ")",
             message.id, message.clientOpId(), message.chatId, message.userId, message.createdAt, message.editedAt, message.type,
             nameOf(message.status), message.text, message.replyToId, message.mediaGroupId,
             message.stickerPath, message.stickerAgeRestricted, authorOf(message), quoteOf(message),
             listOf(message.attachments), listOf(message.reactions),
             textOf(message.forwardedFrom), textOf(message.honeycomb),
             message.meta ? json::compact(*message.meta) : QByteArray())
        .run();
}

void remove(SQLite::Database &db, qint64 id)
{
    SqlQuery(db, "DELETE FROM db_messages WHERE id = ?", id).run();
}

void removeQuotes(SQLite::Database &db, qint64 id)
{
    // Only the copy goes; reply_to_id still names the message.
    SqlQuery(db, "UPDATE db_messages SET reply_to_json = NULL WHERE reply_to_id = ?", id).run();
}

// A sign before a column keeps its index out of the search: there are few temporary messages and many of a chat.
QList<Message> temporaries(SQLite::Database &db, qint64 chatId)
{
    SqlQuery query(db, MESSAGE_COLUMNS "WHERE id < 0 AND +chat_id = ? ORDER BY id DESC", chatId);
    return MessageRowReader().readAll(query);
}

QDateTime floorPastEarlierTemps(SQLite::Database &db, qint64 chatId, qint64 tempId, const QDateTime &createdAt)
{
    SqlQuery query(db, "SELECT max(created_at) FROM db_messages WHERE id > ? AND id < 0 AND attachments_json = '[]' AND +chat_id = ?",
                   tempId, chatId);
    // max() without a group gives a row even when nothing matches, with NULL in it; createdAt is
    // then returned as it is.
    query.next();
    const auto latest = query.maybeInteger(0);
    // With earlier texts up to second 100, a copy at 98 or 100 becomes 101, and one at 103 stays.
    return latest && *latest >= createdAt.toSecsSinceEpoch() ? QDateTime::fromSecsSinceEpoch(*latest + 1, utc) : createdAt;
}

void bumpLaterTempsPastAdopted(SQLite::Database &db, qint64 chatId, qint64 tempId, const QDateTime &createdAt)
{
    // For a confirmed id such as 7, the condition id < 7 below would also match confirmed
    // messages.
    if (tempId >= 0)
        return;
    qint64 previous = createdAt.toSecsSinceEpoch();
    SqlQuery later(db, "SELECT id, created_at FROM db_messages WHERE id < ? AND +chat_id = ? ORDER BY id DESC", tempId, chatId);
    while (later.next()) {
        const auto second = later.integer(1);
        // Adopted at 100 with later ones at 99, 100 and 105: 99 becomes 101, 100 becomes 102, and
        // 105 stays since it is past 102.
        if (second <= previous)
            SqlQuery(db, "UPDATE db_messages SET created_at = ? WHERE id = ?", previous + 1, later.integer(0)).run();
        previous = std::max(second, previous + 1);
    }
}

QList<Message> newest(SQLite::Database &db, qint64 chatId, int limit)
{
    SqlQuery query(db, MESSAGE_COLUMNS "WHERE chat_id = ? ORDER BY created_at DESC, abs(id) DESC LIMIT ?", chatId, limit);
    return MessageRowReader().readReversed(query);
}

QList<Message> before(SQLite::Database &db, const Message &message, int limit)
{
    // Pairs compare by time first: (99, 50) and (100, 7) both lie before (100, 9). Descending
    // order makes LIMIT keep the nearest ones.
    SqlQuery query(db, MESSAGE_COLUMNS "WHERE chat_id = ? AND (created_at, abs(id)) < (?, ?) "
                                    "ORDER BY created_at DESC, abs(id) DESC LIMIT ?",
                message.chatId, message.createdAt, std::abs(message.id), limit);
    return MessageRowReader().readReversed(query);
}

QList<Message> after(SQLite::Database &db, const Message &message, int limit)
{
    // Ascending, so LIMIT keeps those nearest to the message and nothing needs reversing.
    SqlQuery query(db, MESSAGE_COLUMNS "WHERE chat_id = ? AND (created_at, abs(id)) > (?, ?) "
                                    "ORDER BY created_at, abs(id) LIMIT ?",
                message.chatId, message.createdAt, std::abs(message.id), limit);
    return MessageRowReader().readAll(query);
}

int countAfter(SQLite::Database &db, const Message &message)
{
    // The same bounds as in after(), so the message itself isn't counted.
    SqlQuery count(db, "SELECT count(*) FROM db_messages WHERE chat_id = ? AND (created_at, abs(id)) > (?, ?)",
                   message.chatId, message.createdAt, std::abs(message.id));
    return count.next() ? int(count.integer(0)) : 0;
}

} // namespace message_rows
