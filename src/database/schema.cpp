#include "schema.h"

#include "sql_query.h"

#include <QSet>

#include <sqlite3.h>

namespace schema {

// Only the text of its error told once why a change isn't sent any more.
static const char nameFailures[] = R"(
UPDATE db_outbox
SET failure = CASE WHEN last_error LIKE 'stale%' THEN 'age' WHEN last_error LIKE 'HTTP 401%' THEN 'signed out' ELSE 'refusal' END
WHERE status = 'failed' AND failure IS NULL
)";

// One step for each version, the first making the tables of a new file. A step that a program in use has taken is
// never changed again: the next change is a further step. Times are whole Unix seconds, nested records JSON text.
static const char *const steps[] = {
R"(
CREATE TABLE db_chats (
    id INTEGER PRIMARY KEY,
    json TEXT NOT NULL,
    last_message_at INTEGER,
    created_at INTEGER,
    updated_at INTEGER NOT NULL
);
CREATE TABLE db_messages (
    id INTEGER PRIMARY KEY,
    chat_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL,
    user_json TEXT,
    body TEXT,
    type TEXT NOT NULL,
    status TEXT NOT NULL,
    reply_to_id INTEGER,
    reply_to_json TEXT,
    created_at INTEGER NOT NULL,
    edited_at INTEGER,
    attachments_json TEXT,
    reactions_json TEXT,
    forwarded_json TEXT,
    honeycomb_json TEXT,
    media_group_id TEXT,
    meta_json TEXT,
    client_op_id TEXT,
    sticker_path TEXT,
    sticker_age_restricted INTEGER NOT NULL DEFAULT 0
);
CREATE TABLE db_chat_events (
    id INTEGER PRIMARY KEY,
    chat_id INTEGER NOT NULL,
    seq INTEGER NOT NULL,
    type TEXT NOT NULL,
    actor_user_id INTEGER,
    client_op_id TEXT,
    payload_json TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    applied_at INTEGER
);
CREATE INDEX idx_chat_events_seq ON db_chat_events (chat_id, seq);
CREATE INDEX idx_chat_events_pending ON db_chat_events (id) WHERE applied_at IS NULL;
CREATE TABLE db_device_state (
    id INTEGER PRIMARY KEY,
    device_id TEXT NOT NULL,
    last_event_id INTEGER NOT NULL DEFAULT 0,
    last_synced_at INTEGER
);
CREATE TABLE db_chat_clears (
    chat_id INTEGER PRIMARY KEY,
    cleared_until_seq INTEGER NOT NULL,
    cleared_until_event_id INTEGER NOT NULL,
    cleared_at INTEGER NOT NULL
);
CREATE TABLE db_outbox (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    client_op_id TEXT NOT NULL,
    op_type TEXT NOT NULL,
    chat_id INTEGER,
    target_message_id INTEGER,
    payload_json TEXT NOT NULL,
    attempts INTEGER NOT NULL DEFAULT 0,
    next_attempt_at INTEGER NOT NULL,
    last_error TEXT,
    status TEXT NOT NULL DEFAULT 'pending',
    created_at INTEGER NOT NULL
);
CREATE INDEX idx_outbox_due ON db_outbox (status, next_attempt_at);
CREATE INDEX idx_outbox_op ON db_outbox (client_op_id);
CREATE TABLE db_media_uploads (
    temp_message_id INTEGER PRIMARY KEY,
    chat_id INTEGER NOT NULL,
    json TEXT NOT NULL,
    created_at INTEGER NOT NULL
);
CREATE TABLE db_transcripts (
    message_id INTEGER PRIMARY KEY,
    chat_id INTEGER NOT NULL,
    status TEXT NOT NULL,
    text TEXT,
    lang TEXT,
    updated_at INTEGER NOT NULL
);
CREATE TABLE db_story_uploads (
    id TEXT PRIMARY KEY,
    json TEXT NOT NULL,
    created_at INTEGER NOT NULL
);
)",

// Short columns first: a search reads them without the JSON behind them. The window index gives a chat's messages
// in the order in which they are shown, whatever the chat's size.
R"(
CREATE TABLE messages (
    id INTEGER PRIMARY KEY,
    chat_id INTEGER NOT NULL,
    user_id INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    edited_at INTEGER,
    type TEXT NOT NULL DEFAULT 'text',
    status TEXT NOT NULL DEFAULT 'sent',
    text TEXT,
    reply_to_id INTEGER,
    media_group_id TEXT,
    client_op_id TEXT,
    sticker_path TEXT,
    sticker_age_restricted INTEGER NOT NULL DEFAULT 0,
    user_json TEXT,
    reply_to_json TEXT,
    attachments_json TEXT NOT NULL DEFAULT '[]',
    reactions_json TEXT NOT NULL DEFAULT '[]',
    forwarded_from_json TEXT,
    honeycomb_json TEXT,
    meta_json TEXT
);
INSERT INTO messages
    SELECT id, chat_id, user_id, created_at, edited_at, type, status, body, reply_to_id, media_group_id, client_op_id,
        sticker_path, sticker_age_restricted, user_json, reply_to_json, ifnull(attachments_json, '[]'),
        ifnull(reactions_json, '[]'), forwarded_json, honeycomb_json, meta_json
    FROM db_messages;
DROP TABLE db_messages;
ALTER TABLE messages RENAME TO db_messages;
CREATE INDEX idx_messages_window ON db_messages (chat_id, created_at, abs(id));
CREATE INDEX idx_messages_op ON db_messages (client_op_id) WHERE client_op_id IS NOT NULL;
)",

// People change their names all day.
R"(
CREATE INDEX idx_messages_author ON db_messages (user_id);
)",

R"(
CREATE TABLE db_unsent_changes (
    temporary_id INTEGER PRIMARY KEY,
    client_op_id TEXT NOT NULL,
    chat_id INTEGER NOT NULL,
    edit_json TEXT,
    created_at INTEGER NOT NULL
);
)",

// Answers quote a message as it reads now, whichever way it was changed.
R"(
CREATE INDEX idx_messages_answers ON db_messages (reply_to_id) WHERE reply_to_id IS NOT NULL;
CREATE TRIGGER quotes_follow AFTER UPDATE OF text, meta_json ON db_messages
    WHEN old.text IS NOT new.text OR old.meta_json IS NOT new.meta_json
BEGIN
    UPDATE db_messages
    SET reply_to_json = json_set(reply_to_json, '$.text', new.text,
                                 '$.meta', CASE WHEN json_valid(new.meta_json) THEN json(new.meta_json) END)
    WHERE reply_to_id = new.id AND json_valid(reply_to_json);
END;
)",

// What was said in a message goes with it.
R"(
DELETE FROM db_transcripts WHERE message_id NOT IN (SELECT id FROM db_messages);
CREATE TRIGGER transcripts_follow AFTER DELETE ON db_messages
BEGIN
    DELETE FROM db_transcripts WHERE message_id = old.id;
END;
)",

// Whose data these are.
R"(
CREATE TABLE db_owner (user_id INTEGER PRIMARY KEY);
)",

// The members of large groups, which seldom change: their chats' rows are written at each message.
R"(
CREATE TABLE db_group_members (
    chat_id INTEGER PRIMARY KEY,
    version INTEGER NOT NULL,
    json TEXT NOT NULL
);
)",

// Why a change isn't sent any more.
"ALTER TABLE db_outbox ADD COLUMN failure TEXT",
nameFailures};

// What has not been sent yet exists nowhere else. In this order: the queue tells which messages have arrived.
struct Rows
{
    std::string table, condition;
};
static const Rows unsent[] = {
    {"db_messages", "id < 0 AND ifnull(client_op_id, '') NOT IN (SELECT client_op_id FROM db_outbox WHERE status = 'done')"},
    {"db_outbox", "status <> 'done'"},
    {"db_unsent_changes", "true"},
    {"db_media_uploads", "true"},
    {"db_story_uploads", "true"},
    {"db_owner", "true"}};

void bringUpToDate(SQLite::Database &database)
{
    const int newest = int(std::size(steps));
    const int version = database.execAndGet("PRAGMA user_version").getInt();
    if (version > newest)
        throw SQLite::Exception("made by a newer version of the program", SQLITE_NOTADB);
    database.exec("PRAGMA journal_mode = WAL");
    if (version == newest)
        return;
    SQLite::Transaction transaction(database, SQLite::TransactionBehavior::IMMEDIATE);
    for (int step = version; step < newest; ++step)
        database.exec(steps[step]);
    database.exec("PRAGMA user_version = " + std::to_string(newest));
    transaction.commit();
}

// By the names of their columns: the unreadable file may be of an older version, or of a newer one.
static void takeRows(SQLite::Database &database, const std::string &table, const std::string &condition, const std::string &order)
{
    SqlQuery known(database,
                   "SELECT group_concat(name) FROM pragma_table_info(?1, 'main') "
                   "WHERE name IN (SELECT name FROM pragma_table_info(?1, 'unreadable'))", table.c_str());
    known.next();
    const std::string columns = known.text(0).toStdString();
    if (columns.empty())
        return;
    SQLite::Statement row(database, "SELECT rowid FROM unreadable." + table + " WHERE " + condition + " ORDER BY rowid " + order);
    SQLite::Statement copy(database, "INSERT OR IGNORE INTO main." + table + " (" + columns + ") SELECT " + columns
                                         + " FROM unreadable." + table + " WHERE rowid = ?");
    while (row.executeStep()) {
        copy.bind(1, row.getColumn(0).getInt64());
        copy.exec();
        copy.reset();
    }
}

// From either end: a row that can't be read costs none of the others.
static void takeRows(SQLite::Database &database, const std::string &table, const std::string &condition)
{
    for (const char *order : {"ASC", "DESC"}) {
        try {
            return takeRows(database, table, condition, order);
        } catch (const SQLite::Exception &error) {
            qWarning("%s can't be taken whole from the unreadable file: %s", table.c_str(), error.what());
        }
    }
}

void takeUnsent(SQLite::Database &database, const QString &path)
{
    database.tryExec("PRAGMA writable_schema = ON");        // else nothing is read of a file whose end is missing
    try {
        SqlQuery(database, "ATTACH ? AS unreadable", path).run();
        // All of the queue first, as the condition of the messages looks there. Where it can't be read, none counts as arrived.
        takeRows(database, "db_outbox", "true");
        for (const auto &[table, condition] : unsent)
            takeRows(database, table, condition);
        database.exec(nameFailures);                        // the file may be older than that column
        database.tryExec("DETACH unreadable");
    } catch (const SQLite::Exception &error) {
        qWarning("nothing can be taken from %s: %s", qUtf8Printable(path), error.what());
    }
    database.tryExec("PRAGMA writable_schema = OFF");
}

std::optional<qint64> owner(SQLite::Database &database)
{
    SqlQuery row(database, "SELECT user_id FROM db_owner");
    return row.next() ? std::optional(row.integer(0)) : std::nullopt;
}

void clear(SQLite::Database &database, bool butUnsent)
{
    QSet<QString> kept{QStringLiteral("db_device_state")};
    if (butUnsent && owner(database)) {
        for (const auto &[table, condition] : unsent) {
            database.exec("DELETE FROM " + table + " WHERE NOT (" + condition + ")");
            kept.insert(QString::fromStdString(table));
        }
    }
    SqlQuery table(database, "SELECT name FROM sqlite_schema WHERE type = 'table' AND name LIKE 'db\\_%' ESCAPE '\\'");
    while (table.next()) {
        if (const QString name = table.text(0); !kept.contains(name))
            database.exec("DELETE FROM " + name.toStdString());
    }
    database.exec("UPDATE db_device_state SET last_event_id = 0, last_synced_at = NULL");
}

} // namespace schema
