#include "film_playback.h"

#include "services/media/media_file_cache.h"
#include "services/transport/api_exception.h"
#include "services/transport/api_service.h"
#include "services/transport/arriving_films.h"

using namespace std::chrono_literals;

FilmPlayback::FilmPlayback(FilmServices &services, const Film &film, const Manner &manner)
    : m_services(services), m_film(film), m_manner(manner), m_trial(film.url + film.file)
{
    if (manner.isInBubble)
        m_resumeAt = services.places.value(film.url + film.file);
}

FilmPlayback::~FilmPlayback()
{
    keepPlace();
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

void FilmPlayback::setSeen(bool isSeen)
{
    if (std::exchange(m_isSeen, isSeen) == isSeen)
        return;
    if (isSeen)
        m_leaving.stop();
    else
        leaveSoon();
}

// What failed stays so, and what is downloaded may arrive.
void FilmPlayback::leaveSoon()
{
    m_leaving.start(5s, [this] {
        if (m_phase != Downloading && m_phase != Failed)
            release();
    });
}

void FilmPlayback::keepPlace()
{
    if (m_phase != Ready)
        return;
    m_resumeAt = m_player->state().position;
    if (m_manner.isInBubble)
        m_services.places[m_film.url + m_film.file] = m_resumeAt;
}

void FilmPlayback::load()
{
    if (m_phase != Resting)
        return;
    if (!m_isSeen)
        leaveSoon();
    run();
}

void FilmPlayback::loadAnew()
{
    release();
    m_attempt = 0;
    m_trial.forgive();
    load();
}

void FilmPlayback::release()
{
    keepPlace();
    m_ending.stop();
    m_retry.stop();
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
    if (m_stream) {
        disconnect(m_stream.get(), nullptr, this, nullptr);
        m_stream.release()->deleteLater();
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
        QString file = m_film.file;
        if (file.isEmpty())
            file = co_await findFile();
        if (!life.isCurrent())
            co_return;
        if (!m_isSeen && !m_leaving.isActive()) {
            release();
            co_return;
        }
        co_await open(file);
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

// Null for one that is played while it arrives.
QCoro::Task<QString> FilmPlayback::findFile()
{
    const Turn life = m_life.current();
    co_await m_services.api.token();                        // from now on the headers know it
    if (!life.isCurrent())
        co_return QString();
    QString file = co_await m_services.media.findFile(m_film.key);
    if (!life.isCurrent())
        co_return QString();
    if (!file.isNull())
        qInfo("[%s] Cache hit: %s", m_manner.name, qUtf8Printable(file));
    m_isStreaming = file.isNull() && m_manner.isStreamed && !m_refusesStream;
    if (file.isNull() && !m_isStreaming) {
        file = co_await download();
        if (life.isCurrent() && file.isNull())
            throw std::runtime_error("Failed to download video to cache");
    }
    co_return file;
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

QCoro::Task<> FilmPlayback::open(QString file)
{
    m_player = m_services.players.create(m_manner.isInBubble ? MediaPlayers::SmallFilm : MediaPlayers::Film);
    m_player->setLooping(m_manner.isLooping);
    m_player->setVolume(m_manner.volume);
    m_player->setCovering(m_manner.isCovering);
    connect(m_player.get(), &MediaPlayer::changed, this, &FilmPlayback::follow);
    emit changed();                                         // whoever draws it is needed before it begins
    const Deferred<> opening;
    m_opening = opening;
    if (m_resumeAt > 0ms)
        m_player->seek(m_resumeAt);
    if (m_isStreaming) {
        m_stream = m_services.arriving.play(m_film.key, m_film.url, *m_player);
        connect(m_stream.get(), &FilmStream::broken, this, &FilmPlayback::breakOff);
    } else {
        m_player->open(file);
    }
    co_await opening;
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
    if (state.error.isEmpty())
        emit moved();
    else if (m_isStreaming)
        recover();
    else
        failed(QString(state.error));                       // which goes with its player
}

// What the player reads next won't come. It plays what it has.
void FilmPlayback::breakOff()
{
    if (m_opening) {
        Deferred<>(*m_opening).fail(m_stream->failure());
        return;
    }
    m_ending.startRepeating(500ms, [this, last = m_player->state().position]() mutable {
        const milliseconds now = m_player->state().position;
        if (m_player->state().isPlaying && std::exchange(last, now) == now)
            recover();
    });
}

void FilmPlayback::failed(const QString &error)
{
    qWarning("[%s] Load error (attempt %d): %s (url: %s)", m_manner.name, m_attempt + 1, qUtf8Printable(error), qUtf8Printable(m_film.url));
    if (m_isStreaming && m_manner.attempts == 1) {
        recover();
        return;
    }
    const bool isThere = m_player && !m_isStreaming;        // all of it: it won't be any better the next time, but its player may be
    if (isThere)
        m_trial.fail(m_player->state().blame);
    const bool isTriedAgain = isThere ? m_trial.isWorthOne() : m_attempt + 1 < m_manner.attempts;
    leaveStream();
    release();
    m_error = error;
    if (!isTriedAgain) {
        m_resumeAt = 0ms;
        m_services.places.remove(m_film.url + m_film.file);         // it may be there that it can't be played
        set(Failed);
        return;
    }
    ++m_attempt;
    set(Loading);
    m_retry.start(m_attempt * 2000ms, [this] { run(); });
}

void FilmPlayback::recover()
{
    qWarning("[%s] stream died mid-playback → full-download fallback: %s", m_manner.name, m_player ? qUtf8Printable(m_player->state().error) : "");
    leaveStream();
    release();
    run();
}

// From now on the whole film is wanted.
void FilmPlayback::leaveStream()
{
    if (!std::exchange(m_isStreaming, false))
        return;
    m_refusesStream = true;
    if (m_stream)
        disconnect(m_stream.get(), nullptr, this, nullptr);
    m_services.arriving.cancelFetch(m_film.key);
}
