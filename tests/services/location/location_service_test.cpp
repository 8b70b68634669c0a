#include "kit/test_client.h"
#include "service/domains/locations.h"
#include "service/service.h"
#include "services/location/location_service.h"
#include "utils/json.h"

class LocationServiceTest : public QObject
{
    Q_OBJECT
private slots:
    void aShareIsFedMarkedAndStopped()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser("Anna"), chat = service.personalChat(anna, service.addUser("Boris"));
        const standin::Id message = service.with([=](standin::World &world) { return world.locations->share(anna, chat, 55.75, 37.61, 900); });
        TestClient client(service.origin(), service.issueToken(anna));
        LocationService locations(client.api);
        const auto share = [&] { return resultOf(locations.liveLocations(chat)).value(0); };

        const auto point = [](double latitude, const char *at) {
            return QJsonObject{{"lat", latitude}, {"lng", 37.62}, {"accuracy_m", 9}, {"at", at}};
        };
        resultOf(locations.pushLivePoints(message, {point(55.76, "2026-05-01T10:00:00.000Z"), point(55.77, "2026-05-01T10:00:05.000Z")}));
        QCOMPARE(share()["lat"].toDouble(), 55.77);
        QCOMPARE(share()["track"].toArray().size(), 3);
        QVERIFY(resultOf(locations.extendLiveLocation(message, 0))["expires_at"].isNull());
        const QJsonObject destination = resultOf(locations.setLiveDestination(message, {}, 55.8, 37.7))["destination"].toObject();
        QCOMPARE(destination, (QJsonObject{{"lat", 55.8}, {"lng", 37.7}, {"title", ""}}));
        const QJsonObject checkpoint = resultOf(locations.setLiveCheckpoint(message, 250, "Мост", 55.9, 37.8))["checkpoint"].toObject();
        QCOMPARE(checkpoint["radius_m"].toInt(), 250);
        QCOMPARE(share()["destination"].toObject(), destination);
        resultOf(locations.clearLiveDestination(message));
        resultOf(locations.clearLiveCheckpoint(message));
        QVERIFY(share()["destination"].isNull() && share()["checkpoint"].isNull());

        resultOf(locations.stopLiveLocation(message));
        QVERIFY(share().isEmpty());
        QVERIFY_EXCEPTION_THROWN(resultOf(locations.pushLivePoints(message, {point(55.78, "2026-05-01T10:00:10.000Z")})), ApiException);
    }

    void alienAnswers()
    {
        standin::Service service;
        service.start();
        TestClient client(service.origin(), service.issueToken(service.addUser("Anna")));
        LocationService locations(client.api);
        service.on("GET", "/chats/*/location/live").once().answer(200, R"({"data":7})");
        QVERIFY_EXCEPTION_THROWN(resultOf(locations.liveLocations(5)), JsonError);
        service.on("GET", "/chats/*/location/live").once().answer(200, R"({"data":[1,{"message_id":3}]})");
        QCOMPARE(resultOf(locations.liveLocations(5)).size(), 1);
    }
};

QTEST_GUILESS_MAIN(LocationServiceTest)
#include "location_service_test.moc"
