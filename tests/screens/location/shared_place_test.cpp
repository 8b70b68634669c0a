/*
 * Plays shared places through a chat and the map that opens from a card or badge. The tests put
 * shares into the service's world, drive the window by object names, and judge by the texts on
 * screen, the toasts and the requests the service has logged. Several of them end a share while
 * something asked of it is still open, and check that another share of the same person is left
 * alone. Two need no window: they check the wording of distances and times, and the cost of a long
 * track.
 */
#include "kit/manual_clock.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "screens/chat/chat_of_two.h"
#include "screens/location/location_look.h"
#include "screens/location/location_texts.h"
#include "screens/location/map_rows.h"
#include "service/domains/locations.h"

using namespace Qt::StringLiterals;

// Shared places in a chat and on their map.
class SharedPlaceTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    standin::Id share(standin::Id who, std::optional<int> seconds)
    {
        // Without seconds the message is a fixed place. With them it is a live share, and 0 stands
        // for one without an end.
        return m_service->with([&](standin::World &world) { return world.locations->share(who, m_chat, 55.7601, 37.6187, seconds); });
    }
    QString textOf(const QString &name) { return driver().item(name).property("text").toString(); }
    int mapsAround(const QString &centre)
    {
        const QList<standin::Request> asked = m_service->requests("GET", "/1.x/");
        // ll puts longitude before latitude, and a prefix is enough: 37.638 takes any latitude,
        // 37.619,55.77 any that begins so.
        return std::ranges::count_if(asked, [&](const standin::Request &request) { return request.value(u"ll"_s).startsWith(centre); });
    }
    void openMap(standin::Id message)
    {
        driver().click(u"locationCard%1"_s.arg(message));
        driver().item(u"locationMap"_s);
        pass(700);
    }
    void keep(const QString &name)
    {
        pass(700);
        // The data tag is part of the name, or the rows of one test would write over each other's
        // pictures.
        driver().picture(u"place-%1-%2"_s.arg(name, QString::fromLatin1(QTest::currentDataTag())));
    }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void texts()
    {
        using namespace location_text;
        // A clock that stands still: with a running one, 14 seconds could turn into 15 before the
        // text is made.
        const ManualClock clock;
        QStringList said;
        // Short distances go to the nearest ten, so 944 gives 940 and 949 gives 950. Decimals are
        // chosen by the unrounded metres: 9960 is still under 10 km and reads 10,0, while 10000
        // reads 10.
        for (const double metres : {0, 5, 944, 949, 1234, 9960, 10000, 10500})
            said << formatDistance(metres);
        QCOMPARE(said.join(u'|'), u"0 м|10 м|940 м|950 м|1,2 км|10,0 км|10 км|11 км");
        said.clear();
        // -5 is a moment still to come and reads as just now. Seconds are counted from 15 on, and
        // larger units are cut down: 25 hours are 1 day.
        for (const int seconds : {-5, 14, 15, 59 * 60, 23 * 3600, 25 * 3600})
            said << ago(clock.now().addSecs(-seconds), Longest::days);
        QCOMPARE(said.join(u'|'), u"только что|только что|15 сек назад|59 мин назад|23 ч назад|1 дн назад");
        said.clear();
        // The text rounds up: 30 seconds read 1, though their share is 0.00. Under an hour the
        // share is of 60 minutes, 59 / 60 = 0.98; above, it is of eight hours, 61 / 480 = 0.13,
        // held at 1 for 510 minutes. Time that has run out gives 0, not a negative number.
        for (const int seconds : {-1, 30, 59 * 60, 61 * 60, 510 * 60}) {
            const Remaining left = remaining(clock.now().addSecs(seconds));
            said << u"%1 %2"_s.arg(left.text).arg(left.share, 0, 'f', 2);
        }
        QCOMPARE(said.join(u'|'), u"0 0.00|1 0.00|59 0.98|2ч 0.13|9ч 1.00");
    }

    void aLongWayCostsNoTimeOnceItIsKnown()
    {
        Attachment file = Attachment::fromJson({{"type", "location"}, {"lat", 55.76}, {"lng", 37.62}, {"live", true}, {"active", true}});
        for (int i = 0; i < 100'000; ++i)
            file.track.append(QJsonArray{55.76 + i * 1e-5, 37.62, "2026-05-01T08:00:00Z"});
        // Made before the clock starts, so the limit covers the twenty looks alone: 400 ms of
        // processor time, 20 ms for each on average.
        const auto live = LiveLocation::fromAttachment(file, 1, 2, 3);
        const std::clock_t start = std::clock();
        for (int event = 0; event < 20; ++event)
            QVERIFY(LocationLook::of(file, live, 320).mapKey.endsWith(u"-20000"_s));
        QVERIFY((std::clock() - start) * 1000 / CLOCKS_PER_SEC < 400);
    }

    void anothersShareMovesAndEnds()
    {
        const standin::Id id = share(m_boris, 3600);
        open(m_chat);
        QTRY_COMPARE(textOf(u"locationTitle"_s), u"Трансляция геопозиции");
        // Waits for the picture, so its request is logged before the sizes are read. A single size
        // in the joined list means that one request was enough.
        driver().item(u"mapPicture"_s);
        QStringList sizes;
        for (const standin::Request &request : m_service->requests("GET", "/1.x/"))
            sizes << request.value(u"size"_s);
        QCOMPARE(sizes.join(u' '), u"640,360");
        const auto move = [&](double north) { m_service->with([&](standin::World &world) { world.locations->moveBy(id, north, 0); }); };
        move(0.0001);                                       // the same picture will do
        // Gives a needless request time to show up; the count for 55.76 below would then be 2.
        pass(300);
        move(0.01);
        QTRY_COMPARE(mapsAround(u"37.619,55.77"_s), 1);
        QCOMPARE(mapsAround(u"37.619,55.76"_s), 1);

        driver().click(u"liveLocationBadge"_s);
        // Set on the service by Boris himself. From 55.7702, where the two moves led, to 55.78 are
        // 0.0098 degrees, close to 1.1 km; from the first place it would be 2.2.
        m_service->call(m_boris, "PUT", u"/location/live/%1/destination"_s.arg(id), {{"lat", 55.78}, {"lng", 37.6187}, {"title", "Дом"}});
        QTRY_COMPARE(textOf(u"mapRow_route_subtitle"_s), u"едет к «Дом» · 1,1 км");
        m_service->with([&](standin::World &world) { world.locations->stop(id); });
        QTRY_COMPARE(textOf(u"mapRow_route_subtitle"_s), u"нажмите, чтобы построить маршрут");
        driver().press(Qt::Key_Escape);
        QTRY_COMPARE(textOf(u"locationTitle"_s), u"Трансляция завершена");
        QVERIFY(!driver().find(u"liveLocationBadge"_s));
    }

    void inAGroupTheBadgeLeadsToWhoMovedLast_data() { WindowLook::addTwoRows({900, 640}, QSize(380, 500)); }
    void inAGroupTheBadgeLeadsToWhoMovedLast()
    {
        const standin::Id vera = m_service->addUser(u"Вера"_s);
        m_chat = m_service->group(u"Поход на Воробьёвы горы"_s, m_boris, {m_anna, vera});
        const standin::Id his = share(m_boris, 3600), hers = share(vera, 0);
        open(m_chat, WindowLook::ofRow());
        const auto placeOf = [this](const QString &name) { return driver().item(name).mapRectToScene(driver().item(name).boundingRect()); };
        // Opens the map by the badge and leaves it open, so the map must be closed before the next
        // call.
        const auto sharerOnTheMap = [this] {
            driver().click(u"liveLocationBadge"_s);
            return driver().item(u"mapRow_route"_s).property("row").value<MapRow>().title;
        };
        QVERIFY(!placeOf(u"liveLocationBadge"_s).intersects(placeOf(u"chatTitle"_s)));
        driver().item(u"mapPicture"_s);
        keep(u"group"_s);

        // A day ahead, which makes his move the latest however close together the two shares were
        // made.
        const QJsonObject later{{"lat", 55.77}, {"lng", 37.62}, {"at", QDateTime::currentDateTimeUtc().addDays(1).toString(Qt::ISODate)}};
        m_service->with([&](standin::World &world) { world.locations->move(his, later); });
        pass(300);
        QCOMPARE(sharerOnTheMap(), u"Борис");
        keep(u"group-map"_s);
        driver().click(u"closeMap"_s);
        m_service->with([&](standin::World &world) { world.locations->stop(his); });
        pass(700);
        QCOMPARE(sharerOnTheMap(), u"Вера");
        driver().click(u"closeMap"_s);
        m_service->with([&](standin::World &world) { world.locations->stop(hers); });
        pass(700);
        // The title is looked for as well: without it, a header that failed to appear would pass
        // for a badge that has gone.
        QVERIFY(driver().find(u"chatTitle"_s) && !driver().find(u"liveLocationBadge"_s));
    }

    void withoutAMapThereIsStillARoute()
    {
        m_service->on("GET", "/1.x/").answer(500);
        const standin::Id id = share(m_boris, {});
        open(m_chat);
        driver().item(u"noMap"_s);
        QCOMPARE(textOf(u"locationSubtitle"_s), u"с точностью до 12 м");
        openMap(id);
        driver().item(u"noMap"_s);
        driver().click(u"mapRow_route"_s);
        // value(0) is an empty string until something has been opened, which lets the check be
        // repeated. Latitude comes first here, unlike in ll.
        QTRY_VERIFY(m_home->account.machine.opener.opened.value(0).endsWith(u"/maps/?rtext=~55.7601,37.6187&rtt=auto"));
        driver().click(u"goToMe"_s);
        QTRY_COMPARE(toast(), u"Геопозиция недоступна");
    }

    void theOwnerLeadsTheShare_data() { WindowLook::addRows(); }
    void theOwnerLeadsTheShare()
    {
        share(m_boris, {});
        const standin::Id id = share(m_anna, 900);
        open(m_chat, WindowLook::ofRow());
        driver().item(u"mapPicture"_s);
        QVERIFY(m_home->account.machine.positions.isFollowed());
        keep(u"chat"_s);
        openMap(id);
        driver().click(u"mapRow_extend"_s);
        keep(u"durations"_s);
        for (int i = 0; i < 6; ++i)                         // round, and to nothing below the sheet
            driver().press(Qt::Key_Down);
        QVERIFY(driver().item(u"duration900"_s).hasActiveFocus());
        driver().click(u"duration0"_s);
        QTRY_COMPARE(toast(), u"Трансляция продлена");
        QCOMPARE(textOf(u"mapRemaining"_s), u"∞");

        driver().click(u"mapRow_destination"_s);
        driver().item(u"placeField"_s);
        driver().type(u"Кафе"_s);
        driver().item(u"placeHit0"_s);
        // The hits are there, so the search is over: four letters typed led to one request, not
        // four.
        QCOMPARE(m_service->requests("GET", "/").size(), 1);
        keep(u"search"_s);
        for (int i = 0; i < 4; ++i)                         // of three places
            driver().press(Qt::Key_Down);
        QVERIFY(driver().item(u"placeHit2"_s).hasActiveFocus());
        driver().click(u"placeHit1"_s);
        QCOMPARE(textOf(u"adjustBanner"_s), u"Кафе — уточните место");
        // A chosen hit is not the destination yet: the map moves there so the spot can be
        // corrected, and mapRow_commit goes on from it.
        QTRY_COMPARE(mapsAround(u"37.638"_s), 1);
        keep(u"adjust"_s);
        driver().click(u"mapRow_commit"_s);
        driver().click(u"radius1000"_s);
        keep(u"destination"_s);
        driver().click(u"confirmButton"_s);
        QTRY_COMPARE(toast(), u"Пункт назначения задан");
        QCOMPARE(textOf(u"mapRow_destination_subtitle"_s), u"Кафе · 1,7 км · предупредить за 1 км");
        keep(u"map"_s);

        driver().click(u"mapRow_destination"_s);
        driver().click(u"removeDestination"_s);
        QTRY_COMPARE(m_service->requests("DELETE", "/location/live/*/checkpoint").size(), 1);
        QCOMPARE(textOf(u"mapRow_destination_subtitle"_s), u"нажмите, чтобы указать на карте");
        driver().click(u"mapRow_stop"_s);
        QTRY_COMPARE(toast(), u"Трансляция остановлена");
        QVERIFY(!m_home->account.machine.positions.isFollowed());
    }

    void aDestinationIsPickedOnTheMap()
    {
        const standin::Id id = share(m_anna, 0);
        open(m_chat);
        openMap(id);
        ScriptedPositionSource &positions = m_home->account.machine.positions;
        // goToMe now waits until found is resolved, which leaves room to begin picking in between.
        positions.isSlow = true;
        positions.here = Position{55.7, 37.5};
        driver().click(u"goToMe"_s);
        driver().click(u"mapRow_destination"_s);
        driver().item(u"mapPicture"_s);
        driver().clickAt(driver().placeOf(u"mapGround"_s) + QPointF(200, 0));
        positions.found.resolve();                          // too late for the one that was asked for before
        const QPointF cancel = driver().placeOf(u"mapRow_cancel"_s);
        driver().clickAt(cancel);
        driver().clickAgainAt(cancel);                      // the end of the share lies there by now
        driver().clickAgainAt(cancel);
        // A row that has just come under the pointer must not take the remaining clicks of a
        // hurried hand.
        QVERIFY(m_service->requests("DELETE", "/location/live/*").isEmpty());
        driver().click(u"mapRow_destination"_s);
        driver().clickAt(driver().placeOf(u"mapGround"_s) + QPointF(200, 0));
        driver().click(u"mapRow_commit"_s);
        driver().click(u"radius0"_s);
        driver().click(u"confirmButton"_s);
        // A spot tapped on the map has no name, so цель stands in for it. The place that was
        // answered late is about 10 km off; 390 m shows that the map stayed near the share.
        QTRY_COMPARE(textOf(u"mapRow_destination_subtitle"_s), u"цель · 390 м");
    }

    void whatIsAskedOfAShareIsDoneToNoOther()
    {
        const standin::Id hike = m_service->group(u"Поход"_s, m_boris, {m_anna});
        const standin::Id here = share(m_anna, 900);
        const standin::Id there = m_service->with([&](standin::World &world) { return world.locations->share(m_anna, hike, 55.77, 37.62, 0); });
        open(m_chat);
        openMap(here);
        LiveLocationProvider &live = m_home->providers.all.locations.live;
        resultOf(live.loadChat(hike));
        driver().click(u"mapRow_extend"_s);
        m_service->with([&](standin::World &world) { world.locations->stop(here); });
        QTRY_VERIFY(live.ownBroadcast() && live.ownBroadcast()->id == there);
        // The sheet was opened for the share that has ended. Extending whatever is the own
        // broadcast by now would prolong the one in the other chat.
        driver().click(u"duration900"_s);
        QTRY_COMPARE(toast(), u"Не удалось продлить");
        QVERIFY(m_service->requests("POST", "/location/live/*/extend").isEmpty());
    }

    void whoHasLeftTheMapHearsThatAShareStillEnds()
    {
        const standin::Id id = share(m_anna, 900);
        open(m_chat);
        openMap(id);
        auto &refused = m_service->on("POST", "/location/live/*/extend").hold().answer(500);
        driver().click(u"mapRow_extend"_s);
        driver().click(u"duration0"_s);
        QTRY_COMPARE(refused.waiting(), 1);
        pass(400);                                          // the sheet has gone
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"locationMap"_s));
        refused.release();
        // Away from the map the toast names its subject; on the map the bare refusal is enough.
        QTRY_COMPARE(toast(), u"Трансляция геопозиции: не удалось продлить");
    }

    void theWarningOfAnotherShareStaysWhenOneEndsMeanwhile()
    {
        const standin::Id hike = m_service->group(u"Поход"_s, m_boris, {m_anna});
        const standin::Id here = share(m_anna, 900);
        const standin::Id there = m_service->with([&](standin::World &world) { return world.locations->share(m_anna, hike, 55.77, 37.62, 0); });
        m_service->call(m_anna, "PUT", u"/location/live/%1/destination"_s.arg(here), {{"lat", 55.78}, {"lng", 37.6187}, {"title", "Дом"}});
        open(m_chat);
        openMap(here);
        LiveLocationProvider &live = m_home->providers.all.locations.live;
        resultOf(live.loadChat(hike));
        QTRY_VERIFY(live.ownBroadcast()->destination.has_value());
        // Removing takes two requests, destination and then checkpoint. Holding the first lets the
        // own broadcast change between them.
        auto &slow = m_service->on("DELETE", "/location/live/*/destination").hold();
        driver().click(u"mapRow_destination"_s);
        driver().click(u"removeDestination"_s);
        QTRY_COMPARE(slow.waiting(), 1);
        m_service->with([&](standin::World &world) { world.locations->stop(here); });
        QTRY_VERIFY(live.ownBroadcast() && live.ownBroadcast()->id == there);
        slow.release();
        // Time for the second request to go out wrongly: by now it would take the warning from the
        // other share.
        pass(300);
        QVERIFY(m_service->requests("DELETE", "/location/live/*/checkpoint").isEmpty());
    }

    void aStopThatIsRefusedIsTold()
    {
        const standin::Id id = share(m_anna, 0);
        m_service->on("DELETE", "/location/live/*").answer(500);
        open(m_chat);
        const QPoint card = driver().placeOf(u"locationCard%1"_s.arg(id)).toPoint();
        // Press and release are sent apart, because the menu rises while the button is held down.
        QTest::mousePress(m_home->stage.window.get(), Qt::LeftButton, {}, card);
        driver().item(u"liftedMenu"_s);
        QTest::mouseRelease(m_home->stage.window.get(), Qt::LeftButton, {}, card);
        driver().click(u"stopSharingItem"_s);
        QTRY_COMPARE(toast(), u"Не удалось остановить трансляцию");
        // Though the service refused, the position is no longer followed, and the long press did
        // not count as a click that opens the map.
        QVERIFY(!m_home->account.machine.positions.isFollowed() && !driver().find(u"locationMap"_s));
    }
};

QTEST_MAIN(SharedPlaceTest)
#include "shared_place_test.moc"
