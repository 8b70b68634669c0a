#include "media_image_response.h"

#include "platform/picture_file.h"

#include <QCoreApplication>
#include <QPainter>
#include <QThreadPool>
#include <QUrl>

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
}

MediaImageResponse::MediaImageResponse(MediaFileCache &cache, Turn life, const MediaImageRequest &request) : m_request(request)
{
    // The engine asks on a thread of its own; the cache lives on the program's, and may be gone with the engine by then.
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
    const auto picture = openPicture(path, m_request.size);
    if (!picture)
        m_error = QStringLiteral("not a picture that is shown");
    else if (!picture->read(&m_image))
        m_error = picture->errorString();
    else if (m_request.roundness > 0)
        m_image = withRoundCorners(m_image, m_request.size, m_request.roundness);
    emit finished();
}
