#include "media_image_provider.h"

#include "media_image_response.h"

#include <QUrl>

QQuickImageResponse *MediaImageProvider::requestImageResponse(const QString &id, const QSize &requestedSize)
{
    const QStringList parts = id.split(u'/');
    const auto part = [&](int i) { return QUrl::fromPercentEncoding(parts.value(i).toUtf8()); };
    MediaImageRequest request{part(0), part(1), requestedSize, part(2).toDouble()};
    if (part(3) == u"emoji")
        request.kind = DownloadKind::Emoji;
    else if (part(3) == u"file" || part(3) == u"wholeFile")
        request.source = MediaImageRequest::File;
    else if (part(3) == u"preview")
        request.source = MediaImageRequest::Preview;
    request.isWhole = part(3).startsWith(u"whole") || part(3) == u"sticker";
    request.isOfMany = part(3) == u"emoji" || part(3) == u"sticker";
    return new MediaImageResponse(m_cache, m_life, request);
}
