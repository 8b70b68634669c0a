/*
 * Follows a device session from connect through heartbeats and visibility reports to disconnect,
 * and checks what the answer to connect does to the event cursor. The tests call V2SessionsService
 * directly, move the manual clock to let heartbeats fall due and read the requests that the
 * service recorded. The service is shared by the tests while the client is made anew, so rules and
 * capabilities that a test changes have to be put back.
 */
#include "kit/manual_clock.h"
#include "synced_client.h"

using namespace std::chrono_literals;

class DeviceSessionsTest : public QObject
{
    Q_OBJECT

    ManualClock clock{QDateTime::currentDateTime()};
    standin::Service service;
    std::unique_ptr<SyncedClient> client;

    V2SessionsService &sessions() { return client->sync.sessions; }
    int calls(const QString &name) { return service.requests("POST", "/v2/sessions/" + name).size(); }

private slots:
    void initTestCase() { service.start(); }
    void init()
    {
        client = std::make_unique<SyncedClient>(service, service.addUser("Anna"));
        // The service keeps its record from test to test, and creating the client may add to it;
        // the counts below have to begin at zero.
        service.forgetRequests();
    }
    void cleanup() { client.reset(); }

    void aSessionLivesWithItsConnection()
    {
        bool isVisible = true;
        // Asked whenever a report is made, not just once: connect reports true, and the heartbeat
        // after the change reports false.
        sessions().isWindowVisible = [&] { return isVisible; };
        resultOf(client->sync.stack.deviceState().bumpLastEventId(70));
        resultOf(sessions().connect("123.456"));
        const QJsonObject body = service.requests("POST", "/v2/sessions/connect").first().json();
        QCOMPARE(body["device_id"].toString(), client->device.cached());
        QCOMPARE(body["last_event_id"].toInt(), 70);
        QCOMPARE(body["platform"].toString(), "windows");
        QCOMPARE(body["ws_connection_id"].toString(), "123.456");
        QVERIFY(body["window_visible"].toBool());

        isVisible = false;
        clock.advance(30s);
        QTRY_COMPARE(calls("heartbeat"), 1);
        // The default of true makes a missing field fail the check as well.
        QVERIFY(!service.requests("POST", "/v2/sessions/heartbeat").first().json()["window_visible"].toBool(true));
        resultOf(sessions().updateVisibility(false));
        QCOMPARE(calls("visibility"), 1);

        resultOf(sessions().disconnect());
        // The second call finds no session and sends nothing.
        resultOf(sessions().disconnect());
        QCOMPARE(calls("disconnect"), 1);
        // Time enough for two more heartbeats; the count staying at one shows that disconnecting
        // stopped them.
        clock.advance(60s);
        QCOMPARE(calls("heartbeat"), 1);
        // Without a connection id the field is left out rather than sent empty.
        resultOf(sessions().connect({}));
        QVERIFY(!service.requests("POST", "/v2/sessions/connect").last().json().contains("ws_connection_id"));
    }

    void missedEventsComeWithTheAnswer_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<qint64>("cursor");
        QTest::addColumn<int>("logged");
        // One entry is no event and one is usable, so a single event is expected in the log.
        const QByteArray events = R"("events":[5,{"id":99,"chat_id":1,"seq":1,"type":"message_read"}])";
        // up_to_event_id goes before server_event_id: the cursor becomes 120 and not 150. Where it
        // is null, as in the next row, server_event_id is used.
        QTest::newRow("up to") << QByteArray("{\"up_to_event_id\":120,\"server_event_id\":150," + events + '}') << qint64(120) << 1;
        QTest::newRow("newest") << QByteArray(R"({"up_to_event_id":null,"server_event_id":150})") << qint64(150) << 0;
        // The cursor starts at 90 and is not moved back to 50.
        QTest::newRow("older than ours") << QByteArray(R"({"up_to_event_id":50})") << qint64(90) << 0;
        // With resync_required both the events and up_to_event_id of the answer are passed over,
        // and a catch-up is started instead. It gets an empty page here, so the cursor stays at
        // 90.
        QTest::newRow("too many") << QByteArray("{\"resync_required\":true,\"up_to_event_id\":120," + events + '}') << qint64(90) << 0;
        QTest::newRow("no object") << QByteArray("[]") << qint64(90) << 0;
    }

    void missedEventsComeWithTheAnswer()
    {
        QFETCH(QByteArray, answer);
        QFETCH(qint64, cursor);
        QFETCH(int, logged);
        resultOf(client->sync.stack.deviceState().bumpLastEventId(90));
        service.on("POST", "/v2/sessions/connect").once().answer(200, answer);
        auto &catchUp = service.on("GET", "/v2/sync").answer(200, R"({"events":[]})");
        resultOf(sessions().connect({}));
        QVERIFY(sessions().isConnected());
        QCOMPARE(client->cursor(), cursor);
        QCOMPARE(client->pendingEvents().size(), logged);
        QTRY_COMPARE(catchUp.count(), answer.contains("resync") ? 1 : 0);
        // Left in place, this rule would answer "/v2/sync" in the tests that follow.
        catchUp.remove();
    }

    void withoutALogToAskTheCursorLeavesTheGapBehind_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::newRow("told where it ends") << QByteArray(R"({"resync_required":true,"up_to_event_id":120})");
        QTest::newRow("not told") << QByteArray(R"({"resync_required":true})");
    }
    void withoutALogToAskTheCursorLeavesTheGapBehind()
    {
        QFETCH(QByteArray, answer);
        // The client probes while only multi_device_v2 is offered and keeps that answer; the
        // service is then set back for the later tests.
        service.setCapabilities({"multi_device_v2"});
        resultOf(client->sync.capabilities.probe(client->api));
        service.setCapabilities({"write_v2", "read_v2", "multi_device_v2"});
        resultOf(client->sync.stack.deviceState().bumpLastEventId(90));
        // Opening the connection makes a gap possible, so the live event 120 does not move the
        // cursor yet.
        client->sync.cursor.connectionOpened();
        resultOf(client->sync.cursor.sawLive(120));
        QCOMPARE(client->cursor(), 90);
        service.on("POST", "/v2/sessions/connect").once().answer(200, answer);
        resultOf(sessions().connect({}));
        // No catch-up can fill the gap, so the cursor goes past it, to the end named in the answer
        // or, if none is named, to the live event already seen.
        QCOMPARE(client->cursor(), 120);
    }

    void aFailedConnectStartsNothing()
    {
        service.on("POST", "/v2/sessions/connect").once().answer(500);
        resultOf(sessions().connect({}));
        QVERIFY(!sessions().isConnected());
        // A whole heartbeat interval passes without a heartbeat, since a failed connect leaves no
        // session behind.
        clock.advance(30s);
        QCOMPARE(calls("heartbeat"), 0);
    }

    void nothingIsReportedUnlessItIsOffered()
    {
        // multi_device_v2 is missing, and that alone keeps connect and visibility reports from
        // being sent.
        service.setCapabilities({"write_v2", "read_v2"});
        resultOf(client->sync.capabilities.probe(client->api));
        resultOf(sessions().connect("1.2"));
        resultOf(sessions().updateVisibility(true));
        QCOMPARE(calls("*"), 0);
        service.setCapabilities({"write_v2", "read_v2", "multi_device_v2"});
    }
};

QTEST_GUILESS_MAIN(DeviceSessionsTest)
#include "device_sessions_test.moc"
