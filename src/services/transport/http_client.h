#pragma once

#include "upload_client.h"

// Sends requests: the usual ones over connections that they share, each upload over one of its own. Requests that
// run when the client is destroyed are dropped; who waits for them never goes on.
class HttpClient : public QObject
{
public:
    using Progress = std::function<void(double)>;       // 0 to 1

    using QObject::QObject;

    QCoro::Task<HttpAnswer> send(HttpRequest request);
    QCoro::Task<HttpAnswer> upload(HttpRequest request, Progress progress = {},
                                   std::shared_ptr<UploadClient> client = {}, bool isWatched = false);
    void renew();                                       // later requests open new connections
    void leaveConnections();                            // the running requests, too, as far as that is possible

    // A test may put in one that it can follow.
    static inline std::function<std::shared_ptr<QNetworkAccessManager>()> makeNetwork =
        [] { return std::make_shared<QNetworkAccessManager>(); };

private:
    std::shared_ptr<QNetworkAccessManager> m_shared = makeNetwork();
};
