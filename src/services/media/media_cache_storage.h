#pragma once

#include <QCoroTask>

// The room that downloaded media files take on the disk. No operation fails towards its caller.
class MediaCacheStorage
{
public:
    virtual ~MediaCacheStorage() = default;

    virtual QCoro::Task<> setMaxSizeMB(int megabytes) = 0;      // the oldest files beyond it are deleted at once
    virtual QCoro::Task<qint64> getCacheSizeBytes() = 0;
    virtual QCoro::Task<> clearCache() = 0;
};
