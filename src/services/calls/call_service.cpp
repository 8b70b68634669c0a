#include "call_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

namespace {

QString callPath(qint64 callId, const QString &rest = {})
{
    return u"/calls/%1"_s.arg(callId) + rest;
}

} // namespace

CallInitiateResult CallInitiateResult::fromJson(const QJsonObject &json)
{
    return {Call::fromJson(json["call"_L1].toObject()), json::requiredText(json, "token"), json::requiredText(json, "server_url")};
}

QCoro::Task<CallInitiateResult> CallService::initiateCall(qint64 calleeId, QString type)
{
    return recordOf<CallInitiateResult>(m_api.post(u"/calls"_s, QJsonObject{{"callee_id", calleeId}, {"type", type}}));
}

QCoro::Task<CallInitiateResult> CallService::acceptCall(qint64 callId)
{
    return recordOf<CallInitiateResult>(m_api.post(callPath(callId, u"/accept"_s)));
}

QCoro::Task<> CallService::declineCall(qint64 callId)
{
    return doneWith(m_api.post(callPath(callId, u"/decline"_s)));
}

QCoro::Task<> CallService::endCall(qint64 callId)
{
    return doneWith(m_api.post(callPath(callId, u"/end"_s)));
}

QCoro::Task<> CallService::cancelCall(qint64 callId)
{
    const QString path = callPath(callId, u"/cancel"_s);
    qInfo().noquote() << u"📞 CallService.cancelCall: POST"_s << path;
    co_await m_api.post(path);
    qInfo("📞 CallService.cancelCall: OK");
}

QCoro::Task<QString> CallService::getCallStatus(qint64 callId)
{
    try {
        const QJsonValue answer = co_await m_api.get(callPath(callId));
        co_return json::text(json::unwrapped(answer, {"call"})["status"_L1]);
    } catch (const std::exception &error) {
        qInfo("📞 getCallStatus(%lld) error: %s", callId, error.what());
    }
    co_return QString();
}
