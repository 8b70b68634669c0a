#pragma once

#include "mesh_item.h"

#include <optional>

// A hexagon's faint outline and, clockwise from its top corner, a coloured stroke over a part of it.
class HexProgressPainter : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qreal from MEMBER m_from WRITE setFrom NOTIFY changed)
    Q_PROPERTY(qreal to MEMBER m_to WRITE setTo NOTIFY changed)             // above 1: goes on past the top
    Q_PROPERTY(qreal strokeWidth MEMBER m_strokeWidth WRITE setStrokeWidth NOTIFY changed)
    Q_PROPERTY(QList<QColor> colors MEMBER m_colors WRITE setColors NOTIFY changed)
    Q_PROPERTY(QColor trackColor MEMBER m_trackColor WRITE setTrackColor NOTIFY changed)

public:
    using MeshItem::MeshItem;

    void setFrom(qreal from) { set(m_from, from, &HexProgressPainter::changed); }
    void setTo(qreal to) { set(m_to, to, &HexProgressPainter::changed); }
    void setStrokeWidth(qreal width) { set(m_strokeWidth, width, &HexProgressPainter::changed); }
    void setColors(const QList<QColor> &colors) { set(m_colors, colors, &HexProgressPainter::changed); }
    void setTrackColor(const QColor &color) { set(m_trackColor, color, &HexProgressPainter::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    QColor colorAt(qreal fraction) const;

    qreal m_from = 0;
    qreal m_to = 0;
    qreal m_strokeWidth = 3;
    QList<QColor> m_colors;
    QColor m_trackColor;
};
