#pragma once

#include <QByteArray>

namespace standin {

// A picture of hills under a sky, each number another one, as a PNG file.
QByteArray picture(int number, int width, int height);
// A plain tile with a round mark in the middle, as PNG: avatars, maps, previews.
QByteArray badge(int number, int size);

}
