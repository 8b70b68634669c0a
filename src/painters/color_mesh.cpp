#include "color_mesh.h"

#include <QSGGeometryNode>
#include <QSGVertexColorMaterial>

#include <cstring>

ColorMesh::ColorMesh(qreal devicePixelRatio) : m_softness(0.5 / devicePixelRatio)
{
}

void ColorMesh::beginStrip()
{
    m_sectionSize = 0;
}

void ColorMesh::addSection(const std::vector<Point> &points)
{
    const auto start = quint32(m_vertices.size());
    for (const auto &[position, color] : points) {
        const float alpha = color.alphaF();
        const auto channel = [alpha](float value) { return uchar(value * alpha * 255 + 0.5f); };
        m_vertices.push_back({float(position.x()), float(position.y()), channel(color.redF()), channel(color.greenF()),
                              channel(color.blueF()), uchar(alpha * 255 + 0.5f)});
    }
    if (m_sectionSize) {
        const quint32 before = start - points.size();
        for (quint32 i = 0; i + 1 < points.size(); ++i) {
            for (const quint32 index : {before + i, before + i + 1, start + i, start + i, before + i + 1, start + i + 1})
                m_indices.push_back(index);
        }
    }
    m_sectionSize = int(points.size());
}

QSGNode *ColorMesh::toNode(QSGNode *old) const
{
    if (m_indices.empty()) {
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGGeometryNode *>(old);
    if (!node) {
        node = new QSGGeometryNode;
        auto *geometry = new QSGGeometry(QSGGeometry::defaultAttributes_ColoredPoint2D(), 0, 0, QSGGeometry::UnsignedIntType);
        geometry->setDrawingMode(QSGGeometry::DrawTriangles);
        node->setGeometry(geometry);
        auto *material = new QSGVertexColorMaterial;
        material->setFlag(QSGMaterial::Blending);
        node->setMaterial(material);
        node->setFlags(QSGNode::OwnsGeometry | QSGNode::OwnsMaterial);
    }
    static_assert(sizeof(Vertex) == sizeof(QSGGeometry::ColoredPoint2D));
    QSGGeometry *geometry = node->geometry();
    geometry->allocate(int(m_vertices.size()), int(m_indices.size()));
    std::memcpy(geometry->vertexData(), m_vertices.data(), m_vertices.size() * sizeof(Vertex));
    std::memcpy(geometry->indexData(), m_indices.data(), m_indices.size() * sizeof(quint32));
    node->markDirty(QSGNode::DirtyGeometry);
    return node;
}
