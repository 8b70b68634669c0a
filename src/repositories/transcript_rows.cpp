#include "transcript_rows.h"

#include "database/sql_query.h"

namespace transcript_rows {

void upsert(SQLite::Database &db, const DbTranscript &transcript)
{
    SqlQuery(db, "INSERT OR REPLACE INTO db_transcripts (message_id, chat_id, status, text, lang, updated_at) "
                 "VALUES (?, ?, ?, ?, ?, ?)",
             transcript.messageId, transcript.chatId, transcript.status, transcript.text, transcript.lang,
             transcript.updatedAt).run();
}

QList<DbTranscript> all(SQLite::Database &db)
{
    QList<DbTranscript> transcripts;
    SqlQuery row(db, "SELECT message_id, chat_id, status, text, lang, updated_at FROM db_transcripts");
    while (row.next())
        transcripts.append({row.integer(0), row.integer(1), row.text(2), row.text(3), row.text(4), row.time(5)});
    return transcripts;
}

} // namespace transcript_rows
