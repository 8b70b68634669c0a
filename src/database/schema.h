#pragma once

#include <SQLiteCpp/SQLiteCpp.h>

namespace schema {

constexpr int chatOfMessage = 1;            // the place of chat_id among the columns of db_messages

// Creates the tables of a new file, or brings those of an older program to the present form. A file that a newer
// program has changed is refused, and left as it is.
void bringUpToDate(SQLite::Database &database);

} // namespace schema
