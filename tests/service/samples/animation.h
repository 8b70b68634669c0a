#pragma once

#include <QByteArray>

namespace standin {

// A coloured disc that swells and turns into a ring, as Lottie JSON; each number another colour.
QByteArray lottie(int number);
// The same idea as an animated GIF.
QByteArray gif(int number);

}
