/*
 * Writes events into the client's own log and checks how EventApplier turns them into stored
 * messages and calls to its listeners. log() adds an event to the current account's log, tick()
 * applies one batch, and pending() tells how many are not yet applied. Some tests call tick()
 * themselves to control each batch, while start() lets the applier work on its own. Most of the
 * rules checked concern what must happen together: storing, marking as applied and telling.
 */
#include "kit/manual_clock.h"
#include "repositories/message_rows.h"
#include "synced_client.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

// Differs from the default actor 8 of log(), so events count as somebody else's unless a test says
// otherwise.
static constexpr qint64 me = 7;

class EventApplierTest : public QObject
{
    Q_OBJECT

    standin::Service service;
    ManualClock clock;
    std::unique_ptr<SyncedClient> client;
    qint64 lastEvent = 0;

    void log(const QString &type, const QJsonObject &payload, qint64 chatId = 42, qint64 actor = 8)
    {
        // Serves as both id and seq, so events are applied in the order in which they were logged.
        ++lastEvent;
        resultOf(client->sync.stack.chatEvents().insertEvent({.id = lastEvent, .chatId = chatId, .seq = lastEvent, .type = type,
                                                              .actorUserId = actor, .clientOpId = {},
                                                              .payloadJson = json::compact(payload),
                                                              .createdAt = clock.now(), .appliedAt = {}}));
    }
    EventApplier &applier() { return client->sync.applier; }
    int pending() { return client->pendingEvents().size(); }

private slots:
    void initTestCase() { service.start(); }
    void init()
    {
        client = std::make_unique<SyncedClient>(service, service.addUser("Anna"));
        lastEvent = 0;
    }
    void cleanup() { client.reset(); }

    void aBacklogIsAppliedInBatchesAndToldAfterwards()
    {
        QList<qint64> told;
        applier().onMessageDeleted = [&](const MessageDeleted &deleted) {
            told << deleted.messageId;
            // A throwing listener must not cost the rest of the batch: messages 4 to 100 are still
            // told, which the count of 100 shows.
            if (deleted.messageId == 3)
                throw std::runtime_error("a listener fails");
        };
        QJsonArray events;
        for (int id = 1; id <= 250; ++id)
            events << QJsonObject{{"id", id}, {"chat_id", 42}, {"seq", id}, {"type", "message_deleted"}, {"payload", QJsonObject{{"id", id}}}};
        resultOf(client->sync.stack.chatEvents().insertEvents(events));

        // Not awaited yet, so the next tick() meets a running one and returns without work. Had it
        // begun a second batch, 200 would have been told.
        auto first = applier().tick();
        resultOf(applier().tick());                     // one is running: nothing more is begun
        resultOf(std::move(first));
        QCOMPARE(told.size(), 100);
        // The remaining 150 take two batches, 100 and 50. The total is logged after the last of
        // them, and a tick that finds nothing adds no line.
        resultOf(applier().tick());
        resultOf(applier().tick());
        QCOMPARE(told.size(), 250);
        QVERIFY(std::is_sorted(told.begin(), told.end()));
        QVERIFY(DebugLogService::instance().entries().last().text.startsWith("applier: total=250 in "));
        const int lines = DebugLogService::instance().count();
        resultOf(applier().tick());
        QCOMPARE(DebugLogService::instance().count(), lines);
    }

    void aBatchThatCannotBeMarkedIsNotApplied()
    {
        log("message_created", {{"id", 900}, {"text", "hi"}});
        const auto run = [this](const char *sql) {
            resultOf(client->database.database().write([sql](SQLite::Database &db) { db.exec(sql); }));
        };
        const auto isStored = [this] {
            return resultOf(client->database.database().read([](SQLite::Database &db) { return message_rows::find(db, 900).has_value(); }));
        };
        // Marking an event as applied updates its row, which the trigger refuses. The message must
        // then disappear again too, so both have to be in one transaction; once the trigger is
        // gone the same event goes through.
        run("CREATE TRIGGER refusal BEFORE UPDATE ON db_chat_events BEGIN SELECT raise(ABORT, 'full'); END");
        QVERIFY_EXCEPTION_THROWN(resultOf(applier().tick()), std::exception);
        QVERIFY(!isStored());
        QCOMPARE(pending(), 1);
        run("DROP TRIGGER refusal");
        resultOf(applier().tick());
        QVERIFY(isStored());
        QCOMPARE(pending(), 0);
    }

    void aClearForMeWaitsForTheUser()
    {
        QList<bool> clears;
        applier().onChatCleared = [&](const ChatCleared &cleared) { clears << cleared.forAll; };
        log("chat_cleared_for_all", {});
        log("chat_cleared_for_me", {}, 42, me);
        log("message_read", {});
        // Without myUserId it cannot be decided whether the clear concerns this user. It stays
        // pending, and so does the message_read logged after it, even after a second tick.
        resultOf(applier().tick());
        resultOf(applier().tick());
        QCOMPARE(clears, QList<bool>{true});
        QCOMPARE(pending(), 2);
        applier().myUserId = me;
        resultOf(applier().tick());
        QCOMPARE(clears, (QList<bool>{true, false}));
        QCOMPARE(pending(), 0);
    }

    void aBatchOfAnAccountThatIsLeftStops()
    {
        applier().start();                              // follows the database's accounts from now on
        applier().stop();
        // Awaited so that the applier does no work of its own and the tick below is the one that
        // handles these events.
        resultOf(applier().pause());
        log("message_created", {{"id", 900}});
        int told = 0;
        applier().myUserId = me;
        applier().onMessageDeleted = [&](const MessageDeleted &) { ++told; };
        // Called while the batch is being applied, which makes it a way to change the account at
        // just that moment.
        applier().isRecentlyDeletedId = [&](qint64) {
            client->switchTo(1);                        // in the middle of the batch
            return false;
        };
        log("message_deleted", {{"id", 900}});
        resultOf(applier().tick());
        QCOMPARE(told, 0);
        QVERIFY(!applier().myUserId);
        // Removed before the next tick, or it would switch accounts again.
        applier().isRecentlyDeletedId = {};
        QCOMPARE(pending(), 0);
        client->switchTo(0);
        // Both events are pending again for the first account, though the first may already have
        // been handled before the switch: nothing of the broken batch was kept.
        QCOMPARE(pending(), 2);
        resultOf(applier().tick());
        QCOMPARE(told, 1);
    }

    void clearedMessagesStayAwayAfterARestart()
    {
        // The clear reaches up to event 1, so message 900 from that event must not come back,
        // while 901 from event 2 is stored.
        resultOf(client->sync.stack.chatClears().recordClear({42, 1, 1, clock.now()}));
        log("message_created", {{"id", 900}});
        log("message_created", {{"id", 901}});
        applier().start();
        QTRY_COMPARE(pending(), 0);
        const auto stored = resultOf(client->database.getMessages(42, 10));
        QCOMPARE(stored.size(), 1);
        QCOMPARE(stored.first().id, 901);
        applier().stop();
    }

    void aBurstOfMessagesIsAcknowledgedOnce()
    {
        applier().myUserId = me;
        log("message_created", {{"id", 900}, {"user_id", 8}}, 42);
        // A message of one's own, in another chat: 43 must not appear among the acknowledged
        // chats.
        log("message_created", {{"id", 901}, {"user_id", me}}, 43, me);
        resultOf(applier().tick());
        // The second message restarts the wait of 800 ms. Counted from the first message it would
        // have ended 300 ms after this tick; instead chat 42 is acknowledged once, 800 ms after
        // the second message.
        clock.advance(500ms);
        log("message_created", {{"id", 902}, {"user_id", 8}}, 42);
        resultOf(applier().tick());
        clock.advance(799ms);
        QVERIFY(client->acknowledged.isEmpty());
        clock.advance(1ms);
        QCOMPARE(client->acknowledged, QList<qint64>{42});
    }
};

QTEST_GUILESS_MAIN(EventApplierTest)
#include "event_applier_test.moc"
