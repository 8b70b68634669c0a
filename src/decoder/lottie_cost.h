#pragma once

#include <QJsonObject>

// How many shapes each frame of a Lottie file asks for, all repetitions counted. Infinite when drawing it could take for
// ever or would read other files: a few lines of such a file are enough for that.
double lottieCost(const QJsonObject &file);
