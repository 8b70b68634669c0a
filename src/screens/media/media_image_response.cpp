#include "media_image_response.h"

#include <QCoreApplication>
#include <QImageReader>
#include <QThreadPool>
#include <QUrl>

namespace {
QString keyOf(const QString &address)
{
    const QString path = QUrl(address).path();
    return path.isEmpty() ? address : path;
}

// Large enough to cover the wanted size, never larger than the picture itself.
QSize coveringSize(const QSize &picture, const QSize &wanted)
{
    const QSize covering = picture.scaled(std::max(wanted.width(), 1), std::max(wanted.height(), 1), Qt::KeepAspectRatioByExpanding);
    return wanted.isEmpty() || covering.width() > picture.width() ? picture : covering;
}
}

MediaImageResponse::MediaImageResponse(MediaFileCache &cache, const QString &address, const QSize &size)
{
    // The engine asks on a thread of its own; the cache lives on the program's.
    QMetaObject::invokeMethod(QCoreApplication::instance(), [this, &cache, address, size] { load(&cache, address, size); });
}

QQuickTextureFactory *MediaImageResponse::textureFactory() const
{
    return QQuickTextureFactory::textureFactoryForImage(m_image);
}

QCoro::Task<> MediaImageResponse::load(MediaFileCache *cache, QString address, QSize size)
{
    QString path;
    try {
        const MediaRequest request{.url = address, .key = keyOf(address), .isForView = true};
        path = co_await cache->getFile(request);
    } catch (const std::exception &failure) {
        m_error = QString::fromUtf8(failure.what());
    }
    if (m_error.isNull())
        QThreadPool::globalInstance()->start([this, path, size] { read(path, size); });
    else
        emit finished();
}

void MediaImageResponse::read(const QString &path, const QSize &size)
{
    QImageReader reader(path);
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
    const bool isTurned = reader.transformation() & QImageIOHandler::TransformationRotate90;
    const QSize picture = reader.size();
    if (picture.isValid())
        reader.setScaledSize(coveringSize(picture, isTurned ? size.transposed() : size));
    if (!reader.read(&m_image))
        m_error = reader.errorString();
    emit finished();
}
