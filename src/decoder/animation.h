#pragma once

#include <QByteArray>

#include <memory>

namespace rlottie {
class Animation;
}

// Vector shapes that move.
class Animation
{
public:
    // Plain or packed with gzip. Null when it is none, or asks for more than an emoji or a sticker may.
    static std::unique_ptr<Animation> open(const QByteArray &file);
    ~Animation();

    std::size_t frameCount() const;
    double frameRate() const;
    void draw(std::size_t frame, std::uint32_t *pixels, std::size_t width, std::size_t height);

private:
    explicit Animation(std::unique_ptr<rlottie::Animation> shapes);

    const std::unique_ptr<rlottie::Animation> m_shapes;
};
