#pragma once

#include "media_tools.h"

#include <chrono>

// The part of a video that is wanted.
struct VideoTrim
{
    std::chrono::milliseconds start{0};
    std::chrono::milliseconds end{0};

    std::chrono::milliseconds length() const { return end - start; }
};

// Makes the file of a story from a video, one at a time.
class StoryCompressor
{
public:
    virtual ~StoryCompressor() = default;

    // Throws DamagedVideo, also where the video can't be trimmed: the whole of it is no substitute.
    virtual QCoro::Task<QString> compressStory(QString path, std::optional<VideoTrim> trim, MediaTools::Progress progress) = 0;
    virtual void cancelCompression() = 0;
};
