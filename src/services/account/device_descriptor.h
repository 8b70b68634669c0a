#pragma once

#include "services/transport/device_identity.h"

#include <QJsonObject>

// Describes this installation to the service, when somebody signs in on it.
class DeviceDescriptor
{
public:
    explicit DeviceDescriptor(DeviceIdentity &identity) : m_identity(identity) {}

    // With the active account's own device id. What can't be found out is left out.
    QCoro::Task<QJsonObject> describe();

private:
    DeviceIdentity &m_identity;
};
