#include "media_image_provider.h"

#include "media_image_response.h"

#include <QUrl>

QQuickImageResponse *MediaImageProvider::requestImageResponse(const QString &id, const QSize &requestedSize)
{
    const QStringList parts = id.split(u'/');
    const auto part = [&](int i) { return QUrl::fromPercentEncoding(parts.value(i).toUtf8()); };
    const DownloadKind kind = part(3) == u"emoji" ? DownloadKind::Emoji : DownloadKind::Picture;
    return new MediaImageResponse(m_cache, m_life.current(), {part(0), part(1), requestedSize, part(2).toDouble(), kind});
}
