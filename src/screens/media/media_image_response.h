#pragma once

#include "services/media/media_file_cache.h"
#include "utils/turns.h"

#include <QImage>
#include <QQuickImageResponse>

struct MediaImageRequest
{
    enum Source {
        Service,
        File,                               // the address is a path on this machine
        Preview                             // the address is the picture itself, a tiny one in Base64
    };

    QString address;
    QString key;                            // in the cache; "" = the address's path
    QSize size;
    qreal roundness = 0;                    // of the corners: 1 makes a square picture a circle
    DownloadKind kind = DownloadKind::Picture;
    Source source = Service;
    bool isWhole = false;                   // no part of it is cut off to cover its place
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
