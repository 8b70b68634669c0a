#pragma once

#include "image_compressor.h"
#include "platform/folders.h"
#include "video_compressor.h"

// Prepares files for sending with what a desktop has. The copies lie in the program's temporary folder.
class DesktopMediaTools : public MediaTools
{
public:
    explicit DesktopMediaTools(const Folders &folders)
        : m_images(folders.temporary), m_videos(folders.temporary), m_roundVideos(folders.temporary)
    {
    }

    QCoro::Task<QString> compressImage(QString path) override { return m_images.compressImage(path); }
    QCoro::Task<QString> normalizeExif(QString path) override { return m_images.normalizeExif(path); }
    QCoro::Task<QString> compressVideo(QString path, bool circle, Progress progress) override
    {
        return (circle ? m_roundVideos : m_videos).compress(path, circle, progress);
    }
    QCoro::Task<QString> copyVideoWithoutTags(QString path) override { return m_videos.copyWithoutTags(path); }
    void cancelCompression() override { m_videos.cancelCompression(); }
    QCoro::Task<QString> extractThumbnail(QString path, bool circle) override { return m_videos.extractThumbnail(path, circle); }
    QCoro::Task<std::optional<QSize>> probeDisplaySize(QString path) override { return m_videos.probeDisplaySize(path); }

private:
    ImageCompressor m_images;
    VideoCompressor m_videos;
    VideoCompressor m_roundVideos;
};
