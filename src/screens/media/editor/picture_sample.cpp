/*
 * Keeps a picture and has it drawn over the whole item; even the same picture set again counts as
 * new.
 */
#include "picture_sample.h"

#include "screens/media/picture_node.h"

void PictureSample::setPicture(const QImage &picture)
{
    m_picture = picture;
    m_isNew = true;
    update();
    emit pictureChanged();
}

QSGNode *PictureSample::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    QSGImageNode *node = pictureNode(old, *window(), m_picture, m_isNew);
    if (node)
        node->setRect(boundingRect());
    return node;
}
