/*
 * Chains the colour changes of eight sliders into a single one, in a fixed order that begins with
 * exposure; sharpness is left out.
 */
#include "photo_tuning.h"

ColorChange PhotoTuning::colors() const
{
    return ColorChange::exposure(amounts[Exposure])
        .then(ColorChange::brightness(amounts[Brightness]))
        .then(ColorChange::contrast(amounts[Contrast]))
        .then(ColorChange::warmth(amounts[Temperature]))
        .then(ColorChange::hue(amounts[Hue]))
        .then(ColorChange::saturation(amounts[Saturation]))
        .then(ColorChange::fading(amounts[Fade]))
        .then(ColorChange::lightness(amounts[Luminance]));
}
