#pragma once

#include "services/media/media_file_cache.h"
#include "utils/turns.h"

#include <QImage>
#include <QQuickImageResponse>

struct MediaImageRequest
{
    QString address;
    QString key;                            // in the cache; "" = the address's path
    QSize size;
    qreal roundness = 0;                    // of the corners: 1 makes a square picture a circle
    DownloadKind kind = DownloadKind::Picture;
};

// One picture on its way from the media cache to an Image.
class MediaImageResponse : public QQuickImageResponse
{
    Q_OBJECT

public:
    MediaImageResponse(MediaFileCache &cache, Turn life, const MediaImageRequest &request);

    QQuickTextureFactory *textureFactory() const override;
    QString errorString() const override { return m_error; }

private:
    // The engine keeps the response until it has finished, also one that it cancelled.
    QCoro::Task<> load(MediaFileCache *cache);
    void read(const QString &path);

    MediaImageRequest m_request;
    QImage m_image;
    QString m_error;
};
