/*
 * Checks how the provider steps through its cache limits, when it hands a limit to the storage,
 * and how it measures again after clearing. The fake storage notes each limit it is given and can
 * hold back its size answer, so a test decides when a measurement ends. Qt Test runs the slots on
 * one object, so the member preferences and storage carry over between them; the test about passed
 * limits takes its own.
 */
#include "providers/shell/cache_settings_provider.h"

#include "kit/manual_clock.h"
#include "kit/waiting.h"

#include <QTemporaryDir>

namespace {
class FakeStorage : public MediaCacheStorage
{
public:
    QCoro::Task<> setMaxSizeMB(int megabytes) override
    {
        limits.append(megabytes);
        co_return;
    }
    QCoro::Task<qint64> getCacheSizeBytes() override
    {
        if (gate)
            co_await *gate;
        co_return size;
    }
    QCoro::Task<> clearCache() override
    {
        size = 0;
        co_return;
    }

    QList<int> limits;
    qint64 size = 1536;
    std::optional<Deferred<>> gate;
};
}

class CacheSettingsProviderTest : public QObject
{
    Q_OBJECT

private slots:
    void limitGoesRound()
    {
        CacheSettingsProvider provider(m_preferences, m_storage, m_janitor);
        QStringList shown{provider.formattedLimit()};
        for (int i = 0; i < 4; ++i) {
            provider.cycleLimit();
            shown.append(provider.formattedLimit());
        }
        QCOMPARE(shown, QStringList({"1 GB", "3 GB", "5 GB", "10 GB", "1 GB"}));
    }

    void aLimitThatIsOnlyPassedDeletesNothing()
    {
        ManualClock clock;
        Preferences preferences(m_folder.filePath("passing.json"));
        preferences.setInt("cache_limit_mb", 5120);
        FakeStorage storage;
        CacheSettingsProvider provider(preferences, storage, m_janitor);
        // From 5 GB the steps lead over 10 GB and 1 GB to 3 GB, a second apart. Storage sees only
        // the initial 5120 and the final 3072; applying 1024 in passing would have cut the cache
        // down to it.
        for (int i = 0; i < 3; ++i) {
            provider.cycleLimit();
            clock.advance(milliseconds(1000));
        }
        clock.advance(milliseconds(2000));
        QCOMPARE(storage.limits, QList<int>({5120, 3072}));
    }

    void keepsAStoredLimitOfItsOwn()
    {
        // 2000 lies between the steps 1024 and 3072: storage gets it unchanged, it is shown as 1
        // GB, and the next step goes to 1024.
        m_preferences.setInt("cache_limit_mb", 2000);
        CacheSettingsProvider provider(m_preferences, m_storage, m_janitor);
        QCOMPARE(m_storage.limits.last(), 2000);
        QCOMPARE(provider.formattedLimit(), "1 GB");
        provider.cycleLimit();
        QCOMPARE(m_preferences.getInt("cache_limit_mb"), 1024);
    }

    void measuresAgainAfterClearing()
    {
        CacheSettingsProvider provider(m_preferences, m_storage, m_janitor);
        QCOMPARE(provider.formattedSize(), "1.5 KB");
        // Set only now, so the first measurement ended at once and the one after clearing has to
        // wait.
        m_storage.gate.emplace();
        const auto clearing = provider.clearCache();
        QVERIFY(provider.isMeasuring());
        m_storage.gate->resolve();
        QVERIFY(!provider.isMeasuring());
        QCOMPARE(provider.formattedSize(), "0 B");
    }

private:
    QTemporaryDir m_folder;
    Preferences m_preferences{m_folder.filePath("preferences.json")};
    FakeStorage m_storage;
    StorageJanitor m_janitor;
};

QTEST_GUILESS_MAIN(CacheSettingsProviderTest)
#include "cache_settings_provider_test.moc"
