#pragma once

#include "models/chat.h"

#include <SQLiteCpp/SQLiteCpp.h>

// The rows of db_chats, on the database thread. A chat is one JSON text, so that it comes back whole whatever its
// record consists of; the columns beside it only put the chats in order. The members of a large group have a row of
// their own, which is written only when they have changed.
namespace chat_rows {

void upsert(SQLite::Database &db, const Chat &chat, const QDateTime &now);
void remove(SQLite::Database &db, qint64 id);
QList<Chat> lastWrittenFirst(SQLite::Database &db);

// The list as it is shown: by the time of the last message, else of the chat's creation, newest first. Rows whose
// text is the same as at the last reading are not read again.
class ListReader
{
public:
    QList<Chat> read(SQLite::Database &db);

private:
    struct Known
    {
        QByteArray json;
        std::optional<qint64> members;          // their version, where they have a row of their own
        Chat chat;
    };
    QHash<qint64, Known> m_known;
};

} // namespace chat_rows
