#include "synced_client.h"
#include "utils/json.h"

class WsEventWriterTest : public QObject
{
    Q_OBJECT

    standin::Service service;
    std::unique_ptr<SyncedClient> client;

    void record(const QString &event, const QByteArray &data, const QString &channel = {})
    {
        resultOf(client->sync.writer.tryRecord(event, QString::fromUtf8(data), channel));
    }

private slots:
    void initTestCase() { service.start(); }
    void init() { client = std::make_unique<SyncedClient>(service, service.addUser("Anna")); }
    void cleanup() { client.reset(); }

    void numberedFramesJoinTheLog_data()
    {
        QTest::addColumn<QString>("event");
        QTest::addColumn<QByteArray>("data");
        QTest::addColumn<QString>("channel");
        QTest::addColumn<QString>("logged");            // "type chat actor payload"; null = nothing
        const QString chat = "private-chat.42";
        QTest::newRow("message") << "message.sent" << QByteArray(R"({"event_id":5,"seq":"2","client_op_id":"k","actor_device_id":"d","message":{"id":1,"chat_id":42,"user_id":7}})")
                                 << QString() << R"(message_created 42 7 {"message":{"chat_id":42,"id":1,"user_id":7}})";
        QTest::newRow("chat of the channel") << "message.edited" << QByteArray(R"({"event_id":5,"seq":2,"id":1})") << chat << R"(message_edited 42 - {"id":1})";
        QTest::newRow("chat of a stored message") << "message.read" << QByteArray(R"({"event_id":5,"seq":2,"up_to_message_id":900,"user_id":8})") << QString()
                                                  << R"(message_read 43 8 {"up_to_message_id":900,"user_id":8})";
        QTest::newRow("chat of an unknown message") << "message.read" << QByteArray(R"({"event_id":5,"seq":2,"up_to_message_id":901})") << QString() << QString();
        QTest::newRow("another channel") << "message.deleted" << QByteArray(R"({"event_id":5,"seq":2,"message_id":901})") << "private-chat.42x" << QString();
        QTest::newRow("pin taken away") << "chat.pin.unset" << QByteArray(R"({"event_id":5,"seq":2})") << chat << R"(message_pinned 42 - {"pinned":false})";
        QTest::newRow("cleared for all") << "chat.cleared" << QByteArray(R"({"event_id":5,"seq":2,"for_all":1})") << chat << R"(chat_cleared_for_all 42 - {"for_all":1})";
        QTest::newRow("cleared for me") << "chat.cleared" << QByteArray(R"({"event_id":5,"seq":2,"for_all":false})") << chat << R"(chat_cleared_for_me 42 - {"for_all":false})";
        QTest::newRow("no number") << "message.sent" << QByteArray(R"({"seq":2,"message":{"id":1,"chat_id":42}})") << chat << QString();
        QTest::newRow("no sequence") << "message.sent" << QByteArray(R"({"event_id":5,"message":{"id":1,"chat_id":42}})") << chat << QString();
        QTest::newRow("no JSON") << "message.sent" << QByteArray("{") << chat << QString();
        QTest::newRow("another event") << "user.typing" << QByteArray(R"({"event_id":5,"seq":2})") << chat << QString();
    }

    void numberedFramesJoinTheLog()
    {
        QFETCH(QString, event);
        QFETCH(QByteArray, data);
        QFETCH(QString, channel);
        QFETCH(QString, logged);
        Message stored;
        stored.id = 900;
        stored.chatId = 43;
        stored.createdAt = QDateTime::currentDateTime();
        resultOf(client->database.upsertMessage(stored));
        record(event, data, channel);
        const auto events = client->pendingEvents();
        QCOMPARE(events.size(), logged.isNull() ? 0 : 1);
        QCOMPARE(client->cursor(), logged.isNull() ? 0 : 5);
        if (logged.isNull())
            return;
        const DbChatEvent &row = events.first();
        QCOMPARE(QStringList({row.type, QString::number(row.chatId), row.actorUserId ? QString::number(*row.actorUserId) : "-",
                              QString::fromUtf8(row.payloadJson)}).join(' '), logged);
        QCOMPARE(row.seq, 2);
    }

    void aRepeatedEventIsKeptOnceButClosesItsRow()
    {
        const QByteArray frame = R"({"event_id":5,"seq":2,"client_op_id":"key","message_id":1})";
        record("message.deleted", frame, "private-chat.42");
        OutboxRepository &outbox = client->sync.stack.outbox();
        resultOf(outbox.enqueue(42, "key", "delete_message", {}, 1));
        record("message.deleted", frame, "private-chat.42");
        QCOMPARE(client->pendingEvents().size(), 1);
        QCOMPARE(resultOf(outbox.statusByClientOpId("key")), "done");
    }

    void aLateMessageDoesNotOutliveItsDeletion()
    {
        const QByteArray late = R"({"event_id":5,"seq":1,"message":{"id":900,"chat_id":42,"user_id":7}})";
        record("message.sent", late);
        record("message.deleted", R"({"event_id":6,"seq":2,"chat_id":42,"message_id":900})");
        resultOf(client->sync.applier.tick());
        QVERIFY(client->pendingEvents().isEmpty());
        record("message.sent", late);                   // whoever shows it now has to hear of the deletion again
        QCOMPARE(client->pendingEvents().size(), 1);
        QCOMPARE(client->pendingEvents().first().id, 6);
    }
};

QTEST_GUILESS_MAIN(WsEventWriterTest)
#include "ws_event_writer_test.moc"
