/*
 * Builds colour adjustments as matrices of three rows by four columns and applies them to
 * pictures. The factories start from the identity and mostly go through scale() or mix(). then()
 * folds two changes into one, so a chain costs a single pass over the pixels in applyTo(). Nothing
 * is clamped before that pass.
 */
#include "color_change.h"

#include "picture_rows.h"

#include <cmath>
#include <numbers>

namespace {
// They add up to 1, so white stays white when it is turned to grey.
constexpr qreal redLight = 0.2126, greenLight = 0.7152, blueLight = 0.0722;     // how much of them the eye sees
}

ColorChange ColorChange::scale(qreal factor, qreal constant)
{
    ColorChange change;
    for (int i = 0; i < 3; ++i) {
        change.m_rows[i][i] = factor;
        change.m_rows[i][3] = constant;
    }
    return change;
}

// Goes from the identity towards the other change: 0 gives the identity, 1 the other, and a
// negative amount leads away from it.
ColorChange ColorChange::mix(const ColorChange &other, qreal amount)
{
    ColorChange change;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 4; ++j)
            change.m_rows[i][j] += (other.m_rows[i][j] - change.m_rows[i][j]) * amount;
    }
    return change;
}

ColorChange ColorChange::brightness(qreal amount)
{
    return scale(1, amount * 0.35);
}

ColorChange ColorChange::exposure(qreal amount)
{
    // Each step of 1 doubles the light: 1 gives a factor of 2, -1 gives 0.5.
    return scale(std::exp2(amount), 0);
}

ColorChange ColorChange::lightness(qreal amount)
{
    // At 0.5 the share is 0.3: black rises to 0.3 and white stays at 0.7 + 0.3 = 1. At -0.5
    // everything is just scaled by 0.7.
    const qreal share = std::abs(amount) * 0.6;
    return scale(1 - share, amount > 0 ? share : 0);
}

ColorChange ColorChange::contrast(qreal amount)
{
    const qreal factor = amount < 0 ? 1 + 0.7 * amount : 1 + amount;
    // The constant keeps middle grey in place: a factor of 2 comes with -0.5, and 0.5 * 2 - 0.5 =
    // 0.5.
    return scale(factor, (1 - factor) / 2);
}

ColorChange ColorChange::saturation(qreal amount)
{
    ColorChange grey;
    grey.m_rows.fill({redLight, greenLight, blueLight, 0});
    // -1 gives full grey, while 1 doubles each channel's distance from it.
    return mix(grey, -amount);
}

// Round the line from black to white.
ColorChange ColorChange::hue(qreal amount)
{
    const qreal angle = amount * std::numbers::pi;
    // Each row adds up to cos + 3 * along = 1, so greys keep their value at any angle.
    const qreal along = (1 - std::cos(angle)) / 3, across = std::sin(angle) / std::sqrt(3.0);
    ColorChange change;
    for (int i = 0; i < 3; ++i) {
        change.m_rows[i][i] = std::cos(angle) + along;
        change.m_rows[i][(i + 1) % 3] = along - across;
        change.m_rows[i][(i + 2) % 3] = along + across;
    }
    return change;
}

ColorChange ColorChange::warmth(qreal amount)
{
    ColorChange change;
    change.m_rows[0][0] = 1 + 0.25 * amount;
    change.m_rows[1][1] = 1 + 0.04 * amount;
    change.m_rows[2][2] = 1 - 0.25 * amount;
    return change;
}

ColorChange ColorChange::fading(qreal amount)
{
    // At 1, black becomes 0.24 and white 0.6 + 0.24 = 0.84.
    return saturation(-0.4 * amount).then(scale(1 - 0.4 * amount, 0.24 * amount));
}

ColorChange ColorChange::sepia(qreal amount)
{
    ColorChange brown;
    const std::array<qreal, 3> strengths{1.12, 0.94, 0.72};
    for (int i = 0; i < 3; ++i)
        brown.m_rows[i] = {redLight * strengths[i], greenLight * strengths[i], blueLight * strengths[i], 0.02};
    return mix(brown, amount);
}

ColorChange ColorChange::tint(QColor color, qreal amount)
{
    ColorChange flat;
    flat.m_rows = {Row{0, 0, 0, color.redF()}, Row{0, 0, 0, color.greenF()}, Row{0, 0, 0, color.blueF()}};
    return mix(flat, amount);
}

ColorChange ColorChange::then(const ColorChange &next) const
{
    ColorChange both;
    for (int i = 0; i < 3; ++i) {
        for (int j = 0; j < 4; ++j) {
            // This change comes first and the next one works on its outcome, so this one's
            // constants pass through the next one's factors, and the next one's own constant is
            // added on top.
            both.m_rows[i][j] = j == 3 ? next.m_rows[i][3] : 0;
            for (int k = 0; k < 3; ++k)
                both.m_rows[i][j] += next.m_rows[i][k] * m_rows[k][j];
        }
    }
    return both;
}

void ColorChange::applyTo(QImage &picture) const
{
    // Returns before bits(), which would copy pixel data shared with another QImage.
    if (*this == ColorChange())
        return;
    constexpr int digits = 12;
    int factors[3][4];
    for (int i = 0; i < 3; ++i) {
        // Fixed point with 4096 as 1, and constants scaled to 0 to 255. The half added below makes
        // the shift round: 101 * 1.5 is 620544, plus 2048 is 622592, and shifted by 12 that is
        // 152.
        for (int j = 0; j < 4; ++j)
            factors[i][j] = int(std::lround(m_rows[i][j] * (1 << digits) * (j == 3 ? 255 : 1)));
        factors[i][3] += 1 << (digits - 1);
    }
    uchar *const pixels = picture.bits();
    const qsizetype lineLength = picture.bytesPerLine();
    const int width = picture.width();
    forRows(picture.height(), [&](int first, int end) {
        for (int y = first; y < end; ++y) {
            auto *line = reinterpret_cast<QRgb *>(pixels + y * lineLength);
            for (int x = 0; x < width; ++x) {
                const int red = qRed(line[x]), green = qGreen(line[x]), blue = qBlue(line[x]);
                const auto channel = [&](int i) {
                    const int *part = factors[i];
                    // Clamped only here, as sums may leave 0 to 255 on either side.
                    return std::clamp((part[0] * red + part[1] * green + part[2] * blue + part[3]) >> digits, 0, 255);
                };
                line[x] = qRgba(channel(0), channel(1), channel(2), qAlpha(line[x]));
            }
        }
    });
}
