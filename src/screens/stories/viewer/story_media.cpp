/*
 * Loads the picture or film of one story item and reports each step through one signal, changed.
 * load() hands a picture to a coroutine that asks the cache first and fetches only on a miss, and
 * a film to a FilmPlayback whose signals both lead to followFilm(), where readiness, failure and
 * the bounds of the cut are worked out anew. The calls that steer the player do nothing until the
 * film is Ready, so the owner may repeat them on every change.
 */
#include "story_media.h"

#include "services/media/media_file_cache.h"
#include "utils/background.h"
#include "utils/media_key.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Silent at once: what draws the film keeps its engine for a frame longer.
StoryMedia::~StoryMedia()
{
    // Cut off before the pause below: a player that reports the pause would otherwise reach
    // followFilm() while this object is being destroyed.
    if (m_film)
        m_film->disconnect(this);
    setPlaying(false);
}

void StoryMedia::load()
{
    if (!m_item.isRemote()) {
        m_isBroken = !QFile::exists(m_item.mediaUrl);
        log((m_isBroken ? u"local file MISSING "_s : u"local file OK "_s) + m_item.mediaUrl, m_isBroken);
    } else {
        log(u"cache fetch START "_s + m_item.mediaUrl);
    }
    if (m_isBroken)
        emit changed();
    else if (isFilm())
        loadFilm();
    else
        inBackground(fetchPicture());
}

QCoro::Task<> StoryMedia::fetchPicture()
{
    const Turn life = m_life.current();
    const MediaRequest request{.url = m_item.mediaUrl, .key = mediaKeyOf(m_item.mediaUrl), .isForView = true};
    QString file = m_item.mediaUrl;
    try {
        if (m_item.isRemote())
            file = co_await m_services.media.findFile(request.key);
        // Null means that the cache hasn't got it. Listeners are told before the long wait, so
        // that they can show that something is being fetched.
        if (life.isCurrent() && file.isNull()) {
            m_isFetched = true;
            emit changed();
            file = co_await m_services.media.getFile(request);
        }
        // The turn is asked before m_item: after a wait the object, and m_item with it, may be
        // gone, while life is a copy in the coroutine.
        if (life.isCurrent() && m_item.isRemote())
            log(u"cache fetch OK → "_s + file);
    } catch (const std::exception &error) {
        file = request.url;                                 // whoever draws it asks once more
        if (life.isCurrent())
            log(u"cache fetch FAILED: "_s + QString::fromUtf8(error.what()), true);
    }
    if (!life.isCurrent())
        co_return;
    m_picture = file;
    emit changed();
}

void StoryMedia::notePictureRead()
{
    if (!std::exchange(m_isReady, true))
        emit changed();
}

void StoryMedia::loadFilm()
{
    const Film film = m_item.isRemote() ? Film{m_item.mediaUrl, mediaKeyOf(m_item.mediaUrl)} : Film{.file = m_item.mediaUrl};
    m_film = std::make_unique<FilmPlayback>(m_services, film, FilmPlayback::Manner{.isLooping = false, .name = "StoryViewer"});
    connect(m_film.get(), &FilmPlayback::changed, this, &StoryMedia::followFilm);
    connect(m_film.get(), &FilmPlayback::moved, this, &StoryMedia::followFilm);
    m_film->load();
}

void StoryMedia::followFilm()
{
    // Noted once per film, for a stream as well as for a download; a film that becomes Ready
    // without either never counts as fetched.
    if (!m_isFetched && (m_film->isStreaming() || m_film->phase() == FilmPlayback::Downloading)) {
        m_isFetched = true;
        log(m_film->isStreaming() ? u"video STREAMING"_s : u"video DOWNLOADING"_s);
    }
    if (canPlay() && !std::exchange(m_isReady, true))
        log(u"video initialized, duration=%1ms"_s.arg(duration().count()));
    keepToPart();
    // A film can fail while it is being loaded or later in its player, so both are asked. The
    // first error is logged, and isBroken stays set from then on.
    const QString error = m_film->phase() == FilmPlayback::Failed ? m_film->error() : canPlay() ? player()->state().error : QString();
    if (!error.isEmpty() && !std::exchange(m_isBroken, true))
        log(u"video FAILED: "_s + error, true);
    emit changed();
}

void StoryMedia::keepToPart()
{
    if (m_item.endMs == 0 || !canPlay())
        return;
    constexpr milliseconds longestFrame = 200ms;            // the picture that is shown at a time began before it
    const milliseconds position = player()->state().position, start(m_item.startMs);
    // With a part from 4000 to 9000 ms, 3800 is still inside, but 3799 and 9000 lead back to 4000.
    // Without the tolerance a seek that lands on a frame just before the start would count as
    // outside.
    const bool isOutside = position < start - longestFrame || position >= milliseconds(m_item.endMs);
    // Seeks only on the step from inside to outside. The signals that come while the seek is under
    // way find m_isReturning set and don't seek again.
    if (!std::exchange(m_isReturning, isOutside) && isOutside)
        player()->seek(start);
}

milliseconds StoryMedia::duration() const
{
    if (!isFilm())
        return 5s;
    return canPlay() ? player()->state().duration : 0ms;
}

bool StoryMedia::isStalled() const
{
    if (!isFilm())
        return false;
    if (!canPlay())
        return true;
    const MediaPlayer::State &state = player()->state();
    // A film of unknown length counts as stalled until it has ended; then it is let go, so that
    // the countdown isn't held back for good.
    return state.isBuffering || (state.duration == 0ms && !state.hasEnded);
}

void StoryMedia::setSeen(bool isSeen)
{
    if (!m_film)
        return;
    m_film->setSeen(isSeen);
    if (isSeen)
        m_film->load();                     // where it was
}

void StoryMedia::setPlaying(bool isPlaying)
{
    // Compares players, not flags: when the film has brought a new player, m_playing no longer
    // matches it, and play() is called again on the new one.
    if (!canPlay() || isPlaying == (m_playing == player()))
        return;
    m_playing = isPlaying ? player() : nullptr;
    if (isPlaying)
        player()->play();
    else
        player()->pause();
}

void StoryMedia::setLooping(bool isLooping)
{
    if (!canPlay() || isLooping == (m_looping == player()))
        return;
    m_looping = isLooping ? player() : nullptr;
    player()->setLooping(isLooping);
}

void StoryMedia::rewind()
{
    if (!canPlay())
        return;
    // This also clears m_playing, so the next setPlaying(true) really reaches the player after the
    // seek.
    setPlaying(false);
    player()->seek(0ms);
}

void StoryMedia::log(const QString &what, bool isError) const
{
    DebugLogService::upload(u"[StoryViewer] %1 (%2ms)"_s.arg(what, QString::number((Clock::current().elapsed() - m_askedAt).count())), isError);
}
