#pragma once

#include "shared_memory.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>

// A call's picture. Its planes lie one after the other, without gaps.
struct CallPicture
{
    enum Kind : std::uint16_t { None, I420, NV12, RGBA };
    struct Plane
    {
        std::size_t start = 0, rowSize = 0, rows = 0;
    };
    static constexpr std::uint32_t leastSide = 2, mostSide = 4096;
    static constexpr std::size_t mostBytes = 4 * std::size_t(mostSide) * mostSide;          // only what is used is taken

    std::uint16_t kind = None;
    std::uint16_t width = 0, height = 0;
    std::uint16_t quarterTurns = 0;                 // clockwise, until it stands upright

    static bool isPossible(std::uint32_t width, std::uint32_t height);
    bool isPossible() const { return kind != None && kind <= RGBA && isPossible(width, height); }
    std::array<Plane, 3> planes() const;            // of RGBA there is one
};

// Brings a call's or a film's pictures from one process to another. Of three places one is filled, one is read, and one waits: each side
// exchanges its own for that one, and neither waits for the other. Who reads gets the newest.
class PicturePassage
{
public:
    enum Side : std::uint32_t { Filling = 1, Reading = 2 };

    explicit PicturePassage(Side side, std::size_t mostBytes = CallPicture::mostBytes);      // of a picture; makes the memory
    PicturePassage(Side side, SharedMemory memory);         // which the other process has made

    bool isValid() const { return m_memory.data() != nullptr; }
    int handle() const { return m_memory.handle(); }
    void closeHandle() { m_memory.closeHandle(); }  // the other process has it
    bool hasNew() const;
    unsigned char *place() const;                   // this side's

    bool give(CallPicture picture = {});            // what lies in the place; true when the other side is to be told
    std::optional<CallPicture> take();              // the place has it then; none when there is no new one

private:
    struct Head;

    Head &head() const;
    bool exchange(std::uint32_t given);

    SharedMemory m_memory;
    std::uint32_t m_place;
};
