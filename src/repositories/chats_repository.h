#pragma once

#include "chat_rows.h"
#include "database/account_database.h"
#include "watched_query.h"

// The stored chats, newest first, and again whenever one of them changes.
class ChatStream : public WatchedQuery
{
    Q_OBJECT
public:
    explicit ChatStream(AccountDatabase &database);

    // The write that has just ended changed the chats as the listener knows them already.
    void disregardChange() { m_changes = std::max(0, m_changes - 1); }

signals:
    void emitted(const QList<Chat> &chats);

private:
    QCoro::Task<> run(Turn turn) override;

    QPointer<AccountDatabase> m_database;
    int m_changes = 0;                                      // that were not read yet
    std::shared_ptr<chat_rows::ListReader> m_reader;        // used on the database thread
};

class ChatsRepository
{
public:
    explicit ChatsRepository(AccountDatabase &database) : m_database(database) {}

    // The first list follows within moments; connect at once.
    std::unique_ptr<ChatStream> watchAll() { return std::make_unique<ChatStream>(m_database); }

private:
    AccountDatabase &m_database;
};
