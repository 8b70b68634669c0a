#include "film_playback.h"

#include "services/media/media_file_cache.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "services/transport/media_cache_proxy.h"
#include "utils/unreadable_pictures.h"

using namespace std::chrono_literals;

FilmPlayback::FilmPlayback(FilmServices &services, const Film &film, const Manner &manner)
    : m_services(services), m_film(film), m_manner(manner)
{
}

FilmPlayback::~FilmPlayback()
{
    m_life.next();
    if (m_opening)
        Deferred<>(*m_opening).resolve();                   // who waits for it may end
    if (m_download)
        m_download->resolve();
}

void FilmPlayback::set(Phase phase)
{
    m_phase = phase;
    emit changed();
}

void FilmPlayback::load()
{
    if (m_phase == Resting)
        run();
}

void FilmPlayback::loadAnew()
{
    release();
    m_attempt = 0;
    run();
}

void FilmPlayback::release()
{
    m_retry.stop();
    m_patience.stop();
    m_life.next();
    if (const auto opening = std::exchange(m_opening, {}))
        Deferred<>(*opening).resolve();                     // who waits for it may end
    if (const auto download = std::exchange(m_download, {}))
        Deferred<QString>(*download).resolve();             // its place is free at once
    std::exchange(m_stop, std::stop_source()).request_stop();
    m_progress = 0;
    if (m_player) {
        disconnect(m_player.get(), nullptr, this, nullptr);
        m_player.release()->deleteLater();                  // this may be its own word
    }
    m_isStreaming = false;
    set(Resting);
}

QCoro::Task<> FilmPlayback::run()
{
    const Turn life = m_life.current();
    m_error.clear();
    set(Loading);
    qInfo("[%s] Starting init: %s", m_manner.name, qUtf8Printable(m_film.url));
    QString failure;
    try {
        if (m_film.url.isEmpty() && !QFile::exists(m_film.file))
            throw std::runtime_error("Empty video URL, cannot play");
        QString source = m_film.file;
        if (source.isEmpty())
            source = co_await findSource();
        if (!life.isCurrent())
            co_return;
        co_await open(source);
        if (!life.isCurrent())
            co_return;
        m_attempt = 0;
        m_resumeAt = 0ms;
        set(Ready);
        co_return;
    } catch (const TransportException &error) {
        failure = QString::fromUtf8(error.what());
        if (error.kind == TransportException::TimedOut)
            failure.prepend(u"Timeout: ");
    } catch (const std::exception &error) {
        failure = QString::fromUtf8(error.what());
    }
    if (life.isCurrent())
        failed(failure);
}

QCoro::Task<QString> FilmPlayback::findSource()
{
    const Turn life = m_life.current();
    co_await m_services.api.token();                        // from now on the headers know it
    if (!life.isCurrent())
        co_return QString();
    QString source = co_await m_services.media.findFile(m_film.key);
    if (!life.isCurrent())
        co_return QString();
    if (!source.isNull())
        qInfo("[%s] Cache hit: %s", m_manner.name, qUtf8Printable(source));
    if (source.isNull() && m_manner.isStreamed && !m_refusesStream) {
        source = co_await streamAddress();
        if (!life.isCurrent())
            co_return QString();
        m_isStreaming = !source.isNull();
    }
    if (source.isNull()) {
        source = co_await download();
        if (life.isCurrent() && source.isNull())
            throw std::runtime_error("Failed to download video to cache");
    }
    co_return source;
}

QCoro::Task<QString> FilmPlayback::streamAddress()
{
    try {
        co_await m_services.proxy.ensureStarted();
        co_return m_services.proxy.playbackUrl(m_film.key, m_film.url);
    } catch (const std::exception &error) {
        qWarning("[%s] proxy unavailable: %s", m_manner.name, error.what());
    }
    co_return QString();
}

// Whole downloads

QCoro::Task<QString> FilmPlayback::download()
{
    const Turn life = m_life.current();
    const Deferred<QString> result;
    m_download = result;
    set(m_manner.waitsItsTurn ? Queued : Downloading);
    fetchInTurn(result);
    const QString path = co_await result;
    if (life.isCurrent()) {
        m_download.reset();
        m_progress = 1;
        set(Loading);
    }
    co_return path;
}

QCoro::Task<> FilmPlayback::fetchInTurn(Deferred<QString> result)
{
    if (!m_manner.waitsItsTurn) {
        fetchInto(result);
        co_return;
    }
    const QPointer<FilmPlayback> self(this);
    const std::function<QCoro::Task<QString>()> task = [self, result] {
        return self && !result.isReady() ? self->fetch(result) : Deferred<QString>(result).task();
    };
    try {
        co_await m_services.queue.enqueue(task);
    } catch (const std::exception &) {                      // whoever awaits the result hears of it
    }
}

QCoro::Task<QString> FilmPlayback::fetch(Deferred<QString> result)
{
    set(Downloading);
    fetchInto(result);
    return result.task();
}

QCoro::Task<> FilmPlayback::fetchInto(Deferred<QString> result)
{
    m_progress = 0;
    MediaRequest request{.url = m_film.url, .key = m_film.key, .kind = DownloadKind::Media};
    request.headers = m_services.api.mediaHeaders();
    request.stop = m_stop.get_token();
    request.progress = [self = QPointer<FilmPlayback>(this), result](qint64 received, std::optional<qint64> size) {
        const qint64 total = self ? size.value_or(self->m_film.size) : 0;
        if (result.isReady() || total <= 0)
            return;
        self->m_progress = std::clamp(double(received) / double(total), 0.0, 1.0);
        emit self->changed();
    };
    try {
        const QString path = co_await m_services.media.getFile(request);
        result.resolve(path);
    } catch (const std::exception &) {
        result.fail(std::current_exception());
    }
}

// The player

QCoro::Task<> FilmPlayback::open(QString source)
{
    constexpr milliseconds patience = 15s;
    m_player = m_services.players.create(m_manner.isCovering ? MediaPlayers::SmallFilm : MediaPlayers::Film);
    m_player->setLooping(m_manner.isLooping);
    m_player->setVolume(m_manner.volume);
    m_player->setCovering(m_manner.isCovering);
    connect(m_player.get(), &MediaPlayer::changed, this, &FilmPlayback::follow);
    emit changed();                                         // whoever draws it is needed before it begins
    const Deferred<> opening;
    m_opening = opening;
    m_patience.start(patience, [opening] {
        Deferred<>(opening).fail(std::make_exception_ptr(std::runtime_error("Video init timed out after 15s (Timeout)")));
    });
    if (m_resumeAt > 0ms)
        m_player->seek(m_resumeAt);
    m_player->open(source);
    co_await opening;
    m_patience.stop();
    m_opening.reset();
}

void FilmPlayback::follow()
{
    const MediaPlayer::State &state = m_player->state();
    if (m_opening) {
        const Deferred<> opening = *m_opening;
        if (!state.error.isEmpty())
            Deferred<>(opening).fail(std::make_exception_ptr(std::runtime_error(state.error.toStdString())));
        else if (state.isReady)
            Deferred<>(opening).resolve();
        return;
    }
    if (m_isStreaming && !state.error.isEmpty())
        recover();
    else
        emit moved();
}

void FilmPlayback::failed(const QString &error)
{
    qWarning("[%s] Load error (attempt %d): %s (url: %s)", m_manner.name, m_attempt + 1, qUtf8Printable(error), qUtf8Printable(m_film.url));
    if (m_isStreaming && m_manner.attempts == 1) {
        recover();
        return;
    }
    if (m_isStreaming) {
        m_refusesStream = true;
        m_services.proxy.cancelFetch(m_film.key);
    }
    // All of it is there: it won't be any better the next time, unless the machine was only slow. That has an end, too: each
    // player of an endless film keeps a core busy for long.
    const bool isLast = m_attempt + 1 >= m_manner.attempts;
    const bool isUnplayable = m_player && !m_isStreaming && (isLast || !m_player->state().error.isEmpty());
    if (isUnplayable)
        UnreadablePictures::add(m_film.url);
    release();
    m_error = error;
    if (isUnplayable || isLast) {
        set(Failed);
        return;
    }
    ++m_attempt;
    set(Loading);
    m_retry.start(m_attempt * 2000ms, [this] { run(); });
}

void FilmPlayback::recover()
{
    qWarning("[%s] stream died mid-playback → full-download fallback", m_manner.name);
    m_resumeAt = m_player->state().position;
    m_refusesStream = true;
    m_services.proxy.cancelFetch(m_film.key);
    release();
    run();
}
