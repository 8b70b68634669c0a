#pragma once

#include "services/sync/outbox_worker.h"

struct ChatParts;

// Changes that were shown before the service had agreed, and what becomes of them when it doesn't: they are taken back,
// the user is told, and nothing does them later, over what has happened since.
class RefusedChanges
{
public:
    explicit RefusedChanges(ChatParts &parts) : m_parts(parts) {}

    void onOutboxComplete(const DbOutboxData &row, const OutboxResult &result);     // of all but new messages

    // The service may have been out of reach when a change was taken back, or the program at its end: looks once more
    // what the messages are like there. Never fails.
    QCoro::Task<> look();

private:
    void takeBack(const DbOutboxData &row);
    QCoro::Task<> takeBackEdit(qint64 chatId, qint64 messageId, QByteArray payload);
    QCoro::Task<> restoreEdited(qint64 chatId, qint64 messageId);
    QCoro::Task<> lookAgain();
    QCoro::Task<> renew(DbOutboxData row);
    QCoro::Task<> takeBackClear(DbOutboxData row);

    ChatParts &m_parts;
    Turns m_looks;
};
