#pragma once

#include "widgets/engine/engine_object.h"

#include <private/qquickpixmapcache_p.h>

#include <QCache>

class QQuickItem;

// Keeps decoded pictures for a while after they were shown, so that they are there at once when they come back.
class RecentPictures : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit RecentPictures(QObject *parent) : QObject(parent) {}
    static RecentPictures *create(QQmlEngine *engine, QJSEngine *) { return engineObject<RecentPictures>(engine); }

    Q_INVOKABLE void keep(QQuickItem *image);       // an Image that has loaded

private:
    QCache<QPair<QUrl, QSize>, QQuickPixmap> m_pictures{300 << 20};       // in bytes
};
