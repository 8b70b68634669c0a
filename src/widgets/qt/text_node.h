#pragma once

#include <QColor>
#include <QRawFont>

#include <vector>

class QGlyphRun;
class QQuickItem;
class QSGNode;

// Glyphs and areas as a node of the scene: Qt's own for texts, which nothing public reaches so quickly.
class TextNode
{
public:
    TextNode(QSGNode *old, QQuickItem &item);       // empties the old one, or makes one where it is null

    void addArea(const QRectF &rect, const QColor &color);
    void addGlyphs(const QPointF &origin, const QGlyphRun &glyphs, const QColor &color);
    QSGNode *finish();                              // it belongs to the scene

private:
    struct Glyphs                                   // that are drawn at one go, wherever they stand
    {
        QRawFont font;
        QColor color;
        QList<quint32> indexes;
        QList<QPointF> positions;
    };

    QSGNode *m_node;
    std::vector<Glyphs> m_glyphs;
};
