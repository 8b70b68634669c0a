#pragma once

#include <QRectF>

class QQuickItem;

// What can be seen of an item, in its window; empty when it is hidden or scrolled away.
QRectF visiblePart(const QQuickItem &item);
