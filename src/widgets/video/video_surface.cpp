#include "video_surface.h"

#include "platform/player/mpv_player.h"

#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QQuickOpenGLUtils>
#include <QQuickWindow>

namespace {

void *functionOf(void *, const char *name)
{
    const QOpenGLContext *context = QOpenGLContext::currentContext();
    return context ? reinterpret_cast<void *>(context->getProcAddress(name)) : nullptr;
}

// Lives on the thread that draws the window.
class FilmRenderer : public QQuickFramebufferObject::Renderer
{
public:
    ~FilmRenderer() override { release(); }

    void synchronize(QQuickFramebufferObject *item) override
    {
        auto *player = qobject_cast<MpvPlayer *>(static_cast<VideoSurface *>(item)->player());
        const auto core = player ? player->core() : nullptr;
        if (core == m_core)
            return;
        release();
        m_core = core;
        m_hasBegun = false;
        if (!core)
            return;
        mpv_opengl_init_params opengl{functionOf, nullptr};
        mpv_render_param parameters[] = {{MPV_RENDER_PARAM_API_TYPE, const_cast<char *>(MPV_RENDER_API_TYPE_OPENGL)},
                                         {MPV_RENDER_PARAM_OPENGL_INIT_PARAMS, &opengl}, {}};
        if (core->mpv.createRenderer(&m_context, core->handle, parameters) < 0) {
            m_context = nullptr;
            return;
        }
        m_item = std::make_unique<QPointer<QQuickItem>>(item);
        core->mpv.setUpdate(m_context, [](void *item) {
            const QPointer<QQuickItem> surface = *static_cast<QPointer<QQuickItem> *>(item);
            QMetaObject::invokeMethod(QCoreApplication::instance(), [surface] {
                if (surface)
                    surface->update();
            }, Qt::QueuedConnection);
        }, m_item.get());
        QMetaObject::invokeMethod(player, [player] { player->setDrawn(); }, Qt::QueuedConnection);
    }

    void render() override
    {
        if (!m_context)
            return;
        QQuickOpenGLUtils::resetOpenGLState();
        if (!m_hasBegun && m_core->mpv.whatIsNew(m_context) & MPV_RENDER_UPDATE_FRAME)
            tellOfBeginning();
        const QOpenGLFramebufferObject &target = *framebufferObject();
        mpv_opengl_fbo buffer{int(target.handle()), target.width(), target.height(), 0};
        int isFlipped = 0, waits = 0;
        mpv_render_param parameters[] = {{MPV_RENDER_PARAM_OPENGL_FBO, &buffer}, {MPV_RENDER_PARAM_FLIP_Y, &isFlipped},
                                         {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &waits}, {}};
        m_core->mpv.render(m_context, parameters);
        QQuickOpenGLUtils::resetOpenGLState();
    }

private:
    void tellOfBeginning()
    {
        m_hasBegun = true;
        QMetaObject::invokeMethod(QCoreApplication::instance(), [surface = *m_item] {
            if (surface)
                emit static_cast<VideoSurface &>(*surface).begun();
        }, Qt::QueuedConnection);
    }

    void release()
    {
        if (m_context)
            m_core->mpv.freeRenderer(std::exchange(m_context, nullptr));
        m_core.reset();
    }

    std::shared_ptr<MpvCore> m_core;
    mpv_render_context *m_context = nullptr;
    bool m_hasBegun = false;
    std::unique_ptr<QPointer<QQuickItem>> m_item;
};

} // namespace

void VideoSurface::setPlayer(MediaPlayer *player)
{
    if (player == m_player)
        return;
    if (m_player)
        disconnect(m_player, nullptr, this, nullptr);
    m_player = player;
    if (auto *film = qobject_cast<MpvPlayer *>(player)) {
        connect(film, &MpvPlayer::cored, this, &QQuickItem::update);
        connect(film, &QObject::destroyed, this, &QQuickItem::update);          // its engine ends when the renderer lets go
    }
    update();
    emit playerChanged();
}

QQuickFramebufferObject::Renderer *VideoSurface::createRenderer() const
{
    return new FilmRenderer;
}
