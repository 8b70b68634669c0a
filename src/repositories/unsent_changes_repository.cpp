#include "unsent_changes_repository.h"

#include "database/sql_query.h"
#include "utils/clock.h"
#include "utils/json.h"

static constexpr std::chrono::days longestLife{30};

QCoro::Task<> UnsentChangesRepository::put(UnsentChange change)
{
    return m_database.write([change, now = Clock::current().now()](SQLite::Database &db) {
        SqlQuery(db, "INSERT OR REPLACE INTO db_unsent_changes (temporary_id, client_op_id, chat_id, edit_json, created_at) "
                     "VALUES (?, ?, ?, ?, ?)",
                 change.temporaryId, change.clientOpId, change.chatId,
                 change.edit ? json::compact(*change.edit) : QByteArray(), now).run();
    });
}

QCoro::Task<> UnsentChangesRepository::remove(qint64 temporaryId)
{
    return m_database.write([temporaryId](SQLite::Database &db) {
        SqlQuery(db, "DELETE FROM db_unsent_changes WHERE temporary_id = ?", temporaryId).run();
    });
}

QCoro::Task<QList<UnsentChange>> UnsentChangesRepository::all()
{
    return m_database.write([oldest = Clock::current().now() - longestLife](SQLite::Database &db) {
        SqlQuery(db, "DELETE FROM db_unsent_changes WHERE created_at < ?", oldest).run();
        QList<UnsentChange> changes;
        SqlQuery row(db, "SELECT temporary_id, client_op_id, chat_id, edit_json, (SELECT id FROM db_messages "
                         "WHERE db_messages.client_op_id = db_unsent_changes.client_op_id AND id > 0) FROM db_unsent_changes");
        while (row.next()) {
            const QByteArray edit = row.bytes(3);
            changes.append({.temporaryId = row.integer(0), .clientOpId = row.text(1), .chatId = row.integer(2),
                            .edit = edit.isEmpty() ? std::nullopt : std::optional(json::parseObject(edit)),
                            .confirmedId = row.maybeInteger(4)});
        }
        return changes;
    });
}
