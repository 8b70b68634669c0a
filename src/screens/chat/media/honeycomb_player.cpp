#include "honeycomb_player.h"

#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

HoneycombPlayer::~HoneycombPlayer()
{
    if (m_conversation)
        m_conversation->inlineVideos().endLoud(*this);
}

void HoneycombPlayer::setVideo(const RoundVideo &video)
{
    m_video = video;
    emit videoChanged();
    if (isComponentComplete())
        renew();
    emit moved();
}

void HoneycombPlayer::componentComplete()
{
    QQuickItem::componentComplete();
    connect(&m_sight, &Sight::looked, this, &HoneycombPlayer::see);
    m_sight.begin();
    renew();
}

// One's own plays on when it has been sent, and comes from the service the next time.
void HoneycombPlayer::renew()
{
    constexpr FilmPlayback::Manner manner{.isCovering = true, .isInBubble = true, .isLooping = false, .name = "HoneycombMessage"};
    const Honeycomb &record = m_video.record;
    const ::Film film{record.fullVideoUrl(), record.cacheKey(), record.fileSize, record.videoUrl.isEmpty() ? m_video.localFile : QString()};
    if (isReady() || (m_film && m_film->film() == film))
        return;
    const bool isAwaited = isLoading();
    m_film = std::make_unique<FilmPlayback>(engineObject<SessionProviders>(qmlEngine(this))->films, film, manner);
    m_film->setSeen(m_isVisible);
    connect(m_film.get(), &FilmPlayback::moved, this, &HoneycombPlayer::follow);
    connect(m_film.get(), &FilmPlayback::changed, this, [this] {
        if (!isReady())
            stop();
        else if (m_isWanted && !m_isPlaying)
            play();
        emit changed();
        emit moved();
    });
    emit changed();
    if (isAwaited)
        m_film->load();
}

// Playing

void HoneycombPlayer::press()
{
    renew();
    if (m_isPlaying) {
        pauseInline();
        return;
    }
    m_isWanted = true;
    engineObject<SessionProviders>(qmlEngine(this))->audioFocus.take(*this, [this] { pauseInline(); });
    if (hasFailed())
        m_film->loadAnew();
    else if (!isReady())
        m_film->load();
    else
        play();
}

void HoneycombPlayer::play()
{
    m_isPlaying = true;
    m_conversation = m_row->messages();
    if (m_conversation)
        m_conversation->inlineVideos().playLoud(*this);
    player()->play();
    emit changed();
    emit moved();
}

void HoneycombPlayer::pauseInline()
{
    m_isWanted = false;                     // what comes later stays silent
    stop();
}

void HoneycombPlayer::stop()
{
    if (!std::exchange(m_isPlaying, false))
        return;
    if (player())
        player()->pause();
    if (m_conversation)
        m_conversation->inlineVideos().endLoud(*this);
    emit changed();
    emit moved();
}

void HoneycombPlayer::follow()
{
    if (isReady() && m_isPlaying && player()->state().hasEnded) {
        pauseInline();
        player()->seek(0ms);
    }
    emit moved();
}

// Being seen

void HoneycombPlayer::see()
{
    if (std::exchange(m_isVisible, m_sight.isSeen()) == m_sight.isSeen())
        return;
    m_film->setSeen(m_isVisible);
    if (!m_isVisible)
        pauseInline();
}

// Looks

double HoneycombPlayer::played() const
{
    const int whole = duration();
    return isReady() && whole > 0 ? std::clamp(double(player()->state().position.count()) / whole, 0.0, 1.0) : 0;
}

int HoneycombPlayer::duration() const
{
    const auto known = isReady() ? player()->state().duration : 0ms;
    return known > 0ms ? int(known.count()) : m_video.record.duration > 0 ? 1000 * m_video.record.duration : 30'000;
}

QString HoneycombPlayer::label() const
{
    constexpr double megabyte = 1 << 20;
    if (m_isPlaying)
        return time_text::minutesAndSeconds(std::chrono::duration_cast<std::chrono::seconds>(player()->state().position).count() % 3600);
    if (isLoading() && progress() > 0 && m_video.record.fileSize > 0.1 * megabyte)
        return QString::number(m_video.record.fileSize / megabyte, 'f', 1) + " MB"_L1;
    return m_video.record.formattedDuration();
}
