#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

// What the program and a player's process say to each other, over a socket that keeps messages whole.
namespace film {

// To the process that has the engine loaded, and starts each player as a copy of itself: with a socket for the new one.
struct Birth
{
    enum Kind : std::uint32_t { Film, SmallFilm, Sound };

    std::uint32_t player;                   // without a socket: it ends, whatever it does
    Kind kind = Film;
    std::uint32_t hasSound = 0;
    std::uint32_t isMissed = 0;             // it has ended by itself: the answer is its Death
};

// As waitid() tells of it
struct Death
{
    std::uint32_t player;
    std::int32_t code = 0, status = 0;      // 0: there was none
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
    std::uint32_t isReady = 0, isPlaying = 0, isBuffering = 0, hasEnded = 0;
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

// One of the three is drawn, one is shown, and one waits: the two sides exchange theirs for it, and never wait for each other.
struct Pictures
{
    static constexpr std::uint32_t isNew = 4, place = 3;
    static constexpr std::size_t head = 4096;
    static std::size_t row(std::uint32_t width) { return (width * 4 + 63) / 64 * 64; }
    static std::size_t size(std::uint32_t width, std::uint32_t height) { return head + 3 * row(width) * height; }

    std::atomic<std::uint32_t> waiting;     // 0 at first: the program has 1, the player 2
};

} // namespace film
