#pragma once

#include "api_session.h"
#include "utils/worker.h"

// The JSON calls: for the active account, or for any signed-in one.
class ApiCalls
{
public:
    ApiCalls(ApiSession &session, HttpClient &http) : m_session(session), m_http(http) {}

    QCoro::Task<QJsonValue> call(QByteArray verb, QString path, QJsonValue body = QJsonValue::Undefined,
                                 Headers headers = {}, milliseconds limit = std::chrono::seconds(30));
    QCoro::Task<QJsonValue> postFromDevice(QString path, QJsonValue body, Headers headers, milliseconds limit);
    QCoro::Task<QJsonValue> callForAccount(AccountScope scope, QByteArray verb, QString path,
                                           QJsonValue body = QJsonValue::Undefined);
    QCoro::Task<QJsonValue> writeForAccount(AccountScope scope, QString path, QJsonValue body, QString idempotencyKey);
    // Says who calls by its headers alone.
    QCoro::Task<QJsonValue> callAs(Headers caller, QByteArray verb, QString path, QJsonValue body);
    int unansweredWrites() const { return int(m_writes.use_count()) - 1; }

    std::function<void()> onSuccess;

private:
    ApiSession &m_session;
    HttpClient &m_http;
    Worker m_reader;                        // of large answers, which would hold up the window
    const std::shared_ptr<void> m_writes = std::make_shared<char>();    // each that is under way has a copy
};
