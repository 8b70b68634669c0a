#pragma once

#include <QPainter>

// Gives all that is drawn in the picture one colour.
inline void tint(QImage &image, QRgb color)
{
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(image.rect(), QColor::fromRgba(color));
}
