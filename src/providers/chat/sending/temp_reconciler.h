#pragma once

#include "providers/chat/messages/message_store.h"
#include "services/sync/event_batch.h"
#include "services/sync/outbox_worker.h"

// Replaces each temporary message by the service's copy, whichever source brings it first; the later ones find
// nothing left to replace.
class TempReconciler
{
public:
    explicit TempReconciler(ChatParts &parts) : m_parts(parts) {}

    // `temp` is the temporary message as the caller knew it. What the service's copy has become since counts, and the
    // chat's preview follows. False when it was deleted or cleared meanwhile: nothing of it may be shown.
    bool replaceTempMessage(qint64 chatId, qint64 tempId, const Message &server, const Message &temp);
    // The same for the lists in memory alone. Messages written after this one stay after it.
    void swapInMemory(qint64 chatId, qint64 tempId, const MessagePtr &confirmed);
    void scheduleStatusCatchup(qint64 chatId);

    void noteRealId(qint64 tempId, qint64 realId);      // the service told of it just now
    void tellAnswers(qint64 tempId, qint64 realId);     // those that wait to be sent name the message
    QCoro::Task<> findAnswered(Message answer);         // the message may have been sent in an earlier run
    std::optional<qint64> tempIdForReal(qint64 realId) const;
    std::optional<qint64> realIdForTemp(qint64 tempId) const;

    // The temporary message that the service's new message or page confirms; null when there is none.
    MessagePtr matchTempForEcho(qint64 chatId, const Message &echo) const;
    MessagePtr findTempForServerCopy(qint64 chatId, const Message &server) const;

    void onOutboxComplete(const DbOutboxData &row, const OutboxResult &result);
    void onApplierTempReconciled(const TempAdopted &change);

    // Settle what is shown as "sending" and as "failed" with the outbox.
    QCoro::Task<> reconcileSendingTemps();
    QCoro::Task<> syncFailedTempsWithOutbox();

    void reset();

private:
    bool takeOver(qint64 chatId, qint64 tempId, const Message &server, const Message &temp);
    void bumpLaterTemps(qint64 chatId, qint64 tempId, const QDateTime &createdAt);
    void onMessageSent(const DbOutboxData &row, const OutboxResult &result);
    QCoro::Task<> loadSent(DbOutboxData row, OutboxResult result);
    MessageList keyedTemps(MessageStatus status) const;
    bool settle(const Message &temp, const QString &rowStatus);
    bool settleWithoutOutbox(const Message &temp);

    ChatParts &m_parts;
    QHash<qint64, qint64> m_realIds;                    // by temporary id
    QHash<qint64, qint64> m_tempIds;                    // the other way round
    std::map<qint64, std::array<Timer, 3>> m_catchups;  // by chat
};
