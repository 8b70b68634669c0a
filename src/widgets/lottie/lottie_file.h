#pragma once

#include <QImage>

#include <memory>

namespace rlottie {
class Animation;
}

// An opened Lottie file: vector shapes that move. All of it is slow, and for one thread at a time.
class LottieFile
{
public:
    // Plain or packed with gzip. Null when it is none, or asks for more than an emoji or a sticker may: these files come
    // from other people.
    static std::shared_ptr<LottieFile> open(const QString &path);

    int frameCount() const { return m_frameCount; }
    int duration() const { return m_duration; }         // ms
    QImage frame(int number, QSize pixels) const;       // fitted into the size

private:
    LottieFile() = default;

    std::shared_ptr<rlottie::Animation> m_animation;
    int m_frameCount = 0;
    int m_duration = 0;
};
