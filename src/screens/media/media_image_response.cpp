#include "media_image_response.h"

#include "platform/picture_decoders.h"
#include "platform/picture_file.h"
#include "rounded_picture.h"
#include "services/media/picture_warmer.h"
#include "utils/clock.h"
#include "utils/media_key.h"
#include "utils/unreadable_pictures.h"

#include <QCoreApplication>
#include <QThreadPool>
#include <QUrl>

#include <cmath>

using namespace std::chrono_literals;

namespace {
// Those that take much memory are unpacked one at a time: who comes meanwhile leaves its own to the one at work. They come in
// the order in which they were asked for, however long it took to learn how large each is.
class LargePhotos
{
public:
    quint64 takeNumber() { return ++m_lastNumber; }

    void unpack(quint64 number, const std::function<void()> &photo)
    {
        QMutexLocker lock(&m_mutex);
        m_waiting.insert(number, photo);
        if (std::exchange(m_isBusy, true))
            return;
        while (!m_waiting.isEmpty()) {
            const auto next = m_waiting.take(m_waiting.firstKey());
            lock.unlock();
            next();
            lock.relock();
        }
        m_isBusy = false;
    }

private:
    std::atomic<quint64> m_lastNumber = 0;
    QMutex m_mutex;
    QMap<quint64, std::function<void()>> m_waiting;
    bool m_isBusy = false;
};
LargePhotos s_largePhotos;

// One pass over the rows of pixels, which answers them as columns. Beyond the edges there is nothing.
QImage averaged(const QImage &picture, int reach)
{
    QImage turned(picture.height(), picture.width(), picture.format());
    const int width = picture.width(), count = 2 * reach + 1;
    for (int y = 0; y < picture.height(); ++y) {
        const auto *line = reinterpret_cast<const QRgb *>(picture.constScanLine(y));
        int sum[4] = {};
        const auto take = [&](int x, int sign) {
            if (x < 0 || x >= width)
                return;
            sum[0] += sign * qRed(line[x]);
            sum[1] += sign * qGreen(line[x]);
            sum[2] += sign * qBlue(line[x]);
            sum[3] += sign * qAlpha(line[x]);
        };
        for (int x = 0; x < reach; ++x)
            take(x, 1);
        for (int x = 0; x < width; ++x) {
            take(x + reach, 1);
            take(x - reach - 1, -1);
            reinterpret_cast<QRgb *>(turned.scanLine(x))[y] = qRgba(sum[0] / count, sum[1] / count, sum[2] / count, sum[3] / count);
        }
    }
    return turned;
}

// The picture over the whole place, blurred. It is small: whoever draws it makes it larger.
QImage softened(const QImage &tiny, const QSize &place)
{
    constexpr int smaller = 4, passes = 3;
    constexpr double deviation = 20.0 / smaller;
    const int reach = qRound((std::sqrt(12 * deviation * deviation / passes + 1) - 1) / 2);
    QImage soft = covering(tiny, (place / smaller).expandedTo({1, 1})).convertToFormat(QImage::Format_ARGB32_Premultiplied);
    for (int pass = 0; pass < passes; ++pass)
        soft = averaged(averaged(soft, reach), reach);
    return soft;
}
}

MediaImageResponse::MediaImageResponse(MediaFileCache &cache, Turn life, const MediaImageRequest &request) : m_work(new Work{request, life})
{
    m_work->response = this;
    if (request.source != MediaImageRequest::Service) {
        QThreadPool::globalInstance()->start([work = m_work] { read(work, work->request.address); });
        return;
    }
    if (!request.isWhole && request.roundness <= 0)
        m_work->image = PictureWarmer::take(request.address, request.size);
    if (!m_work->image.isNull()) {
        QThreadPool::globalInstance()->start([work = m_work] { work->finish(); });
        return;
    }
    // The engine asks on a thread of its own; the cache lives on the program's, and may be gone by then.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [work = m_work, &cache] {
        if (work->cacheLife.isCurrent())
            load(work, &cache);
        else
            work->finish();
    });
}

MediaImageResponse::~MediaImageResponse()
{
    const QMutexLocker lock(&m_work->mutex);
    m_work->response = nullptr;
}

void MediaImageResponse::cancel()
{
    m_work->isWanted = false;
    if (m_work->request.source != MediaImageRequest::Service)
        return;
    // A moment later: who scrolls back, or changes the window's size, asks for the same picture again.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [work = m_work] {
        Clock::current().callAfter(3s, [work] {
            if (work->cacheLife.isCurrent())
                work->stop.request_stop();
        });
    });
}

QQuickTextureFactory *MediaImageResponse::textureFactory() const
{
    return QQuickTextureFactory::textureFactoryForImage(m_work->image);
}

QCoro::Task<> MediaImageResponse::load(std::shared_ptr<Work> work, MediaFileCache *cache)
{
    const MediaImageRequest &wanted = work->request;
    QString path;
    try {
        const MediaRequest request{.url = wanted.address, .key = wanted.key.isEmpty() ? mediaKeyOf(wanted.address) : wanted.key,
                                   .kind = wanted.kind, .isForView = true,
                                   .stop = isConfigured(QUrl(wanted.address)) ? std::stop_token() : work->stop.get_token()};
        path = co_await cache->getFile(request);
    } catch (const std::exception &failure) {
        work->error = QString::fromUtf8(failure.what());
    }
    if (work->error.isNull())
        QThreadPool::globalInstance()->start([work, path] { read(work, path); });
    else
        work->finish();
}

void MediaImageResponse::read(std::shared_ptr<Work> work, const QString &path)
{
    const MediaImageRequest &wanted = work->request;
    const PictureFit fit = wanted.isWhole ? PictureFit::Within : PictureFit::Covering;
    const quint64 number = s_largePhotos.takeNumber();
    if (!work->isWanted)                                    // who leafs or scrolls fast waits for none of what is gone
        work->finish();
    else if (wanted.source == MediaImageRequest::Preview)
        work->readPreview();
    else if (const auto picture = openPicture(path, wanted.size, fit, mostPixelsOfMany); picture || wanted.isOfMany)
        work->read(path, picture.get());
    else
        s_largePhotos.unpack(number, [work, path, fit] {
            if (work->isWanted)
                work->read(path, openPicture(path, work->request.size, fit).get());
            else
                work->finish();
        });
}

void MediaImageResponse::Work::readPreview()
{
    const QImage tiny = readTinyPicture(QByteArray::fromBase64(request.address.toLatin1()));
    if (tiny.isNull())
        error = QStringLiteral("not a preview");
    else
        image = softened(tiny, request.size);
    finish();
}

void MediaImageResponse::Work::read(const QString &path, PictureReader *picture)
{
    if (!picture)
        error = QStringLiteral("not a picture that is shown");
    else if (image = picture->read(); image.isNull())
        error = picture->errorString();
    else if (request.roundness > 0)
        image = withRoundCorners(image, request.size, request.roundness);
    // The cache may have been emptied meanwhile, or the machine be too full for a process that reads it.
    if (!error.isNull() && QFile::exists(path) && DecoderProcess::isPossible())
        UnreadablePictures::add(request.address);
    finish();
}

// In the thread that asked: told by another one while the engine begins to listen, it would wait for ever.
void MediaImageResponse::Work::finish()
{
    const QMutexLocker lock(&mutex);
    if (response)
        QMetaObject::invokeMethod(response, &QQuickImageResponse::finished, Qt::QueuedConnection);
}
