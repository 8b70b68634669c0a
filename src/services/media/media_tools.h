#pragma once

#include <QCoroTask>
#include <QSize>
#include <QString>

#include <functional>
#include <optional>

// Prepares pictures and videos for sending. A null path answers that it could not be done.
class MediaTools
{
public:
    virtual ~MediaTools() = default;

    static bool isImage(const QString &path);
    static bool isVideo(const QString &path);

    virtual QCoro::Task<QString> compressImage(QString path) = 0;           // JPEG, at most 1920 pixels
    virtual QCoro::Task<QString> normalizeExif(QString path) = 0;
    virtual QCoro::Task<QString> compressVideo(QString path, bool circle, std::function<void(double)> progress) = 0;
    virtual void cancelCompression() = 0;
    virtual QCoro::Task<QString> extractThumbnail(QString path) = 0;
    virtual QCoro::Task<std::optional<QSize>> probeDisplaySize(QString path) = 0;
};
