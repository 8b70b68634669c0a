#include "media_cache_proxy.h"

#include "player_request.h"
#include "services/media/media_file_cache.h"
#include "utils/debug_log_service.h"

#include <QRandomGenerator>

namespace {

constexpr int mostSilent = 20;              // connections over which nothing was asked yet

QString newSecret()
{
    std::array<quint32, 8> words;
    QRandomGenerator::system()->fillRange(words.data(), words.size());
    return QByteArray(reinterpret_cast<const char *>(words.data()), sizeof words).toHex();
}

} // namespace

MediaCacheProxy::MediaCacheProxy(ApiService &api, MediaFileCache &files, const QString &folder, QObject *parent)
    : QObject(parent), m_api(api), m_files(files), m_folder(folder), m_secret(newSecret())
{
    connect(&m_server, &QTcpServer::newConnection, this, &MediaCacheProxy::accept);
}

QCoro::Task<> MediaCacheProxy::ensureStarted()
{
    if (m_server.isListening())
        co_return;
    QDir folder(m_folder);
    folder.mkpath(".");
    for (const QString &leftover : folder.entryList({"stream-*.part"}, QDir::Files))
        folder.remove(leftover);            // of a run that was ended in the middle
    if (!m_server.listen(QHostAddress::LocalHost))
        throw TransportException(TransportException::Other, m_server.errorString());
}

QString MediaCacheProxy::playbackUrl(const QString &key, const QString &remoteUrl)
{
    if (!m_server.isListening())
        return {};
    m_sources[key] = QUrl(remoteUrl);
    return QString("http://127.0.0.1:%1/%2?key=").arg(m_server.serverPort()).arg(m_secret)
        + QUrl::toPercentEncoding(key);
}

void MediaCacheProxy::cancelFetch(const QString &key)
{
    if (const auto download = m_downloads.value(key))
        download->cancel();
}

void MediaCacheProxy::leaveConnections()
{
    m_network = MediaNetwork::make();
    for (MediaDownload *download : std::as_const(m_downloads))
        download->doubtConnection();
}

MediaDownload *MediaCacheProxy::progressOf(const QString &key) const
{
    return m_downloads.value(key);
}

// A stream that broke would make its player, which goes with its page, fetch the film another way: this one only ends.
void MediaCacheProxy::endAll()
{
    m_life.next();
    m_sources.clear();
    const auto downloads = std::exchange(m_downloads, {});
    for (MediaDownload *download : downloads) {
        download->disconnect();
        download->deleteLater();
    }
}

void MediaCacheProxy::accept()
{
    while (QTcpSocket *socket = m_server.nextPendingConnection()) {
        makeRoom();
        auto request = new PlayerRequest(socket, this);
        connect(request, &PlayerRequest::asked, this, [this, request] { answer(request); });
    }
}

// Any program of this machine can connect, and keep a connection without a word.
void MediaCacheProxy::makeRoom()
{
    auto silent = findChildren<PlayerRequest *>(Qt::FindDirectChildrenOnly);
    silent.removeIf([](const PlayerRequest *request) { return request->hasAsked(); });
    if (silent.size() >= mostSilent)
        delete silent.first();
}

QCoro::Task<> MediaCacheProxy::answer(QPointer<PlayerRequest> request)
{
    const QString key = request->key();
    if (request->path() != '/' + m_secret || !m_sources.contains(key)) {
        request->refuse(404);
        co_return;
    }
    const auto life = m_life.current();
    const QString file = co_await m_files.findFile(key);
    if (!life.isCurrent() || !request)
        co_return;
    if (!file.isNull()) {
        request->serve(file);
        co_return;
    }
    if (!m_downloads.contains(key)) {
        co_await m_api.token();             // from now on it is known to the downloads
        if (!life.isCurrent() || !request)
            co_return;
        if (!m_downloads.contains(key))
            fetch(key);
    }
    request->serve(m_downloads[key]);
}

void MediaCacheProxy::fetch(const QString &key)
{
    const MediaSource source{.headers = m_api.mediaHeaders(), .network = m_network, .url = m_sources[key], .folder = m_folder,
                             .kind = DownloadKind::Media, .isReadMeanwhile = true};
    auto download = new MediaDownload(source, 0, this);
    m_downloads[key] = download;
    connect(download, &MediaDownload::advanced, this, [this, key, download] {
        if (download->state() == MediaDownload::Complete)
            store(key, download);
        else if (download->state() == MediaDownload::Broken)
            forget(key);
    });
}

QCoro::Task<> MediaCacheProxy::store(QString key, QPointer<MediaDownload> download)
{
    const auto life = m_life.current();
    const QString url = m_sources[key].toString();
    const QString path = download->path();
    try {
        co_await m_files.putFile(url, path, key, "mp4");
    } catch (const std::exception &error) {
        DebugLogService::error(QString("Media proxy: a video was not kept: ") + error.what());
    }
    if (life.isCurrent() && download && m_downloads.value(key) == download)
        forget(key);
}

void MediaCacheProxy::forget(const QString &key)
{
    m_downloads.take(key)->deleteLater();
}
