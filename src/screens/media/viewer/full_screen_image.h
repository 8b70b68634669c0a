#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QPointer>
#include <QtQml/qqmlregistration.h>

struct MediaTile;

// Opens the viewer for a picture that belongs to no message, such as an avatar.
class FullScreenImage : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE void show(const QString &address, QObject *host);       // nothing opens any more once `host` is gone

private:
    QCoro::Task<> fetchAndShow(QString address, MediaTile picture, QPointer<QObject> host);
    void open(const MediaTile &picture);

    Turns m_pictures;
};
