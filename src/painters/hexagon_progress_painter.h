#pragma once

#include "mesh_item.h"

// The ring round a round video: a circle and, clockwise from the top, the part that has been played.
class HexagonProgressPainter : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal progress MEMBER m_progress WRITE setProgress NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color WRITE setColor NOTIFY changed)
    Q_PROPERTY(QColor trackColor MEMBER m_trackColor WRITE setTrackColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setProgress(qreal progress) { set(m_progress, progress, &HexagonProgressPainter::changed); }
    void setColor(const QColor &color) { set(m_color, color, &HexagonProgressPainter::changed); }
    void setTrackColor(const QColor &color) { set(m_trackColor, color, &HexagonProgressPainter::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    qreal m_progress = 0;
    QColor m_color;
    QColor m_trackColor;
};
