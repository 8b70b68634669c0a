#pragma once

class QColor;
class QGlyphRun;
class QPointF;
class QQuickItem;
class QRectF;
class QSGNode;

// Glyphs and areas as a node of the scene: Qt's own for texts, which nothing public reaches so quickly.
class TextNode
{
public:
    TextNode(QSGNode *old, QQuickItem &item);       // empties the old one, or makes one where it is null

    void addArea(const QRectF &rect, const QColor &color);
    void addGlyphs(const QPointF &origin, const QGlyphRun &glyphs, const QColor &color);
    QSGNode *node() const { return m_node; }        // belongs to the scene

private:
    QSGNode *m_node;
};
