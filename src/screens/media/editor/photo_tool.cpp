/*
 * Turns arrow keys into steps, with a null step for other keys, and measures the scale of a
 * transform.
 */
#include "photo_tool.h"

#include <cmath>

QPointF PhotoTool::stepOf(int key, int modifiers)
{
    const qreal length = modifiers & Qt::ShiftModifier ? 1 : 10;
    switch (key) {
    case Qt::Key_Left: return {-length, 0};
    case Qt::Key_Right: return {length, 0};
    case Qt::Key_Up: return {0, -length};
    case Qt::Key_Down: return {0, length};
    default: return {};
    }
}

qreal PhotoTool::lengthIn(const QTransform &way)
{
    // Follows the horizontal unit only, so it speaks for both directions just where they are
    // scaled alike.
    return std::hypot(way.m11(), way.m12());
}
