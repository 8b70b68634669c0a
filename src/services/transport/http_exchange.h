#pragma once

#include "api_exception.h"
#include "http_message.h"
#include "utils/deferred.h"
#include "utils/timer.h"

#include <QNetworkReply>

// One request and its answer, redirects included. It deletes itself when it is over; who waits goes on in a turn
// of the event loop of its own.
class HttpExchange : public QObject
{
    Q_OBJECT
public:
    HttpExchange(std::shared_ptr<QNetworkAccessManager> network, HttpRequest request, QObject *parent);
    ~HttpExchange() override;

    Deferred<HttpAnswer> answer() const { return m_answer; }
    void end(TransportException::Kind kind, const QString &why);        // unless the answer is there already

    // The connection may be dead: what only reads is asked for again over the next one, the rest is doubted.
    void leaveConnection(const std::shared_ptr<QNetworkAccessManager> &next);
    void endSoon();                                 // unless the answer comes within 2 s

signals:
    void doubted();
    void sent(qint64 bytes, qint64 total);
    void headArrived();

private:
    void send();
    void finish();
    bool follow(const QUrl &target, int status);

    std::shared_ptr<QNetworkAccessManager> m_network;
    HttpRequest m_request;
    Deferred<HttpAnswer> m_answer;
    QNetworkReply *m_reply = nullptr;
    std::optional<TransportException> m_failure;
    Timer m_limit;
    int m_redirects = 0;
    bool m_isRepeated = false;
};
