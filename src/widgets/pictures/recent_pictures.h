#pragma once

#include "utils/timer.h"
#include "widgets/engine/engine_object.h"
#include "widgets/qt/shared_picture.h"

#include <QCache>

class QQuickItem;

// Keeps decoded pictures for a while after they were shown, so that they are there at once when they come back, and
// asks again for those that could not be had.
class RecentPictures : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    explicit RecentPictures(QObject *parent) : QObject(parent) {}
    static RecentPictures *create(QQmlEngine *engine, QJSEngine *) { return engineObject<RecentPictures>(engine); }

    Q_INVOKABLE void keep(QQuickItem *image);       // an Image that has loaded
    Q_INVOKABLE void miss(QQuickItem *image);       // a CachedImage or AnimatedSticker that has failed
    void askAgain();                                // for all that were missed: there is a new connection
    void renew(const QString &url);                 // another picture lies at this address now

private:
    void ask();

    QList<QPointer<QQuickItem>> m_missed;
    Timer m_asking;
    static constexpr milliseconds firstPatience{10'000};
    milliseconds m_patience = firstPatience;
    static constexpr qsizetype mostBytes = 16 << 20;
    QCache<QPair<QUrl, QSize>, SharedPicture> m_pictures{mostBytes};
};
