#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// What the program and its animator tell each other. Both sides of a socket are of one build; files and frames go through
// memory that they share.
namespace animator {

constexpr int socketHandle = 0, memoryHandle = 3;   // the animator's
constexpr std::size_t memorySize = 8 << 20;         // no file may be larger

struct Request
{
    enum Kind : std::uint32_t { Open, Draw, Close };

    Kind kind = Open;
    std::uint32_t file = 0;                         // a number that the program gives it
    std::uint32_t size = 0;                         // of the file, to open it; it lies in the memory
    std::uint32_t width = 0, height = 0;            // of the frames
    std::uint32_t count = 0;
    std::array<std::uint32_t, 24> frames = {};
};

struct Answer
{
    std::uint32_t count = 0;                        // of the file's frames, 0 when it is no animation; or of those that were drawn
    double rate = 0;                                // frames a second
};

} // namespace animator
