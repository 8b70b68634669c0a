#pragma once

#include "user.h"

// One call between two people.
struct Call
{
    qint64 id = 0;
    QString roomId;
    QString type = QStringLiteral("video");             // "audio", "video"
    QString status = QStringLiteral("ringing");         // "accepted", "ended", "cancelled", "missed", "declined", ...
    User caller;
    User callee;

    static Call fromJson(const QJsonObject &json);      // throws JsonError without "id", "caller" and "callee"
    QJsonObject toJson() const;

    bool isVideo() const { return type == QLatin1String("video"); }

    bool operator==(const Call &) const = default;
};
