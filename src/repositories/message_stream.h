#pragma once

#include "messages_repository.h"
#include "watched_query.h"

// One chat's window, oldest message first, and again whenever its messages or its size change.
class MessageStream : public WatchedQuery
{
    Q_OBJECT
public:
    MessageStream(AccountDatabase &database, const MessagesRepository &repository, qint64 chatId);

signals:
    void emitted(const QList<Message> &messages);

private:
    QCoro::Task<> run(Turn turn) override;

    QPointer<AccountDatabase> m_database;
    QPointer<const MessagesRepository> m_repository;
    qint64 m_chatId;
};
