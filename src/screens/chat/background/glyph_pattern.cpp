#include "glyph_pattern.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QPainterPath>

#include <array>
#include <cmath>

namespace glyph_pattern {

namespace {

constexpr char16_t symbols[] = u"⬡◇△⊙⟐⏣⎔⟠✧⊛⊕⋈⟡⌬⏢⊗⟁⊘◈⊞⏃⏄⏅⊜◉⊡⟟⟢⟣⟤⟥⊚⏠⏡⎊⎈⊶⊷⊹⊺⋇⋉⋊⋋⋌⋔⋖⋗";
constexpr int symbolCount = std::size(symbols) - 1;
static_assert(symbolCount == 48);

constexpr qreal areaPerGlyph = 2400;
constexpr quint64 seed = 0x9e3779b1;

// The same number from 0 to 1 for the same factor, on every machine.
qreal drawn(quint64 factor)
{
    const auto shifted = [](quint64 bits) { return quint64(qint64(bits) >> 16); };
    quint64 bits = seed * factor;
    bits = (bits ^ shifted(bits)) * 0x45D9F3B;
    return qreal((bits ^ shifted(bits)) & 0x7FFFFFFF) / 0x7FFFFFFF;
}

using Outlines = std::array<QPainterPath, symbolCount>;
constexpr int outlineSize = 64;

Outlines outlines()
{
    QFont font;
    font.setFamilies({"Kolta", "Noto Sans Symbols", "Noto Sans Symbols2", "Noto Sans Math"});
    font.setPixelSize(outlineSize);
    font.setWeight(QFont::Light);
    const QFontMetricsF metrics(font);
    Outlines outlines;
    for (int i = 0; i < symbolCount; ++i) {
        const QString text(QChar(symbols[i]));
        const QPointF start(-metrics.horizontalAdvance(text) / 2, metrics.ascent() - metrics.height() / 2);
        outlines[i].addText(start, font, text);
    }
    return outlines;
}

} // namespace

int count(QSizeF field)
{
    return int(std::lround(field.width() * field.height() / areaPerGlyph));
}

Glyph glyph(int index, QSizeF field, bool isDark)
{
    const quint64 i = index;
    const qreal strength = drawn(7 * i + 9);
    return {int(drawn(3 * i + 3) * symbolCount) % symbolCount,
            {drawn(3 * i + 1) * field.width(), drawn(3 * i + 2) * field.height()},
            16 + drawn(7 * i + 5) * 14,
            isDark ? 0.025 + strength * 0.03 : 0.012 + strength * 0.013,
            drawn(7 * i + 11) * 3.14159 * 2};
}

QImage draw(const Look &look)
{
    QImage image(look.size * look.pixelRatio, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.scale(look.pixelRatio, look.pixelRatio);
    const QTransform plain = painter.transform();
    const Outlines shapes = outlines();
    for (int i = 0; i < count(look.size); ++i) {
        const Glyph glyph = glyph_pattern::glyph(i, look.size, look.isDark);
        QColor color(look.isDark ? Qt::white : Qt::black);
        color.setAlphaF(float(glyph.opacity));
        painter.setTransform(plain);
        painter.translate(glyph.centre);
        painter.rotate(qRadiansToDegrees(glyph.angle));
        painter.scale(glyph.size / outlineSize, glyph.size / outlineSize);
        painter.fillPath(shapes[glyph.symbol], color);
    }
    return image;
}

} // namespace glyph_pattern
