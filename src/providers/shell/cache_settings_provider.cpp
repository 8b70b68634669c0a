#include "cache_settings_provider.h"

#include "utils/size_text.h"

namespace {
const QString limitKey = QStringLiteral("cache_limit_mb");
constexpr int limits[] = {1024, 3072, 5120, 10240};
constexpr milliseconds choosingTime{2000};      // who goes round passes the smallest, and would lose most files
}

CacheSettingsProvider::CacheSettingsProvider(Preferences &preferences, MediaCacheStorage &cache, StorageJanitor &janitor)
    : m_preferences(preferences), m_cache(cache), m_janitor(janitor),
      m_limitMB(int(preferences.getInt(limitKey).value_or(limits[0])))
{
    applyLimit();
}

QString CacheSettingsProvider::formattedLimit() const
{
    return QString::number(m_limitMB / 1024) + QStringLiteral(" GB");
}

QString CacheSettingsProvider::formattedSize() const
{
    return size_text::full(m_sizeBytes);
}

QCoro::Task<> CacheSettingsProvider::refreshCacheSize()
{
    const Turn turn = m_measurements.next();
    m_isMeasuring = true;
    emit changed();
    const qint64 size = co_await m_cache.getCacheSizeBytes();
    if (!turn.isCurrent())
        co_return;
    m_sizeBytes = size + m_janitor.sizeBytes();
    m_isMeasuring = false;
    emit changed();
}

QCoro::Task<> CacheSettingsProvider::clearCache()
{
    const Turn life = m_life.current();
    co_await m_cache.clearCache();
    if (!life.isCurrent())
        co_return;
    m_janitor.clean();
    co_await refreshCacheSize();
}

void CacheSettingsProvider::cycleLimit()
{
    const auto current = std::find(std::begin(limits), std::end(limits), m_limitMB);
    const bool isLast = current == std::end(limits) || current + 1 == std::end(limits);
    setCacheLimit(isLast ? limits[0] : current[1]);
}

void CacheSettingsProvider::setCacheLimit(int megabytes)
{
    if (megabytes == m_limitMB)
        return;
    m_limitMB = megabytes;
    emit changed();
    m_preferences.setInt(limitKey, megabytes);
    m_choosing.start(choosingTime, [this] { applyLimit(); });
}

QCoro::Task<> CacheSettingsProvider::applyLimit()
{
    const Turn life = m_life.current();
    co_await m_cache.setMaxSizeMB(m_limitMB);
    if (life.isCurrent())
        co_await refreshCacheSize();
}
