#pragma once

#include "platform/player/film_player.h"

#include <QQuickItem>

// Shows the picture of a film.
class VideoSurface : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaPlayer *player READ player WRITE setPlayer NOTIFY playerChanged)

public:
    VideoSurface() { setFlag(ItemHasContents); }
    ~VideoSurface() override;

    void setPlayer(MediaPlayer *player);
    MediaPlayer *player() const { return m_player; }

signals:
    void playerChanged();
    void begun();                           // the player's first picture is drawn; its last one stays when it goes

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &value) override;
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    void measure();

    QPointer<MediaPlayer> m_player;
    std::shared_ptr<FilmPictures> m_pictures;
    bool m_hasBegun = false;
};
