#pragma once

#include "services/transport/media_download.h"

class ApiService;

struct FileRequest
{
    enum Token { AtOnce, WhenAsked, Never };        // when asked: after the service has refused to do without

    QString url;
    QString path;                           // where the file is to lie; one that lies there goes
    Token token = AtOnce;
    std::optional<qint64> size = {};        // for when the answer doesn't say; only with 0 may it be empty
    // In bytes, of which 0 = nobody knows: at most every 100 ms, and at the end.
    std::function<void(qint64 received, qint64 size)> progress = {};
    std::stop_token stop = {};
};

// Fetches whole files from the service to where somebody wants them, past the cache. A file is there when all of it is,
// and nothing is left of one that didn't come. The bearer token goes to the service's own addresses only.
class FileDownloads : public QObject
{
public:
    explicit FileDownloads(ApiService &api) : m_api(api) {}

    QCoro::Task<> fetch(FileRequest request);           // throws as MediaDownload::whole()
    void leaveConnections();                            // they may be dead without a word

private:
    using AddressHeaders = std::function<Headers(const QUrl &)>;
    QCoro::Task<> attempt(FileRequest request, AddressHeaders headers);

    ApiService &m_api;
    std::shared_ptr<MediaNetwork> m_network = MediaNetwork::make();
};
