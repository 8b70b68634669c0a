#pragma once

#include <QImage>

// The middle of the picture in the wanted size; an empty one = its own. `roundness` of the corners: 1 makes a square
// picture a circle.
QImage withRoundCorners(const QImage &picture, const QSize &wanted, qreal roundness);
