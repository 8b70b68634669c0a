#pragma once

#include "painters/mesh_item.h"

// A ring of one segment a story, clockwise from the top: grey for those that were seen, shaded for the others.
class StoryRingPainter : public MeshItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int segmentCount MEMBER m_segmentCount WRITE setSegmentCount NOTIFY changed)
    Q_PROPERTY(qreal strokeWidth MEMBER m_strokeWidth WRITE setStrokeWidth NOTIFY changed)
    Q_PROPERTY(QList<QColor> colors MEMBER m_colors WRITE setColors NOTIFY changed)                 // where a shade begins and ends
    Q_PROPERTY(QColor viewedColor MEMBER m_viewedColor WRITE setViewedColor NOTIFY changed)
    Q_PROPERTY(QList<bool> viewedFlags MEMBER m_viewedFlags WRITE setViewedFlags NOTIFY changed)    // what is missing is unseen

public:
    using MeshItem::MeshItem;

    void setSegmentCount(int count) { set(m_segmentCount, count, &StoryRingPainter::changed); }
    void setStrokeWidth(qreal width) { set(m_strokeWidth, width, &StoryRingPainter::changed); }
    void setColors(const QList<QColor> &colors) { set(m_colors, colors, &StoryRingPainter::changed); }
    void setViewedColor(const QColor &color) { set(m_viewedColor, color, &StoryRingPainter::changed); }
    void setViewedFlags(const QList<bool> &flags) { set(m_viewedFlags, flags, &StoryRingPainter::changed); }

signals:
    void changed();

protected:
    void paint(ColorMesh &mesh) const override;

private:
    QColor shade(qreal share) const;

    int m_segmentCount = 0;
    qreal m_strokeWidth = 2;
    QList<QColor> m_colors;
    QColor m_viewedColor;
    QList<bool> m_viewedFlags;
};
