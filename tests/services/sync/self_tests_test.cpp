#include "synced_client.h"
#include "utils/debug_log_service.h"

// The checks that a person can start from the diagnostic log.
class SelfTestsTest : public QObject
{
    Q_OBJECT

    standin::Service service;
    std::unique_ptr<SyncedClient> client;

    // Each line since the last call, without what differs from run to run; "!" marks errors.
    QStringList lines()
    {
        QStringList texts;
        for (const LogEntry &entry : DebugLogService::instance().entries()) {
            if (entry.text.contains("-probe"))
                texts << (entry.isError ? "!" : "") + QString(entry.text).remove(QRegularExpression("^[a-z]+-probe(: )?"));
        }
        DebugLogService::instance().clear();
        return texts;
    }

private slots:
    void initTestCase() { service.start(); }
    void init()
    {
        client = std::make_unique<SyncedClient>(service, service.addUser("Anna"));
        lines();
    }
    void cleanup() { client.reset(); }

    // The write tests use a chat of the real service: here its calls are answered by a chat of this one.
    void repeatedWritesAreCompared()
    {
        int written = 0;
        const auto answer = [&written](const standin::Request &request) -> standin::Answer {
            const bool isWrite = request.method == "POST";
            const qint64 eventId = isWrite ? 5 : 6 + written;       // each deletion is another event: a fault
            written += !isWrite;
            const int status = isWrite && request.number % 2 ? 201 : 200;
            return {QJsonObject{{"event", QJsonObject{{"id", eventId}, {"seq", 1}, {"payload", QJsonObject{{"message_id", 900}}}}}}, status};
        };
        auto &writes = service.on("*", "/v2/**").answer(answer);
        resultOf(client->sync.echoProbe.run());
        const QStringList log = lines();
        QCOMPARE(writes.count(), 4);
        QVERIFY(log.filter("[2/4]: HTTP").first().contains("event.id=5"));
        QVERIFY(log.filter("[4/4]: HTTP").first().startsWith("!"));
        QVERIFY(log.filter("[4/4]: HTTP").first().endsWith("event.id=7 ✗ MISMATCH"));
        QCOMPARE(log.last(), "done. write_v2 round-trip verified.");
        const auto requests = service.requests("*", "/v2/**");
        QCOMPARE(requests.at(requests.size() - 1).header("Idempotency-Key"), requests.at(requests.size() - 2).header("Idempotency-Key"));
        writes.remove();
    }

    void theOutboxIsFollowedToItsEnd()
    {
        service.on("POST", "/v2/chats/29/messages").once().answer(403, QJsonObject{{"message", "no"}});
        resultOf(client->sync.outboxProbe.run());
        QCOMPARE(lines().last(), "![1/3]: send ended status=failed error=HTTP 403: no");
    }

    void theMessagesOfOneChatAreWatched()
    {
        resultOf(client->sync.messagesProbe.run());
        QCOMPARE(lines(), QStringList{"no chats in DB"});
        Chat chat;
        chat.id = 42;
        chat.type = "personal";
        resultOf(client->database.upsertChat(chat));
        resultOf(client->sync.messagesProbe.run());
        QCOMPARE(lines(), QStringList{"no chats with messages in DB yet"});

        Message message;
        message.chatId = 42;
        message.createdAt = QDateTime::currentDateTime();
        QStringList log;
        for (message.id = 1; message.id <= 4; ++message.id) {
            resultOf(client->database.upsertMessage(message));
            if (message.id == 1)
                resultOf(client->sync.messagesProbe.run());
            rest();
            log += lines();
        }
        QCOMPARE(log.size(), 5);
        QVERIFY(log[3].startsWith("emit #3 got 3 messages at "));
        QVERIFY(log[3].endsWith("ms (first id=1, last id=3)"));
        QCOMPARE(log.last(), "3 emits seen, unsubscribed");
    }

    void oneRunAtATimeAndOnlyWhereItIsOffered()
    {
        auto &slow = service.on("POST", "/v2/chats/29/messages").once().answer(500).hold();
        auto run = client->sync.echoProbe.run();
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(client->sync.echoProbe.run());
        QCOMPARE(lines().last(), "already running, ignoring");
        slow.release();
        resultOf(std::move(run));
        client->sync.capabilities.reset();
        lines();
        resultOf(client->sync.echoProbe.run());
        resultOf(client->sync.outboxProbe.run());
        QCOMPARE(lines(), (QStringList{"!backend does not advertise write_v2 yet — skipped", "!write_v2 cap not advertised — skip"}));
    }
};

QTEST_GUILESS_MAIN(SelfTestsTest)
#include "self_tests_test.moc"
