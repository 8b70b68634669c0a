/*
 * Keeps an item's scene graph node in step with its picture, and makes a texture only when the
 * picture or the node is new.
 */
#include "picture_node.h"

#include <QQuickWindow>

#include <utility>

QSGImageNode *pictureNode(QSGNode *old, QQuickWindow &window, const QImage &picture, bool &isNew)
{
    if (picture.isNull()) {
        // A node that is no longer returned has to be deleted here.
        delete old;
        return nullptr;
    }
    auto *node = static_cast<QSGImageNode *>(old);
    if (!node) {
        node = window.createImageNode();
        // The node then deletes its texture when it gets another one or is deleted itself.
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        // A fresh node has no texture, so it needs one even if this picture was drawn before.
        isNew = true;
    }
    if (std::exchange(isNew, false))
        node->setTexture(window.createTextureFromImage(picture));
    return node;
}
