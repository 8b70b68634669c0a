#pragma once

#include <QColor>
#include <QImage>

#include <array>

// Makes new colours: each channel from all three of the old ones and a constant. Full light is 1. The amounts go from -1
// to 1, and 0 changes nothing.
class ColorChange
{
public:
    static ColorChange brightness(qreal amount);                // more light everywhere
    static ColorChange exposure(qreal amount);                  // more where there is some
    static ColorChange lightness(qreal amount);                 // towards white or black
    static ColorChange contrast(qreal amount);
    static ColorChange saturation(qreal amount);
    static ColorChange hue(qreal amount);                       // 1 is half a turn
    static ColorChange warmth(qreal amount);
    static ColorChange fading(qreal amount);                    // as of old paper; not below 0
    static ColorChange sepia(qreal amount);                     // not below 0
    static ColorChange tint(QColor color, qreal amount);        // not below 0

    ColorChange then(const ColorChange &next) const;
    void applyTo(QImage &picture) const;                        // of 32 bits a pixel

    bool operator==(const ColorChange &) const = default;

private:
    using Row = std::array<qreal, 4>;           // red, green, blue, constant

    static ColorChange mix(const ColorChange &other, qreal amount);
    static ColorChange scale(qreal factor, qreal constant);

    std::array<Row, 3> m_rows{Row{1, 0, 0, 0}, Row{0, 1, 0, 0}, Row{0, 0, 1, 0}};
};
