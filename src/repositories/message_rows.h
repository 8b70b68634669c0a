#pragma once

#include "models/message.h"

#include <SQLiteCpp/SQLiteCpp.h>

// The rows of db_messages. Everything here runs on the database thread, inside the caller's transaction.
namespace message_rows {

std::optional<Message> find(SQLite::Database &db, qint64 id);
std::optional<Message> findIn(SQLite::Database &db, qint64 chatId, qint64 id);     // none when another chat has it
void upsert(SQLite::Database &db, const Message &message);
void remove(SQLite::Database &db, qint64 id);
// The chat's messages that are not confirmed yet, oldest first (highest id first).
QList<Message> temporaries(SQLite::Database &db, qint64 chatId);

// Keeps the order in which texts were written: for a confirmed copy of `tempId`, its time or, where an earlier
// temporary text has the same second or a later one, one second after that. Files come when they come. Writes nothing.
QDateTime floorPastEarlierTemps(SQLite::Database &db, qint64 chatId, qint64 tempId, const QDateTime &createdAt);
// Moves the chat's temporary messages written after `tempId` behind `createdAt`, a second apart.
void bumpLaterTempsPastAdopted(SQLite::Database &db, qint64 chatId, qint64 tempId, const QDateTime &createdAt);

// Parts of a chat, oldest message first. Messages are in order of their time, then of their id without its sign.
QList<Message> newest(SQLite::Database &db, qint64 chatId, int limit);
QList<Message> before(SQLite::Database &db, const Message &message, int limit);
QList<Message> after(SQLite::Database &db, const Message &message, int limit);
int countAfter(SQLite::Database &db, const Message &message);

} // namespace message_rows
