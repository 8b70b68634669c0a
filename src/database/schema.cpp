#include "schema.h"

namespace schema {

// Times are whole Unix seconds; nested records are JSON text.
static const char *const tables = R"(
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
)";

void bringUpToDate(SQLite::Database &database)
{
    if (database.execAndGet("PRAGMA user_version").getInt() == 0) {
        SQLite::Transaction transaction(database);
        database.exec(tables);
        database.exec("PRAGMA user_version = 1");
        transaction.commit();
    }
}

} // namespace schema
