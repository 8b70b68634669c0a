#pragma once

#include <QByteArray>

#include <array>
#include <optional>

namespace standin {

// A picture of hills under a sky, each number another one, as a PNG file.
QByteArray picture(int number, int width, int height);
// A made-up town around a place, at the scale of streets, as PNG. `pin`: latitude and longitude.
QByteArray streetMap(double latitude, double longitude, int width, int height, std::optional<std::array<double, 2>> pin);
// A face on nothing, as PNG: stickers, custom emoji. Or its lines alone, in grey, to be given a colour.
enum class FaceStyle { Painted, Lines };
QByteArray face(int number, int size, FaceStyle style = FaceStyle::Painted);
struct FaceLook
{
    std::array<double, 3> skin;             // red, green, blue
    double smile;                           // all sizes as shares of the picture
    double gap;                             // of the eyes from the middle
};
FaceLook faceLook(int number);
// Head and shoulders on a plain tile, as PNG: avatars.
QByteArray badge(int number, int size);

}
