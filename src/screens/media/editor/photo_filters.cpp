#include "photo_filters.h"

namespace {

// Amounts as a ColorChange takes them, in the order in which they are applied.
struct Look
{
    const char *name;
    qreal saturation = 0, sepia = 0, hue = 0, warmth = 0, contrast = 0, exposure = 0, lightness = 0, fading = 0;
    QRgb tint = 0;
    qreal tintAmount = 0;
};

constexpr Look s_looks[] = {
    {.name = "AddictiveBlue", .contrast = 0.06, .tint = 0x2060FF, .tintAmount = 0.2},
    {.name = "AddictiveRed", .contrast = 0.06, .tint = 0xFF2038, .tintAmount = 0.2},
    {.name = "Aden", .saturation = -0.2, .hue = -0.06, .contrast = -0.12, .exposure = 0.15, .tint = 0xE8C7B0, .tintAmount = 0.08},
    {.name = "Amaro", .saturation = 0.25, .warmth = -0.12, .exposure = 0.12, .tint = 0x6FA8C8, .tintAmount = 0.08},
    {.name = "Ashby", .saturation = 0.2, .sepia = 0.25, .warmth = 0.2, .exposure = 0.1, .fading = 0.12},
    {.name = "Brannan", .saturation = -0.25, .sepia = 0.25, .contrast = 0.3, .tint = 0xA12CC7, .tintAmount = 0.05},
    {.name = "Brooklyn", .saturation = -0.08, .warmth = -0.1, .contrast = -0.1, .exposure = 0.12, .tint = 0x9FD8C0, .tintAmount = 0.1},
    {.name = "Charmes", .saturation = 0.3, .sepia = 0.15, .warmth = 0.15, .contrast = 0.15, .exposure = 0.08},
    {.name = "Clarendon", .saturation = 0.3, .contrast = 0.2, .exposure = 0.05, .tint = 0x7FBBE3, .tintAmount = 0.1},
    {.name = "Crema", .saturation = -0.25, .sepia = 0.2, .contrast = -0.08, .fading = 0.2},
    {.name = "Dogpatch", .saturation = 0.05, .contrast = 0.35, .exposure = 0.08, .lightness = -0.05},
    {.name = "Earlybird", .saturation = -0.1, .sepia = 0.35, .warmth = 0.2, .contrast = 0.1, .tint = 0xD0BA8E, .tintAmount = 0.12},
    {.name = "1977", .saturation = 0.2, .contrast = 0.08, .exposure = 0.08, .tint = 0xF36ABC, .tintAmount = 0.16},
    {.name = "Gingham", .saturation = -0.35, .hue = -0.03, .contrast = -0.15, .exposure = 0.08, .tint = 0xE6E6FA, .tintAmount = 0.14},
    {.name = "Ginza", .saturation = 0.2, .sepia = 0.12, .warmth = 0.12, .contrast = 0.12, .exposure = 0.2},
    {.name = "Hefe", .saturation = 0.35, .warmth = 0.18, .contrast = 0.35, .lightness = -0.08},
    {.name = "Helena", .saturation = 0.15, .sepia = 0.2, .warmth = 0.1, .exposure = 0.1, .tint = 0xFFB070, .tintAmount = 0.08},
    {.name = "Hudson", .saturation = 0.08, .warmth = -0.25, .contrast = -0.08, .exposure = 0.2, .tint = 0xA6B1FF, .tintAmount = 0.08},
    {.name = "Inkwell", .saturation = -1, .contrast = 0.12, .exposure = 0.1},
    {.name = "Juno", .saturation = 0.35, .warmth = 0.12, .contrast = 0.12, .tint = 0x70B060, .tintAmount = 0.05},
    {.name = "Kelvin", .saturation = 0.3, .warmth = 0.5, .contrast = 0.08, .tint = 0xFF9A30, .tintAmount = 0.18},
    {.name = "Lark", .saturation = 0.12, .warmth = -0.08, .contrast = -0.08, .exposure = 0.25},
    {.name = "Lo-Fi", .saturation = 0.3, .contrast = 0.5},
    {.name = "Ludwig", .saturation = -0.1, .sepia = 0.1, .contrast = 0.08, .exposure = 0.12, .tint = 0xFF7850, .tintAmount = 0.05},
    {.name = "Maven", .saturation = 0.35, .sepia = 0.25, .contrast = -0.06, .lightness = -0.06, .tint = 0x209070, .tintAmount = 0.07},
    {.name = "Mayfair", .saturation = 0.12, .warmth = 0.1, .contrast = 0.12, .exposure = 0.08, .tint = 0xFFC8C8, .tintAmount = 0.1},
    {.name = "Moon", .saturation = -1, .contrast = 0.08, .exposure = 0.18, .fading = 0.15},
    {.name = "Nashville", .saturation = 0.15, .sepia = 0.15, .contrast = 0.15, .exposure = 0.06, .tint = 0xF7B099, .tintAmount = 0.18},
    {.name = "Perpetua", .saturation = 0.08, .contrast = 0.04, .exposure = 0.06, .tint = 0x3090C0, .tintAmount = 0.1},
    {.name = "Reyes", .saturation = -0.25, .sepia = 0.2, .contrast = -0.15, .exposure = 0.12, .tint = 0xEFCDAD, .tintAmount = 0.18},
    {.name = "Rise", .saturation = -0.08, .sepia = 0.2, .warmth = 0.12, .exposure = 0.12, .tint = 0xECCDA9, .tintAmount = 0.12},
    {.name = "Sierra", .saturation = -0.15, .sepia = 0.15, .contrast = -0.1, .fading = 0.25, .tint = 0x805040, .tintAmount = 0.06},
    {.name = "Skyline", .saturation = 0.4, .contrast = 0.15, .exposure = 0.1},
    {.name = "Slumber", .saturation = -0.3, .warmth = 0.08, .exposure = 0.05, .tint = 0x7D6918, .tintAmount = 0.12},
    {.name = "Stinson", .saturation = -0.15, .contrast = -0.25, .exposure = 0.15, .tint = 0xF09580, .tintAmount = 0.12},
    {.name = "Sutro", .saturation = -0.1, .sepia = 0.35, .contrast = 0.15, .exposure = -0.15, .tint = 0x502060, .tintAmount = 0.1},
    {.name = "Toaster", .saturation = 0.05, .sepia = 0.2, .warmth = 0.3, .contrast = 0.3, .tint = 0x804E0F, .tintAmount = 0.16},
    {.name = "Valencia", .saturation = 0.05, .sepia = 0.15, .warmth = 0.12, .contrast = 0.06, .exposure = 0.06, .tint = 0x3A0339, .tintAmount = 0.06},
    {.name = "Vesper", .saturation = 0.1, .warmth = 0.2, .contrast = 0.12, .exposure = -0.08, .tint = 0xFF8040, .tintAmount = 0.1},
    {.name = "Walden", .saturation = 0.3, .sepia = 0.2, .hue = -0.04, .exposure = 0.2, .tint = 0x0044CC, .tintAmount = 0.1},
    {.name = "Willow", .saturation = -0.95, .contrast = -0.08, .exposure = 0.06, .tint = 0xD4A9AF, .tintAmount = 0.08},
    {.name = "X-Pro II", .saturation = 0.25, .sepia = 0.25, .contrast = 0.35, .tint = 0x1C4FA0, .tintAmount = 0.1},
};

} // namespace

QStringList photo_filters::names()
{
    QStringList names;
    for (const Look &look : s_looks)
        names.append(QLatin1StringView(look.name));
    return names;
}

ColorChange photo_filters::colors(int number)
{
    if (number < 1 || number > int(std::size(s_looks)))
        return {};
    const Look &look = s_looks[number - 1];
    return ColorChange::saturation(look.saturation)
        .then(ColorChange::sepia(look.sepia))
        .then(ColorChange::hue(look.hue))
        .then(ColorChange::warmth(look.warmth))
        .then(ColorChange::contrast(look.contrast))
        .then(ColorChange::exposure(look.exposure))
        .then(ColorChange::lightness(look.lightness))
        .then(ColorChange::fading(look.fading))
        .then(ColorChange::tint(QColor(look.tint), look.tintAmount));
}
