#include "honeycomb_player.h"

#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"
#include "widgets/engine/visible_part.h"
#include "widgets/window/attendance.h"
#include "widgets/window/keyboard_focus.h"

#include <QQuickWindow>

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
    connect(engineObject<Attendance>(qmlEngine(this)), &Attendance::lockChanged, this, &HoneycombPlayer::see);
    connect(engineObject<KeyboardFocus>(qmlEngine(this)), &KeyboardFocus::coverChanged, this, &HoneycombPlayer::see);
    renew();
}

// One's own plays on when it has been sent, and comes from the service the next time.
void HoneycombPlayer::renew()
{
    constexpr FilmPlayback::Manner manner{.isCovering = true, .isLooping = false, .name = "HoneycombMessage"};
    const Honeycomb &record = m_video.record;
    const ::Film film{record.fullVideoUrl(), record.cacheKey(), record.fileSize, record.videoUrl.isEmpty() ? m_video.localFile : QString()};
    if (isReady() || (m_film && m_film->film() == film))
        return;
    const bool isAwaited = isLoading();
    m_film = std::make_unique<FilmPlayback>(engineObject<SessionProviders>(qmlEngine(this))->films, film, manner);
    connect(m_film.get(), &FilmPlayback::moved, this, &HoneycombPlayer::follow);
    connect(m_film.get(), &FilmPlayback::changed, this, [this] {
        if (!isReady())
            stop();
        else if (m_isWanted && !m_isPlaying)
            play();
        else if (!m_isVisible)
            releaseLater();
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

void HoneycombPlayer::itemChange(ItemChange change, const ItemChangeData &value)
{
    QQuickItem::itemChange(change, value);
    if (change != ItemSceneChange || !value.window)
        return;
    connect(value.window, &QQuickWindow::afterAnimating, this, &HoneycombPlayer::see, Qt::UniqueConnection);
    connect(value.window, &QWindow::visibilityChanged, this, &HoneycombPlayer::see, Qt::UniqueConnection);
}

void HoneycombPlayer::see()
{
    if (!isComponentComplete() || width() <= 0 || !window())
        return;
    const bool isCovered = engineObject<KeyboardFocus>(qmlEngine(this))->cover() != nullptr;       // the program is locked
    const QRectF part = engineObject<Attendance>(qmlEngine(this))->isOnScreen() && !isCovered ? visiblePart(*this) : QRectF();
    const bool isVisible = part.width() * part.height() > 0.3 * width() * height();
    if (std::exchange(m_isVisible, isVisible) == isVisible)
        return;
    if (isVisible) {
        m_releasing.stop();
        return;
    }
    pauseInline();
    releaseLater();
}

void HoneycombPlayer::releaseLater()
{
    m_releasing.start(30s, [this] {
        if (isReady())
            m_film->release();
    });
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
