#pragma once

#include "providers/chat/messages/message_store.h"
#include "utils/deferred.h"
#include "utils/timer.h"

#include <map>

// Outgoing texts and stickers: shown at once, then carried by the outbox or directly. Direct sends are repeated until
// the service takes or refuses them; those of one chat go one after another, in the order in which they were written.
class TextSender
{
public:
    explicit TextSender(ChatParts &parts) : m_parts(parts) {}

    struct Options
    {
        std::optional<QJsonObject> meta;
        MessagePtr replyTo;
        std::optional<qint64> replyToId;
        QString stickerPath;
    };
    QCoro::Task<> sendMessage(qint64 chatId, QString text, Options options);

    QDateTime monotonicSendTime(qint64 chatId) const;               // after everything the chat shows
    bool isOutboxOpen() const;                                      // the six queued writes may take the outbox
    bool isOutboxCarried(const QString &rowStatus) const;           // a row with that status needs no other carrier
    QCoro::Task<> driveV1Send(qint64 chatId, qint64 tempId);
    QCoro::Task<> kickV1SendsNow();
    void withdraw(qint64 tempId);                                   // its message was deleted before it was sent
    void endTextsOf(qint64 chatId);                                 // which has ended: they stay as failed
    bool isV1TextTemp(const Message &message) const;
    bool isDriven(qint64 tempId) const;                             // in flight, or waiting for its next attempt
    void onConfirmed();                                             // some temporary message has got its real id
    // What was given up for its age goes out again by itself; what the service refused waits for its author.
    void giveUpForAge(qint64 chatId, qint64 tempId);
    // One that has failed; perhaps only if that came after another had been written.
    QCoro::Task<bool> isGivenUpForAge(Message message, std::optional<qint64> sinceTempId = {});
    // The id under which the service knows an answered message; none as long as it doesn't.
    std::optional<qint64> replyTarget(std::optional<qint64> messageId) const;
    bool awaitsReplyTarget(qint64 chatId, std::optional<qint64> messageId) const;      // it is itself on its way
    // Whether a text of the chat that was written before that message is still to be sent. Those that nothing carries are
    // picked up when it is asked for the first time, and those that were given up get the chance that a new connection gives them.
    QCoro::Task<bool> hasUnsentBefore(qint64 chatId, qint64 tempId, bool isFirstTime);
    bool hasActiveSends() const;
    static bool isTransientSendError(std::exception_ptr error);

    void reset();

private:
    struct Retry
    {
        qint64 chatId;
        bool holdsLater;                                            // the service would take no others either
        Timer timer;                                                // not running: it follows the one that holds it
    };

    QCoro::Task<bool> queue(Message message, QJsonObject meta);     // false: it has to go directly
    QCoro::Task<bool> ownedByOutbox(QString opId);
    QList<qint64> takeLine(qint64 chatId, qint64 tempId);
    QCoro::Task<> sendInTurn(qint64 chatId, qint64 tempId);
    QCoro::Task<> attempt(qint64 chatId, qint64 tempId);
    QCoro::Task<bool> isStopped(qint64 chatId, qint64 tempId);
    bool isHeld(qint64 chatId, qint64 tempId) const;
    QCoro::Task<bool> isBehindUnsent(qint64 chatId, qint64 tempId);
    QCoro::Task<QList<qint64>> storedUnsentBefore(qint64 chatId, qint64 tempId);
    QCoro::Task<> retryFailedBefore(qint64 chatId, qint64 tempId);
    QCoro::Task<bool> retryTooOldBefore(qint64 chatId, qint64 tempId);
    void pickUp(qint64 chatId, const QList<qint64> &tempIds);
    void confirm(qint64 chatId, const Message &temp, const Message &confirmed);
    void takeFailure(qint64 chatId, const Message &temp, const std::exception_ptr &error);
    void giveUp(qint64 chatId, const Message &temp, const std::exception_ptr &refusal);
    void retryAfter(milliseconds delay, qint64 chatId, qint64 tempId, bool holdsLater);
    QCoro::Task<> repairSwapLater(qint64 chatId, qint64 tempId, Message confirmed);

    ChatParts &m_parts;
    QSet<qint64> m_tracked;                                         // in flight, or next in their chat's line
    std::map<qint64, Retry> m_retries;
    QHash<qint64, int> m_attempts;                                  // that have failed
    QHash<qint64, milliseconds> m_refusedSince;                     // each while the service took others
    QSet<qint64> m_tooOld;                                          // given up without having been refused
    QHash<qint64, Deferred<>> m_lastInLine;                         // by chat: ends with its latest send
};
