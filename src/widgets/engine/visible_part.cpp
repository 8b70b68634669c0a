/*
 * Cuts an item's scene rectangle down by the ancestors that clip and by the root.
 */
#include "visible_part.h"

#include <QQuickItem>

QRectF visiblePart(const QQuickItem &item)
{
    if (!item.isVisible())
        return {};
    QRectF part = item.mapRectToScene(item.boundingRect());
    for (const QQuickItem *parent = item.parentItem(); parent && !part.isEmpty(); parent = parent->parentItem()) {
        // isVisible() already covers hidden ancestors, but not fully transparent ones.
        if (parent->opacity() == 0)
            return {};
        if (parent->clip() || !parent->parentItem())
            part &= parent->mapRectToScene(parent->boundingRect());
    }
    return part;
}
