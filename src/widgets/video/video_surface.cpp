#include "video_surface.h"

#include "platform/player/mpv_player.h"

#include <QOpenGLContext>
#include <QOpenGLFramebufferObject>
#include <QQuickOpenGLUtils>
#include <QQuickWindow>
#include <QRunnable>

#include <future>
#include <thread>

using namespace std::chrono_literals;

namespace {

void *functionOf(void *, const char *name)
{
    const QOpenGLContext *context = QOpenGLContext::currentContext();
    return context ? reinterpret_cast<void *>(context->getProcAddress(name)) : nullptr;
}

// An engine lets go of what it draws with between two pictures. A hostile film may have one that takes it an hour: the window
// doesn't wait for that, but tidies up afterwards. On the thread that draws it.
class LeftEngines
{
public:
    void add(const std::shared_ptr<MpvCore> &core, mpv_render_context *canvas, const QPointer<QQuickWindow> &window)
    {
        core->mpv.setUpdate(canvas, nullptr, nullptr);
        std::packaged_task<void()> hide([core] { core->mpv.setProperty(core->handle, "vid", "no"); });
        const QPointer<QOpenGLContext> context = QOpenGLContext::currentContext();
        m_all.push_back({core, canvas, context, hide.get_future()});
        std::thread([this, hide = std::move(hide), context, window]() mutable {
            hide();
            if (context)
                QMetaObject::invokeMethod(QCoreApplication::instance(), [this, window] { tidyUpLater(window); }, Qt::QueuedConnection);
        }).detach();
        if (!takePictures(m_all.back())) {
            const char *stop[] = {"stop", nullptr};
            core->mpv.command(core->handle, 0, stop);
        }
        tidyUp();
    }

    void tidyUp()
    {
        std::erase_if(m_all, [](const Left &left) {
            const bool isFree = left.window == QOpenGLContext::currentContext() && left.isHidden.wait_for(0s) == std::future_status::ready;
            if (isFree)
                left.core->mpv.freeRenderer(left.canvas);
            return isFree;
        });
    }

private:
    struct Left
    {
        std::shared_ptr<MpvCore> core;
        mpv_render_context *canvas;
        QPointer<QOpenGLContext> window;
        std::future<void> isHidden;
    };

    // A playing one first waits for its next picture to be drawn, for up to 200 ms.
    static bool takePictures(const Left &left)
    {
        int isUnseen = 1, waits = 0;
        mpv_render_param parameters[] = {{MPV_RENDER_PARAM_SKIP_RENDERING, &isUnseen}, {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &waits}, {}};
        for (int i = 0; i < 50; ++i) {
            left.core->mpv.render(left.canvas, parameters);
            if (left.isHidden.wait_for(2ms) == std::future_status::ready)
                return true;
        }
        return false;
    }

    void tidyUpLater(QQuickWindow *window)
    {
        if (!window)
            return;
        window->scheduleRenderJob(QRunnable::create([this] { tidyUp(); }), QQuickWindow::BeforeSynchronizingStage);
        window->update();
    }

    std::vector<Left> m_all;
};
auto *const s_leftEngines = new LeftEngines;        // some may be left when the program ends

// Lives on the thread that draws the window.
class FilmRenderer : public QQuickFramebufferObject::Renderer
{
public:
    ~FilmRenderer() override { release(); }

    void synchronize(QQuickFramebufferObject *item) override
    {
        s_leftEngines->tidyUp();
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
        m_window = item->window();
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
            s_leftEngines->add(m_core, std::exchange(m_context, nullptr), m_window);
        m_core.reset();
    }

    std::shared_ptr<MpvCore> m_core;
    mpv_render_context *m_context = nullptr;
    bool m_hasBegun = false;
    std::unique_ptr<QPointer<QQuickItem>> m_item;
    QPointer<QQuickWindow> m_window;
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
