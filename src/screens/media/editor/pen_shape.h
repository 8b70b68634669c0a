#pragma once

#include <QPainterPath>
#include <QQmlEngine>

// What the pen makes of the way from where it is pressed down to where it is let go.
namespace PenShape {
Q_NAMESPACE
QML_ELEMENT

enum Shape { Hand, Brush, Arrow, Line, Frame, Circle, Dashes, DashDots, Hexagon, Polygon, Cells, Softness, Eraser };
Q_ENUM_NS(Shape)

bool canBeFilled(Shape shape);
Qt::PenStyle penStyle(Shape shape);
// Of the shapes that have two ends. `width`: of the line, for the head of an arrow.
QPainterPath between(Shape shape, QPointF from, QPointF to, qreal width);
}
