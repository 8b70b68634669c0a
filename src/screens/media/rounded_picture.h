#pragma once

#include <QImage>

// The picture's middle, which fills the place. It is cut out first: made as wide as its place, a thin picture would be endless.
QImage covering(const QImage &picture, const QSize &place);

// The same with round corners: a `roundness` of 1 makes a square picture a circle. An empty size = its own.
QImage withRoundCorners(const QImage &picture, const QSize &wanted, qreal roundness);
