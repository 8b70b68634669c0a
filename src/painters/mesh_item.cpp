#include "mesh_item.h"

#include <QQuickWindow>

MeshItem::MeshItem(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void MeshItem::geometryChange(const QRectF &geometry, const QRectF &oldGeometry)
{
    QQuickItem::geometryChange(geometry, oldGeometry);
    if (geometry.size() != oldGeometry.size())
        update();
}

void MeshItem::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemDevicePixelRatioHasChanged)           // its edges are as wide as a pixel
        update();
    QQuickItem::itemChange(change, data);
}

QSGNode *MeshItem::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    ColorMesh mesh(window()->effectiveDevicePixelRatio());
    if (width() > 0 && height() > 0)
        paint(mesh);
    return mesh.toNode(old);
}
