#pragma once

#include <QByteArray>

#include <array>

namespace standin {

// A picture of hills under a sky, each number another one, as a PNG file.
QByteArray picture(int number, int width, int height);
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
