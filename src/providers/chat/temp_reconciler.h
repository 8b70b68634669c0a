#pragma once

#include "message_store.h"
#include "services/sync/event_batch.h"
#include "services/sync/outbox_worker.h"

// Replaces each temporary message by the service's copy, whichever source brings it first.
class TempReconciler
{
public:
    explicit TempReconciler(ChatRooms &rooms);

    void replaceTempMessage(qint64 chatId, qint64 tempId, const Message &server, const Message &temp);
    void scheduleStatusCatchup(qint64 chatId);
    static void bumpLaterTempsInList(MessageList &list, qint64 tempId, const QDateTime &createdAt);
    void noteRealId(qint64 tempId, qint64 realId);
    void forgetTempId(qint64 tempId);
    std::optional<qint64> tempIdForReal(qint64 realId) const;
    int matchTempForEcho(const MessageList &list, const Message &echo) const;          // -1 = none
    MessagePtr findTempForServerCopy(qint64 chatId, const Message &server) const;

    void onOutboxComplete(const DbOutboxData &row, const OutboxResult &result);
    void onApplierTempReconciled(const TempAdopted &change);
    void onV2ChatClearedApplied(const ChatCleared &change);

    QCoro::Task<> reconcileSendingTemps();
    QCoro::Task<> syncFailedTempsWithOutbox();

    void reset();

private:
    ChatRooms &m_rooms;
};
