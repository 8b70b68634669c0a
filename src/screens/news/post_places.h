#pragma once

#include "shown_post.h"

#include <QRectF>

// Where the emoji and the menu of a post stand in the window, beside its bubble.
class PostPlaces : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static qreal barTop(QSizeF window, QRectF bubble);
    Q_INVOKABLE static QPointF menu(QSizeF window, QRectF bubble, const ShownPost &post);
    Q_INVOKABLE static qreal menuBarTop(qreal menuTop, qreal menuHeight);
};
