/*
 * Draws loudness values as a smooth shape mirrored about the item's middle line. The values are
 * first stretched to a common range, then the shape is drawn in two parts that meet at the played
 * position, each with its own colour. A faint line along the middle and a bar at the played
 * position come last.
 */
#include "sound_wave.h"

#include <algorithm>
#include <cmath>

namespace {

QColor withAlpha(QColor color, qreal alpha)
{
    color.setAlphaF(float(alpha));
    return color;
}

// Between two values the outline leaves and arrives level.
qreal between(qreal from, qreal to, qreal way) { return from + (to - from) * way * way * (3 - 2 * way); }

} // namespace

// Needs at least one value, as it reads the least and the greatest; paint() returns before this
// with fewer than two.
QList<qreal> SoundWave::amplitudes() const
{
    const auto [least, most] = std::minmax_element(m_wave.begin(), m_wave.end());
    const qreal low = std::min(*least, 1.0), high = std::max(*most, 0.0);
    QList<qreal> result;
    for (const qreal value : m_wave) {
        // From 0.2 to 0.6, a value of 0.4 becomes 0.5 and its root about 0.71. A nearly flat wave
        // keeps its own values, since dividing by so small a range would blow up noise.
        const qreal level = high - low > 0.01 ? (value - low) / (high - low) : value;
        // The root lifts quiet parts, and the lower bound leaves a thin band even in silence.
        result.append(std::clamp(std::sqrt(std::clamp(level, 0.0, 1.0)), 0.08, 1.0));
    }
    return result;
}

void SoundWave::paint(ColorMesh &mesh) const
{
    if (m_wave.size() < 2 || width() <= 0)
        return;
    const QList<qreal> amplitudes = this->amplitudes();
    const qreal played = std::clamp(m_progress, 0.0, 1.0) * width(), middle = height() / 2;
    paintPart(mesh, amplitudes, 0, played, m_playedColor, 0.15);
    paintPart(mesh, amplitudes, played, width(), m_color, 0.05);
    const auto bar = [&](const QRectF &rect, const QColor &color) {
        mesh.beginStrip();
        mesh.addSection({{rect.topLeft(), color}, {rect.bottomLeft(), color}});
        mesh.addSection({{rect.topRight(), color}, {rect.bottomRight(), color}});
    };
    bar({0, middle - 0.25, width(), 0.5}, withAlpha(m_color, 0.2));
    // At either end there is no border between the parts to mark.
    if (played > 0 && played < width())
        bar({played - 0.75, 3, 1.5, height() - 6}, m_playedColor);
}

void SoundWave::paintPart(ColorMesh &mesh, const QList<qreal> &amplitudes, qreal from, qreal to, const QColor &color, qreal edge) const
{
    if (to - from < 0.01)
        return;
    constexpr qreal step = 1.5;
    const qreal middle = height() / 2, half = (height() - 4) / 2, gap = width() / qreal(amplitudes.size() - 1);
    const qreal soft = mesh.softness();
    mesh.beginStrip();
    for (qreal x = from;; x = std::min(x + step, to)) {
        // The last point has no right neighbour, so x at the full width uses the last pair with a
        // way of 1.
        const int before = std::clamp(int(x / gap), 0, int(amplitudes.size()) - 2);
        const qreal reach = half * between(amplitudes[before], amplitudes[before + 1], std::clamp(x / gap - before, 0.0, 1.0));
        // The alpha nears `edge` as the reach grows: from 1 towards 0.15, a reach of half the
        // middle gives 0.575.
        const QColor outer = withAlpha(color, color.alphaF() + (edge - color.alphaF()) * reach / middle);
        const QColor none = withAlpha(color, 0);
        mesh.addSection({{{x, middle - reach - soft}, none}, {{x, middle - reach + soft}, outer}, {{x, middle}, color},
                         {{x, middle + reach - soft}, outer}, {{x, middle + reach + soft}, none}});
        // The step is cut to `to`, so the last section lies exactly there and the parts meet
        // without a gap.
        if (x >= to)
            break;
    }
}
