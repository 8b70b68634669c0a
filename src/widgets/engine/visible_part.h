#pragma once

#include <QRectF>

class QQuickItem;

// The part of an item that isn't scrolled away, in its window; empty when what it lies in can't be seen. Its own opacity
// doesn't count.
QRectF visiblePart(const QQuickItem &item);
