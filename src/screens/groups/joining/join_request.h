#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

// Somebody's wish to join a private group.
struct JoinRequest
{
    Q_GADGET
    QML_VALUE_TYPE(joinRequest)
    Q_PROPERTY(qint64 requestId MEMBER id CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString details MEMBER details CONSTANT)             // the person's ZID, and how long ago they asked

public:
    qint64 id = 0;
    QString name;
    QString avatarUrl;
    QString details;

    static std::optional<JoinRequest> of(const QJsonObject &json, const QDateTime &now);    // absent without an id

    bool operator==(const JoinRequest &) const = default;
};
