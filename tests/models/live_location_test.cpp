#include "kit/manual_clock.h"
#include "models/live_location.h"
#include "utils/utc.h"

#include <QTest>

using namespace Qt::StringLiterals;

class LiveLocationTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;

    static std::optional<LiveLocation> read(const QByteArray &more)
    {
        QJsonObject object{{"message_id", 7}, {"chat_id", 3}, {"user_id", 9}, {"lat", 55.75}, {"lng", 37.61}};
        const QJsonObject changes = json::parseObject('{' + more + '}');
        for (const QString &key : changes.keys())
            object[key] = changes[key];
        return LiveLocation::fromJson(object);
    }

private slots:
    void whetherItRuns_data()
    {
        QTest::addColumn<QByteArray>("more");
        QTest::addColumn<bool>("isLive");
        QTest::newRow("nothing said") << QByteArray() << true;
        QTest::newRow("null") << R"("active": null)"_ba << true;
        QTest::newRow("1") << R"("active": 1)"_ba << true;
        QTest::newRow("0") << R"("active": 0)"_ba << false;
        QTest::newRow("a text") << R"("active": "true")"_ba << false;
        QTest::newRow("run out") << R"("expires_at": "2026-01-15T11:59:59")"_ba << false;
        QTest::newRow("a second left") << R"("expires_at": "2026-01-15T12:00:01")"_ba << true;
    }
    void whetherItRuns()
    {
        QFETCH(QByteArray, more);
        QTEST(read(more)->isLiveNow(), "isLive");
    }

    void readsWhatItCan()
    {
        QVERIFY(!read(R"("message_id": "12a")"));
        QCOMPARE(read(R"("message_id": 12.9)")->id, 12);
        QCOMPARE(read(R"("lat": "55.5")")->place.lat, 55.5);
        QVERIFY_THROWS_EXCEPTION(JsonError, read(R"("lat": "north")"));
        QVERIFY(!read(R"("destination": {"lat": 1})")->destination);
        QCOMPARE(read(R"("checkpoint": {"lat": 1, "lng": 2})")->checkpoint->radiusM, 500);
        QCOMPARE(read(R"("checkpoint": {"lat": 1, "lng": 2, "radius_m": "750"})")->checkpoint->radiusM, 750);
        const QList<TrackPoint> track = read(R"("track": [[1, 2], [3, 4, "2026-01-01T00:00:00Z"], ["5"], 6])")->track;
        QCOMPARE(track, (QList<TrackPoint>{{{1, 2}, m_clock.now()}, {{3, 4}, QDateTime({2026, 1, 1}, {0, 0}, utc)}}));
    }

    void standingStillLeavesNoTrack()
    {
        const LiveLocation location = *read(R"("track": [[1, 2]])");
        QCOMPARE(location.trackWith({}, {1.0000005, 2}).size(), 1);
        QCOMPARE(location.trackWith({}, {1, 2.000002}).size(), 2);
    }
};

QTEST_GUILESS_MAIN(LiveLocationTest)
#include "live_location_test.moc"
