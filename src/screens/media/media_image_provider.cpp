#include "media_image_provider.h"

#include "media_image_response.h"

#include <QUrl>

QQuickImageResponse *MediaImageProvider::requestImageResponse(const QString &id, const QSize &requestedSize)
{
    return new MediaImageResponse(m_cache, QUrl::fromPercentEncoding(id.toUtf8()), requestedSize);
}
