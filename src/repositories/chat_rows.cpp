/*
 * Stores each chat as JSON and reads the chats back in two orders: by last write, or by last
 * message for the shown list. A member list of over 100 goes to db_group_members under a random
 * version, and the chat's own JSON then holds none; readers join the two tables and take a version
 * as the sign that members must be put back. The list reader keeps parsed chats between calls and
 * compares text and version to find what to parse again.
 */
#include "chat_rows.h"

#include "database/sql_query.h"
#include "utils/json.h"

#include <QJsonDocument>
#include <QRandomGenerator>

namespace chat_rows {

static constexpr qsizetype mostMembersInChat = 100;

// What was written last counts only while the file still has that version: a transaction may have failed since.
static void storeMembers(SQLite::Database &db, qint64 chatId, const QList<User> &members)
{
    static thread_local QHash<qint64, std::pair<QList<User>, qint64>> known;
    auto &[written, version] = known[chatId];
    if (written == members && SqlQuery(db, "SELECT 1 FROM db_group_members WHERE chat_id = ? AND version = ?", chatId, version).next())
        return;
    written = members;
    // A fresh number at each write lets readers notice new members by comparing versions, without
    // loading the list.
    version = qint64(QRandomGenerator::global()->generate64());
    SqlQuery(db, "INSERT OR REPLACE INTO db_group_members (chat_id, version, json) VALUES (?, ?, ?)", chatId, version,
             json::compact(json::array(members))).run();
}

static void removeMembers(SQLite::Database &db, qint64 chatId)
{
    SqlQuery(db, "DELETE FROM db_group_members WHERE chat_id = ?", chatId).run();
}

static QList<User> membersOf(SQLite::Database &db, qint64 chatId)
{
    SqlQuery row(db, "SELECT json FROM db_group_members WHERE chat_id = ?", chatId);
    return row.next() ? json::records<User>(QJsonDocument::fromJson(row.bytes(0)).array()) : QList<User>();
}

void upsert(SQLite::Database &db, const Chat &chat, const QDateTime &now)
{
    Chat written = chat;
    // Exactly 100 members stay in the chat's JSON; 101 move to their own row.
    if (chat.members.size() > mostMembersInChat) {
        storeMembers(db, chat.id, chat.members);
        written.members = QList<User>();
    } else {
        // A row left from when the group was larger would override the members in the JSON at the
        // next reading.
        removeMembers(db, chat.id);
    }
    const std::optional<QDateTime> lastMessageAt = chat.lastMessage ? std::optional(chat.lastMessage->createdAt) : std::nullopt;
    SqlQuery(db, "INSERT INTO db_chats (id, json, last_message_at, created_at, updated_at) VALUES (?, ?, ?, ?, ?) "
                 "ON CONFLICT (id) DO UPDATE SET json = excluded.json, last_message_at = excluded.last_message_at, "
                 "created_at = excluded.created_at, updated_at = excluded.updated_at",
             chat.id, json::compact(written.toJson()), lastMessageAt, chat.createdAt, now).run();
}

void remove(SQLite::Database &db, qint64 id)
{
    SqlQuery(db, "DELETE FROM db_chats WHERE id = ?", id).run();
    removeMembers(db, id);
}

QList<Chat> lastWrittenFirst(SQLite::Database &db)
{
    QList<Chat> chats;
    SqlQuery row(db, "SELECT chats.json, members.version FROM db_chats AS chats "
                     "LEFT JOIN db_group_members AS members ON members.chat_id = chats.id "
                     "ORDER BY chats.updated_at DESC, chats.id DESC");
    while (row.next()) {
        auto chat = json::readable<Chat>(json::parseObject(row.bytes(0)), json::Author::Program);
        if (!chat)
            continue;
        if (!row.isNull(1))
            chat->members = membersOf(db, chat->id);
        chats.append(std::move(*chat));
    }
    return chats;
}

QList<Chat> ListReader::read(SQLite::Database &db)
{
    QList<Chat> chats;
    QHash<qint64, Known> known;
    SqlQuery row(db, "SELECT chats.id, chats.json, members.version FROM db_chats AS chats "
                     "LEFT JOIN db_group_members AS members ON members.chat_id = chats.id "
                     "ORDER BY ifnull(chats.last_message_at, chats.created_at) DESC, chats.id DESC");
    while (row.next()) {
        const qint64 id = row.integer(0);
        // Taken out, not copied. A chat met for the first time gives an empty record, whose text
        // differs from the stored one, so it is parsed.
        Known read = m_known.take(id);
        const QByteArray text = row.bytes(1);
        const std::optional<qint64> members = row.maybeInteger(2);
        if (text != read.json || members != read.members) {
            auto chat = json::readable<Chat>(json::parseObject(text), json::Author::Program);
            // An unreadable row isn't kept in the new hash either, so it is tried again at the
            // next reading.
            if (!chat)
                continue;
            // When only the text has changed, say by a new last message, the versions are equal
            // and the members parsed before are used again.
            if (members)
                chat->members = members == read.members ? read.chat.members : membersOf(db, id);
            read = {text, members, std::move(*chat)};
        }
        chats.append(read.chat);
        known.insert(id, std::move(read));
    }
    // Holds just the chats met in this pass, so deleted ones drop out.
    m_known = std::move(known);
    return chats;
}

} // namespace chat_rows
