#pragma once

#include "utils/turns.h"
#include "video_transcoder.h"

// Makes a video small enough to send, where that pays.
class VideoCompressor
{
public:
    explicit VideoCompressor(const QString &folder) : m_transcoder(folder) {}       // for what it writes

    // The file to send: a smaller copy, else one without tags. A round video was recorded here and may go as it is.
    // Throws DamagedVideo.
    QCoro::Task<QString> compress(QString path, bool circle, MediaTools::Progress progress);
    QCoro::Task<QString> copyWithoutTags(QString path) { return m_transcoder.copyWithoutTags(path); }   // null = none
    void cancelCompression();

    QCoro::Task<QString> extractThumbnail(QString path) { return m_transcoder.getThumbnail(path); }     // null = none
    QCoro::Task<std::optional<QSize>> probeDisplaySize(QString path);               // as the video is seen

private:
    QCoro::Task<QString> smallerCopy(QString path, bool circle, MediaTools::Progress progress);
    QCoro::Task<QString> compressAgain(QString copy, std::chrono::milliseconds duration);
    QCoro::Task<QString> flawOf(QString copy, std::chrono::milliseconds expected);      // null = none

    VideoTranscoder m_transcoder;
    Turns m_runs;                           // a cancelled one goes no further
};
