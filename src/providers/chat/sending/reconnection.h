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
    void askAgain();                                                // at a ping: for what the service has refused for now
    QCoro::Task<> coldStartResumeSends();
    QCoro::Task<> loadUnsent();

    void reset();

private:
    void resumeSoon();
    void resumeEverything();
    QCoro::Task<MessageList> textsTooOld();
    QCoro::Task<> retryFailedMessages();
    QCoro::Task<> kickOutboxNow();
    QCoro::Task<> sendQueuedNow(bool withFailed);
    QCoro::Task<> refreshOpenChat();

    ChatParts &m_parts;
    std::optional<milliseconds> m_lastRestored;                     // on the clock's elapsed time
    Timer m_deferredPass;
    bool m_isRetrying = false;
};
