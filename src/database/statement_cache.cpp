#include "statement_cache.h"

// Each open database has a thread of its own, so the thread leads to the statements of its connection.
static thread_local StatementCache *threadsCache = nullptr;

StatementCache::StatementCache(SQLite::Database &db) : m_db(db)
{
    threadsCache = this;
}

StatementCache::Place *StatementCache::placeOf(const SQLite::Database &db, const char *sql)
{
    if (!threadsCache || threadsCache->m_db.getHandle() != db.getHandle())
        return nullptr;
    auto &statements = threadsCache->m_statements;
    const auto found = statements.find(std::string_view(sql));
    return found != statements.end() ? &found->second : &statements[sql];
}
