#pragma once

#include "color_change.h"

// What the sliders of the correction say: from -1 to 1 each, 0 where nothing is changed.
struct PhotoTuning
{
    enum Kind { Brightness, Contrast, Saturation, Exposure, Hue, Temperature, Sharpness, Fade, Luminance };
    static constexpr int kinds = Luminance + 1;

    ColorChange colors() const;                 // all of it but the sharpness

    bool operator==(const PhotoTuning &) const = default;

    std::array<qreal, kinds> amounts{};
};
