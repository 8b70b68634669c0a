/*
 * Carries one device row to QML by value, ready to show.
 */
#pragma once

#include "models/device_session.h"

#include <QtQml/qqmlregistration.h>

// A signed-in device in the list of them.
struct DeviceLook
{
    Q_GADGET
    QML_VALUE_TYPE(deviceLook)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString icon MEMBER icon CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString details MEMBER details CONSTANT)

public:
    qint64 id = 0;
    QString icon;
    QString title;
    QString details;

    // The details depend on now, so a kept look grows old and has to be made again.
    static DeviceLook of(const DeviceSession &session, const QDateTime &now);

    // Two looks are equal only if all four fields are.
    bool operator==(const DeviceLook &) const = default;
};
