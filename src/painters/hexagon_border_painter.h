#pragma once

#include "mesh_item.h"

// The plain ring round a round video.
class HexagonBorderPainter : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setColor(const QColor &color) { set(m_color, color, &HexagonBorderPainter::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    QColor m_color;
};
