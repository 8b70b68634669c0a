/*
 * Builds JSON requests, sends them and turns the answers into a value or an exception. call()
 * serves the active account: it takes token and Turn together from the session, reports a 401 for
 * that token and leaves large answers to a worker. The calls for a named account gather their
 * headers first and end in callAs(), which neither reports a 401 to the session nor calls
 * onSuccess.
 */
#include "api_calls.h"

#include "config/api_config.h"
#include "service_answer.h"
#include "utils/json.h"

namespace {

constexpr qsizetype largeAnswer = 30'000;

HttpRequest jsonRequest(const QByteArray &verb, const QString &path, const QJsonValue &body, const Headers &headers)
{
    HttpRequest request{verb, QUrl(ApiConfig::current().baseUrl + path),
                        Headers{{"Accept", "application/json"}, {"Content-Type", "application/json"}} + headers};
    // Null counts as no data, like undefined. Verbs other than GET then still get an empty body.
    if (!body.isUndefined() && !body.isNull())
        request.body = std::make_shared<RequestBody>(json::compact(body));
    else if (verb != "GET")
        request.body = std::make_shared<RequestBody>();
    return request;
}

} // namespace

QCoro::Task<QJsonValue> ApiCalls::call(QByteArray verb, QString path, QJsonValue body, Headers headers,
                                       milliseconds limit)
{
    // Held until the coroutine ends, even by an exception, and taken before the wait for the
    // token. With two writes under way use_count() is 3, so unansweredWrites() gives 2.
    const std::shared_ptr<void> write = verb == "GET" ? nullptr : m_writes;
    const ApiSession::Caller caller = co_await m_session.caller();
    HttpRequest request = jsonRequest(verb, path, body, ApiSession::bearer(caller.token) + headers);
    request.limit = limit;
    const HttpAnswer answer = co_await answerFor(caller.account, m_http.send(request));
    if (answer.status == 401)
        m_session.refused(caller.token);
    // Must be set before the first call, as an empty std::function throws; ApiService does so in
    // its constructor.
    if (answer.isSuccess())
        onSuccess();
    if (answer.body.size() < largeAnswer)
        co_return serviceAnswer::accepted(answer);
    auto reading = m_reader.run([answer] { return serviceAnswer::accepted(answer); });
    const QJsonValue read = co_await reading;
    // Reading in the worker is one more wait during which the account may change.
    if (!caller.account.isCurrent())
        throw AccountSwitchedException();
    co_return QJsonValue(read);
}

QCoro::Task<QJsonValue> ApiCalls::postFromDevice(QString path, QJsonValue body, Headers headers, milliseconds limit)
{
    const ApiSession::Caller caller = co_await m_session.caller();
    const Headers device = co_await m_session.deviceHeader();
    // call() asks for the caller anew. Without this test it could send a request meant for the old
    // account with the new one's token.
    if (!caller.account.isCurrent())
        throw AccountSwitchedException();
    co_return co_await call("POST", path, body, headers + device, limit);
}

QCoro::Task<QJsonValue> ApiCalls::writeForAccount(AccountScope scope, QString path, QJsonValue body, QString idempotencyKey)
{
    const Headers account = co_await m_session.headersOf(scope);
    const Headers device = co_await m_session.deviceHeaderOf(scope);
    const Headers key{{"Idempotency-Key", idempotencyKey.toUtf8()}};
    co_return co_await callAs(account + device + key, "POST", path, body);
}

QCoro::Task<QJsonValue> ApiCalls::callForAccount(AccountScope scope, QByteArray verb, QString path, QJsonValue body)
{
    const Headers account = co_await m_session.headersOf(scope);
    co_return co_await callAs(account, verb, path, body);
}

QCoro::Task<QJsonValue> ApiCalls::callAs(Headers caller, QByteArray verb, QString path, QJsonValue body)
{
    const HttpAnswer answer = co_await m_http.send(jsonRequest(verb, path, body, caller));
    if (answer.isSuccess())
        co_return serviceAnswer::accepted(answer);
    // Without words from the service the message is, for example, "HTTP 503".
    const QString text = json::text(answer.object().value_or(QJsonObject()).value("message"));
    throw ApiException(text.isNull() ? QStringLiteral("HTTP %1").arg(answer.status) : text, answer.status,
                       answer.object());
}
