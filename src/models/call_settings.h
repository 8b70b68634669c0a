#pragma once

#include <QJsonObject>

// What calls the signed-in user allows.
struct CallSettings
{
    bool videoEnabled = true;
    bool audioEnabled = true;
    bool incomingCallsDisabled = false;

    // Throws JsonError when one of the first two is there and neither true nor false.
    static CallSettings fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    bool operator==(const CallSettings &) const = default;
};
