#pragma once

#include "database/sql_query.h"
#include "models/message.h"

// What is stored of a message beside its id and its operation's key, once for all statements: MessageRowReader reads the
// columns in this order, and message_rows::upsert() writes them in it. Each is written as `column` says.
#define MESSAGE_FIELDS(column) \
    column(chat_id) ", " column(user_id) ", " column(created_at) ", " column(edited_at) ", " column(type) ", " column(status) ", " \
    column(text) ", " column(reply_to_id) ", " column(media_group_id) ", " column(sticker_path) ", " \
    column(sticker_age_restricted) ", " column(user_json) ", " column(reply_to_json) ", " column(attachments_json) ", " \
    column(reactions_json) ", " column(forwarded_from_json) ", " column(honeycomb_json) ", " column(meta_json)
#define MESSAGE_FIELD_NAME(name) #name
#define MESSAGE_COLUMNS "SELECT id, " MESSAGE_FIELDS(MESSAGE_FIELD_NAME) " FROM db_messages "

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
