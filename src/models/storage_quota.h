#pragma once

#include <QJsonObject>

// How much of the account's storage on the service is used.
struct StorageQuota
{
    double usedMb = 0;
    double limitMb = 0;
    double percent = 0;

    static StorageQuota fromJson(const QJsonObject &json);      // throws JsonError when a number is missing
    QJsonObject toJson() const;

    QString usedFormatted() const;          // "12.3 MB"
    QString limitFormatted() const;         // "1024 MB"
    QString percentFormatted() const;       // "1.2%"

    bool operator==(const StorageQuota &) const = default;
};
