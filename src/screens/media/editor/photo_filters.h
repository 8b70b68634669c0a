#pragma once

#include "color_change.h"

#include <QStringList>

// Ready-made looks, by their numbers; 0 is the photo as it is.
namespace photo_filters {
QStringList names();                            // from 1 on
ColorChange colors(int number);
}
