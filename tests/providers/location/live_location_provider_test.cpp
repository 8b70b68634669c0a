#include "kit/passing_time.h"
#include "kit/test_providers.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "service/domains/locations.h"

#include <QSignalSpy>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// Anna follows the places that Boris shares, and goes on with the one that she began on her phone.
class LiveLocationProviderTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    std::unique_ptr<TestAccount> m_client;
    std::unique_ptr<TestProviders> m_providers;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;

    LiveLocationProvider &live() { return m_providers->all.locations.live; }
    ScriptedPositionSource &machine() { return m_client->machine.positions; }
    standin::Id share(standin::Id who, int seconds = 0)
    {
        const auto id = m_service->with([&](standin::World &world) { return world.locations->share(who, m_chat, 55, 37, seconds); });
        m_time->pass(1s);
        return id;
    }
    void load()
    {
        live().loadChat(m_chat);
        m_time->settle();
    }
    standin::Id broadcast(int seconds = 0)
    {
        const standin::Id id = share(m_anna, seconds);
        load();
        return id;
    }
    void walk(int steps)
    {
        for (int i = 0; i < steps; ++i)
            machine().moveTo({machine().here.value_or(Position{55}).latitude + 0.001, 37, 11.5, -1});
    }
    QList<qsizetype> batches()
    {
        QList<qsizetype> sizes;
        for (const standin::Request &request : m_service->requests("POST", "/location/live/*"))
            sizes.append(request.json().value("points").toArray().size());
        return sizes;
    }
    bool runsAtService() { return !m_service->with([](standin::World &world) { return world.locations->running(); }).isEmpty(); }
    Attachment attachmentOf(standin::Id id) { return m_client->chats().messages().findLoadedMessage(m_chat, id)->attachments.first(); }
    void tell(const QString &kind, standin::Id id, QJsonObject payload)
    {
        payload.insert("message_id", id);
        m_service->sendToChat(m_chat, "location." + kind, payload);
        m_time->settle();
    }
    void start()
    {
        m_client->show();
        m_providers = std::make_unique<TestProviders>(*m_client);
        m_client->chats().loader().loadMessages(m_chat);
        m_time->pass(2s);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_time->clock.set(QDateTime::currentDateTime());    // by which the service lets shares run out
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, "hello");
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
        m_time->watch(*m_client);
        start();
    }
    void cleanup()
    {
        m_providers.reset();
        m_client.reset();
        m_time.reset();
        m_service.reset();
    }

    void stateMessageAndChatFollowAnothersShare()
    {
        const standin::Id id = share(m_boris, 900);
        QVERIFY(live().anyLiveIn(m_chat) && !machine().isFollowed());
        QCOMPARE(m_client->chats().list().getChat(m_chat)->liveLocations, QList<qint64>{m_boris});

        m_service->with([&](standin::World &world) { world.locations->moveBy(id, 0.5, 0); });
        m_service->call(m_boris, "PUT", u"/location/live/%1/checkpoint"_s.arg(id), {{"lat", 1.5}, {"lng", 2.5}, {"radius_m", 200}, {"title", ""}});
        m_time->pass(1s);                                   // each is told twice, by the socket and by the log
        QCOMPARE(live().of(id)->place.lat, 55.5);
        QCOMPARE(live().of(id)->track.size(), 2);
        QCOMPARE(attachmentOf(id).latitude, 55.5);

        m_service->with([&](standin::World &world) { world.locations->stop(id); });
        m_time->pass(1s);
        QVERIFY(!live().anyLiveIn(m_chat) && !attachmentOf(id).active);
        QCOMPARE(live().of(id)->checkpoint->radiusM, 200);
        QVERIFY(m_client->chats().list().getChat(m_chat)->liveLocations.isEmpty());
    }

    void anOwnShareIsMovedFromElsewhereUntilThisMachineMovesIt()
    {
        const standin::Id id = broadcast(900);
        const auto moveThere = [&] {
            m_service->with([&](standin::World &world) { world.locations->moveBy(id, 0.5, 0); });
            m_time->pass(1s);
            return live().ownBroadcast()->place.lat;
        };
        QCOMPARE(moveThere(), 55.5);
        QVERIFY(live().ownBroadcast()->expiresAt);
        machine().moveTo({10, 37, 11.5, -1});
        QCOMPARE(moveThere(), 10);
    }

    void oddEvents()
    {
        const standin::Id id = share(m_boris, 900);
        m_time->pass(1min);                                 // the service goes by the machine's own clock, however slow that is
        tell("updated", id, {{"user_id", m_boris}, {"lat", 10}, {"lng", 20}, {"updated_at", "2020-01-01T00:00:00Z"}});
        QCOMPARE(live().of(id)->place.lat, 55);             // too old for the state
        QCOMPARE(attachmentOf(id).latitude, 10);
        tell("updated", id, {{"user_id", m_boris}, {"lat", "north"}, {"lng", 21}});
        QCOMPARE(attachmentOf(id).longitude, 20);
        tell("updated", id, {{"lng", 22}});
        QCOMPARE(live().of(id)->place, (GeoPoint{55, 22}));

        m_service->forgetRequests();
        tell("updated", id, {{"user_id", m_boris}, {"lat", 56}, {"lng", 37}, {"track_len", 4}});
        QVERIFY(!live().of(id)->expiresAt && attachmentOf(id).expiresAt);
        QCOMPARE(m_service->requests("GET", "/chats/*/location/live").size(), 0);
        tell("updated", id, {{"user_id", m_boris}, {"lat", 56}, {"lng", 37}, {"track_len", 5}});
        QCOMPARE(m_service->requests("GET", "/chats/*/location/live").size(), 1);
    }

    void positionsOfAWayThatIsMissingAskForItTogether()
    {
        const standin::Id id = share(m_boris, 900);
        const QString later = QDateTime::currentDateTimeUtc().addDays(1).toString(Qt::ISODate);
        const auto asked = [this] { return m_service->requests("GET", "/chats/*/location/live").size(); };
        auto &slow = m_service->on("GET", "/chats/*/location/live").hold();
        for (int length = 20; length < 25; ++length)
            tell("updated", id, {{"user_id", m_boris}, {"lat", 30 + length}, {"lng", 37}, {"updated_at", later}, {"track_len", length}});
        QCOMPARE(asked(), 1);
        slow.remove();
        slow.release();
        m_time->settle();
        QCOMPARE(asked(), 2);                               // the first answer may lack the later ones
        tell("updated", id, {{"user_id", m_boris}, {"lat", 56}, {"lng", 37}, {"updated_at", later}, {"track_len", 25}});
        QCOMPARE(asked(), 3);
    }

    void whatTheLogTellsOnceMoreChangesNothing()
    {
        const standin::Id id = share(m_boris, 900);
        for (int minute = 1; minute < 10; ++minute) {
            const QString at = QDateTime::currentDateTimeUtc().addSecs(60 * minute).toString(Qt::ISODate);
            m_service->with([&](standin::World &world) { world.locations->move(id, {{"lat", 55 + minute}, {"lng", 37}, {"at", at}}); });
        }
        m_time->pass(1s);
        const LiveLocation before = *live().of(id);
        QCOMPARE(before.track.size(), 10);

        m_service->forgetRequests();
        m_service->cutSockets();
        QVERIFY(m_time->passUntil([&] { return !m_service->requests("GET", "/v2/sync").isEmpty(); }));
        m_time->pass(2s);
        QVERIFY(*live().of(id) == before);
        QCOMPARE(m_service->requests("GET", "/chats/*/location/live").size(), 0);
    }

    void aLateListNeitherRevivesNorEnds()
    {
        const standin::Id first = share(m_boris);
        auto &late = m_service->on("GET", "/chats/*/location/live").hold();
        load();
        m_service->with([&](standin::World &world) { world.locations->stop(first); });
        const standin::Id second = share(m_boris);
        late.release();
        m_time->settle();
        QVERIFY(!live().of(first)->active);
        QVERIFY(live().of(second)->active);
    }

    void positionsGoInBatches()
    {
        const standin::Id id = broadcast();
        walk(2);
        m_time->pass(4999ms);
        QVERIFY(batches().isEmpty());
        auto &slow = m_service->on("POST", "/location/live/*").once().hold();
        m_time->pass(1ms);
        walk(51);                                           // while the first two are on their way
        m_time->pass(9s);
        slow.release();
        m_time->pass(1s);                                   // too soon after that answer
        QCOMPARE(batches(), QList<qsizetype>{2});
        m_time->pass(10s);
        QCOMPARE(batches(), (QList<qsizetype>{2, 50}));
        QCOMPARE(live().of(id)->accuracyM, 12);
        QVERIFY(!live().of(id)->heading);

        m_service->on("POST", "/location/live/*").once().answer(503);
        walk(1);
        m_time->pass(10s);
        QCOMPARE(batches(), (QList<qsizetype>{2, 50, 1, 1}));
    }

    void theWayOfThePhoneIsKept()
    {
        const standin::Id id = broadcast();
        for (int i = 0; i < 5; ++i)                         // it goes on, too
            m_service->with([&](standin::World &world) { world.locations->moveBy(id, 0.01, 0); });
        m_time->pass(1s);
        walk(1);
        m_time->pass(6s);                                   // told, and the service's track read
        m_service->forgetRequests();
        walk(1);
        QCOMPARE(live().of(id)->track.size(), 8);
        m_time->pass(6s);
        QCOMPARE(m_service->requests("GET", "/chats/*/location/live").size(), 0);
    }

    void theBroadcastEnds_data()
    {
        QTest::addColumn<QString>("by");
        for (const char *by : {"time", "409", "the phone", "the list", "another account"})
            QTest::newRow(by) << QString(by);
    }
    void theBroadcastEnds()
    {
        QFETCH(QString, by);
        const standin::Id id = broadcast(60);
        QVERIFY(machine().isFollowed());
        if (by == u"time") {
            QVERIFY(m_time->passUntil([&] { return !live().ownBroadcast(); }));     // its end is set by the machine's own clock
        } else if (by == u"409") {
            m_service->on("POST", "/location/live/*").answer(409);
            walk(1);
            m_time->pass(5s);
        } else if (by == u"another account") {
            walk(1);
            m_providers->all.forgetAccount();
        } else {
            if (by == u"the list")
                m_service->events().leaveOut();
            m_service->with([&](standin::World &world) { world.locations->stop(id); });
            by == u"the list" ? load() : m_time->settle();
        }
        QVERIFY(!machine().isFollowed() && !live().ownBroadcast() && !live().anyLiveIn(m_chat));
        m_service->forgetRequests();
        m_time->pass(10s);
        QVERIFY(batches().isEmpty());
    }

    void aShareThatIsExtendedAsItEndsIsShownAsRunning()
    {
        const standin::Id id = broadcast(60);
        m_service->events().leaveOut();
        m_time->pass(10s);
        walk(1);                                            // the service's last position is older
        QVERIFY(m_time->passUntil([&] { return !live().ownBroadcast(); }));
        const QDateTime now = m_time->clock.now().toUTC();
        tell("started", id, {{"user_id", m_anna}, {"lat", 55}, {"lng", 37}, {"updated_at", now.addSecs(-3600).toString(Qt::ISODate)},
                             {"expires_at", now.addSecs(900).toString(Qt::ISODate)}});
        QVERIFY(live().anyLiveIn(m_chat));
    }

    void aBroadcastThatEndedDuringABreakIsLeftAlsoWithoutALog()
    {
        m_providers.reset();
        m_client->close();
        m_service->setCapabilities({});
        start();
        const standin::Id id = broadcast();
        m_service->refuseSockets();
        m_service->cutSockets();
        m_time->pass(1s);
        m_service->with([&](standin::World &world) { world.locations->stop(id); });
        QVERIFY(machine().isFollowed());
        m_service->refuseSockets(false);
        QVERIFY(m_time->passUntil([&] { return !machine().isFollowed(); }));
    }

    void theNextShareFollowsOneThatEndedUnheard_data()
    {
        QTest::addColumn<bool>("isElsewhere");
        QTest::newRow("in the same chat") << false;
        QTest::newRow("in another chat") << true;
    }
    void theNextShareFollowsOneThatEndedUnheard()
    {
        QFETCH(bool, isElsewhere);
        const standin::Id other = m_service->group("Hike", m_boris, {m_anna});
        m_time->pass(2s);
        const standin::Id first = broadcast();
        m_service->events().leaveOut();
        m_service->with([&](standin::World &world) { world.locations->stop(first); });
        if (isElsewhere)
            m_chat = other;
        const standin::Id next = broadcast();
        QVERIFY(machine().isFollowed() && live().ownBroadcast()->id == next);
    }

    void whoIsRemovedFromAGroupStopsTellingIt()
    {
        m_chat = m_service->group("Hike", m_boris, {m_anna});
        m_time->pass(2s);
        broadcast();
        QVERIFY(machine().isFollowed());
        m_service->call(m_boris, "DELETE", u"/chats/%1/members/%2"_s.arg(m_chat).arg(m_anna));
        m_time->pass(2s);
        QVERIFY(!machine().isFollowed() && !live().ownBroadcast());
    }

    void aShareThatWaitsIsNotTakenOverOnceItsChatIsLeft()
    {
        const standin::Id first = broadcast();
        m_chat = m_service->group("Hike", m_boris, {m_anna});
        m_time->pass(2s);
        broadcast();
        m_service->call(m_boris, "DELETE", u"/chats/%1/members/%2"_s.arg(m_chat).arg(m_anna));
        m_time->pass(2s);
        QCOMPARE(live().ownBroadcast()->id, first);
        m_service->with([&](standin::World &world) { world.locations->stop(first); });
        m_time->pass(2s);
        QVERIFY(!machine().isFollowed() && !live().ownBroadcast());
    }

    void anAnswerChangesWhatWasAskedForAlone()
    {
        const standin::Id id = broadcast(60);
        m_service->events().leaveOut();
        auto &slow = m_service->on("POST", "/location/live/*/extend").hold();
        auto extended = live().extend(0);
        m_time->settle();
        walk(1);
        slow.release();
        QVERIFY(resultOf(std::move(extended)));
        QCOMPARE(live().of(id)->place.lat, 55.001);
        m_time->pass(70s, 100ms);
        QVERIFY(machine().isFollowed());

        auto &late = m_service->on("PUT", "/location/live/*/destination").hold();
        auto set = live().setDestination(u"home"_s, {1.5, 2.5});
        m_time->settle();
        QVERIFY(resultOf(live().stop()));
        late.release();
        QVERIFY(!resultOf(std::move(set)));
        QVERIFY(!live().ownBroadcast() && !runsAtService());
    }

    void aRefusedStopIsToldKeptAndRepeated_data()
    {
        QTest::addColumn<bool>("isConnectionCut");
        QTest::newRow("when the connection is back") << true;
        QTest::newRow("on a connection that holds") << false;
    }
    void aRefusedStopIsToldKeptAndRepeated()
    {
        QFETCH(bool, isConnectionCut);
        broadcast();
        QSignalSpy failures(&live(), &LiveLocationProvider::stopFailed);
        auto &refusal = m_service->on("DELETE", "/location/live/*").answer(503);
        QVERIFY(!resultOf(live().stop()));
        QCOMPARE(failures.count(), 1);

        m_providers.reset();
        m_client->close();
        start();
        load();
        QVERIFY(runsAtService() && !machine().isFollowed());

        refusal.remove();
        if (isConnectionCut)
            m_service->cutSockets();
        QVERIFY(m_time->passUntil([&] { return !runsAtService(); }));
    }

    void onlyAnOwnRunningShareIsTakenOver()
    {
        Message message;
        message.chatId = m_chat;
        message.userId = m_anna;
        message.attachments = {{.type = u"location"_s, .latitude = 1, .longitude = 2, .live = true, .active = true}};
        const auto isTakenOver = [&](qint64 id, const std::function<void(Message &)> &change) {
            Message shown = message;
            shown.id = id;
            change(shown);
            live().seed(shown);
            return machine().isFollowed();
        };
        QVERIFY(!isTakenOver(-1, [](Message &) {}));
        QVERIFY(!isTakenOver(1, [&](Message &his) { his.userId = m_boris; }));
        QVERIFY(!isTakenOver(2, [](Message &copy) { copy.forwardedFrom.emplace(); }));
        QVERIFY(!isTakenOver(3, [&](Message &over) { over.attachments[0].expiresAt = m_time->clock.now(); }));
        QVERIFY(isTakenOver(4, [](Message &) {}));
        isTakenOver(5, [](Message &) {});
        QCOMPARE(live().ownBroadcast()->id, 4);
    }

    void aShareBegunWhileItsChatIsOpenIsTakenOver()
    {
        const standin::Id id = share(m_anna);               // the event has come before anybody has seen the message
        live().seed(*m_client->chats().messages().findLoadedMessage(m_chat, id));
        QVERIFY(machine().isFollowed());

        const standin::Id next = share(m_anna);             // waits until the first is over
        live().seed(*m_client->chats().messages().findLoadedMessage(m_chat, next));
        QCOMPARE(live().ownBroadcast()->id, id);
        m_service->with([&](standin::World &world) { world.locations->stop(id); });
        m_time->pass(2s);
        QVERIFY(machine().isFollowed() && live().ownBroadcast()->id == next);
    }
};

QTEST_GUILESS_MAIN(LiveLocationProviderTest)
#include "live_location_provider_test.moc"
