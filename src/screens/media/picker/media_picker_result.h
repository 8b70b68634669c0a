#pragma once

#include "utils/deferred.h"

#include <QStringList>
#include <QtQml/qqmlregistration.h>

// What the user has picked.
struct MediaPickerResult
{
    Q_GADGET
    QML_VALUE_TYPE(mediaPickerResult)
    Q_PROPERTY(QStringList files MEMBER files CONSTANT)
    Q_PROPERTY(QString caption MEMBER caption CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(bool locationRequested MEMBER locationRequested CONSTANT)

public:
    QStringList files;                      // in the order in which they were selected
    QString caption;                        // null without one
    bool fromSelection = false;
    bool fromCamera = false;
    bool isVideo = false;                   // the one file, when it isn't from a selection
    bool locationRequested = false;         // instead of any file

    bool operator==(const MediaPickerResult &) const = default;
};

struct MediaPickerRequest
{
    Q_GADGET
    QML_VALUE_TYPE(mediaPickerRequest)
    Q_PROPERTY(bool offersLocation MEMBER offersLocation CONSTANT)

public:
    int maxSelection = 1;
    Deferred<std::optional<MediaPickerResult>> result = {};
    bool offersLocation = true;
};
