#pragma once

#include "platform/ffmpeg.h"
#include "story_compressor.h"

// Reads and re-encodes videos with the machine's ffmpeg. Where there is none, or it fails, the operations have no result.
class VideoTranscoder : public Ffmpeg
{
public:
    explicit VideoTranscoder(const QString &folder) : m_folder(folder) {}       // for what it writes

    struct Quality
    {
        QSize box;                          // for a wide video; a tall one has it upright. Empty: 720 pixels on its shorter side
        int frameRate = 0;                  // at most; 0 = as it is
        int megabits = 0;                   // a second, at most; 0 = what it takes
    };
    // The path of the copy; null = none. One at a time.
    QCoro::Task<QString> compress(QString path, Quality quality, std::chrono::milliseconds duration,
                                  MediaTools::Progress progress, std::optional<VideoTrim> trim = {});
    void cancel();

    QCoro::Task<bool> canBeRead(QString path);              // to its end, without a fault
    // The film as it is, without what is written about it: where and when it was taken, and with what. null = none.
    QCoro::Task<QString> copyWithoutTags(QString path);

    QCoro::Task<QString> getThumbnail(QString path, bool isOwn);        // a JPEG of a telling picture from the beginning

private:
    const QString m_folder;
    QPointer<QProcess> m_compression;
};
