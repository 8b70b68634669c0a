#pragma once

#include "services/media/media_file_cache.h"

#include <QQuickAsyncImageProvider>

// Gives QML the service's pictures through the media cache, as image://media/<address>/<cache key>/<roundness>, those
// of emoji with "/emoji" behind, files of this machine with "/file", and tiny pictures that came with a message with
// "/preview". "/whole", "/wholeFile" and "/sticker" cut nothing off. They are read, scaled and cut off the program's thread.
class MediaImageProvider : public QQuickAsyncImageProvider
{
public:
    explicit MediaImageProvider(MediaFileCache &cache) : m_cache(cache), m_life(cache.life()) {}

    QQuickImageResponse *requestImageResponse(const QString &id, const QSize &requestedSize) override;

private:
    MediaFileCache &m_cache;
    const Turn m_life;                      // of the cache, which the engine's threads may outlive
};
