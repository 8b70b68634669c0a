#pragma once

#include "database/sql_query.h"
#include "models/message.h"

// The columns that MessageRowReader reads, in its order.
#define MESSAGE_COLUMNS \
    "SELECT id, chat_id, user_id, created_at, edited_at, type, status, text, reply_to_id, media_group_id, " \
    "sticker_path, sticker_age_restricted, user_json, reply_to_json, attachments_json, reactions_json, " \
    "forwarded_from_json, honeycomb_json, meta_json FROM db_messages "

// Makes messages of the rows of one query. Rows of one author mostly carry the same text of the author's record,
// which is read once.
class MessageRowReader
{
public:
    Message read(SqlQuery &row);
    QList<Message> readAll(SqlQuery &rows);
    QList<Message> readReversed(SqlQuery &rows);

private:
    std::optional<User> author(const QByteArray &text);

    QHash<QByteArray, std::optional<User>> m_authors;
};
