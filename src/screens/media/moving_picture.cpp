#include "moving_picture.h"

#include "picture_node.h"
#include "platform/picture_file.h"
#include "providers/session_providers.h"
#include "services/media/media_file_cache.h"
#include "theme/motion.h"
#include "utils/media_key.h"
#include "widgets/engine/engine_object.h"
#include "widgets/engine/visible_part.h"
#include "widgets/window/attendance.h"

#include <QQuickWindow>

#include <thread>

using namespace std::chrono_literals;

// Reads an animation over and over, on the worker's thread.
class AnimationReader
{
public:
    struct Frame
    {
        QImage picture;                     // null: nothing moves
        std::chrono::milliseconds time{0};
    };

    AnimationReader(const QString &path, const QSize &place, PictureFit fit) : m_path(path), m_place(place), m_fit(fit) {}

    Frame next()
    {
        constexpr auto shortest = 20ms, usual = 100ms;      // many files ask for no time at all and mean the usual one
        if (!m_file || !m_file->canRead()) {
            if (m_file && m_count < 2)
                return {};
            const bool isFirst = !m_file;
            m_file = openMovingPicture(m_path, m_place, m_fit);
            if (isFirst && m_file && m_file->frameCount() == 1)
                return {};
            m_count = 0;
        }
        Frame frame;
        if (m_file)
            frame.picture = m_file->read();
        if (frame.picture.isNull()) {
            m_file.reset();
            if (m_count < 2)
                return {};
            m_count = 0;
            return next();                                  // its end is broken: from the beginning
        }
        ++m_count;
        frame.time = std::chrono::milliseconds(m_file->nextImageDelay());
        if (frame.time < shortest)
            frame.time = usual;
        return frame;
    }

private:
    const QString m_path;
    const QSize m_place;
    const PictureFit m_fit;
    std::shared_ptr<PictureReader> m_file;
    int m_count = 0;                        // of the frames since the beginning
};

// One thread for all that move.
static std::shared_ptr<Worker> sharedWorker()
{
    static std::weak_ptr<Worker> s_worker;
    std::shared_ptr<Worker> worker = s_worker.lock();
    if (!worker) {
        const auto end = [](Worker *worker) { std::thread([worker] { delete worker; }).detach(); };
        s_worker = worker = std::shared_ptr<Worker>(new Worker, end);       // a frame may take long, and a chat closes at once
    }
    return worker;
}

MovingPicture::MovingPicture(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void MovingPicture::componentComplete()
{
    QQuickItem::componentComplete();
    connect(this, &MovingPicture::sourceChanged, this, &MovingPicture::begin);
    begin();
}

void MovingPicture::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (isComponentComplete() && before.isEmpty() && !now.isEmpty())
        begin();
    update();
}

QCoro::Task<> MovingPicture::begin()
{
    const Turn life = m_life.next();
    m_timer.stop();
    m_reader.reset();
    m_next = {};
    if (size().isEmpty() || !window() || Motion::isStill())
        co_return;
    QString path = m_localPath;
    if (path.isEmpty()) {
        const MediaRequest request{.url = m_url, .key = m_cacheKey.isEmpty() ? mediaKeyOf(m_url) : m_cacheKey, .kind = DownloadKind::Picture, .isForView = true};
        try {
            path = co_await engineObject<SessionProviders>(qmlEngine(this))->media.getFile(request);
        } catch (const std::exception &) {
            co_return;                                      // its still picture says so
        }
        if (!life.isCurrent() || !window())
            co_return;
    }
    m_worker = sharedWorker();
    m_reader = std::make_shared<AnimationReader>(path, (size() * window()->effectiveDevicePixelRatio()).toSize(),
                                                 m_isWhole ? PictureFit::Within : PictureFit::Covering);
    m_isDue = true;
    read();
}

QCoro::Task<> MovingPicture::read()
{
    const Turn life = m_life.current();
    auto reading = m_worker->run([reader = m_reader] { return reader->next(); });
    const AnimationReader::Frame frame = co_await reading;
    if (!life.isCurrent() || frame.picture.isNull())
        co_return;
    m_next = frame.picture;
    m_nextTime = frame.time;
    show();
}

void MovingPicture::show()
{
    if (!m_isDue || m_next.isNull())
        return;
    if (!mayMove())
        return rest();
    m_isDue = false;
    m_shown = std::exchange(m_next, {});
    m_isNew = true;
    ++m_number;
    update();
    emit frameChanged();
    m_timer.start(m_nextTime, [this] {
        m_isDue = true;
        show();
    });
    read();
}

bool MovingPicture::mayMove() const
{
    return window() && window()->isExposed() && !visiblePart(*this).isEmpty() && engineObject<Attendance>(qmlEngine(this))->isHere();
}

// Whatever brings it back makes the window draw.
void MovingPicture::rest()
{
    disconnect(m_resting);
    if (!window())
        return;
    m_resting = connect(window(), &QQuickWindow::afterAnimating, this, [this] {
        if (!mayMove())
            return;
        disconnect(m_resting);
        show();
    });
}

QSGNode *MovingPicture::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    QSGImageNode *node = pictureNode(old, *window(), m_shown, m_isNew);
    if (!node)
        return nullptr;
    if (m_isWhole) {
        const QSizeF whole = QSizeF(m_shown.size()).scaled(size(), Qt::KeepAspectRatio);
        node->setSourceRect(m_shown.rect());
        node->setRect({(width() - whole.width()) / 2, (height() - whole.height()) / 2, whole.width(), whole.height()});
        return node;
    }
    const QSizeF part = size().scaled(m_shown.size(), Qt::KeepAspectRatio);
    node->setSourceRect({(m_shown.width() - part.width()) / 2, (m_shown.height() - part.height()) / 2, part.width(), part.height()});
    node->setRect(boundingRect());
    return node;
}
