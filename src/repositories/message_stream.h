#pragma once

#include "messages_repository.h"
#include "watched_query.h"

// One chat's window, oldest message first, and again whenever its messages or its size change. With a `firstPage` so
// many of the newest come ahead of the rest: a chat opens as fast as if it held no more.
class MessageStream : public WatchedQuery
{
    Q_OBJECT
public:
    MessageStream(AccountDatabase &database, const MessagesRepository &repository, qint64 chatId, int firstPage = 0);

signals:
    void emitted(const QList<Message> &messages);

private:
    QCoro::Task<> run(Turn turn) override;

    QPointer<AccountDatabase> m_database;
    QPointer<const MessagesRepository> m_repository;
    qint64 m_chatId;
    int m_firstPage;                            // 0 once it was read
};
