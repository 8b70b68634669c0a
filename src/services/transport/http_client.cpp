#include "http_client.h"

#include "stalled_upload.h"

QCoro::Task<HttpAnswer> HttpClient::send(HttpRequest request)
{
    const auto *exchange = new HttpExchange(m_shared, std::move(request), this);
    connect(exchange, &HttpExchange::doubted, exchange, &HttpExchange::endSoon);
    try {
        co_return co_await exchange->answer();
    } catch (const TransportException &failure) {
        if (failure.kind == TransportException::TimedOut)
            renew();                                    // the connections may be dead without knowing it
        throw;
    }
}

QCoro::Task<HttpAnswer> HttpClient::upload(HttpRequest request, Progress progress,
                                           std::shared_ptr<UploadClient> client, bool isWatched)
{
    const bool isUnlimited = request.limit == milliseconds(0);
    auto *exchange = new HttpExchange(makeNetwork(), std::move(request), this);
    if (isWatched || isUnlimited)
        new StalledUpload(*exchange, isWatched);
    if (progress) {
        connect(exchange, &HttpExchange::sent, exchange, [progress](qint64 bytes, qint64 total) {
            if (total > 0)
                progress(double(bytes) / double(total));
        });
    }
    if (client)
        client->attach(exchange);
    return exchange->answer().task();
}

void HttpClient::renew()
{
    m_shared = makeNetwork();
}

void HttpClient::leaveConnections()
{
    renew();
    for (HttpExchange *exchange : findChildren<HttpExchange *>(Qt::FindDirectChildrenOnly))
        exchange->leaveConnection(m_shared);
}
