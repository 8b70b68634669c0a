#include "text_node.h"

#include <QGlyphRun>
#include <QQuickWindow>

#if QT_VERSION < QT_VERSION_CHECK(6, 7, 0)
#include <private/qquicktextnode_p.h>
using QtTextNode = QQuickTextNode;
#else
#include <private/qquickitem_p.h>
#include <private/qsginternaltextnode_p.h>
using QtTextNode = QSGInternalTextNode;
#endif

static QtTextNode &textNode(QSGNode *node)
{
    return *static_cast<QtTextNode *>(node);
}

TextNode::TextNode(QSGNode *old, QQuickItem &item) : m_node(old)
{
    const bool isNative = QQuickWindow::textRenderType() == QQuickWindow::NativeTextRendering;
#if QT_VERSION < QT_VERSION_CHECK(6, 7, 0)
    if (!m_node)
        m_node = new QtTextNode(&item);
    textNode(m_node).deleteContent();
    textNode(m_node).setUseNativeRenderer(isNative);
#else
    if (!m_node)
        m_node = new QtTextNode(QQuickItemPrivate::get(&item)->sceneGraphRenderContext());
    textNode(m_node).clear();
    textNode(m_node).setRenderType(isNative ? QSGTextNode::NativeRendering : QSGTextNode::QtRendering);
#endif
}

void TextNode::addArea(const QRectF &rect, const QColor &color)
{
    textNode(m_node).addRectangleNode(rect, color);
}

// The scene compares each node with all others that it might cover: thousands of words in changing styles would take seconds.
void TextNode::addGlyphs(const QPointF &origin, const QGlyphRun &glyphs, const QColor &color)
{
    constexpr qsizetype most = 10'000;              // a node counts their corners in 16 bits
    const auto indexes = glyphs.glyphIndexes();
    auto place = std::find_if(m_glyphs.begin(), m_glyphs.end(), [&](const Glyphs &others) {
        return others.color == color && others.font == glyphs.rawFont() && others.indexes.size() + indexes.size() <= most;
    });
    if (place == m_glyphs.end())
        place = m_glyphs.insert(place, {glyphs.rawFont(), color, {}, {}});
    place->indexes += indexes;
    for (const QPointF &position : glyphs.positions())
        place->positions += origin + position;
}

QSGNode *TextNode::finish()
{
    for (const Glyphs &glyphs : std::exchange(m_glyphs, {})) {
        QGlyphRun run;
        run.setRawFont(glyphs.font);
        run.setGlyphIndexes(glyphs.indexes);
        run.setPositions(glyphs.positions);
        textNode(m_node).addGlyphs({}, run, glyphs.color);
    }
    return m_node;
}
