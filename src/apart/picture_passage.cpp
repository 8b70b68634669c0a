#include "picture_passage.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t s_headSize = 4096;
constexpr std::uint32_t s_isNew = 4;

} // namespace

struct PicturePassage::Head
{
    std::atomic<std::uint32_t> waiting;             // the place, and whether its picture is new
    std::array<std::atomic<CallPicture>, 3> pictures;
};

bool CallPicture::isPossible(std::uint32_t width, std::uint32_t height)
{
    return std::min(width, height) >= leastSide && std::max(width, height) <= mostSide;
}

std::array<CallPicture::Plane, 3> CallPicture::planes() const
{
    const std::size_t size = std::size_t(width) * height, halfWidth = (width + 1) / 2, halfHeight = (height + 1) / 2;
    if (kind == RGBA)
        return {Plane{0, 4 * std::size_t(width), height}};
    if (kind == NV12)
        return {Plane{0, width, height}, Plane{size, 2 * halfWidth, halfHeight}};
    return {Plane{0, width, height}, Plane{size, halfWidth, halfHeight}, Plane{size + halfWidth * halfHeight, halfWidth, halfHeight}};
}

PicturePassage::PicturePassage(Side side, std::size_t mostBytes) : m_memory(s_headSize + 3 * mostBytes), m_place(side) {}

PicturePassage::PicturePassage(Side side, SharedMemory memory) : m_memory(std::move(memory)), m_place(side) {}

bool PicturePassage::hasNew() const
{
    return head().waiting & s_isNew;
}

unsigned char *PicturePassage::place() const
{
    return m_memory.data() + s_headSize + m_place * ((m_memory.size() - s_headSize) / 3);
}

bool PicturePassage::give(CallPicture picture)
{
    head().pictures[m_place] = picture;
    return !exchange(m_place | s_isNew);            // else it has still to take the last one
}

std::optional<CallPicture> PicturePassage::take()
{
    if (!hasNew())
        return std::nullopt;
    exchange(m_place);
    return head().pictures[m_place].load();
}

PicturePassage::Head &PicturePassage::head() const
{
    return *reinterpret_cast<Head *>(m_memory.data());
}

// Answers whether what waited was new. The other process may have been taken over, and write any number there.
bool PicturePassage::exchange(std::uint32_t given)
{
    const std::uint32_t waited = head().waiting.exchange(given);
    m_place = std::min(waited & ~s_isNew, 2U);
    return waited & s_isNew;
}
