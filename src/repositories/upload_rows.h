#pragma once

#include <QDateTime>
#include <QStringList>

#include <SQLiteCpp/SQLiteCpp.h>

// An upload into a chat that has not ended, under the id of its temporary message.
struct DbMediaUpload
{
    qint64 tempMessageId = 0;
    qint64 chatId = 0;
    QString json;
    QDateTime createdAt;
};

struct DbStoryUpload
{
    QString id;
    QString json;
    QDateTime createdAt;
};

// The rows of db_media_uploads and db_story_uploads, on the database thread.
namespace upload_rows {

void upsert(SQLite::Database &db, const DbMediaUpload &upload);
void remove(SQLite::Database &db, qint64 tempMessageId);
QList<DbMediaUpload> mediaUploads(SQLite::Database &db);        // oldest first

void replaceStories(SQLite::Database &db, const QList<DbStoryUpload> &uploads);
QStringList storyJsons(SQLite::Database &db);                   // oldest first

} // namespace upload_rows
