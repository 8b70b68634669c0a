#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// What the program and its decoder tell each other. Both sides of the socket are of one build. Files come with a request as
// open handles, pixels go through memory that both see.
namespace decoder {

// Pixels that a picture may have
constexpr std::int64_t mostPixelsOfMany = 4'000'000;        // of what is shown by the dozen, and of whatever moves
constexpr std::int64_t mostPixelsOfPhoto = 64'000'000;      // all of them in memory
constexpr std::int64_t mostPixelsOfOwn = 128'000'000;
constexpr std::int64_t mostShrunkPixels = 256'000'000;      // only a few rows at once
constexpr int mostMegabytes = 512;                  // of one in memory
constexpr int mostSurplus = 4;                      // times what is seen of a longer picture is read

// How a picture is to be read
struct Wish
{
    std::uint32_t width = 0, height = 0;            // of its place; 0: as large as it is
    std::uint32_t isWithin = 0;                     // else it covers its place
    std::uint32_t isCounted = 0;                    // whether its frames are
    std::uint32_t isShrunkLater = 0;                // how far, each request to read it says
    std::int64_t most = 0;                          // pixels that may be unpacked
};

// Of a picture that is made no smaller than it was wished
constexpr std::int64_t mostPixelsRead(const Wish &wish)
{
    const std::int64_t place = (std::int64_t(wish.width) + 1) * (std::int64_t(wish.height) + 1);       // sides are rounded
    if (wish.width == 0 || wish.height == 0)
        return wish.most;
    return wish.isWithin ? place : mostSurplus * place;
}

struct Request
{
    enum Kind : std::uint32_t {
        Close,                                      // has no answer
        OpenAnimation,                              // with the file → AnimationFacts
        DrawAnimation,                              // with memory for frames of `width` × `height` → Drawn
        OpenPicture,                                // with the file → PictureFacts
        ReadPicture                                 // with memory for one frame, scaled to `width` × `height` unless 0 → Frame
    };

    Kind kind = Close;
    std::uint32_t file = 0;                         // a number that the program gives it
    std::uint32_t width = 0, height = 0;
    std::uint32_t count = 0;
    std::array<std::uint32_t, 24> frames = {};      // of a picture the first: those before it are skipped
    std::uint32_t hasProfile = 0;                   // whether a picture's colour profile is wanted, too
    Wish wish = {};
};

struct AnimationFacts
{
    std::uint32_t frameCount = 0;                   // 0: it is none
    double rate = 0;                                // frames a second
};

struct Drawn
{
    std::uint32_t count = 0;                        // the first of those that were asked for
};

struct PictureFacts
{
    std::uint32_t width = 0, height = 0;            // as stored; 0: it isn't shown
    std::uint32_t isTurned = 0;                     // on its side
    std::uint32_t isDeep = 0;                       // its pixels have eight bytes, not four
    std::uint32_t frameCount = 0;                   // where it was asked for
    std::uint32_t readWidth = 0, readHeight = 0;    // as it will be read, upright
};

struct Frame
{
    std::uint32_t width = 0, height = 0;            // 0: there is none
    std::uint32_t format = 0;                       // a QImage::Format
    std::uint32_t rowSize = 0;                      // bytes
    std::uint32_t profileSize = 0;                  // of its colour profile, which lies behind the pixels
    std::uint32_t time = 0;                         // ms until the next one
    std::uint32_t isLast = 0;
};

} // namespace decoder
