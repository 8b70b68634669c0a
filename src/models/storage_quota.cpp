#include "storage_quota.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

StorageQuota StorageQuota::fromJson(const QJsonObject &json)
{
    return {json::requiredNumber(json, "storage_used_mb"), json::requiredNumber(json, "storage_limit_mb"),
            json::requiredNumber(json, "storage_percent")};
}

QJsonObject StorageQuota::toJson() const
{
    return {{"storage_used_mb"_L1, usedMb}, {"storage_limit_mb"_L1, limitMb}, {"storage_percent"_L1, percent}};
}

QString StorageQuota::usedFormatted() const
{
    return QString::number(usedMb, 'f', 1) + " MB"_L1;
}

QString StorageQuota::limitFormatted() const
{
    return QString::number(limitMb, 'f', 0) + " MB"_L1;
}

QString StorageQuota::percentFormatted() const
{
    return QString::number(percent, 'f', 1) + u'%';
}
