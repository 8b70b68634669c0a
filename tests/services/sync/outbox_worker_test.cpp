#include "kit/manual_clock.h"
#include "synced_client.h"
#include "utils/json.h"

using namespace std::chrono_literals;
using standin::Request;

class OutboxWorkerTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> service;
    std::unique_ptr<ManualClock> clock;
    std::unique_ptr<SyncedClient> client;
    standin::Id me = 0, boris = 0, chat = 0;
    QStringList outcomes;                               // "<op type> done 900" or "<op type> failed <error>"

    OutboxWorker &worker() { return client->sync.worker; }
    OutboxRepository &outbox() { return client->sync.stack.outbox(); }
    QString send(const QString &text) { return resultOf(client->sync.outbox.enqueueSendMessage(chat, {.text = text})); }
    // Dereferences the result without a check, so the key has to belong to a row that exists.
    DbOutboxData row(const QString &key) { return *resultOf(outbox().findByClientOpId(key)); }
    // Asks the service directly and goes past the client's database, so it shows what has really
    // arrived and in which order.
    QStringList textsSeenBy(standin::Id user)
    {
        QStringList texts;
        for (const QJsonValue &message : service->call(user, "GET", QString("/chats/%1/messages").arg(chat)).array())
            texts << message["text"].toString();
        return texts;
    }

private slots:
    void init()
    {
        clock = std::make_unique<ManualClock>(QDateTime::currentDateTime());
        service = std::make_unique<standin::Service>();
        service->start();
        me = service->addUser("Anna");
        boris = service->addUser("Boris");
        chat = service->personalChat(me, boris);
        client = std::make_unique<SyncedClient>(*service, me);
        outcomes.clear();
        // Whether an id came with the answer is noted, not which one, because the service hands
        // out the numbers. Nothing is added for an attempt that will be repeated.
        worker().onComplete([this](const DbOutboxData &row, const OutboxResult &result) {
            const auto id = result.messageId();
            outcomes << row.opType + ' ' + result.status + ' ' + (result.isDone() ? id ? "with id" : "without id" : result.error);
        });
    }
    // In reverse order of creation: the client holds on to the service and goes first, and the
    // clock outlives both.
    void cleanup()
    {
        client.reset();
        service.reset();
        clock.reset();
    }

    void changesReachTheServiceInTheirOrder()
    {
        const QString first = send("one");
        send("two");
        resultOf(worker().tick());
        QCOMPARE(textsSeenBy(boris), (QStringList{"one", "two"}));
        QCOMPARE(outcomes, (QStringList{"send_message done with id", "send_message done with id"}));
        QCOMPARE(row(first).status, "done");
        const Request request = service->requests("POST", "/v2/chats/*/messages").first();
        // The row's key travels with the request. A repeated request carries the same one, which
        // lets the service recognise it.
        QCOMPARE(request.header("Idempotency-Key"), first.toUtf8());
        QCOMPARE(request.header("X-Kolta-Caps"), "events,idempotency,seq,deltas");
        QCOMPARE(request.header("X-Kolta-Protocol-Version"), "2");
        QCOMPARE(request.header("X-Kolta-Device-Id"), client->device.cached().toUtf8());

        // The outcome tells just that there was an id, so the test gets the id from the service.
        const qint64 id = service->call(boris, "GET", QString("/chats/%1/messages").arg(chat)).array().first()["id"].toInteger();
        OutboxService &changes = client->sync.outbox;
        resultOf(changes.enqueueEditMessage(chat, QJsonArray(), id, "one!"));
        resultOf(changes.enqueueReact(true, chat, "👍", id));
        resultOf(changes.enqueueMarkRead(chat, id));
        resultOf(worker().tick());
        const QJsonObject message = service->call(boris, "GET", QString("/chats/%1/messages").arg(chat)).array().first().toObject();
        QCOMPARE(message["text"].toString(), "one!");
        QCOMPARE(message["reactions"].toArray().size(), 1);
        resultOf(changes.enqueueReact(false, chat, "👍", id));
        resultOf(changes.enqueueDeleteMessage(chat, id, true));
        resultOf(worker().tick());
        QCOMPARE(textsSeenBy(boris), QStringList{"two"});
        // Clears for both sides: "two" was the last text left, and Boris has to lose it as well.
        resultOf(changes.enqueueClearChat(chat, true));
        resultOf(worker().tick());
        QVERIFY(textsSeenBy(boris).isEmpty());
        QVERIFY(outcomes.filter("failed").isEmpty());
    }

    // A text that follows many deletions doesn't wait for the next seconds.
    void longQueuesDontWait()
    {
        for (int i = 0; i < 25; ++i)
            send(QString::number(i));
        // The pass isn't waited for here; the loop below lets it run on.
        worker().tick();
        QVERIFY(waitUntil([&] {
            // Adds no time. If a part of the 25 texts were put off until a later second, that
            // second would never come and the wait would fail.
            clock->advance(0ms);
            return textsSeenBy(boris).size() == 25;
        }));
    }

    // Fields that weren't given are left out of the body. The caller's own clientOpId becomes the
    // key of the row and doesn't appear in the JSON. For an edit, an empty emoji list and none at
    // all differ: the first is sent as [] and removes the emoji, the second isn't mentioned.
    void bodiesHoldWhatWasGiven()
    {
        OutboxService &changes = client->sync.outbox;
        const auto payload = [&](QCoro::Task<QString> task) { return row(resultOf(std::move(task))).payloadJson; };
        OutboxService::Message bare{.text = "hi", .clientOpId = "mine"};
        QCOMPARE(payload(changes.enqueueSendMessage(chat, bare)), R"({"text":"hi"})");
        QCOMPARE(row("mine").chatId, chat);
        OutboxService::Message full{.text = "hi", .replyToId = 5, .mentions = {8}, .meta = {{"a", 1}}};
        QCOMPARE(payload(changes.enqueueSendMessage(chat, full)), R"({"mentions":[8],"meta":{"a":1},"reply_to_id":5,"text":"hi"})");
        QCOMPARE(payload(changes.enqueueEditMessage(chat, QJsonArray(), 9, "x")), R"({"custom_emoji":[],"text":"x"})");
        QCOMPARE(payload(changes.enqueueEditMessage(chat, std::nullopt, 9, "x")), R"({"text":"x"})");
    }

    // Three kinds of answers: a refusal ends the row at once, 408 included; 409 means the service
    // has it already and counts as done, though without an id; 429 and the 5xx codes are worth
    // another attempt, and nobody is told about them yet.
    void answersDecide_data()
    {
        QTest::addColumn<int>("answer");
        QTest::addColumn<QString>("status");
        QTest::addColumn<QString>("error");
        QTest::addColumn<QString>("outcome");           // null = nothing is told
        for (const int refusal : {400, 403, 404, 408, 422}) {
            const QString error = QString("HTTP %1: no").arg(refusal);
            QTest::addRow("%d", refusal) << refusal << "failed" << error << "send_message failed " + error;
        }
        QTest::newRow("409") << 409 << "done" << QString() << "send_message done without id";
        for (const int trouble : {429, 500, 503})
            QTest::addRow("%d", trouble) << trouble << "retry" << QString("HTTP %1: no").arg(trouble) << QString();
    }

    void answersDecide()
    {
        QFETCH(int, answer);
        QFETCH(QString, status);
        QFETCH(QString, error);
        QFETCH(QString, outcome);
        service->on("POST", "/v2/chats/*/messages").once().answer(answer, QJsonObject{{"message", "no"}});
        const QString key = send("hi");
        resultOf(worker().tick());
        QCOMPARE(row(key).status, status);
        QCOMPARE(row(key).lastError, error);
        // No outcomes join to an empty string, which QCOMPARE takes as equal to the null string of
        // the rows that are repeated.
        QCOMPARE(outcomes.join('|'), outcome);
    }

    // A portal answers in its place until somebody has signed in there.
    void onlyTheServiceSaysThatATextHasArrived_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<QString>("status");
        QTest::newRow("nothing") << QByteArray() << "retry";
        QTest::newRow("an object of somebody else") << QByteArray(R"({"ok": true})") << "retry";
        QTest::newRow("a page") << QByteArray("<html>") << "retry";
        QTest::newRow("an event without an id") << QByteArray(R"({"event": {"payload": {}}})") << "done";
    }
    // A 200 alone isn't believed: without an "event" object in the body the text is kept for
    // another attempt. The rule answers once, so two seconds later the real service replies and
    // the row is done in each case.
    void onlyTheServiceSaysThatATextHasArrived()
    {
        QFETCH(QByteArray, answer);
        service->on("POST", "/v2/chats/*/messages").once().answer(200, answer);
        const QString key = send("hi");
        resultOf(worker().tick());
        QTEST(row(key).status, "status");
        clock->advance(2s);
        resultOf(worker().tick());
        QCOMPARE(row(key).status, "done");
    }

    // The wait doubles from 2 seconds up to 32 and is then held at 60 instead of 64.
    void failuresAreRepeatedEverLater()
    {
        auto &trouble = service->on("PATCH", "/v2/messages/*").answer(500);
        const QString key = resultOf(client->sync.outbox.enqueueEditMessage(chat, std::nullopt, 900, "x"));
        QList<qint64> waits;
        for (int attempt = 1; attempt <= 8; ++attempt) {
            resultOf(worker().tick());
            QCOMPARE(row(key).attempts, attempt);
            // secsTo drops fractions, so a due time in whole seconds comes out one short when the
            // clock has milliseconds: from 10:00:00.400 to 10:00:02 it gives 1, and the added 1
            // makes it 2.
            waits << clock->now().secsTo(row(key).nextAttemptAt) + (clock->now().time().msec() > 0);
            resultOf(worker().tick());                  // not due yet
            clock->advance(std::chrono::seconds(waits.last()));
        }
        QCOMPARE(waits, (QList<qint64>{2, 4, 8, 16, 32, 60, 60, 60}));
        // Sixteen passes, but eight requests: the pass before the due time sends nothing.
        QCOMPARE(trouble.count(), 8);
    }

    // Both are eleven minutes old and get the same 503. The message is tried once more before it
    // is given up, as the HTTP error in its text shows. The edit stays in the queue, since age
    // doesn't end it.
    void anOldMessageIsGivenUpAndAnOldEditIsNot()
    {
        service->on("*", "/v2/**").answer(503, QJsonObject{{"message", "down"}});
        const QString message = send("hi");
        const QString edit = resultOf(client->sync.outbox.enqueueEditMessage(chat, std::nullopt, 900, "x"));
        clock->advance(11min);
        resultOf(worker().tick());
        QCOMPARE(row(message).status, "failed");
        QCOMPARE(row(message).lastError, "stale after 11m: HTTP 503: down");
        QCOMPARE(outcomes, QStringList{"send_message failed stale: HTTP 503: down"});
        QCOMPARE(row(edit).status, "retry");
    }

    // The first answer is lost on the way, so the client can't know whether the text arrived. It
    // sends the same row again after the 2 seconds, and Boris still sees the text once.
    void aLostAnswerMakesNoSecondMessage()
    {
        service->on("POST", "/v2/chats/*/messages").once().dropAnswer();
        const QString key = send("once");
        resultOf(worker().tick());
        QCOMPARE(row(key).status, "retry");
        clock->advance(2s);
        resultOf(worker().tick());
        QCOMPARE(row(key).status, "done");
        QCOMPARE(outcomes, QStringList{"send_message done with id"});
        QCOMPARE(textsSeenBy(boris), QStringList{"once"});
    }

    void silenceEndsAfterTwentySeconds()
    {
        auto &silence = service->on("POST", "/v2/chats/*/messages").once().hold();
        const QString key = send("hi");
        // Kept without waiting for it, because it can't finish while the answer is held.
        auto pass = worker().tick();
        QTRY_COMPARE(silence.waiting(), 1);
        resultOf(worker().tick());                      // a pass is running: nothing happens
        // 19 seconds leave the row in flight and one more ends the attempt; the row is then due
        // for a repeat, not failed.
        clock->advance(19s);
        QCOMPARE(row(key).status, "in_flight");
        clock->advance(1s);
        resultOf(std::move(pass));
        QCOMPARE(row(key).status, "retry");
        silence.release();
    }

    void aTextThatIsHeldBackLetsNoneOfItsChatPass_data()
    {
        QTest::addColumn<int>("refusal");
        QTest::newRow("overloaded") << 503;
        QTest::newRow("too often") << 429;
    }
    // "one" is refused while the request to the other chat keeps the pass open. "three" is queued
    // in that time and makes "one" due again. If the running pass then went on with "two", Boris
    // would get it before "one"; the order has to hold across both passes.
    void aTextThatIsHeldBackLetsNoneOfItsChatPass()
    {
        QFETCH(int, refusal);
        const auto group = service->group("Hikers", me, {boris});
        service->on("POST", QString("/v2/chats/%1/messages").arg(chat)).once().answer(refusal);
        auto &elsewhere = service->on("POST", QString("/v2/chats/%1/messages").arg(group)).once().hold();
        send("one");
        resultOf(client->sync.outbox.enqueueSendMessage(group, {.text = "elsewhere"}));
        send("two");
        auto pass = worker().tick();
        QTRY_COMPARE(elsewhere.waiting(), 1);
        send("three");                                  // makes due again what was held back
        elsewhere.release();
        resultOf(std::move(pass));
        resultOf(worker().tick());
        QCOMPARE(textsSeenBy(boris), (QStringList{"one", "two", "three"}));
    }

    // The opposite case: the reaction waits for its repeat in the same chat, but a text needn't
    // come after it and goes out at once.
    void onlyATextKeepsTextsBack()
    {
        service->on("POST", "/v2/messages/*/reactions").answer(504);
        resultOf(client->sync.outbox.enqueueReact(true, chat, "👍", 900));
        resultOf(worker().tick());
        send("hi");
        resultOf(worker().tick());
        QCOMPARE(textsSeenBy(boris), QStringList{"hi"});
    }

    // Or what was written later would be first when the service is back.
    void withoutALineTextsAreGivenUpTogether()
    {
        auto &silence = service->on("*", "**").answer(503);
        send("one");
        clock->advance(9min);
        send("two");
        clock->advance(2min);
        resultOf(worker().tick());
        QVERIFY(outcomes.isEmpty());
        clock->advance(9min);
        resultOf(worker().tick());
        QCOMPARE(outcomes.size(), 2);
        silence.remove();
        resultOf(outbox().retryFailedNow());
        resultOf(worker().tick());
        QCOMPARE(textsSeenBy(boris), (QStringList{"one", "two"}));
    }

    // The event about the own message can come before the request has even been made. Its
    // client_op_id marks the row as done, and the worker sends no POST for it.
    void theEchoClosesTheRow()
    {
        const QString key = send("hi");
        const QJsonObject echo{{"event_id", 5}, {"seq", 1}, {"client_op_id", key}, {"message", QJsonObject{{"id", 900}, {"chat_id", chat}}}};
        resultOf(client->sync.writer.tryRecord("message.sent", echo, {}));
        QCOMPARE(row(key).status, "done");
        resultOf(worker().tick());
        QVERIFY(service->requests("POST", "/v2/**").isEmpty());
    }

    void anotherAccountLeavesTheRowAsItIs()
    {
        auto &slow = service->on("POST", "/v2/chats/*/messages").once().hold();
        const QString key = send("hi");
        send("next");
        auto pass = worker().tick();
        QTRY_COMPARE(slow.waiting(), 1);
        // The account changes while the answer is on its way. The late answer is neither told nor
        // written to a row, so "hi" is still in flight when the first account returns, and "next"
        // hasn't been sent.
        client->switchTo(1);
        slow.release();
        resultOf(std::move(pass));
        QVERIFY(outcomes.isEmpty());
        client->switchTo(0);
        QCOMPARE(row(key).status, "in_flight");

        worker().start();                               // takes it up again, with the same key
        QTRY_COMPARE(outcomes.size(), 2);
        worker().stop();
        // "hi" was requested twice with one key and appears once.
        QCOMPARE(textsSeenBy(boris), (QStringList{"hi", "next"}));
    }

    void rowsThatMakeNoSenseEnd()
    {
        // Goes past OutboxService, which offers no such type. The row fails at the first pass,
        // because repeating it couldn't help.
        resultOf(outbox().enqueue(chat, "odd", "foo", {}));
        resultOf(worker().tick());
        QCOMPARE(row("odd").status, "failed");
        QCOMPARE(row("odd").lastError, "unknown opType \"foo\"");
        QCOMPARE(outcomes, QStringList{"foo failed unknown opType \"foo\""});
    }

    // A pass reads its rows at the start, so a row can be withdrawn while an earlier one is still
    // being sent. It has to be looked up again right before its own request.
    void aWithdrawnMessageIsNotSent()
    {
        auto &slow = service->on("POST", "/v2/chats/*/messages").once().hold();
        send("first");
        const QString key = send("second");
        auto pass = worker().tick();
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(outbox().withdraw(key));               // the pass has read its row already
        slow.release();
        resultOf(std::move(pass));
        QCOMPARE(textsSeenBy(boris), QStringList{"first"});
    }

    // Rows stay pending, with no attempt counted as failed, both while the capabilities are
    // unknown and when the service has named some that don't cover sending.
    void nothingIsSentBeforeTheServiceOffersIt()
    {
        client->sync.capabilities.reset();
        const QString key = send("hi");
        resultOf(worker().tick());
        QCOMPARE(row(key).status, "pending");
        service->setCapabilities({"read_v2"});
        resultOf(client->sync.capabilities.probe(client->api));
        resultOf(worker().tick());
        QCOMPARE(row(key).status, "pending");
    }

    // The first listener throws, yet the second is still called and the pass goes on. The function
    // that onComplete returns takes a listener out again, so the second text adds nothing to what
    // was heard.
    void aFailingListenerStopsNobody()
    {
        QString heard;
        worker().onComplete([](const DbOutboxData &, const OutboxResult &) { throw std::runtime_error("oops"); });
        const auto remove = worker().onComplete([&](const DbOutboxData &row, const OutboxResult &) { heard += row.status + ' '; });
        send("one");
        resultOf(worker().tick());
        QCOMPARE(heard, "pending ");                    // the row as it was before
        remove();
        send("two");
        resultOf(worker().tick());
        QCOMPARE(heard, "pending ");
    }

    // The places are tried from the inside out: the payload, the message in it, then the event
    // itself. The first one that has a value decides, even if it can't be read: "soon" gives no
    // time, although the event's own 10:03 would be readable. Each place has its own minute, so
    // the number shows which one was used.
    void theMessagesTimeIsFoundInTheAnswer_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("minute");                // -1 = none
        QTest::newRow("payload") << QByteArray(R"({"event":{"created_at":"2026-01-01T10:03:00Z","payload":{"created_at":"2026-01-01T10:01:00Z"}}})") << 1;
        QTest::newRow("message") << QByteArray(R"({"event":{"created_at":"2026-01-01T10:03:00Z","payload":{"message":{"created_at":"2026-01-01T10:02:00Z"}}}})") << 2;
        QTest::newRow("event") << QByteArray(R"({"event":{"created_at":"2026-01-01T10:03:00Z"}})") << 3;
        QTest::newRow("first one is no time") << QByteArray(R"({"event":{"created_at":"2026-01-01T10:03:00Z","payload":{"created_at":"soon"}}})") << -1;
        QTest::newRow("no event") << QByteArray(R"({"created_at":"2026-01-01T10:03:00Z"})") << -1;
    }

    void theMessagesTimeIsFoundInTheAnswer()
    {
        QFETCH(QByteArray, answer);
        QFETCH(int, minute);
        const auto time = OutboxResult::done(json::parseObject(answer)).messageCreatedAt();
        QCOMPARE(time ? time->time().minute() : -1, minute);
    }
};

QTEST_GUILESS_MAIN(OutboxWorkerTest)
#include "outbox_worker_test.moc"
