#include "connectivity_probe.h"

#include "api_exception.h"
#include "utils/deferred.h"
#include "utils/timer.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

QCoro::Task<milliseconds> ConnectivityProbe::ask(QUrl url, QString serverName, milliseconds limit)
{
    const auto begin = Clock::current().elapsed();
    const std::unique_ptr<QNetworkAccessManager, QScopedPointerDeleteLater> connection(new QNetworkAccessManager);
    QNetworkRequest request(url);
    request.setPeerVerifyName(serverName);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    QNetworkReply *const reply = connection->head(request);
    Deferred<> over;
    QObject::connect(reply, &QNetworkReply::finished, reply, [over]() mutable { over.resolve(); });
    Timer patience;
    patience.start(limit, [reply] { reply->abort(); });
    co_await over;

    const int answered = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (answered == 0 || answered >= 500)
        throw TransportException(TransportException::Other, reply->errorString());
    co_return Clock::current().elapsed() - begin;
}
