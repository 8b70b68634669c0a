#include "http_exchange.h"

#include "utils/debug_log_service.h"

using namespace std::chrono_literals;

namespace {

TransportException::Kind kindOf(QNetworkReply::NetworkError error)
{
    switch (error) {
    case QNetworkReply::ConnectionRefusedError: return TransportException::Refused;
    case QNetworkReply::ContentReSendError:         // the connection broke before the answer
    case QNetworkReply::RemoteHostClosedError: return TransportException::Closed;
    case QNetworkReply::HostNotFoundError: return TransportException::HostNotFound;
    case QNetworkReply::TimeoutError: return TransportException::TimedOut;
    case QNetworkReply::SslHandshakeFailedError: return TransportException::Tls;
    default: return TransportException::Other;
    }
}

// Qt reports a refusal by the service as an error too; these come with an answer.
bool isAnswer(QNetworkReply::NetworkError error, int status)
{
    return status > 0
        && (error == QNetworkReply::NoError
            || (error > QNetworkReply::UnknownProxyError && error != QNetworkReply::ContentReSendError
                && error != QNetworkReply::ProtocolFailure));
}

// Without the query and the codes of a sign-in, which are nobody's business.
void logFailure(const HttpRequest &request, const QString &reason)
{
    const QString path = request.url.path();
    const QString shown = path.contains("/auth/") ? path.section("/auth/", 0, 0) + "/auth/…" : path;
    DebugLogService::api(QStringLiteral("%1 %2: %3").arg(QString::fromLatin1(request.verb), shown, reason));
}

} // namespace

HttpExchange::HttpExchange(std::shared_ptr<QNetworkAccessManager> network, HttpRequest request, QObject *parent)
    : QObject(parent), m_network(std::move(network)), m_request(std::move(request))
{
    if (m_request.limit > milliseconds(0))
        m_limit.start(m_request.limit, [this] { end(TransportException::TimedOut, "The service did not answer in time"); });
    send();
}

HttpExchange::~HttpExchange()
{
    delete m_reply;                                 // before the body that it reads
}

void HttpExchange::end(TransportException::Kind kind, const QString &why)
{
    if (m_failure)
        return;
    m_failure.emplace(kind, why);
    m_reply->abort();
}

void HttpExchange::leaveConnection(const std::shared_ptr<QNetworkAccessManager> &next)
{
    if (m_reply->isFinished())
        return;
    if (m_request.verb != "GET") {
        emit doubted();
        return;
    }
    delete m_reply;
    m_network = next;
    send();
}

void HttpExchange::endSoon()
{
    m_limit.start(2s, [this] { end(TransportException::Closed, "The network has changed"); });
}

void HttpExchange::send()
{
    QNetworkRequest request(m_request.url);
    // Redirects are followed here, where the token can be held back. Accounts share connections, but nothing else.
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    request.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
    for (const auto &[name, value] : m_request.headers)
        request.setRawHeader(name, value);

    m_reply = m_request.body ? m_network->sendCustomRequest(request, m_request.verb, m_request.body.get())
                             : m_network->get(request);
    connect(m_reply, &QNetworkReply::uploadProgress, this, &HttpExchange::sent);
    connect(m_reply, &QNetworkReply::metaDataChanged, this, &HttpExchange::headArrived);
    connect(m_reply, &QNetworkReply::finished, this, &HttpExchange::finish, Qt::QueuedConnection);
}

void HttpExchange::finish()
{
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const QUrl target = m_reply->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
    if (!m_failure && m_reply->error() == QNetworkReply::NoError && follow(m_request.url.resolved(target), status))
        return;

    // With a connection that breaks, Qt ends all that waits for one, too: what only reads is asked for once more.
    if (!m_failure && m_reply->error() == QNetworkReply::RemoteHostClosedError && m_request.verb == "GET"
        && !std::exchange(m_isRepeated, true)) {
        delete m_reply;
        return send();
    }

    deleteLater();
    m_limit.stop();
    Deferred<HttpAnswer> answer = m_answer;
    if (isAnswer(m_reply->error(), status)) {
        if (status >= 300)
            logFailure(m_request, QString::number(status));
        answer.resolve({status, m_reply->readAll()});
        return;
    }
    const auto kind = kindOf(m_reply->error());
    const QString text = kind == TransportException::Closed ? "Connection closed" : m_reply->errorString();
    const TransportException failure = m_failure.value_or(TransportException(kind, text));
    logFailure(m_request, failure.what());
    answer.fail(std::make_exception_ptr(failure));
}

bool HttpExchange::follow(const QUrl &target, int status)
{
    const bool isRedirect = status == 303 || (!m_request.body && status > 300 && status < 309 && status != 304);
    const bool isSafe = target.scheme() == "https" || (target.scheme() == "http" && m_request.url.scheme() == "http");
    if (!isRedirect || !isSafe || target == m_request.url || ++m_redirects > 5)
        return false;
    if (!haveSameOrigin(target, m_request.url))
        m_request.headers = {{"Accept", "application/json"}};
    m_request.url = target;
    delete m_reply;
    m_request.body.reset();
    send();
    return true;
}
