#pragma once

#include "color_mesh.h"

#include <functional>

// Lines round a centre, drawn into a mesh. Fractions run clockwise from the top, 0 to 1.
namespace stroke {

using ColorAt = std::function<QColor(qreal fraction)>;

// The whole outline, or the part from one fraction to another with round ends.
void circle(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color);
void arc(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color, qreal from, qreal to);

// A regular hexagon with a corner at the top; `radius` reaches to its corners.
void hexagon(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const QColor &color);
void hexagonSlice(ColorMesh &mesh, QPointF centre, qreal radius, qreal width, const ColorAt &color, qreal from, qreal to);

} // namespace stroke
