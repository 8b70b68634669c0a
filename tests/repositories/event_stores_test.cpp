/*
 * Tests three stores in the database of an account: events with their applied mark, the cursor of
 * the device, and the cutoffs of cleared chats. They differ in what a second write may change: an
 * event keeps its first copy, the cursor goes up but not down, and a clear is replaced. The clock
 * is scripted, so times that the stores fill in can be compared exactly; the tests share it.
 */
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "repositories/chat_clears_repository.h"
#include "repositories/chat_events_repository.h"
#include "repositories/device_state_repository.h"
#include "utils/json.h"
#include "utils/utc.h"

#include <QTemporaryDir>

using namespace std::chrono_literals;

class EventStoresTest : public QObject
{
    Q_OBJECT

    ManualClock clock;
    QTemporaryDir home;
    std::unique_ptr<AccountDatabase> database;

    static QJsonObject record(const char *json) { return json::parseObject(json); }

private slots:
    // The file is named after the test function, which keeps the functions apart. Rows of one
    // function share the name, so a test with rows has to remove its file itself.
    void init() { database = std::make_unique<AccountDatabase>(home.filePath(QString::fromLatin1(QTest::currentTestFunction()))); }
    void cleanup() { database.reset(); }

    void theFirstCopyOfAnEventStays()
    {
        ChatEventsRepository events(*database);
        const DbChatEvent live{.id = 7, .chatId = 42, .seq = 3, .type = "message_created", .actorUserId = 7, .clientOpId = "op",
                               .payloadJson = R"({"a":1})", .createdAt = clock.now()};
        QVERIFY(resultOf(events.insertEvent(live)));
        QVERIFY(!resultOf(events.insertEvent(live)));
        QCOMPARE(resultOf(events.markAppliedBulk({7})), 1);
        // The same id with another type and payload is not counted and changes nothing: payload,
        // time and applied mark stay as they were.
        QCOMPARE(resultOf(events.insertEvents({record(R"({"id":7,"chat_id":42,"seq":3,"type":"x","payload":{"b":2}})")})), 0);

        const auto stored = resultOf(events.findByClientOpId("op"));
        QCOMPARE(stored->payloadJson, QByteArray(R"({"a":1})"));
        QCOMPARE(stored->createdAt, clock.now());
        QVERIFY(stored->appliedAt);
        QVERIFY(resultOf(events.getPending()).isEmpty());
        QVERIFY(!resultOf(events.findByClientOpId("other")));
    }

    // A record is left out if its id or type is of the wrong kind or its chat is missing. An actor
    // or key may be null, but one of the wrong kind drops the whole record. Fractions are cut, so
    // 5.9 is stored as 5, and a time that cannot be read becomes the present.
    void aRecordIsTakenOrLeftAlone_data()
    {
        QTest::addColumn<QByteArray>("json");
        QTest::addColumn<bool>("isStored");
        QTest::newRow("fractions are cut") << QByteArray(R"({"id":5.9,"chat_id":1,"seq":2.5,"type":"t"})") << true;
        QTest::newRow("nulls") << QByteArray(R"({"id":5,"chat_id":1,"seq":2,"type":"t","actor_user_id":null,"client_op_id":null,"payload":null,"created_at":null})") << true;
        QTest::newRow("no time") << QByteArray(R"({"id":5,"chat_id":1,"seq":2,"type":"t","created_at":"soon"})") << true;
        QTest::newRow("type is a number") << QByteArray(R"({"id":5,"chat_id":1,"seq":2,"type":1})") << false;
        QTest::newRow("id is a text") << QByteArray(R"({"id":"5","chat_id":1,"seq":2,"type":"t"})") << false;
        QTest::newRow("no chat") << QByteArray(R"({"id":5,"seq":2,"type":"t"})") << false;
        QTest::newRow("actor is a text") << QByteArray(R"({"id":5,"chat_id":1,"seq":2,"type":"t","actor_user_id":"7"})") << false;
        QTest::newRow("key is a number") << QByteArray(R"({"id":5,"chat_id":1,"seq":2,"type":"t","client_op_id":7})") << false;
    }

    void aRecordIsTakenOrLeftAlone()
    {
        QFETCH(QByteArray, json);
        QFETCH(bool, isStored);
        ChatEventsRepository events(*database);
        const auto good = record(R"({"id":9,"chat_id":1,"seq":3,"type":"t","created_at":"2026-01-10T08:00:00Z"})");
        // A record that is left out does not stop the rest of the batch, and the second copy of
        // good is not counted: 1 + 1 + 0 = 2, or 0 + 1 + 0 = 1.
        QCOMPARE(resultOf(events.insertEvents({record(json), good, good})), isStored ? 2 : 1);
        const auto pending = resultOf(events.getPending());
        QCOMPARE(pending.last().createdAt.toUTC(), QDateTime(QDate(2026, 1, 10), QTime(8, 0), utc));
        // The record under test comes first, with id 5 and seq 2 ahead of 9 and 3. None of the
        // stored rows brings a payload or a usable time, so both defaults show here.
        if (isStored) {
            QCOMPARE(pending.first().id, 5);
            QCOMPARE(pending.first().payloadJson, QByteArray("{}"));
            QCOMPARE(pending.first().createdAt, clock.now());
        }
        // The database is closed before its file is removed. If the file stayed, the next row
        // would find the events of this one.
        database.reset();
        QVERIFY(QFile::remove(home.filePath("aRecordIsTakenOrLeftAlone")));
    }

    void pendingEventsComeInOrderAHundredAtATime()
    {
        ChatEventsRepository events(*database);
        QJsonArray records;
        // Written from 150 down to 1, so that the order of insertion cannot pass for the order
        // expected below.
        for (int id = 150; id > 0; --id)
            records << QJsonObject{{"id", id}, {"chat_id", 1}, {"seq", id}, {"type", "t"}};
        QCOMPARE(resultOf(events.insertEvents(records)), 150);
        const auto pending = resultOf(events.getPending());
        QCOMPARE(pending.size(), 100);
        QCOMPARE(pending.first().id, 1);
        QCOMPARE(pending.last().id, 100);
    }

    void theCursorOnlyRises()
    {
        DeviceStateRepository state(*database);
        QCOMPARE(resultOf(state.getLastEventId()), 0);
        resultOf(state.bumpLastEventId(5));             // no row yet: nothing happens
        QCOMPARE(resultOf(state.ensureAndGet("first")).lastEventId, 0);

        resultOf(state.bumpLastEventId(700));
        const auto raisedAt = clock.now();
        // Moves the time on, so that a bump which leaves the cursor alone but touches its time
        // would show in lastSyncedAt.
        clock.advance(10s);
        resultOf(state.bumpLastEventId(500));
        resultOf(state.bumpLastEventId(700));
        // A new device name is put on the same row; the cursor and its time stay.
        const auto renamed = resultOf(state.ensureAndGet("second"));
        QCOMPARE(renamed.deviceId, "second");
        QCOMPARE(renamed.lastEventId, 700);
        QCOMPARE(renamed.lastSyncedAt, raisedAt);
    }

    // Replacing goes by the order of recording: for chat 1 the 80 comes last and takes the place
    // of 120, though it is lower. Each chat has one cutoff in the map.
    void aNewerClearReplacesTheOlder()
    {
        ChatClearsRepository clears(*database);
        resultOf(clears.recordClear({1, 120, 900, clock.now()}));
        resultOf(clears.recordClear({2, 5, 901, clock.now()}));
        resultOf(clears.recordClear({1, 80, 850, clock.now()}));
        QCOMPARE(resultOf(clears.getAllAsSeqCutoffMap()), (QHash<qint64, qint64>{{1, 80}, {2, 5}}));
    }
};

QTEST_GUILESS_MAIN(EventStoresTest)
#include "event_stores_test.moc"
