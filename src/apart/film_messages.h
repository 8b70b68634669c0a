#pragma once

#include <cstddef>
#include <cstdint>

// What the program and a player's process say to each other, over a socket that keeps messages whole.
namespace film {

// What one may take that a stranger has sent
constexpr int mostPixelsOfPicture = 40'000'000;                     // 8K has 35 million
constexpr std::uint64_t mostBytes = 2ULL << 30;                     // of memory: 8K takes 1.1 GB
constexpr std::uint64_t mostBytesOfSmall = 640 << 20;               // in a bubble, where 4K of a telephone takes 580 MB; and of a sound
constexpr int mostSeconds = 10;                                     // of the processor's, until it can be played
constexpr int mostSecondsOfAll = 15;                                // until then; waiting for its bytes doesn't count
constexpr int mostSmallBeginnings = 4;                              // at a time: each may take all its memory, and there may be dozens

// What the program takes from its player
constexpr std::uint32_t longestSide = 1 << 16;                      // of a picture
constexpr int mostSizes = 10;                                       // the player gets memory for each, and may keep all of that
constexpr int mostNewsASecond = 1000;                               // a film has some sixty pictures

// The first of all, to a player
struct Start
{
    enum Kind : std::uint32_t { Film, SmallFilm, Sound };

    Kind kind;
    std::uint32_t hasSound = 0;
};

struct Command
{
    enum Kind : std::uint32_t { Open, Draw, Pause, Seek, Loop, Volume, Cover } kind;
    double value = 0;
    std::uint32_t width = 0, height = 0;    // Draw: as it is shown
};  // with Open comes what it reads (a file, or a socket that answers a Piece), with Draw the memory of three pictures, or none

struct News
{
    enum Kind : std::uint32_t { Picture, State } kind;
    std::uint32_t isReady = 0, isPlaying = 0, isBuffering = 0, hasEnded = 0, hasLostSound = 0;
    double position = 0, duration = 0;      // seconds
    std::uint32_t width = 0, height = 0;
    std::int32_t error = 0;
};

// What is still being fetched is asked for piece by piece; the answer are its bytes, none at its end.
struct Piece
{
    std::int64_t position;                  // -1: how long is it all?
    std::uint32_t most;
};

// Pictures go through a PicturePassage. This is how many bytes a row of one has.
constexpr std::size_t rowSize(std::uint32_t width)
{
    return (width * 4 + 63) / 64 * 64;
}

} // namespace film
