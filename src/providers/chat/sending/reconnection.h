#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/timer.h"

#include <QCoroTask>

struct ChatParts;

// What is asked for and sent anew after every connection, and at the start of the program.
class Reconnection
{
public:
    explicit Reconnection(ChatParts &parts) : m_parts(parts) {}

    void onConnectionRestored();                                    // nobody has told what happened meanwhile
    void onServiceBack();                                           // after an outage, with a socket or without
    QCoro::Task<> coldStartResumeSends();
    // What was given up for its age goes out again with a new connection: one written since then doesn't take it along.
    bool hasRetriedBefore(qint64 tempId) const;

    void reset();

private:
    void resumeSoon();
    void resumeEverything();
    void sendAgain();
    QCoro::Task<> retryFailedMessages();
    QCoro::Task<> retryAllFailed();
    void noteRetried(const QString &socketId);
    QCoro::Task<> kickOutboxNow();
    QCoro::Task<> sendQueuedNow(bool withFailed);
    QCoro::Task<> loadUnsent();
    QCoro::Task<> refreshOpenChat();

    ChatParts &m_parts;
    std::optional<milliseconds> m_lastRestored;                     // on the clock's elapsed time
    Timer m_deferredPass;
    bool m_isRetrying = false;
    bool m_isRetryWanted = false;
    QString m_retriedOn;                                            // the socket id of the connection
    qint64 m_retriedAt = 0;                                         // in ms since the epoch, as temporary ids tell it
};
