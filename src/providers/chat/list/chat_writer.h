#pragma once

#include "chat_table.h"
#include "utils/turns.h"

#include <QCoroTask>

class DatabaseService;

// Stores changed chats. While the database is busy with some, further changes wait and then go together, each chat in
// its newest state: a busy hour costs few writes.
class ChatWriter
{
public:
    explicit ChatWriter(DatabaseService &database) : m_database(database) {}

    void store(const ChatPtr &chat);
    void store(const QList<ChatPtr> &chats);
    void remove(qint64 chatId);                 // with its messages
    void flush();                               // hands over what waits: the account is about to change
    bool isWriting() const { return m_running > 0; }

    std::function<void()> onWritten;            // within the commit's own announcement

private:
    QCoro::Task<> run(QCoro::Task<> writing);

    DatabaseService &m_database;
    QHash<qint64, ChatPtr> m_waiting;
    int m_running = 0;
    Turns m_life;
};
