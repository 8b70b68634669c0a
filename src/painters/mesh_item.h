#pragma once

#include "color_mesh.h"

#include <QQuickItem>

// An item that is drawn as one mesh.
class MeshItem : public QQuickItem
{
    Q_OBJECT

public:
    explicit MeshItem(QQuickItem *parent = nullptr);

protected:
    virtual void paint(ColorMesh &mesh) const = 0;

    void geometryChange(const QRectF &geometry, const QRectF &oldGeometry) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

    // For setters: takes the value, repaints and tells QML.
    template<typename T, typename Item>
    void set(T &member, const std::type_identity_t<T> &value, void (Item::*changed)())
    {
        if (member == value)
            return;
        member = value;
        update();
        emit (static_cast<Item *>(this)->*changed)();
    }
};
