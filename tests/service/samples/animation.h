#pragma once

#include "picture.h"

#include <QString>

namespace standin {

// A coloured disc that swells and turns into a ring, as Lottie JSON; each number another colour.
QByteArray lottie(int number);
// The emoji itself, at first as it always looks; empty for most. And what bursts around it.
QByteArray movingEmoji(const QString &emoji);
QByteArray sparks(int number);
// A face() that sways; it begins as the still one.
QByteArray movingFace(int number, FaceStyle style);
// The same idea as an animated GIF.
QByteArray gif(int number);

}
