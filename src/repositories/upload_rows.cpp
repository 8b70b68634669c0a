#include "upload_rows.h"

#include "database/sql_query.h"

namespace upload_rows {

void upsert(SQLite::Database &db, const DbMediaUpload &upload)
{
    SqlQuery(db, "INSERT OR REPLACE INTO db_media_uploads (temp_message_id, chat_id, json, created_at) VALUES (?, ?, ?, ?)",
             upload.tempMessageId, upload.chatId, upload.json, upload.createdAt).run();
}

void remove(SQLite::Database &db, qint64 tempMessageId)
{
    SqlQuery(db, "DELETE FROM db_media_uploads WHERE temp_message_id = ?", tempMessageId).run();
}

QList<DbMediaUpload> mediaUploads(SQLite::Database &db)
{
    QList<DbMediaUpload> uploads;
    // Temporary ids fall as time goes on.
    SqlQuery row(db, "SELECT temp_message_id, chat_id, json, created_at FROM db_media_uploads "
                     "ORDER BY created_at, temp_message_id DESC");
    while (row.next())
        uploads.append({row.integer(0), row.integer(1), row.text(2), row.time(3)});
    return uploads;
}

void replaceStories(SQLite::Database &db, const QList<DbStoryUpload> &uploads)
{
    SqlQuery(db, "DELETE FROM db_story_uploads").run();
    for (const DbStoryUpload &upload : uploads) {
        SqlQuery(db, "INSERT OR REPLACE INTO db_story_uploads (id, json, created_at) VALUES (?, ?, ?)",
                 upload.id, upload.json, upload.createdAt).run();
    }
}

QStringList storyJsons(SQLite::Database &db)
{
    QStringList jsons;
    SqlQuery row(db, "SELECT json FROM db_story_uploads ORDER BY created_at, rowid");
    while (row.next())
        jsons.append(row.text(0));
    return jsons;
}

} // namespace upload_rows
