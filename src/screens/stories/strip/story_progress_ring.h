#pragma once

#include "painters/mesh_item.h"

// A part of a circle, clockwise from its top.
class StoryProgressRing : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal value MEMBER m_value WRITE setValue NOTIFY changed)            // 0 to 1
    Q_PROPERTY(qreal strokeWidth MEMBER m_strokeWidth WRITE setStrokeWidth NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setValue(qreal value) { set(m_value, value, &StoryProgressRing::changed); }
    void setStrokeWidth(qreal width) { set(m_strokeWidth, width, &StoryProgressRing::changed); }
    void setColor(const QColor &color) { set(m_color, color, &StoryProgressRing::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    qreal m_value = 0;
    qreal m_strokeWidth = 3;
    QColor m_color;
};
