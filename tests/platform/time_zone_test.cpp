#include "kit/waiting.h"
#include "platform/time_zone.h"

#include <QTemporaryDir>
#include <QTest>

class TimeZoneTest : public QObject
{
    Q_OBJECT
private slots:
    void followsTheDesktop()
    {
        qunsetenv("TZ");
        const QTemporaryDir folder;
        const QString link = folder.filePath("localtime");
        const auto choose = [&](const QString &zone) {
            QFile::remove(link);
            QVERIFY(QFile::link("/usr/share/zoneinfo/" + zone, link));
        };
        choose("Asia/Tokyo");
        TimeZone zone(link);
        int changes = 0;
        zone.onChange = [&] { ++changes; };
        QCOMPARE(qgetenv("TZ"), "Asia/Tokyo");
        choose("Europe/Moscow");
        QTRY_COMPARE(qgetenv("TZ"), "Europe/Moscow");
        QVERIFY(changes > 0);
    }

    void leavesTheUsersOwnChoice()
    {
        qputenv("TZ", "America/Lima");
        const TimeZone zone;
        QCOMPARE(qgetenv("TZ"), "America/Lima");
    }
};

QTEST_GUILESS_MAIN(TimeZoneTest)
#include "time_zone_test.moc"
