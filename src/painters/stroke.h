#pragma once

#include "color_mesh.h"

#include <functional>

// Lines, drawn into a mesh. Those round a centre: fractions run clockwise from the top, 0 to 1.
namespace stroke {

using ColorAt = std::function<QColor(qreal fraction)>;

void line(ColorMesh &mesh, QPointF from, QPointF to, qreal width, const QColor &color);     // straight, with round ends

// The whole outline, or the part from one fraction to another with round ends.
void circle(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color);
void arc(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color, qreal from, qreal to);
void shadedArc(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const ColorAt &color, qreal from, qreal to);

// A regular hexagon with a corner at the top; `radius` reaches to its corners.
void hexagon(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color);
void hexagonSlice(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const ColorAt &color, qreal from, qreal to);

} // namespace stroke
