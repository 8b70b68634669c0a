#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QList>
#include <QSet>

#include <functional>

// Calls to the service that concern a whole chat, so that one of them serves any number of messages: asked for again
// while it waits or runs, a call is made once more at most.
class PerChatCalls
{
public:
    using Call = std::function<QCoro::Task<>(qint64 chatId)>;

    PerChatCalls(const char *name, Call call) : m_name(name), m_call(std::move(call)) {}

    void request(qint64 chatId);
    void forget();                              // those that wait; another account doesn't wait for the others

private:
    QCoro::Task<> run(qint64 chatId);

    const char *m_name;
    Call m_call;
    QList<qint64> m_waiting;
    QSet<qint64> m_isWaiting;
    QSet<qint64> m_running;
    Turns m_account;
};
