#pragma once

#include "movie_file.h"

namespace rlottie {
class Animation;
}

// Vector shapes that move.
class LottieFile : public MovieFile
{
public:
    // Plain or packed with gzip. Null when it is none, or asks for more than an emoji or a sticker may: these files come
    // from other people.
    static std::shared_ptr<LottieFile> open(const QString &path);

    QImage frame(int number, QSize pixels) override;

private:
    LottieFile() = default;

    std::shared_ptr<rlottie::Animation> m_animation;
};
