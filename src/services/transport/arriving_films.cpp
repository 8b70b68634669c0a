#include "arriving_films.h"

#include "services/media/media_file_cache.h"
#include "utils/debug_log_service.h"

#include <QDir>

static constexpr int mostAtOnce = 4;        // a host has six places, and on a slow line a further one waits for minutes

ArrivingFilms::ArrivingFilms(ApiService &api, MediaFileCache &files, const QString &folder, QObject *parent)
    : QObject(parent), m_api(api), m_files(files), m_folder(folder)
{
}

std::unique_ptr<FilmStream> ArrivingFilms::play(const QString &key, const QString &url, MediaPlayer &player)
{
    MediaDownload *running = progressOf(key);
    if (!running)
        makeRoom();
    auto stream = std::make_unique<FilmStream>(running ? *running : *fetch(key, url), player);
    m_streams.append(stream.get());
    return stream;
}

// Whoever scrolls through a chat leaves films behind: the one with the least to lose makes way.
void ArrivingFilms::makeRoom()
{
    m_streams.removeAll(nullptr);
    while (m_downloads.size() >= mostAtOnce) {
        QString least;
        for (auto film = m_downloads.cbegin(); film != m_downloads.cend(); ++film) {
            const bool canEnd = film.value()->state() != MediaDownload::Complete && !isPlayed(film.value());
            if (canEnd && (least.isNull() || film.value()->end() < m_downloads[least]->end()))
                least = film.key();
        }
        if (least.isNull())
            return;
        end({least});
    }
}

bool ArrivingFilms::isPlayed(const MediaDownload *film) const
{
    return std::ranges::any_of(m_streams, [=](const FilmStream *stream) { return stream && stream->film() == film; });
}

void ArrivingFilms::cancelFetch(const QString &key)
{
    if (const auto download = m_downloads.value(key))
        download->cancel();
}

void ArrivingFilms::leaveConnections()
{
    m_network = MediaNetwork::make();
    for (MediaDownload *download : std::as_const(m_downloads))
        download->doubtConnection();
}

MediaDownload *ArrivingFilms::progressOf(const QString &key) const
{
    return m_downloads.value(key);
}

// A stream that broke would make its player, which goes with its page, fetch the film another way: these only end.
void ArrivingFilms::end(const QStringList &keys)
{
    for (const QString &key : keys) {
        if (MediaDownload *download = m_downloads.take(key)) {
            download->disconnect();
            download->deleteLater();
        }
    }
}

void ArrivingFilms::endAll()
{
    end(m_downloads.keys());
}

MediaDownload *ArrivingFilms::fetch(const QString &key, const QString &url)
{
    QDir folder(m_folder);
    folder.mkpath(".");                     // each time: caches are tidied up, also while the program runs
    if (!std::exchange(m_isPrepared, true)) {
        for (const QString &leftover : folder.entryList({"stream-*.part"}, QDir::Files))
            folder.remove(leftover);        // of a run that was ended in the middle
    }
    const MediaSource source{.headers = m_api.mediaHeaders(), .network = m_network, .url = QUrl(url), .folder = m_folder,
                             .kind = DownloadKind::Media, .isReadMeanwhile = true};
    auto download = new MediaDownload(source, 0, this);
    m_downloads[key] = download;
    connect(download, &MediaDownload::advanced, this, [this, key, url, download, contents = m_files.contents()] {
        if (download->state() == MediaDownload::Complete && contents.isCurrent())
            store(key, url, download);
        else if (download->state() == MediaDownload::Complete || download->state() == MediaDownload::Broken)
            forget(key);
    });
    return download;
}

QCoro::Task<> ArrivingFilms::store(QString key, QString url, QPointer<MediaDownload> download)
{
    const QString path = download->path();
    try {
        co_await m_files.putFile(url, path, key, "mp4");
    } catch (const std::exception &error) {
        DebugLogService::error(QString("A film was not kept: ") + error.what());
    }
    if (download && m_downloads.value(key) == download)
        forget(key);
}

void ArrivingFilms::forget(const QString &key)
{
    m_downloads.take(key)->deleteLater();
}
