#pragma once

#include <QImage>
#include <QPointF>

// A field of faint symbols, always scattered in the same way.
namespace glyph_pattern {

struct Glyph
{
    int symbol = 0;             // which of the 48
    QPointF centre;
    qreal size = 0;
    qreal opacity = 0;
    qreal angle = 0;            // radians
};

int count(QSizeF field);
Glyph glyph(int index, QSizeF field, bool isDark);

struct Look
{
    QSize size;                 // in logical pixels
    qreal pixelRatio = 1;
    bool isDark = false;

    bool operator==(const Look &) const = default;
};
QImage draw(const Look &look);      // on any thread

} // namespace glyph_pattern
