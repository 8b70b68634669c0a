#pragma once

#include "api_service.h"
#include "media_download.h"

#include <QTcpServer>

class MediaFileCache;
class PlayerRequest;

// Lets a video player read a video while it is still being fetched: a small web server that only this machine
// reaches. It gives the file from the media cache, or fetches it from the service and puts it there.
class MediaCacheProxy : public QObject
{
    Q_OBJECT
public:
    // Videos grow in `folder`, which is the proxy's alone.
    MediaCacheProxy(ApiService &api, MediaFileCache &files, const QString &folder, QObject *parent = nullptr);

    QCoro::Task<> ensureStarted();                          // throws TransportException; may be tried again

    // The address from which a player reads the video that the cache holds, or will hold, under `key`. Null while
    // the server is not started.
    QString playbackUrl(const QString &key, const QString &remoteUrl);

    void cancelFetch(const QString &key);
    void endAll();                                          // nothing that is on its way comes into the cache
    void leaveConnections();                                // they may be dead without a word
    MediaDownload *progressOf(const QString &key) const;    // the running fetch of the key; none when none runs

private:
    void accept();
    void makeRoom();
    QCoro::Task<> answer(QPointer<PlayerRequest> request);
    void fetch(const QString &key);
    QCoro::Task<> store(QString key, QPointer<MediaDownload> download);
    void forget(const QString &key);

    ApiService &m_api;
    MediaFileCache &m_files;
    QString m_folder;
    QString m_secret;                                       // the path of this run
    QTcpServer m_server;
    std::shared_ptr<MediaNetwork> m_network = MediaNetwork::make();
    QHash<QString, QUrl> m_sources;
    QHash<QString, MediaDownload *> m_downloads;
    Turns m_life;
};
