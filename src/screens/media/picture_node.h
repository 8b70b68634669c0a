#pragma once

#include <QSGImageNode>

class QQuickWindow;

// What draws an item that shows one picture: the old node with its new picture, a new one, or null without a picture.
// `isNew`: the picture hasn't been drawn yet.
QSGImageNode *pictureNode(QSGNode *old, QQuickWindow &window, const QImage &picture, bool &isNew);
