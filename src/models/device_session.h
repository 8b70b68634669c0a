#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <optional>

// A device on which the account is signed in. What the service doesn't tell is "".
struct DeviceSession
{
    qint64 id = 0;
    QString platform;
    QString deviceName;
    QString osVersion;
    QString appVersion;
    QString location;
    QString ip;
    std::optional<QDateTime> createdAt;
    std::optional<QDateTime> lastActiveAt;
    bool isCurrent = false;                 // this one

    static DeviceSession fromJson(const QJsonObject &json);    // throws JsonError without an "id"

    QString title() const;                  // "ThinkPad · Debian 12"
    QString subtitle() const;               // the program's version, the place and the address
};

struct QrScanInfo
{
    static QString platformLabel(const QString &platform);      // an unknown code stays as it is
};
