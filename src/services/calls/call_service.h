#pragma once

#include "models/call.h"

#include <QCoroTask>

class ApiService;

// The answer to placing a call, and to accepting one.
struct CallInitiateResult
{
    Call call;
    QString token;                                          // admits this user to the call's media room
    QString serverUrl;

    static CallInitiateResult fromJson(const QJsonObject &json);        // throws JsonError unless all three are there
};

// The REST calls that signal a call. They throw what ApiService throws, and JsonError for an answer that is not what it
// should be.
class CallService
{
public:
    explicit CallService(ApiService &api) : m_api(api) {}

    QCoro::Task<CallInitiateResult> initiateCall(qint64 calleeId, QString type);        // "audio" or "video"
    QCoro::Task<CallInitiateResult> acceptCall(qint64 callId);
    QCoro::Task<> declineCall(qint64 callId);
    QCoro::Task<> endCall(qint64 callId);
    QCoro::Task<> cancelCall(qint64 callId);
    QCoro::Task<QString> getCallStatus(qint64 callId);      // null: no news; never fails

private:
    ApiService &m_api;
};
