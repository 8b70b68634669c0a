#include "screen_colours.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float s_paper = 203;                      // cd/m², as programmes for such screens are graded
constexpr float s_brightest = 1000 / s_paper;

float lightOf(ScreenColours::Curve curve, float value)
{
    if (curve == ScreenColours::Hlg) {
        constexpr float a = 0.17883277F, b = 0.28466892F, c = 0.55991073F;
        const float scene = value <= 0.5F ? value * value / 3 : (std::exp((value - c) / a) + b) / 12;
        return std::pow(scene, 1.2F) * s_brightest;
    }
    constexpr float m1 = 0.15930176F, m2 = 78.84375F, c1 = 0.8359375F, c2 = 18.8515625F, c3 = 18.6875F;
    const float root = std::pow(value, 1 / m2);
    return std::pow(std::max(root - c1, 0.F) / (c2 - c3 * root), 1 / m1) * 10'000 / s_paper;
}

// Half of the light stays as it is, what is brighter draws together below the screen's brightest.
float onScreen(float light)
{
    constexpr float kept = 0.5F, peak = s_brightest;
    constexpr float a = -kept * kept * (peak - 1) / (kept * kept - 2 * kept + peak);
    constexpr float b = (kept * kept - 2 * kept * peak + peak) / (peak - 1);
    constexpr float scale = (b * b + 2 * b * kept + kept * kept) / (b - a);
    return light <= kept ? light : scale * (light + a) / (light + b);
}

} // namespace

ScreenColours::ScreenColours(Curve curve) : m_curve(curve)
{
    for (std::size_t value = 0; value < m_light.size(); ++value)
        m_light[value] = std::min(lightOf(curve, float(value) / 255), s_brightest);
    for (std::size_t step = 0; step < steps; ++step) {
        const float root = float(step) / (steps - 1), light = root * root * s_brightest;
        m_dimmed[step] = light > 0 ? onScreen(light) / light : 1;
        m_value[step] = std::uint8_t(std::lround(255 * std::pow(root * root, 1 / 2.2F)));
    }
}

void ScreenColours::apply(std::uint8_t *pixels, std::size_t count) const
{
    const auto step = [](float light) { return std::size_t(std::sqrt(std::clamp(light, 0.F, 1.F)) * (steps - 1) + 0.5F); };
    for (std::uint8_t *pixel = pixels, *const end = pixels + 4 * count; pixel != end; pixel += 4) {
        const float red = m_light[pixel[0]], green = m_light[pixel[1]], blue = m_light[pixel[2]];
        const float left = m_dimmed[step(std::max({red, green, blue}) / s_brightest)];
        pixel[0] = m_value[step(left * (1.6605F * red - 0.5876F * green - 0.0728F * blue))];       // from BT.2020 to BT.709
        pixel[1] = m_value[step(left * (-0.1246F * red + 1.1329F * green - 0.0083F * blue))];
        pixel[2] = m_value[step(left * (-0.0182F * red - 0.1006F * green + 1.1187F * blue))];
    }
}
