#include "picture_sample.h"

#include <QQuickWindow>
#include <QSGImageNode>

void PictureSample::setPicture(const QImage &picture)
{
    m_picture = picture;
    m_isNew = true;
    update();
    emit pictureChanged();
}

QSGNode *PictureSample::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    if (m_picture.isNull()) {
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGImageNode *>(old);
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        m_isNew = true;
    }
    if (std::exchange(m_isNew, false))
        node->setTexture(window()->createTextureFromImage(m_picture));
    node->setRect(boundingRect());
    return node;
}
