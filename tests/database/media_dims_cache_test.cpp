/*
 * Checks a bounded cache of aspect ratios that is kept in Preferences, by filling it, destroying
 * it and reading the same preferences through a new one. peek answers from what is in memory, get
 * also from what was saved. Changes are announced later and together, on a clock that the test
 * moves.
 */
#include "database/media_dims_cache.h"
#include "kit/manual_clock.h"
#include "kit/waiting.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

using namespace std::chrono_literals;

class MediaDimsCacheTest : public QObject
{
Q_OBJECT
private slots:
    void remembersTheNewestShapes()
    {
        ManualClock clock;
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("p.json"));
        {
            MediaDimsCache cache(preferences);
            QSignalSpy changes(&cache, &MediaDimsCache::changed);
            // Puts one entry more than fit, so the oldest, "0", has to go.
            for (int i = 0; i <= MediaDimsCache::capacity; ++i)
                cache.put(QString::number(i), i + 0.5);
            // A ratio that isn't positive is ignored and leaves the earlier 7.5 in place.
            cache.put("7", 0);
            cache.put("7", -1);
            QVERIFY(!cache.peek("0"));
            QCOMPARE(cache.peek("7"), 7.5);
            // Nothing is announced within the calls; many puts lead to one later signal.
            QCOMPARE(changes.size(), 0);
            QTRY_COMPARE(changes.size(), 1);
            // Putting the same value again is no change, even after the waiting time.
            cache.put("7", 7.5);
            clock.advance(2s);
            QCOMPARE(changes.size(), 1);
        }
        MediaDimsCache next(preferences);
        // A new cache starts empty in memory, and get brings in what was saved.
        QVERIFY(!next.peek("7"));
        QCOMPARE(next.get("7"), 7.5);
        next.put("new", 1);
        QVERIFY(!next.peek("1") && next.peek("2"));     // the order outlives the program

        next.clearAll();
        QVERIFY(!next.get("7"));
        clock.advance(10s);
        QVERIFY(!MediaDimsCache(preferences).get("7"));
    }

    // They were noted before the films were turned upright.
    void forgetsOnceWhatEarlierVersionsKnewOfFilms()
    {
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("p.json"));
        preferences.setString("kolta.media_dims_cache.v1", R"([["kolta_media_a/film.mp4",1.78],["kolta_media_a/photo.jpg",1.5]])");
        {
            MediaDimsCache cache(preferences);
            QVERIFY(!cache.get("kolta_media_a/film.mp4"));
            QCOMPARE(cache.get("kolta_media_a/photo.jpg"), 1.5);
        }
        QVERIFY(!MediaDimsCache(preferences).get("kolta_media_a/film.mp4"));
        {
            // The temporary cache is destroyed at the end of this statement without any time
            // passing, so the value must be saved by then. It also shows that films are forgotten
            // once and not at every start.
            MediaDimsCache(preferences).put("kolta_media_a/film.mp4", 0.56);
        }
        QCOMPARE(MediaDimsCache(preferences).get("kolta_media_a/film.mp4"), 0.56);
    }
};

QTEST_GUILESS_MAIN(MediaDimsCacheTest)
#include "media_dims_cache_test.moc"
