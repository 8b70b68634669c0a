#pragma once

#include <QDateTime>
#include <QList>
#include <QString>

#include <SQLiteCpp/SQLiteCpp.h>

// What was said in a voice message, as far as it is known.
struct DbTranscript
{
    qint64 messageId = 0;
    qint64 chatId = 0;
    QString status;
    QString text;
    QString lang;
    QDateTime updatedAt = {};
};

// The rows of db_transcripts, on the database thread.
namespace transcript_rows {

void upsert(SQLite::Database &db, const DbTranscript &transcript);
QList<DbTranscript> all(SQLite::Database &db);

} // namespace transcript_rows
