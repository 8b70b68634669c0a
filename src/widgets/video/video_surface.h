#pragma once

#include "platform/player/media_player.h"

#include <QQuickFramebufferObject>

// Shows the picture of a film.
class VideoSurface : public QQuickFramebufferObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(MediaPlayer *player MEMBER m_player WRITE setPlayer NOTIFY playerChanged)

public:
    using QQuickFramebufferObject::QQuickFramebufferObject;

    void setPlayer(MediaPlayer *player);
    MediaPlayer *player() const { return m_player; }
    Renderer *createRenderer() const override;

signals:
    void playerChanged();
    void begun();                           // the player's first picture is drawn; its last one stays when it goes

private:
    QPointer<MediaPlayer> m_player;
};
