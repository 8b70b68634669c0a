#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Brings films with a high dynamic range, as telephones take them, into the colours of an ordinary screen. What draws them
// would cut off all that is brighter.
class ScreenColours
{
public:
    enum Curve { None, Hlg, Pq };
    static constexpr std::size_t steps = 1024;

    explicit ScreenColours(Curve curve);

    Curve curve() const { return m_curve; }
    void apply(std::uint8_t *pixels, std::size_t count) const;      // four bytes each, the last of which is unused

private:
    const Curve m_curve;
    std::array<float, 256> m_light{};               // of a channel's value; 1 is white paper
    std::array<float, steps> m_dimmed{};            // how much is left of a colour, by the root of its strongest channel's light
    std::array<std::uint8_t, steps> m_value{};      // of a channel on the screen, by the root of its light
};
