/*
 * Builds a plate and its shadow out of concentric rings round a box. Each ring gives a distance
 * from the edge and a colour for any position; addRings() walks once round the corners and puts
 * one point of each ring into every cross-section. The shadow is added first, so that the plate
 * comes after it in the mesh. Both end in a ring at the middle, which fills the inside.
 */
#include "rounded_box.h"

#include <cmath>
#include <numbers>

// A line round the box at a distance from its edge, positive outside.
struct RoundedBox::Ring
{
    qreal distance;
    std::function<QColor(QPointF)> color;
};

namespace {
// Colours here are not premultiplied, so the mix is weighted by alpha and divided by the sum: a
// half transparent top over an opaque colour gives an even mix with alpha 1.
QColor over(const QColor &top, const QColor &below)
{
    const float a = top.alphaF(), b = below.alphaF() * (1 - a), sum = a + b;
    if (sum <= 0)
        return Qt::transparent;
    const auto mix = [&](float x, float y) { return (x * a + y * b) / sum; };
    return QColor::fromRgbF(mix(top.redF(), below.redF()), mix(top.greenF(), below.greenF()),
                            mix(top.blueF(), below.blueF()), sum);
}

QColor faded(QColor color, qreal share)
{
    color.setAlphaF(color.alphaF() * share);
    return color;
}
}

void RoundedBox::paint(ColorMesh &mesh) const
{
    if (m_shadowColor.alpha() > 0)
        paintShadow(mesh);

    const qreal soft = mesh.softness();
    const auto fill = [this](QPointF at) { return fillAt(at); };
    std::vector<Ring> rings;
    if (m_borderWidth > 0 && m_borderColor.alpha() > 0) {
        // An edge thinner than a pixel is as much fainter.
        const qreal line = std::max(m_borderWidth, 2 * soft);
        const auto edge = [this, share = m_borderWidth / line](QPointF at) {
            return over(faded(m_borderColor, share), fillAt(at));
        };
        // Rings go from the outside inwards. A 2 pixel line with a softness of 0.5 puts them at
        // 0.5, -0.5, -1.5 and -2.5; `line` is at least twice the softness, so the second and third
        // can meet but not change places.
        rings = {{soft, [edge](QPointF at) { return faded(edge(at), 0); }}, {-soft, edge}, {soft - line, edge},
                 {-soft - line, fill}};
    } else {
        rings = {{soft, [fill](QPointF at) { return faded(fill(at), 0); }}, {-soft, fill}};
    }
    // At this depth the arcs have shrunk to nothing and the points lie on the box's middle line,
    // or in a square on its centre.
    rings.push_back({-std::min(width(), height()) / 2, fill});
    addRings(mesh, {}, rings);
}

// The same number of points on every ring, the corners' arcs one after the other.
void RoundedBox::addRings(ColorMesh &mesh, QPointF shift, const std::vector<Ring> &rings) const
{
    const qreal most = std::min(width(), height()) / 2;
    const QPointF corners[] = {{0, 0}, {width(), 0}, {width(), height()}, {0, height()}};
    const QPointF inward[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    std::vector<ColorMesh::Point> first;
    mesh.beginStrip();
    for (int corner = 0; corner < 4; ++corner) {
        const qreal radius = std::clamp(cornerRadius(corner), 0.0, most);
        // Bigger arcs need more points, but only with the root of the radius: 16 gives 10 steps, 0
        // the least of 3.
        const int steps = std::clamp(int(std::ceil(std::sqrt(radius) * 2.5)), 3, 20);
        for (int i = 0; i <= steps; ++i) {
            // The first corner's arc runs from pointing left to pointing up, as y grows downwards;
            // each further corner goes on a quarter turn clockwise.
            const qreal angle = std::numbers::pi / 2 * (corner + 2 + qreal(i) / steps);
            const QPointF out(std::cos(angle), std::sin(angle));
            std::vector<ColorMesh::Point> section;
            for (const auto &[distance, color] : rings) {
                // Within the corner's circle the ring narrows; below its centre it follows the box.
                const qreal arc = std::max(radius + distance, 0.0);
                // With radius 10, a distance of -4 keeps the circle's centre 10 inside and leaves
                // an arc of 6. At -14 the arc is 0 and the centre moves to 14, so the whole corner
                // becomes one point.
                const qreal inset = std::min(std::max(radius, -distance), most);
                const QPointF position = corners[corner] + inward[corner] * inset + out * arc;
                // The colour is asked for at the place before the shift, so a shift moves the
                // shape and not its gradient.
                section.push_back({position + shift, color(position)});
            }
            mesh.addSection(section);
            if (first.empty())
                first = section;
        }
    }
    // Repeating the first section closes the way round.
    mesh.addSection(first);
}

void RoundedBox::paintShadow(ColorMesh &mesh) const
{
    // The lower bound keeps the rings apart when there is no blur.
    const qreal sigma = std::max(m_shadowBlur / 2, 0.1);
    std::vector<Ring> rings;
    for (qreal place = 2.5; place >= -2.5; place -= 0.5) {
        // The share of a blurred straight edge at this distance: 0.5 on the edge itself, about
        // 0.006 at 2.5 sigma outside and 0.994 as far inside.
        const qreal strength = 0.5 * std::erfc(place / std::numbers::sqrt2);
        rings.push_back({place * sigma, [this, strength](QPointF) { return faded(m_shadowColor, strength); }});
    }
    // Without this the outermost ring would keep its last 0.6 percent and end in a faint rim.
    rings.front().color = [this](QPointF) { return faded(m_shadowColor, 0); };
    rings.push_back({-std::min(width(), height()) / 2, [this](QPointF) { return m_shadowColor; }});
    addRings(mesh, {0, m_shadowOffset}, rings);
}

QColor RoundedBox::fillAt(QPointF position) const
{
    if (!m_endColor.isValid())
        return m_color;
    const QPointF diagonal(width(), height());
    // How far the point lies along the diagonal: in a box of 100 by 50 the top right corner gets
    // 10000 / 12500 = 0.8. Rings outside the box would pass 0 or 1, hence the clamp.
    const qreal share = std::clamp(QPointF::dotProduct(position, diagonal) / QPointF::dotProduct(diagonal, diagonal), 0.0, 1.0);
    const auto mix = [share](float a, float b) { return float(a + (b - a) * share); };
    return QColor::fromRgbF(mix(m_color.redF(), m_endColor.redF()), mix(m_color.greenF(), m_endColor.greenF()),
                            mix(m_color.blueF(), m_endColor.blueF()), mix(m_color.alphaF(), m_endColor.alphaF()));
}
