#include "call_farewells.h"

#include "services/calls/call_log.h"
#include "services/transport/refusal.h"
#include "utils/background.h"

using namespace Qt::Literals::StringLiterals;

namespace {

QCoro::Task<bool> isTaken(QCoro::Task<> request, QString what)
{
    try {
        co_await request;
    } catch (const std::exception &error) {
        logCallStep(u"API: FAIL (%1)"_s.arg(QString::fromUtf8(error.what())));
        co_return false;
    }
    logCallStep(u"API: %1 OK"_s.arg(what));
    co_return true;
}

} // namespace

QCoro::Task<> CallFarewells::hangUp(qint64 callId, bool wasRinging)
{
    const Turn account = m_account.current();
    const QString way = wasRinging ? u"cancel"_s : u"end"_s;
    logCallStep(u"API: /%1 #%2..."_s.arg(way).arg(callId));
    QCoro::Task<> first = wasRinging ? m_service.cancelCall(callId) : m_service.endCall(callId);
    bool isTold = co_await isTaken(std::move(first), way);
    if (!isTold && account.isCurrent())
        isTold = co_await isTaken(m_service.endCall(callId), u"end(fb)"_s);
    if (!isTold && account.isCurrent())
        isTold = co_await isTaken(m_service.declineCall(callId), u"decline(fb)"_s);
    if (!isTold)
        logCallStep(u"API: ALL FAILED"_s);
}

QCoro::Task<> CallFarewells::decline(qint64 callId)
{
    co_await isTaken(m_service.declineCall(callId), u"decline"_s);
}

QCoro::Task<bool> CallFarewells::settleFailed(qint64 callId, bool mayBeAccepted)
{
    const Turn account = m_account.current();
    const QString status = co_await m_service.getCallStatus(callId);
    if (status == u"ringing" && account.isCurrent())
        inBackground(decline(callId));
    const bool mayBeHere = mayBeAccepted && (status == u"accepted" || status.isNull());     // it couldn't be read
    if (!mayBeHere || !account.isCurrent())
        co_return status == u"accepted";
    std::exception_ptr refusal;
    try {
        co_await m_service.acceptCall(callId);              // again: the service refuses it to any device but the one that has the call
    } catch (...) {
        refusal = std::current_exception();
    }
    const bool isElsewhere = refusal && !mayBeDone(refusal);
    if (!isElsewhere && account.isCurrent())
        inBackground(discard(callId));
    co_return bool(isElsewhere);
}

QCoro::Task<> CallFarewells::discard(qint64 callId)
{
    co_await isTaken(m_service.endCall(callId), u"end"_s);
}
