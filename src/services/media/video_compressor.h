#pragma once

#include "utils/turns.h"
#include "video_transcoder.h"

// Makes a video small enough to send, where that pays.
class VideoCompressor : public StoryCompressor
{
public:
    explicit VideoCompressor(const QString &folder) : m_transcoder(folder) {}       // for what it writes

    // The file to send: a smaller copy, else one without tags. A round video was recorded here and may go as it is.
    // Throws DamagedVideo.
    QCoro::Task<QString> compress(QString path, bool circle, MediaTools::Progress progress);
    QCoro::Task<QString> copyWithoutTags(QString path) { return m_transcoder.copyWithoutTags(path); }   // null = none
    QCoro::Task<QString> compressStory(QString path, std::optional<VideoTrim> trim, MediaTools::Progress progress) override;
    void cancelCompression() override;

    QCoro::Task<QString> extractThumbnail(QString path, bool circle) { return m_transcoder.getThumbnail(path, circle); }   // null = none
    QCoro::Task<std::optional<QSize>> probeDisplaySize(QString path);               // as the video is seen

private:
    enum class Mode { chat, circle, story };

    QCoro::Task<QString> wholeVideo(QString path, Mode mode, MediaTools::Progress progress);
    QCoro::Task<QString> trimmedCopy(QString path, VideoTrim trim, MediaTools::Progress progress);
    QCoro::Task<std::chrono::milliseconds> examine(QString path, Mode mode);        // its duration; throws DamagedVideo
    QCoro::Task<QString> transcode(QString path, VideoTranscoder::Quality quality, std::chrono::milliseconds duration,
                                   MediaTools::Progress progress, std::optional<VideoTrim> trim = {});
    QCoro::Task<> checkWhole(QString path, qint64 size, std::chrono::milliseconds duration);        // throws DamagedVideo
    QCoro::Task<QString> smallerCopy(QString path, Mode mode, MediaTools::Progress progress);
    QCoro::Task<QString> compressAgain(QString copy, std::chrono::milliseconds duration);
    QCoro::Task<QString> flawOf(QString copy, std::chrono::milliseconds expected);      // null = none

    VideoTranscoder m_transcoder;
    Turns m_runs;                           // a cancelled one goes no further
};
