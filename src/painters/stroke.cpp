/*
 * Turns lines, arcs and hexagons into strips of cross-sections with soft edges. Each public
 * function makes a Pen, which opens a strip, and then feeds it sections along the way. Open lines
 * begin and end with a round cap in a strip of its own, while closed outlines come back to their
 * first section instead. Angles are radians clockwise from the top; fractions of a turn are
 * multiplied by a full turn before they become directions.
 */
#include "stroke.h"

#include <cmath>
#include <numbers>

namespace {
constexpr qreal fullTurn = 2 * std::numbers::pi;
constexpr int capSteps = 8;
constexpr int joinSteps = 4;

QPointF direction(qreal angle)          // clockwise from the top
{
    return {std::sin(angle), -std::cos(angle)};
}

// Draws a line from cross-sections, each with its own way out to either side.
class Pen
{
public:
    // The softness is at most half the width, or the two inner points would change sides: a width
    // of 0.6 with a softness of 0.5 uses 0.3.
    Pen(ColorMesh &mesh, qreal width) : m_mesh(mesh), m_half(width / 2), m_soft(std::min(mesh.softness(), width / 2))
    {
        m_mesh.beginStrip();
    }

    // `left` and `right` need be neither opposite nor of length 1: a cap passes zero for one side,
    // and a hexagon's corner a longer vector for the inner one.
    void cross(QPointF at, QPointF left, QPointF right, const QColor &color)
    {
        QColor clear = color;
        clear.setAlpha(0);
        m_mesh.addSection({{at + left * (m_half + m_soft), clear}, {at + left * (m_half - m_soft), color},
                           {at + right * (m_half - m_soft), color}, {at + right * (m_half + m_soft), clear}});
    }

    // A round end; `outward` is the angle in which the line would go on.
    void cap(QPointF at, qreal outward, const QColor &color)
    {
        m_mesh.beginStrip();
        for (int i = 0; i <= capSteps; ++i) {
            // Goes from a quarter turn before `outward` to a quarter turn after it, a half circle
            // whose right-hand points all fall on `at`.
            const qreal turn = fullTurn / 2 * (qreal(i) / capSteps - 0.5);
            cross(at, direction(outward + turn), {}, color);
        }
        // Sections that follow belong to the line and must not be joined to the cap.
        m_mesh.beginStrip();
    }

private:
    ColorMesh &m_mesh;
    qreal m_half;
    qreal m_soft;
};

int arcSteps(qreal radius, qreal share)
{
    // A whole turn gets three steps per unit of radius, between 24 and 180: with radius 20 that is
    // 60, and 15 for a quarter.
    return std::max(2, int(std::ceil(share * std::clamp(radius * 3, 24.0, 180.0))));
}

// Both ends get a section, so a way from 0 to 1 ends where it began and closes the circle.
void arcLine(Pen &pen, QPointF centre, qreal radius, const stroke::ColorAt &color, qreal from, qreal to)
{
    const int steps = arcSteps(radius, to - from);
    for (int i = 0; i <= steps; ++i) {
        const qreal fraction = from + (to - from) * i / steps;
        const QPointF out = direction(fullTurn * fraction);
        pen.cross(centre + out * radius, out, -out, color(fraction));
    }
}

// One piece of a hexagon's outline that does not cross the top corner.
void hexagonLine(Pen &pen, QPointF centre, qreal radius, const stroke::ColorAt &color, qreal from, qreal to, bool capped)
{
    constexpr int sides = 6, stepsPerSide = 4;
    const qreal sideAngle = fullTurn / sides;
    // Corner k lies k sixths of a turn from the top, and side k runs from it to corner k + 1. A
    // position along the outline is counted in sides, so 1.5 is the middle of side 1.
    const auto corner = [&](int k) { return centre + direction(k * sideAngle) * radius; };
    const auto pointAt = [&](qreal side, int k) { return corner(k) + (corner(k + 1) - corner(k)) * (side - k); };
    const auto normal = [&](int k) { return direction((k + 0.5) * sideAngle); };
    const auto heading = [&](int k) { return (k + 0.5) * sideAngle + fullTurn / 4; };
    // The gradient turns round the centre, which is not quite the way along the sides.
    const auto colorOf = [&](QPointF point, qreal near) {
        // atan2 gives -0.5 to 0.5, and `near` tells which turn is meant: on the left it yields
        // -0.25, and with a `near` of 0.75 one turn is added. At the top this tells the end, 1,
        // from the beginning, 0.
        const qreal angle = std::atan2(point.x() - centre.x(), centre.y() - point.y()) / fullTurn;
        return color(std::clamp(angle + std::round(near - angle), 0.0, 1.0));
    };

    const qreal start = from * sides, end = to * sides;
    // An end right on a corner belongs to the side before it: a `to` of 0.5 is 3 sides, so the
    // last is side 2 and no empty side follows.
    const int first = std::min(int(start), sides - 1), last = std::max(first, int(std::ceil(end)) - 1);
    if (capped)
        pen.cap(pointAt(start, first), heading(first) + fullTurn / 2, colorOf(pointAt(start, first), from));
    for (int k = first; k <= last; ++k) {
        const qreal begin = std::max(start, qreal(k)), stop = std::min(end, qreal(k + 1));
        for (int i = 0; i <= stepsPerSide; ++i) {
            const qreal side = begin + (stop - begin) * i / stepsPerSide;
            const QPointF point = pointAt(side, k);
            // A closed outline has a corner at both ends of each side; a slice has none at its two
            // free ends, where the caps sit.
            const bool atCorner = !capped ? (i == 0 || i == stepsPerSide)
                                          : (i == 0 && k > first) || (i == stepsPerSide && k < last);
            // At a corner both sides share the inner point, and the outer edge turns in steps.
            const QPointF inward = atCorner ? -direction(std::round(side) * sideAngle) / std::cos(sideAngle / 2) : -normal(k);
            pen.cross(point, normal(k), inward, colorOf(point, side / sides));
            if (atCorner && i == stepsPerSide) {
                // Three sections turn the outer edge by 15 degrees each; the next side's first
                // section makes the last 15 of the 60.
                for (int step = 1; step < joinSteps; ++step)
                    pen.cross(point, direction((k + 0.5 + qreal(step) / joinSteps) * sideAngle), inward,
                              colorOf(point, side / sides));
            }
        }
    }
    // Repeats the very first section, but with the colour at the end of the way.
    if (!capped)
        pen.cross(corner(0), normal(0), -direction(0) / std::cos(sideAngle / 2), color(1));
    else
        pen.cap(pointAt(end, last), heading(last), colorOf(pointAt(end, last), to));
}
}

void stroke::line(ColorMesh &mesh, QPointF from, QPointF to, qreal width, const QColor &color)
{
    // The inverse of direction(): a line to the right has a heading of a quarter turn, and its
    // left is up.
    const qreal heading = std::atan2(to.x() - from.x(), from.y() - to.y());
    const QPointF left = direction(heading - fullTurn / 4);
    Pen pen(mesh, width);
    pen.cap(from, heading + fullTurn / 2, color);
    pen.cross(from, left, -left, color);
    pen.cross(to, left, -left, color);
    pen.cap(to, heading, color);
}

void stroke::circle(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color)
{
    Pen pen(mesh, width);
    arcLine(pen, centre, radius, [&](qreal) { return color; }, 0, 1);
}

void stroke::arc(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color, qreal from, qreal to)
{
    shadedArc(mesh, centre, radius, width, [&](qreal) { return color; }, from, to);
}

void stroke::shadedArc(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const ColorAt &color, qreal from, qreal to)
{
    // Without this, an empty arc would still show its two caps as a dot.
    if (to <= from)
        return;
    Pen pen(mesh, width);
    // The tangent at the start, pointing backwards; the cap at the end points forwards.
    pen.cap(centre + direction(fullTurn * from) * radius, fullTurn * from - fullTurn / 4, color(from));
    arcLine(pen, centre, radius, color, from, to);
    pen.cap(centre + direction(fullTurn * to) * radius, fullTurn * to + fullTurn / 4, color(to));
}

void stroke::hexagon(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color)
{
    Pen pen(mesh, width);
    hexagonLine(pen, centre, radius, [&](qreal) { return color; }, 0, 1, false);
}

void stroke::hexagonSlice(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const ColorAt &color, qreal from, qreal to)
{
    // From 0.9 to 1.2 this becomes 0.9 to 1 and 0 to 0.2, each with its own round ends, since
    // hexagonLine() can't go past the top.
    if (to > 1) {                       // past the top corner, where the colours begin anew
        hexagonSlice(mesh, centre, radius, width, color, from, 1);
        from = 0;
        to = std::min(to - 1, 1.0);
    }
    if (from >= to)
        return;
    Pen pen(mesh, width);
    hexagonLine(pen, centre, radius, color, from, to, true);
}
