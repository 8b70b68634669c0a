#include "video_surface.h"

#include "film_node.h"

#include <QQuickWindow>

VideoSurface::~VideoSurface()
{
    if (auto *film = qobject_cast<FilmPlayer *>(m_player))
        film->showIn(this, {});
}

void VideoSurface::setPlayer(MediaPlayer *player)
{
    if (player == m_player)
        return;
    if (auto *film = qobject_cast<FilmPlayer *>(m_player)) {
        disconnect(film, nullptr, this, nullptr);
        film->showIn(this, {});
    }
    m_player = player;
    m_hasBegun = false;
    if (auto *film = qobject_cast<FilmPlayer *>(player)) {
        connect(film, &FilmPlayer::pictured, this, &QQuickItem::update);
        measure();
        update();
    }
    emit playerChanged();
}

void VideoSurface::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    measure();
}

void VideoSurface::itemChange(ItemChange change, const ItemChangeData &value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemSceneChange || change == ItemDevicePixelRatioHasChanged)
        measure();
}

void VideoSurface::measure()
{
    if (auto *film = qobject_cast<FilmPlayer *>(m_player); film && window())
        film->showIn(this, (size() * window()->effectiveDevicePixelRatio()).toSize());
}

QSGNode *VideoSurface::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    const auto *film = qobject_cast<FilmPlayer *>(m_player);
    const auto pictures = film ? film->pictures() : nullptr;
    if (pictures)
        m_pictures = pictures;
    if (!m_pictures)
        return node;
    if (pictures && !std::exchange(m_hasBegun, true)) {
        const auto tell = [this, player = m_player] {
            if (player && player == m_player)
                emit begun();
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    }
    auto *picture = node ? static_cast<FilmNode *>(node) : new FilmNode(window());
    picture->show(m_pictures);
    picture->setRect(boundingRect());
    picture->markDirty(QSGNode::DirtyMaterial);
    return picture;
}
