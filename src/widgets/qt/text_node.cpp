#include "text_node.h"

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

void TextNode::addGlyphs(const QPointF &origin, const QGlyphRun &glyphs, const QColor &color)
{
    textNode(m_node).addGlyphs(origin, glyphs, color);
}
