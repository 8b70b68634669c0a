#pragma once

#include <QByteArray>

namespace standin {

// A picture of hills under a sky, each number another one, as a PNG file.
QByteArray picture(int number, int width, int height);
// A face on nothing, as PNG: stickers, custom emoji.
QByteArray face(int number, int size);
// Head and shoulders on a plain tile, as PNG: avatars.
QByteArray badge(int number, int size);

}
