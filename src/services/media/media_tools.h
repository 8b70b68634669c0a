#pragma once

#include <QCoroTask>
#include <QSize>
#include <QString>

#include <functional>
#include <optional>
#include <stdexcept>

// A video of no use to anybody. Its text tells the user why.
class DamagedVideo : public std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Prepares pictures and videos for sending. A null path answers that it could not be done: send the file as it is.
class MediaTools
{
public:
    using Progress = std::function<void(double)>;       // 0 to 1; none = nobody looks

    virtual ~MediaTools() = default;

    virtual QCoro::Task<QString> compressImage(QString path) = 0;           // a JPEG of at most 1920 pixels
    virtual QCoro::Task<QString> normalizeExif(QString path) = 0;           // an upright copy without a rotation mark
    // The file to send: a copy that is smaller where that pays. Throws DamagedVideo. `circle`: a round video.
    virtual QCoro::Task<QString> compressVideo(QString path, bool circle, Progress progress) = 0;
    virtual QCoro::Task<QString> copyVideoWithoutTags(QString path) = 0;    // which tell where it was taken
    virtual void cancelCompression() = 0;               // of the video that isn't round: there is one at a time
    virtual QCoro::Task<QString> extractThumbnail(QString path, bool circle) = 0;
    virtual QCoro::Task<std::optional<QSize>> probeDisplaySize(QString path) = 0;       // as the video is seen
};
