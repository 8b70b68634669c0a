#pragma once

#include "services/media/media_file_cache.h"
#include "utils/turns.h"

#include <QImage>
#include <QMutex>
#include <QQuickImageResponse>

class PictureReader;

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
    bool isOfMany = false;                  // an emoji or a sticker: no large picture is meant
};

// One picture on its way from the media cache to an Image.
class MediaImageResponse : public QQuickImageResponse
{
    Q_OBJECT

public:
    // `life` is the cache's.
    MediaImageResponse(MediaFileCache &cache, Turn life, const MediaImageRequest &request);
    ~MediaImageResponse() override;

    QQuickTextureFactory *textureFactory() const override;
    QString errorString() const override { return m_work->error; }
    void cancel() override;

private:
    // Goes from thread to thread, and may outlive the response: an engine that ends waits for none.
    struct Work
    {
        const MediaImageRequest request;
        const Turn cacheLife;
        QImage image = {};
        QString error = {};
        std::atomic<bool> isWanted = true;
        std::stop_source stop = {};                         // of a download from another host than the service's
        QMutex mutex = {};
        MediaImageResponse *response = nullptr;             // null when it has gone

        void readPreview();
        void read(const QString &path, PictureReader *picture);
        void finish();
    };

    static void read(std::shared_ptr<Work> work, const QString &path);
    static QCoro::Task<> load(std::shared_ptr<Work> work, MediaFileCache *cache);

    const std::shared_ptr<Work> m_work;
};
