#include "inline_video.h"

#include "providers/session_providers.h"
#include "services/media/media_file_cache.h"
#include "utils/clock.h"
#include "utils/time_text.h"
#include "utils/unreadable_pictures.h"
#include "widgets/engine/engine_object.h"

#include <QQuickWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr qint64 largestByItself = 28 << 20;
constexpr FilmPlayback::Manner manner{.attempts = 5, .waitsItsTurn = true, .volume = 0, .isCovering = true, .isInBubble = true, .name = "InlineVideoPlayer"};

} // namespace

InlineVideo::~InlineVideo()
{
    if (m_conversation)
        others().unregister(*this);
}

void InlineVideo::setTile(const MediaTile &tile)
{
    const bool isOther = tile.file.path != m_tile.file.path;
    m_tile = tile;
    emit tileChanged();
    if (isComponentComplete() && isOther) {
        if (std::exchange(m_isVisible, false))              // it is looked at afresh
            others().unregister(*this);
        m_isWanted = m_isCancelled = m_isResting = m_isOpened = false;
        m_isCached.reset();
        m_rounds = 0;
        m_length.reset();
        componentComplete();
    }
    emit moved();
}

void InlineVideo::componentComplete()
{
    if (!isComponentComplete()) {
        QQuickItem::componentComplete();
        connect(&m_sight, &Sight::looked, this, &InlineVideo::see);
        m_sight.begin();
    }
    m_film.reset();
    if (m_tile.file.path.isEmpty())
        return;
    m_film = std::make_unique<FilmPlayback>(engineObject<SessionProviders>(qmlEngine(this))->films,
                                            ::Film{m_tile.file.fullUrl(), m_tile.file.cacheKey(), m_tile.file.size.value_or(0)}, manner);
    m_film->setSeen(m_isVisible);
    connect(m_film.get(), &FilmPlayback::changed, this, &InlineVideo::restart);
    connect(m_film.get(), &FilmPlayback::moved, this, &InlineVideo::follow);
    lookIntoCache();
    emit changed();
}

QCoro::Task<> InlineVideo::lookIntoCache()
{
    const Turn life = m_life.next();
    const QString path = co_await engineObject<SessionProviders>(qmlEngine(this))->media.findFile(m_tile.file.cacheKey());
    if (!life.isCurrent())
        co_return;
    m_isCached = !path.isNull();
    if (m_isVisible)                        // it came into view before that was known
        loadSoon();
    emit changed();
}

// Being seen

void InlineVideo::see()
{
    if (!m_row || !m_row->messages())
        return;
    const bool isVisible = m_sight.isSeen();
    const qreal middle = mapToScene({0, height() / 2}).y();
    if (isVisible == m_isVisible && (!isVisible || middle == m_seenAt))
        return;
    m_seenAt = middle;
    m_conversation = m_row->messages();
    setVisible(isVisible);
}

void InlineVideo::setVisible(bool isVisible)
{
    const bool wasVisible = std::exchange(m_isVisible, isVisible);
    if (m_film)
        m_film->setSeen(isVisible);
    if (!isVisible) {
        m_settling.stop();
        others().unregister(*this);
        pauseInline();
        emit changed();
        return;
    }
    if (!wasVisible && std::exchange(m_isResting, false))
        m_rounds = 0;
    report();
    loadSoon();
    if (!wasVisible)
        emit changed();
}

void InlineVideo::report()
{
    if (isReady() && !hasPicture())
        others().unregister(*this);         // another one may play
    else
        others().report(*this, std::abs(m_seenAt - window()->height() / 2.0));
}

bool InlineVideo::mayLoad() const
{
    if (!m_film || m_film->phase() != FilmPlayback::Resting || m_isCancelled)
        return false;
    const bool loadsByItself = m_isCached.value_or(false) || (m_loadsByItself && m_tile.file.size.value_or(0) <= largestByItself);
    return m_isWanted || (loadsByItself && !UnreadablePictures::has(m_film->film().url));
}

void InlineVideo::loadSoon()
{
    if (mayLoad())
        m_settling.start(350ms, [this] { load(); });
}

void InlineVideo::load()
{
    if (!m_isVisible || !mayLoad())
        return;
    if (others().isScrolling() || others().holdsLoading)
        m_settling.start(300ms, [this] { load(); });
    else
        m_film->load();
}

// Playing

void InlineVideo::playInline()
{
    if (m_isOpened)
        return;
    if (mayLoad())
        m_film->load();
    else if (hasPicture() && !m_isResting)
        player()->play();
}

void InlineVideo::pauseInline()
{
    if (player())
        player()->pause();
}

// The film got or lost its player.
void InlineVideo::restart()
{
    m_lastPosition = 0ms;
    if (isReady()) {
        learnShape();
        if (hasPicture())
            m_length = player()->state().duration;
        if (m_isVisible && window())
            report();
    }
    emit changed();
    emit moved();
}

// The player knows best when nobody else does, and when the film lies on its side.
void InlineVideo::learnShape()
{
    const QSize size = hasPicture() ? player()->state().size : QSize(16, 9);
    if (m_row->messages())
        m_row->messages()->frames().learnFilm(m_tile.file, double(size.width()) / size.height());
}

void InlineVideo::follow()
{
    if (!isReady())
        return;
    const MediaPlayer::State &state = player()->state();
    if (state.isPlaying && !m_isResting && state.position + 500ms < m_lastPosition && ++m_rounds == 2) {
        m_isResting = true;
        player()->pause();
        player()->seek(0ms);
        m_lastPosition = 0ms;
        emit changed();
    } else if (state.isPlaying) {
        m_lastPosition = state.position;
    }
    const std::pair course(state.isPlaying, state.isBuffering);
    const bool isOther = std::exchange(m_course, course) != course;
    const auto now = Clock::current().elapsed();
    if (now - m_lastShown <= 500ms && !isOther)
        return;
    m_lastShown = now;
    emit moved();
}

// The user

void InlineVideo::press()
{
    if (!m_film)
        return;
    const FilmPlayback::Phase phase = m_film->phase();
    if (phase == FilmPlayback::Downloading) {
        m_isCancelled = true;
        m_film->release();
        return;
    }
    if (phase == FilmPlayback::Resting && !mayLoad()) {
        m_isWanted = true;
        m_isCancelled = false;
        m_film->loadAnew();
        return;
    }
    if (phase == FilmPlayback::Failed)
        m_film->loadAnew();                 // and the whole window says what is wrong
    pauseInline();
    m_isOpened = true;
    emit opened();
}

void InlineVideo::goOn()
{
    if (!std::exchange(m_isOpened, false) || !m_isVisible || !isReady())
        return;
    m_rounds = 0;
    m_isResting = false;
    others().playAtOnce(*this);
    emit changed();
}

// Looks

InlineVideo::Show InlineVideo::show() const
{
    switch (m_film ? m_film->phase() : FilmPlayback::Resting) {
    case FilmPlayback::Ready:
        return !hasPicture() ? ToPlay : m_isResting ? ToPlayAgain : Nothing;
    case FilmPlayback::Failed:
        return Failed;
    case FilmPlayback::Queued:
        return Waiting;
    case FilmPlayback::Downloading:
        return Downloading;
    case FilmPlayback::Loading:
        return Loading;
    case FilmPlayback::Resting:
        break;
    }
    if (m_film && !mayLoad())
        return m_isCached ? ToDownload : Nothing;
    return m_isVisible ? Nothing : ToPlay;                  // it loads once the page stands still
}

QString InlineVideo::label() const
{
    if (!m_length)
        return m_tile.label();
    const bool isPlaying = isReady() && player()->state().isPlaying;
    const auto left = isPlaying ? std::max(*m_length - player()->state().position, 0ms) : *m_length;
    return time_text::withinHour(std::chrono::duration_cast<std::chrono::seconds>(left).count());
}
