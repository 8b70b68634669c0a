#pragma once

#include "platform/camera/camera_device.h"

#include <QVariantList>
#include <QtQml/qqmlregistration.h>

// A button that brings things nearer.
struct ZoomLevel
{
    Q_GADGET
    QML_VALUE_TYPE(zoomLevel)
    Q_PROPERTY(double level MEMBER level CONSTANT)
    Q_PROPERTY(QString label MEMBER label CONSTANT)

public:
    double level = 1;
    QString label;

    bool operator==(const ZoomLevel &) const = default;
};

namespace camera_look {

QList<ZoomLevel> zoomLevels(double minZoom, double maxZoom);            // none where there is nothing to choose
CameraDevice::Flash nextFlash(CameraDevice::Flash flash, bool isVideoMode);
QString flashIcon(CameraDevice::Flash flash);
int firstCamera(const QList<CameraInfo> &cameras);                     // the one that opens; -1 without any
int otherCamera(const QList<CameraInfo> &cameras, int index);          // the one that looks the other way; -1 without one

} // namespace camera_look
