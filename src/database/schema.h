#pragma once

#include <SQLiteCpp/SQLiteCpp.h>

namespace schema {

// Creates the tables of a new file, or brings those of an older program to the present form.
void bringUpToDate(SQLite::Database &database);

} // namespace schema
