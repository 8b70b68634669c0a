#pragma once

#include "utils/deferred.h"

#include <QString>
#include <QtQml/qqmlregistration.h>

// What the camera has just made.
struct CameraShot
{
    Q_GADGET
    QML_VALUE_TYPE(cameraShot)
    Q_PROPERTY(QString path MEMBER path CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(qreal aspect MEMBER aspect CONSTANT)

public:
    QString path;
    bool isVideo = false;
    qreal aspect = 0.75;                    // of a photo: what of it was framed
    std::optional<Deferred<QString>> cropped = {};      // the photo's file with only that
};

// What is to be sent of it.
struct CameraResult
{
    Q_GADGET
    QML_VALUE_TYPE(cameraResult)
    Q_PROPERTY(QString file MEMBER file CONSTANT)
    Q_PROPERTY(QString caption MEMBER caption CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)

public:
    QString file;
    QString caption;                        // null without one
    bool isVideo = false;

    bool operator==(const CameraResult &) const = default;
};
