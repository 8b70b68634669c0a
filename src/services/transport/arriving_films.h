#pragma once

#include "api_service.h"
#include "film_stream.h"

class MediaFileCache;

// Films that are played while they are still being fetched. Each comes once, whoever plays it, and then into the media cache.
class ArrivingFilms : public QObject
{
    Q_OBJECT
public:
    // Films grow in `folder`, which is theirs alone.
    ArrivingFilms(ApiService &api, MediaFileCache &files, const QString &folder, QObject *parent = nullptr);

    // Fetches the film that the cache will hold under `key`, unless that runs. The player has it while the stream is there.
    std::unique_ptr<FilmStream> play(const QString &key, const QString &url, MediaPlayer &player);

    void cancelFetch(const QString &key);
    void end(const QStringList &keys);                      // nothing more comes, neither into the cache nor to a player
    void endAll();
    void leaveConnections();                                // they may be dead without a word
    MediaDownload *progressOf(const QString &key) const;    // the running fetch of the key; none when none runs

private:
    void makeRoom();
    bool isPlayed(const MediaDownload *film) const;
    MediaDownload *fetch(const QString &key, const QString &url);
    QCoro::Task<> store(QString key, QString url, QPointer<MediaDownload> download);
    void forget(const QString &key);

    ApiService &m_api;
    MediaFileCache &m_files;
    const QString m_folder;
    bool m_isPrepared = false;
    std::shared_ptr<MediaNetwork> m_network = MediaNetwork::make();
    QHash<QString, MediaDownload *> m_downloads;
    QList<QPointer<FilmStream>> m_streams;
};
