#pragma once

#include <QColor>
#include <QPointF>
#include <QSGNode>

#include <vector>

// Coloured triangles with smooth edges for the scene graph: shapes that need no picture, no shader and no layer of
// their own, so that any number of them can move at once.
class ColorMesh
{
public:
    explicit ColorMesh(qreal devicePixelRatio);

    // Half the width of the band in which an edge fades out, in logical pixels.
    qreal softness() const { return m_softness; }

    // Sections follow each other along a strip: the points of one are joined with those of the one before.
    // All sections of a strip have the same number of points.
    struct Point
    {
        QPointF position;
        QColor color;
    };
    void beginStrip();
    void addSection(std::initializer_list<Point> points) { addSection(std::vector<Point>(points)); }
    void addSection(const std::vector<Point> &points);

    // The node that draws the mesh; `old` is the one of the last frame.
    QSGNode *toNode(QSGNode *old) const;

private:
    struct Vertex
    {
        float x, y;
        uchar r, g, b, a;       // premultiplied
    };

    qreal m_softness;
    std::vector<Vertex> m_vertices;
    std::vector<quint32> m_indices;
    int m_sectionSize = 0;      // 0 before the first section of a strip
};
