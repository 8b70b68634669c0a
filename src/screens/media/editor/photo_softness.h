#pragma once

#include <QImage>

// Pictures of 32 bits a pixel. Beyond an edge its last pixel goes on.

QImage softened(const QImage &picture, qreal deviation);        // in pixels
QImage sharpened(const QImage &picture, qreal amount);          // 1 = strongly
QImage inCells(const QImage &picture, int side);                // each cell in its middle colour
