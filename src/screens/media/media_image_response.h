#pragma once

#include "services/media/media_file_cache.h"

#include <QImage>
#include <QQuickImageResponse>

// One picture on its way from the media cache to an Image.
class MediaImageResponse : public QQuickImageResponse
{
    Q_OBJECT

public:
    MediaImageResponse(MediaFileCache &cache, const QString &address, const QSize &size);

    QQuickTextureFactory *textureFactory() const override;
    QString errorString() const override { return m_error; }

private:
    // The engine keeps the response until it has finished, also one that it cancelled.
    QCoro::Task<> load(MediaFileCache *cache, QString address, QSize size);
    void read(const QString &path, const QSize &size);

    QImage m_image;
    QString m_error;
};
