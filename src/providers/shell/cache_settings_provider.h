#pragma once

#include "database/storage_janitor.h"
#include "platform/preferences.h"
#include "services/media/media_cache_storage.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QObject>

// How much room the media cache may take, and takes. Device-wide.
class CacheSettingsProvider : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString formattedLimit READ formattedLimit NOTIFY changed)
    Q_PROPERTY(QString formattedSize READ formattedSize NOTIFY changed)
    Q_PROPERTY(bool isMeasuring READ isMeasuring NOTIFY changed)

public:
    // Hands the stored limit to the cache, and measures it.
    CacheSettingsProvider(Preferences &preferences, MediaCacheStorage &cache, StorageJanitor &janitor);

    int cacheLimit() const { return m_limitMB; }
    QString formattedLimit() const;
    QString formattedSize() const;
    bool isMeasuring() const { return m_isMeasuring; }

    QCoro::Task<> refreshCacheSize();
    QCoro::Task<> clearCache();
    void cycleLimit();                              // 1, 3, 5, 10 GB and round again
    void setCacheLimit(int megabytes);              // the cache hears of it once it stays

signals:
    void changed();

private:
    QCoro::Task<> applyLimit();

    Preferences &m_preferences;
    MediaCacheStorage &m_cache;
    StorageJanitor &m_janitor;
    int m_limitMB;
    qint64 m_sizeBytes = 0;
    bool m_isMeasuring = false;
    Timer m_choosing;
    Turns m_measurements;
    Turns m_life;               // one turn, over with the object
};
