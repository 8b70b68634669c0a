#include "lottie_picture.h"

#include "theme/motion.h"
#include "widgets/engine/visible_part.h"
#include "widgets/qt/scene.h"
#include "widgets/window/attendance.h"

#include <QQuickWindow>
#include <QSGImageNode>

namespace {
constexpr int s_ahead = 8;                              // frames that are drawn before they are due
constexpr int s_mostPixels = 1024;
}

LottiePicture::LottiePicture(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(&m_run, &QVariantAnimation::valueChanged, this, [this](const QVariant &number) {
        if (m_run.state() != QAbstractAnimation::Running)
            return;                                     // it is being set up
        if (!mayMove())
            return rest();
        m_number = number.toInt();
        showFrame();
    });
    connect(&m_run, &QVariantAnimation::finished, this, &LottiePicture::finished);
}

void LottiePicture::setSource(const QString &source)
{
    if (source == m_source)
        return;
    m_source = source;
    clear();
    m_path = source;
    emit sourceChanged();
}

void LottiePicture::setUrl(const QString &url)
{
    if (url == m_url)
        return;
    m_url = url;
    clear();
    emit urlChanged();
}

void LottiePicture::askAgain()
{
    if (m_isMissing)
        clear();
}

void LottiePicture::clear()
{
    m_fetches.next();
    m_path.clear();
    m_isFetching = m_isMissing = false;
    m_run.stop();
    m_hasBegun = false;
    m_number = 0;
    m_shown = nullptr;
    if (m_movie)
        disconnect(m_movie.get(), nullptr, this, nullptr);
    m_movie = nullptr;
    polish();
    update();
    emit shownChanged();
}

QCoro::Task<> LottiePicture::fetch()
{
    const Turn fetching = m_fetches.next();
    m_isFetching = true;
    QString path, reason;
    try {
        auto file = engineObject<LottieMovies>(qmlEngine(this))->fetchWithin(m_url, milliseconds(m_patience));
        path = co_await file;
    } catch (const std::exception &failure) {
        reason = QString::fromUtf8(failure.what());
    }
    if (!fetching.isCurrent())
        co_return;
    m_isFetching = false;
    m_path = path;
    m_isMissing = path.isNull();
    polish();
    if (m_isMissing) {
        emit missed(reason);                            // first: many drop the picture once it is broken
        emit shownChanged();
    }
}

void LottiePicture::setPlayback(Playback playback)
{
    if (playback == m_playback)
        return;
    m_playback = playback;
    m_run.stop();
    m_hasBegun = false;
    m_number = 0;
    emit playbackChanged();
    follow();
}

void LottiePicture::setTint(const QColor &tint)
{
    if (tint == m_tint)
        return;
    m_tint = tint;
    polish();
    emit tintChanged();
}

void LottiePicture::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        polish();
}

void LottiePicture::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemDevicePixelRatioHasChanged || change == ItemSceneChange)
        polish();
    QQuickItem::itemChange(change, data);
}

void LottiePicture::updatePolish()
{
    QQmlEngine *engine = qmlEngine(this);
    if (!window() || !engine)
        return;
    const QSize pixels = (size() * window()->effectiveDevicePixelRatio()).toSize().boundedTo({s_mostPixels, s_mostPixels});
    if (m_path.isEmpty() && !m_url.isEmpty() && !m_isMissing && !pixels.isEmpty()) {
        m_path = engineObject<LottieMovies>(engine)->fetched(m_url);
        if (m_path.isEmpty() && !m_isFetching)
            fetch();
    }
    const std::shared_ptr<LottieMovie> before = std::exchange(m_movie, nullptr);
    if (!m_path.isEmpty() && !pixels.isEmpty())
        m_movie = engineObject<LottieMovies>(engine)->find(m_path, pixels, m_tint.alpha() > 0 ? m_tint.rgba() : 0);
    if (m_movie == before)
        return;
    if (before)
        disconnect(before.get(), nullptr, this, nullptr);
    if (m_movie)
        connect(m_movie.get(), &LottieMovie::changed, this, &LottiePicture::follow);
    follow();
}

void LottiePicture::follow()
{
    if (m_movie && m_movie->isBroken())
        m_run.stop();
    else if (m_playback != Still && !m_hasBegun && m_movie)
        begin();
    showFrame();
}

void LottiePicture::begin()
{
    if (!m_movie->file())
        return m_movie->open();
    if (!m_movie->frame(0, s_ahead))
        return;
    m_hasBegun = true;
    const int last = m_movie->file()->frameCount() - 1;
    const int duration = Motion::isStill() && !m_isAskedFor ? 0 : Motion::ms(m_movie->file()->duration());
    if (m_playback == Loop && (duration == 0 || last == 0))
        return;                                         // nothing moves
    m_run.setStartValue(0);
    m_run.setEndValue(last);
    m_run.setDuration(duration);
    m_run.setLoopCount(m_playback == Loop ? -1 : 1);
    m_run.start();
}

void LottiePicture::showFrame()
{
    const std::pair before(isShown(), m_wasBroken);
    const bool isMoving = m_run.state() == QAbstractAnimation::Running;
    LottieMovie::Frame frame = m_movie ? m_movie->frame(m_number, isMoving ? s_ahead : 0) : nullptr;
    if (!frame && m_movie && !m_movie->isBroken())
        frame = m_shown;                                // until it is drawn
    if (frame != m_shown) {
        m_shown = frame;
        update();
    }
    m_wasBroken = isBroken();
    if (before != std::pair(isShown(), m_wasBroken))
        emit shownChanged();
}

bool LottiePicture::isSeen() const
{
    return window() && window()->isExposed() && !visiblePart(*this).isEmpty();
}

// What goes on and on is there for somebody who sits before it.
bool LottiePicture::mayMove() const
{
    return isSeen() && (m_playback != Loop || m_isAskedFor || engineObject<Attendance>(qmlEngine(this))->isHere());
}

// Whatever brings it back makes the window draw.
void LottiePicture::rest()
{
    if (!window())
        return m_run.stop();
    m_run.pause();
    disconnect(m_resting);
    m_resting = connect(window(), &QQuickWindow::afterAnimating, this, [this] {
        if (!mayMove())
            return;
        disconnect(m_resting);
        if (m_run.state() == QAbstractAnimation::Paused)
            m_run.resume();
    });
}

QSGNode *LottiePicture::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    m_painted = m_shown;
    QSGTexture *texture = scene::textureOf(m_painted.get(), *this);
    if (!texture) {
        delete old;
        return nullptr;
    }
    auto *node = old ? static_cast<QSGImageNode *>(old) : window()->createImageNode();
    node->setTexture(texture);
    node->setRect(boundingRect());
    node->setFiltering(QSGTexture::Linear);
    return node;
}
