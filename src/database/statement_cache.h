#pragma once

#include <SQLiteCpp/SQLiteCpp.h>

#include <map>
#include <memory>
#include <string>

// The compiled statements of one connection, kept between their runs. Serves the thread that made it.
class StatementCache
{
public:
    using Place = std::unique_ptr<SQLite::Statement>;

    explicit StatementCache(SQLite::Database &db);
    StatementCache(const StatementCache &) = delete;
    StatementCache &operator=(const StatementCache &) = delete;

    // Where this thread keeps the statement; none for other connections.
    static Place *placeOf(const SQLite::Database &db, const char *sql);

private:
    SQLite::Database &m_db;
    std::map<std::string, Place, std::less<>> m_statements;
};
