#include "media_image_response.h"

#include "platform/picture_file.h"

#include <QCoreApplication>
#include <QPainter>
#include <QThreadPool>
#include <QUrl>

#include <cmath>

namespace {
QString keyOf(const MediaImageRequest &request)
{
    if (!request.key.isEmpty())
        return request.key;
    const QString path = QUrl(request.address).path();
    return path.isEmpty() ? request.address : path;
}

// The middle of the picture in the wanted size.
QImage withRoundCorners(const QImage &picture, const QSize &wanted, qreal roundness)
{
    const QSize size = wanted.isEmpty() ? picture.size() : wanted;
    const QImage covering = picture.scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    QImage rounded(size, QImage::Format_ARGB32_Premultiplied);
    rounded.fill(Qt::transparent);
    QPainter painter(&rounded);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QBrush brush(covering);
    brush.setTransform(QTransform::fromTranslate((size.width() - covering.width()) / 2, (size.height() - covering.height()) / 2));
    painter.setBrush(brush);
    painter.drawRoundedRect(rounded.rect(), 100 * roundness, 100 * roundness, Qt::RelativeSize);
    return rounded;
}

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
    const QSize size = (place / smaller).expandedTo({1, 1});
    QImage soft = tiny.scaled(size, Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    soft = soft.copy((soft.width() - size.width()) / 2, (soft.height() - size.height()) / 2, size.width(), size.height())
               .convertToFormat(QImage::Format_ARGB32_Premultiplied);
    for (int pass = 0; pass < passes; ++pass)
        soft = averaged(averaged(soft, reach), reach);
    return soft;
}
}

MediaImageResponse::MediaImageResponse(MediaFileCache &cache, Turn life, const MediaImageRequest &request) : m_request(request)
{
    if (request.source != MediaImageRequest::Service) {
        QThreadPool::globalInstance()->start([this] { read(m_request.address); });
        return;
    }
    // The engine asks on a thread of its own; the cache lives on the program's, and may be gone by then.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [this, &cache, life] {
        if (life.isCurrent())
            load(&cache);
    });
}

QQuickTextureFactory *MediaImageResponse::textureFactory() const
{
    return QQuickTextureFactory::textureFactoryForImage(m_image);
}

QCoro::Task<> MediaImageResponse::load(MediaFileCache *cache)
{
    QString path;
    try {
        const MediaRequest request{.url = m_request.address, .key = keyOf(m_request), .kind = m_request.kind, .isForView = true};
        path = co_await cache->getFile(request);
    } catch (const std::exception &failure) {
        m_error = QString::fromUtf8(failure.what());
    }
    if (m_error.isNull())
        QThreadPool::globalInstance()->start([this, path] { read(path); });
    else
        emit finished();
}

void MediaImageResponse::read(const QString &path)
{
    if (m_request.source == MediaImageRequest::Preview) {
        const QImage tiny = readTinyPicture(QByteArray::fromBase64(path.toLatin1()));
        if (tiny.isNull())
            m_error = QStringLiteral("not a preview");
        else
            m_image = softened(tiny, m_request.size);
        emit finished();
        return;
    }
    const auto picture = openPicture(path, m_request.size, m_request.isWhole ? PictureFit::Within : PictureFit::Covering);
    if (!picture)
        m_error = QStringLiteral("not a picture that is shown");
    else if (!picture->read(&m_image))
        m_error = picture->errorString();
    else if (m_request.roundness > 0)
        m_image = withRoundCorners(m_image, m_request.size, m_request.roundness);
    emit finished();
}
