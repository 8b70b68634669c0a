#include "glyph_field.h"

#include <QQuickWindow>
#include <QSGImageNode>

GlyphField::GlyphField(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
}

void GlyphField::setImages(GlyphImages *images)
{
    if (m_images == images)
        return;
    if (m_images)
        m_images->disconnect(this);
    m_images = images;
    if (images)
        connect(images, &GlyphImages::changed, this, &QQuickItem::update);
    request();
    emit changed();
}

void GlyphField::setDark(bool isDark)
{
    if (std::exchange(m_isDark, isDark) == isDark)
        return;
    request();
    emit changed();
}

void GlyphField::componentComplete()
{
    QQuickItem::componentComplete();
    request();
}

void GlyphField::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    request();
}

void GlyphField::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    if (change == ItemSceneChange || change == ItemDevicePixelRatioHasChanged || change == ItemVisibleHasChanged)
        request();
}

void GlyphField::request()
{
    const QSize whole = size().toSize();
    if (!isComponentComplete() || !m_images || !window() || !isVisible() || whole.isEmpty())
        return;
    m_images->request({whole, window()->effectiveDevicePixelRatio(), m_isDark});
    update();
}

QSGNode *GlyphField::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    if (!m_images || m_images->image().isNull() || size().isEmpty()) {
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGImageNode *>(old);
    const QImage &image = m_images->image();
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        m_shownImage = 0;
    }
    if (std::exchange(m_shownImage, image.cacheKey()) != image.cacheKey())
        node->setTexture(window()->createTextureFromImage(image));
    node->setRect(boundingRect());                          // while a window is being resized the last image stretches
    return node;
}
