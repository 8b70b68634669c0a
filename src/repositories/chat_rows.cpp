#include "chat_rows.h"

#include "database/sql_query.h"
#include "utils/json.h"

namespace chat_rows {

void upsert(SQLite::Database &db, const Chat &chat, const QDateTime &now)
{
    const std::optional<QDateTime> lastMessageAt = chat.lastMessage ? std::optional(chat.lastMessage->createdAt) : std::nullopt;
    SqlQuery(db, "INSERT INTO db_chats (id, json, last_message_at, created_at, updated_at) VALUES (?, ?, ?, ?, ?) "
                 "ON CONFLICT (id) DO UPDATE SET json = excluded.json, last_message_at = excluded.last_message_at, "
                 "created_at = excluded.created_at, updated_at = excluded.updated_at",
             chat.id, json::compact(chat.toJson()), lastMessageAt, chat.createdAt, now).run();
}

void remove(SQLite::Database &db, qint64 id)
{
    SqlQuery(db, "DELETE FROM db_chats WHERE id = ?", id).run();
}

QList<Chat> lastWrittenFirst(SQLite::Database &db)
{
    QList<Chat> chats;
    SqlQuery row(db, "SELECT json FROM db_chats ORDER BY updated_at DESC, id DESC");
    while (row.next()) {
        if (auto chat = json::readable<Chat>(json::parseObject(row.bytes(0)), json::Author::Program))
            chats.append(std::move(*chat));
    }
    return chats;
}

QList<Chat> ListReader::read(SQLite::Database &db)
{
    QList<Chat> chats;
    QHash<qint64, Known> known;
    SqlQuery row(db, "SELECT id, json FROM db_chats ORDER BY ifnull(last_message_at, created_at) DESC, id DESC");
    while (row.next()) {
        const qint64 id = row.integer(0);
        Known read = m_known.take(id);
        if (const QByteArray text = row.bytes(1); text != read.json) {
            auto chat = json::readable<Chat>(json::parseObject(text), json::Author::Program);
            if (!chat)
                continue;
            read = {text, std::move(*chat)};
        }
        chats.append(read.chat);
        known.insert(id, std::move(read));
    }
    m_known = std::move(known);
    return chats;
}

} // namespace chat_rows
