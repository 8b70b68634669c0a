#pragma once

#include "painters/mesh_item.h"

// A ring that is drawn from its top as far as there is time left.
class MinutesRing : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal share MEMBER m_share WRITE setShare NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setShare(qreal share) { set(m_share, share, &MinutesRing::changed); }
    void setColor(const QColor &color) { set(m_color, color, &MinutesRing::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    qreal m_share = 0;
    QColor m_color;
};
