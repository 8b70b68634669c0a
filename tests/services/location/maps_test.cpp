#include "config/api_config.h"
#include "kit/waiting.h"
#include "service/service.h"
#include "services/location/geo_search.h"
#include "services/location/map_kit.h"

using namespace Qt::StringLiterals;

// The outside services for maps and places.
class MapsTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;

private slots:
    void initTestCase()
    {
        ApiConfig config;
        config.staticMapUrl = u"https://map"_s;
        config.mapsPageUrl = u"https://page"_s;
        config.geocoderUrl = m_service.start();
        config.geocoderUserAgent = u"KOLTA/2.2 (here)"_s;
        ApiConfig::setCurrent(config);
    }

    void addresses()
    {
        const GeoPoint place{55.755, 37};
        QCOMPARE(MapKit::staticMapUrl({place, {300, 180}, place}), u"https://map/1.x/?ll=37.0,55.755&z=15&l=map&size=600,360&pt=37.0,55.755,pm2blm");
        QCOMPARE(MapKit::staticMapUrl({place, {600, 900}, {}, {{place}}}), u"https://map/1.x/?ll=37.0,55.755&z=15&l=map&size=650,450");
        QCOMPARE(MapKit::routeUri(place).toString(), u"https://page/maps/?rtext=~55.755,37.0&rtt=auto");
    }

    void longTracksAreThinnedOut_data()
    {
        QTest::addColumn<int>("points");
        QTest::addColumn<int>("drawn");
        QTest::newRow("100") << 100 << 100;
        QTest::newRow("250, the last among the steps") << 250 << 84;
        QTest::newRow("251, the last added") << 251 << 85;
    }
    void longTracksAreThinnedOut()
    {
        QFETCH(int, points);
        MapKit::View view;
        for (int i = 0; i < points; ++i)
            view.track.append(TrackPoint{{50, i / 100.0}});
        const QStringList numbers = MapKit::staticMapUrl(view).section(u"&pl=c:32d74bcc,w:4,"_s, 1).split(u',');
        QTEST(int(numbers.size() / 2), "drawn");
        QCOMPARE(numbers.last(2), (QStringList{QString::number((points - 1) / 100.0, 'f', 5), u"50.00000"_s}));
    }

    void aPixelOfTheMapIsAFewMetres()
    {
        const MapKit::View view{{60, 30}};
        const GeoPoint northEast = view.placeAt({100, -100});
        QVERIFY(northEast.lat > 60 && northEast.lng > 30);
        QCOMPARE(qRound(view.centre.metresTo({60, northEast.lng})), 239);
        QCOMPARE(qRound(view.centre.metresTo({northEast.lat, 30})), 239);
    }

    void hits_data()
    {
        QTest::addColumn<QByteArray>("about");
        QTest::addColumn<QString>("line");
        QTest::newRow("a name") << R"("name": "Кремль", "city": "Москва", "country": "Россия")"_ba << u"Кремль | Москва, Россия"_s;
        QTest::newRow("a house") << R"("street": "Тверская", "housenumber": 7, "city": "Москва")"_ba << u"Тверская 7 | Москва"_s;
        QTest::newRow("both") << R"("name": "Кафе", "street": "Тверская", "housenumber": "7")"_ba << u"Кафе | Тверская 7"_s;
        QTest::newRow("a city") << R"("name": "Москва", "city": "Москва", "state": "Москва", "country": "Россия")"_ba << u"Москва | Россия"_s;
        QTest::newRow("nameless") << R"("city": "Москва")"_ba << QString();
    }
    void hits()
    {
        QFETCH(QByteArray, about);
        const auto feature = [&](const char *place) { return R"({"properties": {)" + about + R"(}, "geometry": {"coordinates": )" + place + "}}"; };
        QStringList lines;
        for (const GeoHit &hit : GeoSearch::parse(R"({"features": [)" + feature(R"(["1", "2"])") + ',' + feature("[37, 55]") + ',' + feature("[3, 4]") + "]}")) {
            lines.append(hit.title + u" | "_s + hit.subtitle);
            QCOMPARE(hit.place, (GeoPoint{55, 37}));
        }
        QTEST(lines.join(u'\n'), "line");
    }

    void theSearchNeverFails()
    {
        GeoSearch places;
        QVERIFY(resultOf(places.search(u" я "_s, {})).isEmpty());
        QCOMPARE(resultOf(places.search(u" A&B+C "_s, {55.75, 37.61234})).value(0).title, u"A&B+C");
        const QList<standin::Request> asked = m_service.requests("GET", "/");
        QCOMPARE(asked.size(), 1);
        QCOMPARE(asked[0].query.toString().section(u'&', -3), u"limit=8&lat=55.7500&lon=37.6123");
        QCOMPARE(asked[0].header("User-Agent"), "KOLTA/2.2 (here)");
        m_service.on("GET", "/").once().answer(500);
        QVERIFY(resultOf(places.search(u"кафе"_s, {})).isEmpty());
        m_service.stop();
        QVERIFY(resultOf(places.search(u"кафе"_s, {})).isEmpty());
    }
};

QTEST_GUILESS_MAIN(MapsTest)
#include "maps_test.moc"
