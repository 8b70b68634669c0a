#pragma once

#include "services/calls/call_service.h"
#include "utils/turns.h"

// Tells the service that a call is over here. Nobody's screen waits for it, and no failure goes further than the log.
class CallFarewells
{
public:
    explicit CallFarewells(CallService &service) : m_service(service) {}

    // Cancels a call that rings and ends any other; what the service refuses is tried as an end, then as a refusal.
    QCoro::Task<> hangUp(qint64 callId, bool wasRinging);
    QCoro::Task<> decline(qint64 callId);
    QCoro::Task<> discard(qint64 callId);                   // the service has made or accepted it after the user hung up
    // A call whose acceptance failed goes on for nobody, unless another device of the user's has it: true.
    QCoro::Task<bool> settleFailed(qint64 callId, bool mayBeAccepted);
    void forgetAccount() { m_account.next(); }

private:
    CallService &m_service;
    Turns m_account;
};
