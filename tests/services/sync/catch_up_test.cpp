/*
 * Plays an event log at "/v2/sync" and checks that missed events are fetched page by page, stored
 * once, and that the cursor moves past a gap only when it has been filled. A test sets the cursor,
 * installs the log with holdEvents(), runs catchUp() and compares the cursor, the stored rows and
 * the ids it asked from. Live events go in through the writer instead and are stored at once, even
 * where the cursor has to stay behind. Each test gets a new service and client.
 */
#include "kit/manual_clock.h"
#include "synced_client.h"
#include "utils/debug_log_service.h"

using standin::Answer;
using standin::Request;

class CatchUpTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> service;
    std::unique_ptr<SyncedClient> client;
    QList<qint64> asked;                                // since which events

    // The service holds the events 1 to `newest`, and gives `pageSize` at a time.
    standin::Rule &holdEvents(qint64 newest, int pageSize)
    {
        // The bounds are captured by value because the rule outlives this call. Calling
        // holdEvents() again puts a new rule in front of the old one, while asked goes on
        // collecting across both.
        return service->on("GET", "/v2/sync").answer([=, this](const Request &request) -> Answer {
            const qint64 since = request.value("since_event_id").toLongLong();
            asked << since;
            QJsonArray events;
            for (qint64 id = since + 1; id <= newest && events.size() < pageSize; ++id)
                events.append(QJsonObject{{"id", id}, {"chat_id", 1}, {"seq", id}, {"type", "message_read"}});
            // With newest 25 and pages of 5, a request since 20 returns 21 to 25, and 20 + 5 < 25
            // is false, so the run ends there.
            return QJsonObject{{"events", events}, {"has_more", since + events.size() < newest}};
        });
    }
    void catchUp() { resultOf(client->sync.catchUp.probe(client->api)); }
    void setCursor(qint64 id) { resultOf(client->sync.stack.deviceState().bumpLastEventId(id)); }
    void live(qint64 id)
    {
        resultOf(client->sync.writer.tryRecord("message.read", QJsonObject{{"event_id", id}, {"seq", id}, {"chat_id", 1}}, {}));
    }
    int logged()
    {
        return resultOf(client->database.database().read([](SQLite::Database &db) {
            return db.execAndGet("SELECT count(*) FROM db_chat_events").getInt();
        }));
    }

private slots:
    void init()
    {
        service = std::make_unique<standin::Service>();
        service->start();
        client = std::make_unique<SyncedClient>(*service, service->addUser("Anna"));
        asked.clear();
    }
    // The client goes here and the service only in the next init(), so a client does not outlive
    // the service it talks to.
    void cleanup() { client.reset(); }

    void aNewDeviceBeginsAtTheNewestEvent()
    {
        // With the cursor at 0 the first run takes 5321 from the chat list and does not ask for
        // events, so the history is not fetched. The second run asks since 5321 and stores 5322
        // and 5323.
        service->on("GET", "/v2/chats").answer(200, QJsonObject{{"server_event_id", 5321}});
        holdEvents(5323, 500);
        catchUp();
        QCOMPARE(client->cursor(), 5321);
        QCOMPARE(logged(), 0);
        catchUp();
        QCOMPARE(asked, QList<qint64>{5321});
        QCOMPARE(logged(), 2);
        QCOMPARE(client->cursor(), 5323);
    }

    void aServiceWithoutEventsIsAskedAgain()
    {
        // A newest event of 0 leaves the cursor at 0, which still means not begun, so the second
        // run asks for the starting point again.
        auto &seeds = service->on("GET", "/v2/chats").answer(200, QJsonObject{{"server_event_id", 0}});
        catchUp();
        catchUp();
        QCOMPARE(seeds.count(), 2);
        QCOMPARE(client->cursor(), 0);
    }

    void pagesFollowUntilNothingIsLeft()
    {
        setCursor(10);
        holdEvents(25, 5);
        catchUp();
        QCOMPARE(asked, (QList<qint64>{10, 15, 20}));
        QCOMPARE(client->cursor(), 25);
        QCOMPARE(DebugLogService::instance().entries().last().text,
                 "/v2/sync: received 15 events in 3 batch(es), 15 written, lastEventId=25");
    }

    void aRunEndsAfterTwentyPages()
    {
        setCursor(1);
        // Twenty pages of 4 make 80 events, so the first run gets from 1 to 81. The 20 left need
        // five pages and fit into the second run.
        holdEvents(101, 4);
        catchUp();
        QCOMPARE(asked.size(), 20);
        QCOMPARE(client->cursor(), 81);
        QVERIFY(client->sync.catchUp.isUnfinished());
        catchUp();
        QCOMPARE(client->cursor(), 101);
        QVERIFY(!client->sync.catchUp.isUnfinished());
    }

    void aFailureKeepsWhatCameBefore()
    {
        setCursor(10);
        holdEvents(25, 5);
        // The first request is passed on to the log above and brings 11 to 15; the second fails.
        // Each page's progress is therefore kept on its own, and the run stays marked unfinished.
        service->on("GET", "/v2/sync").skip(1).once().answer(502, "<html>", "text/html");
        catchUp();
        QCOMPARE(client->cursor(), 15);
        QCOMPARE(logged(), 5);
        QVERIFY(DebugLogService::instance().entries().last().text.startsWith("/v2/sync failed: "));
        QVERIFY(client->sync.catchUp.isUnfinished());
    }

    void odd_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<qint64>("cursor");
        QTest::newRow("no object") << QByteArray("[]") << qint64(10);
        QTest::newRow("no events, but more") << QByteArray(R"({"events":null,"has_more":true})") << qint64(10);
        // has_more is true, but without a usable event the cursor cannot move. Following it would
        // repeat the same request for ever, so one request has to be the end of it.
        QTest::newRow("nothing usable") << QByteArray(R"({"events":[1,2],"has_more":true})") << qint64(10);
        QTest::newRow("some usable") << QByteArray(R"({"events":[1,{"id":12,"chat_id":1,"seq":1,"type":"message_read"}]})") << qint64(12);
    }

    void odd()
    {
        QFETCH(QByteArray, page);
        QFETCH(qint64, cursor);
        setCursor(10);
        auto &pages = service->on("GET", "/v2/sync").answer(200, page);
        catchUp();
        QCOMPARE(pages.count(), 1);
        QCOMPARE(client->cursor(), cursor);
        QVERIFY(!client->sync.catchUp.isUnfinished());                  // it would be the same again
    }

    void manyCallsDuringARunCauseOneMore()
    {
        setCursor(10);
        auto &slow = service->on("GET", "/v2/sync").hold();
        auto run = client->sync.catchUp.probe(client->api);
        QTRY_COMPARE(slow.waiting(), 1);
        // Both calls return while the first run is still held, or the test would never reach
        // release(). Together they cause a single further run, hence two requests in all.
        catchUp();
        catchUp();
        slow.release();
        QTRY_COMPARE(slow.waiting(), 1);
        slow.release();
        resultOf(std::move(run));
        QCOMPARE(slow.count(), 2);
    }

    void anotherAccountGetsNothingOfIt()
    {
        setCursor(10);
        holdEvents(25, 5);
        auto &slow = service->on("GET", "/v2/sync").once().answer(200, R"({"events":[{"id":11,"chat_id":1,"seq":1,"type":"x"}]})").hold();
        auto run = client->sync.catchUp.probe(client->api);
        QTRY_COMPARE(slow.waiting(), 1);
        // The account changes while the page with event 11 is on its way. The page is then stored
        // for neither account: the second stays at 0 and the first at 10.
        client->switchTo(1);
        slow.release();
        resultOf(std::move(run));
        QCOMPARE(client->cursor(), 0);
        QCOMPARE(logged(), 0);
        client->switchTo(0);
        QCOMPARE(client->cursor(), 10);
        QCOMPARE(logged(), 0);
    }

    void liveEventsDoNotHideMissedOnes()
    {
        setCursor(100);
        EventCursor &cursor = client->sync.cursor;
        live(101);
        QCOMPARE(client->cursor(), 101);                // nothing was missed so far

        // From here on events may have been missed while the connection was down, so 105 is stored
        // but the cursor stays at 101 until the catch-up has fetched 102 to 105.
        cursor.connectionOpened();
        live(105);
        holdEvents(105, 500);
        catchUp();                                      // some channels are still silent: it may lack their events
        live(107);
        // The last catch-up ran before the channels were joined, so it does not close the gap. 107
        // and 108 leave the cursor at 105 until another run has followed.
        cursor.channelsJoined();
        QCOMPARE(client->cursor(), 105);
        live(108);
        QCOMPARE(client->cursor(), 105);

        holdEvents(108, 500);
        catchUp();
        QCOMPARE(asked, (QList<qint64>{101, 105}));
        // Events 101 to 108, each stored once, although 105, 107 and 108 came both live and with a
        // page.
        QCOMPARE(logged(), 8);
        live(109);
        QCOMPARE(client->cursor(), 109);
    }

    void whatALiveConnectionLostIsFoundByTheNextCatchUp()
    {
        setCursor(100);
        holdEvents(100, 500);
        catchUp();
        live(101);
        live(103);                                      // 102 was lost
        holdEvents(103, 500);
        // Asks since 100, where the previous run ended, and not from the live 103; otherwise 102
        // would stay lost.
        catchUp();
        QCOMPARE(logged(), 3);
        catchUp();
        QCOMPARE(asked, (QList<qint64>{100, 100, 103}));

        live(105);                                      // and 104, but now the program knows only what it has stored
        // Switching there and back drops what was held in memory. The run then begins at 101,
        // earlier than the 103 reached before; it fetches 102 to 105 again, and only 104 is new
        // among the five rows.
        client->switchTo(1);
        client->switchTo(0);
        holdEvents(105, 500);
        catchUp();
        QCOMPARE(asked.last(), 101);
        QCOMPARE(logged(), 5);
    }

    void anUnfinishedCatchUpKeepsTheGapOpen()
    {
        setCursor(1);
        // The connection is open and its channels joined before the run, so the run's being
        // unfinished is what keeps 301 from moving the cursor: 1 + 20 * 4 = 81.
        client->sync.cursor.connectionOpened();
        client->sync.cursor.channelsJoined();
        live(300);
        holdEvents(300, 4);
        catchUp();                                      // twenty pages are not enough
        QCOMPARE(client->cursor(), 81);
        live(301);
        QCOMPARE(client->cursor(), 81);
    }

    void withoutAnyCatchUpThereIsNothingToWaitFor()
    {
        // While the capabilities are unknown a catch-up might still come, so the cursor waits at
        // 100. Once the service is known to offer write_v2 alone, the next live event moves it to
        // 104, the highest seen, and not to its own 103.
        client->sync.capabilities.reset();
        client->sync.cursor.connectionOpened();
        setCursor(100);
        live(104);
        QCOMPARE(client->cursor(), 100);                // the service has not said yet what it offers
        service->setCapabilities({"write_v2"});
        resultOf(client->sync.capabilities.probe(client->api));
        live(103);
        QCOMPARE(client->cursor(), 104);
        catchUp();
        QVERIFY(service->requests("GET", "/v2/sync").isEmpty());
    }
};

QTEST_GUILESS_MAIN(CatchUpTest)
#include "catch_up_test.moc"
