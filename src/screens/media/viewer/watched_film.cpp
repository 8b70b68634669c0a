#include "watched_film.h"

#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono;

void WatchedFilm::watch(const MediaTile &film)
{
    watch(Film{film.file.fullUrl(), film.file.cacheKey(), film.file.size.value_or(0)}, {.attempts = 4, .name = "FullScreenVideo"});
}

void WatchedFilm::watchFile(const QString &path)
{
    watch(Film{.file = path}, {.name = "CameraPreview"});
}

void WatchedFilm::watch(const Film &film, const FilmPlayback::Manner &manner)
{
    if (m_film && m_film->film() != film) {
        m_film->release();                  // the rest of it would only keep other media waiting
        m_isDrawn = false;
        m_shape = usualShape;
    }
    m_film = std::make_unique<FilmPlayback>(engineObject<SessionProviders>(qmlEngine(this))->films, film, manner);
    m_film->setSeen(m_isSeen);
    connect(m_film.get(), &FilmPlayback::changed, this, &WatchedFilm::follow);
    connect(m_film.get(), &FilmPlayback::moved, this, &WatchedFilm::moved);
    play();
    m_film->load();
}

void WatchedFilm::setSeen(bool isSeen)
{
    if (std::exchange(m_isSeen, isSeen) == isSeen)
        return;
    if (!isSeen)
        rest();
    if (m_film)
        m_film->setSeen(isSeen);
    if (m_film && isSeen)
        m_film->load();                     // where it was
}

void WatchedFilm::follow()
{
    if (m_isWanted && isReady())
        player()->play();
    if (const QSize size = isReady() ? player()->state().size : QSize(); !size.isEmpty())
        m_shape = qreal(size.width()) / size.height();
    emit changed();
    emit moved();
}

void WatchedFilm::play()
{
    m_isWanted = true;
    engineObject<SessionProviders>(qmlEngine(this))->audioFocus.take(*this, [this] { rest(); });
    if (isReady())
        player()->play();
}

void WatchedFilm::rest()
{
    m_isWanted = false;
    if (isReady())
        player()->pause();
}

void WatchedFilm::retry()
{
    if (!m_film)
        return;
    play();                                 // it may have been told to rest since it failed
    m_film->loadAnew();
}

void WatchedFilm::goOn()
{
    if (hasFailed())
        retry();
    else if (m_film)
        play();
}

void WatchedFilm::toggle()
{
    if (!isReady())
        return;
    if (isPlaying())
        rest();
    else
        play();
}

void WatchedFilm::seek(qreal milliseconds)
{
    if (isReady())
        player()->seek(std::chrono::milliseconds(qint64(std::clamp(milliseconds, 0.0, std::max(1.0, duration())))));
}

void WatchedFilm::skip(qreal milliseconds)
{
    seek(position() + milliseconds);
}

QString WatchedFilm::error() const
{
    const QString error = m_film ? m_film->error() : QString();
    if (error.contains(u"Timeout"))
        return fixedText<"slowConnection">();
    return error.contains(u"401") || error.contains(u"403") ? fixedText<"notAllowedToWatch">() : fixedText<"couldNotLoadFilm">();
}

QString WatchedFilm::time() const { return time_text::withHours(qint64(position() / 1000)); }
QString WatchedFilm::length() const { return time_text::withHours(qint64(duration() / 1000)); }
