/*
 * Paints PNG pictures from formulas, so that the samples need no image files. Each painter hands
 * png() a function from a place to a colour; png() calls it once per pixel and packs the rows.
 * Painters lay colours over one another with mixed(), where soft shares between 0 and 1 give
 * smooth edges. The same arguments always give the same picture, and numbers must not be negative,
 * as they select from a table by remainder.
 */
#include "picture.h"

#include "bytes.h"

#include <cmath>
#include <functional>

namespace standin {

namespace {

struct Colour
{
    double red, green, blue;
    double cover = 1;                   // 0 = nothing is there

    // A share of 0 keeps this colour and 1 gives the other: 0.2 mixed with 1 by 0.25 is 0.4. Cover
    // stays that of this colour.
    Colour mixed(const Colour &other, double share) const
    {
        return {red + (other.red - red) * share, green + (other.green - green) * share, blue + (other.blue - blue) * share,
                cover};
    }
};

const std::array<Colour, 8> colours{{{0.93, 0.45, 0.35}, {0.98, 0.74, 0.37}, {0.45, 0.76, 0.53}, {0.30, 0.63, 0.76},
    {0.37, 0.47, 0.80}, {0.62, 0.45, 0.78}, {0.85, 0.45, 0.62}, {0.50, 0.56, 0.64}}};

// The length counts the data alone, but the checksum covers the name too, as PNG demands.
QByteArray chunk(const QByteArray &name, const QByteArray &data)
{
    return bigEndian(quint32(data.size())) + name + data + bigEndian(checksum(name + data));
}

// `paint` answers the colour at a place, 0 to 1 from the left and from the top.
QByteArray png(int width, int height, const std::function<Colour(double x, double y)> &paint)
{
    QByteArray rows;
    rows.reserve((width * 4 + 1) * height);
    for (int y = 0; y < height; ++y) {
        // Each row starts with its filter type, 0 for plain values; hence the one extra byte per
        // row above.
        rows += '\0';
        for (int x = 0; x < width; ++x) {
            const Colour colour = paint((x + 0.5) / width, (y + 0.5) / height);
            for (const double part : {colour.red, colour.green, colour.blue, colour.cover})
                rows += char(std::lround(255 * std::clamp(part, 0.0, 1.0)));
        }
    }
    const QByteArray head = bigEndian(quint32(width)) + bigEndian(quint32(height)) + QByteArray("\x08\x06\0\0\0", 5);
    // qCompress puts four bytes of length before the zlib stream, which PNG doesn't know.
    return "\x89PNG\r\n\x1a\n" + chunk("IHDR", head) + chunk("IDAT", qCompress(rows).mid(4)) + chunk("IEND", {});
}

}

QByteArray streetMap(double latitude, double longitude, int width, int height, std::optional<std::array<double, 2>> pin)
{
    // The whole world is 8388608 pixels wide in the Mercator projection. The pattern depends on
    // these world pixels and not on the view, so maps of neighbouring places fit together.
    constexpr double world = 256 << 15;                     // in pixels
    const auto east = [](double degrees) { return degrees / 360 * world; };
    const auto south = [](double degrees) { return -std::asinh(std::tan(degrees * M_PI / 180)) / (2 * M_PI) * world; };
    const double left = east(longitude) - width / 2.0, top = south(latitude) - height / 2.0;
    const double pinX = pin ? east((*pin)[1]) : 0, pinY = pin ? south((*pin)[0]) : 0;
    // Fades over one pixel around the edge: with a reach of 3, a distance of 2.5 gives 1, 3 gives
    // 0.5 and 3.5 gives 0.
    const auto within = [](double distance, double reach) { return std::clamp(reach - distance + 0.5, 0.0, 1.0); };
    return png(width, height, [=](double across, double down) {
        const double x = left + across * width, y = top + down * height;
        // Turns the street grid by about 16 degrees without stretching it, as 0.96² + 0.28² = 1.
        const double u = 0.96 * x + 0.28 * y, v = 0.96 * y - 0.28 * x;
        // Streets run at multiples of 90 and 64, and adding 0.5 before rounding gives everything
        // between two streets one number, so that a whole block is park or none of it.
        const bool isPark = (std::llround(u / 90 + 0.5) * 7 + std::llround(v / 64 + 0.5) * 13) % 9 == 0;
        Colour colour = isPark ? Colour{0.78, 0.89, 0.72} : Colour{0.92, 0.91, 0.88};
        colour = colour.mixed({1, 1, 1}, within(std::min(std::abs(std::remainder(u, 90)), std::abs(std::remainder(v, 64))), 3));
        // Later layers cover earlier ones: the river cuts the small streets, while the main roads,
        // on every fifth street, cross it.
        colour = colour.mixed({0.66, 0.82, 0.95}, within(std::abs(std::remainder(y + 70 * std::sin(x / 150), 700)), 18));
        colour = colour.mixed({1, 0.87, 0.55}, within(std::abs(std::remainder(u, 450)), 5));
        if (!pin)
            return colour;
        const double fromPin = std::hypot(x - pinX, y - pinY);
        return colour.mixed({1, 1, 1}, within(fromPin, 13)).mixed({0.04, 0.52, 1}, within(fromPin, 9));
    });
}

QByteArray picture(int number, int width, int height)
{
    const Colour sky = colours[number % 8], ground = colours[(number * 3 + 2) % 8];
    const double sunX = 0.2 + (number % 7) * 0.1;
    return png(width, height, [=](double x, double y) {
        const double aspect = double(width) / height;
        if (std::hypot((x - sunX) * aspect, y - 0.25) < 0.09)
            return Colour{1, 0.97, 0.85};
        Colour colour = sky.mixed({1, 1, 1}, 0.25 + y * 0.6);
        // From the farthest hill to the nearest: each begins lower, is darker and covers the one
        // behind.
        for (int hill = 0; hill < 3; ++hill) {
            const double top = 0.5 + hill * 0.14 + 0.07 * std::sin(x * (5 + hill * 2) + number + hill * 2);
            if (y > top)
                colour = ground.mixed({0.1, 0.15, 0.25}, 0.15 + hill * 0.2);
        }
        return colour;
    });
}

// The remainders by 8, 5 and 3 combine to 120 different faces. Number 7 has a smile of 0.22 and a
// gap of 0.14.
FaceLook faceLook(int number)
{
    const Colour skin = colours[number % 8].mixed({1, 0.85, 0.3}, 0.6);
    return {{skin.red, skin.green, skin.blue}, 0.12 + (number % 5) * 0.05, 0.11 + (number % 3) * 0.03};
}

QByteArray face(int number, int size, FaceStyle style)
{
    const auto [parts, smile, gap] = faceLook(number);
    const Colour skin{parts[0], parts[1], parts[2]}, ink{0.25, 0.17, 0.12};
    return png(size, size, [=, smile = smile, gap = gap](double x, double y) {
        const auto inside = [=](double distance, double radius) { return std::clamp((radius - distance) * size, 0.0, 1.0); };
        const double left = std::hypot(x - 0.5 + gap, (y - 0.42) * 0.8), right = std::hypot(x - 0.5 - gap, (y - 0.42) * 0.8);
        // Distance straight up or down to a parabola that hangs by `smile` below 0.62 in the
        // middle and is back at 0.62 at 0.2 to either side, where the next line cuts it off.
        const double mouth = std::abs(y - 0.62 - smile * (1 - std::pow((x - 0.5) / 0.2, 2)));
        const double drawn = std::max({inside(left, 0.045), inside(right, 0.045), std::abs(x - 0.5) < 0.2 ? inside(mouth, 0.022) : 0});
        Colour colour = skin.mixed({1, 1, 1}, 0.35 * (1 - y)).mixed(ink, drawn);
        const double way = std::hypot(x - 0.5, y - 0.5);
        // The outline is what lies within 0.47 but not within 0.42; colour is the same everywhere
        // and only cover draws.
        if (style == FaceStyle::Lines)
            return Colour{0.5, 0.5, 0.5, std::max(drawn, inside(way, 0.47) - inside(way, 0.42))};
        colour.cover = inside(way, 0.47);
        return colour;
    });
}

QByteArray badge(int number, int size)
{
    const Colour ground = colours[number % 8];
    return png(size, size, [=](double x, double y) {
        const bool isHead = std::hypot(x - 0.5, y - 0.38) < 0.17;
        // The circle's middle lies on the lower edge, so only its upper half shows, as shoulders.
        const bool isBody = std::hypot((x - 0.5) * 0.9, y - 1.0) < 0.36;
        return ground.mixed({1, 1, 1}, isHead || isBody ? 0.75 : 0.25 * (1 - y));      // never white, as a window may be
    });
}

}
