#pragma once

#include "models/user.h"

#include <QStringList>

#include <SQLiteCpp/SQLiteCpp.h>

#include <functional>

// Changes to many messages at once, on the database thread.
namespace chat_messages {

// Answers the keys under which the media cache may hold files of the chat's messages.
QStringList removeAll(SQLite::Database &db, qint64 chatId);

// Rewrites the author's record in every message of that person.
void patchAuthor(SQLite::Database &db, qint64 userId, const std::function<User(const User &)> &apply);

} // namespace chat_messages
