#pragma once

#include <QString>

#include <SQLiteCpp/SQLiteCpp.h>

#include <optional>

namespace schema {

constexpr int chatOfMessage = 1;            // the place of chat_id among the columns of db_messages

// Creates the tables of a new file, or brings those of an older program to the present form. A file that a newer
// program has changed is refused.
void bringUpToDate(SQLite::Database &database);

// Copies what has not been sent yet from a file that can't be read as a whole: it exists nowhere else.
void takeUnsent(SQLite::Database &database, const QString &path);

// Whose data they are, if anybody has claimed them.
std::optional<qint64> owner(SQLite::Database &database);

// Deletes everything but the device's own row, which starts again from no event. What an owner has yet to send can stay.
void clear(SQLite::Database &database, bool butUnsent = false);

} // namespace schema
