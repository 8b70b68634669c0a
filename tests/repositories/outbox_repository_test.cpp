#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "repositories/outbox_repository.h"

#include <QTemporaryDir>

using namespace std::chrono_literals;

class OutboxRepositoryTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<ManualClock> clock;
    QTemporaryDir home;
    std::unique_ptr<AccountDatabase> database;
    std::unique_ptr<OutboxRepository> outbox;

    qint64 add(const QString &op, const QString &type = "send_message", qint64 chat = 42)
    {
        return resultOf(outbox->enqueue(chat, op, type, QJsonObject{{"text", "hi"}}));
    }
    QString statusOf(const QString &op) { return resultOf(outbox->statusByClientOpId(op)); }

private slots:
    void init()
    {
        clock = std::make_unique<ManualClock>();
        database = std::make_unique<AccountDatabase>(home.filePath(QString::fromLatin1(QTest::currentTestFunction())));
        outbox = std::make_unique<OutboxRepository>(*database);
    }
    void cleanup()
    {
        outbox.reset();
        database.reset();
        clock.reset();
    }

    void dueRowsAreTheLowestTenThatWait()
    {
        for (int i = 0; i < 15; ++i)
            add(QString::number(i));
        resultOf(outbox->markInFlight(1));
        resultOf(outbox->markInFlight(2));
        resultOf(outbox->markRetry(1, "no answer", clock->now().addSecs(1), 2));
        resultOf(outbox->markDone(3));
        QCOMPARE(resultOf(outbox->dueRows()).first().id, 4);
        clock->advance(1s);
        const auto due = resultOf(outbox->dueRows());
        QCOMPARE(due.size(), 10);
        QCOMPARE(due.first().id, 2);
        QCOMPARE(due.first().attempts, 1);
        QCOMPARE(due.first().lastError, "no answer");
        QCOMPARE(due.last().id, 12);
    }

    void rowsInFlightAreReclaimedByAge()
    {
        resultOf(outbox->markInFlight(add("old")));
        clock->advance(20s);
        resultOf(outbox->markInFlight(add("young")));
        clock->advance(15s);
        QCOMPARE(resultOf(outbox->reclaimStaleInFlight(35s)), 1);
        QCOMPARE(statusOf("old"), "pending");
        QCOMPARE(statusOf("young"), "in_flight");
        QCOMPARE(resultOf(outbox->reclaimStaleInFlight()), 1);
        QCOMPARE(resultOf(outbox->dueRows()).size(), 2);
    }

    void onlyOldMessagesGoStale()
    {
        add("edit", "edit_message");
        add("old");
        clock->advance(2s);
        add("young");
        clock->advance(599s);
        QCOMPARE(resultOf(outbox->failStaleSends()), 1);
        QCOMPARE(statusOf("old"), "failed");
        QCOMPARE(statusOf("young"), "pending");
        QCOMPARE(statusOf("edit"), "pending");
    }

    void onlyWhatWasGivenUpComesBack()
    {
        const auto fail = [this](const QString &op, int status, const QString &type = "send_message") {
            const qint64 id = add(op, type);
            resultOf(outbox->markInFlight(id));
            QCOMPARE(resultOf(outbox->markFailed(status, "no", id)), 1);
        };
        add("old");
        clock->advance(2min);
        add("young");
        clock->advance(11min);
        QCOMPARE(resultOf(outbox->failStaleSends()), 2);
        fail("signed out", 401);
        fail("refused", 403);
        fail("refused clear", 403, "clear_chat");
        const auto waiting = add("waiting");
        resultOf(outbox->markInFlight(waiting));
        resultOf(outbox->markRetry(3, "HTTP 500: oops", clock->now().addSecs(60), waiting));
        QCOMPARE(resultOf(outbox->kickRetriesNow()), 1);
        QCOMPARE(resultOf(outbox->dueRows()).size(), 1);
        clock->advance(18min);
        QCOMPARE(resultOf(outbox->retryFailedNow()), 2);
        QCOMPARE(statusOf("signed out"), "pending");
        QCOMPARE(resultOf(outbox->dueRows()).first().clientOpId, "young");
        QVERIFY(resultOf(outbox->dueRows()).first().lastError.isNull());

        QCOMPARE(resultOf(outbox->retryNowByClientOpId("waiting")), 0);
        QCOMPARE(resultOf(outbox->retryNowByClientOpId("old")), 1);
        QCOMPARE(statusOf("old"), "pending");
        QVERIFY(statusOf("unknown").isNull());
    }

    // Its event came before the answer, which was given up.
    void whatIsDoneStaysDone()
    {
        const auto id = add("op");
        resultOf(outbox->markInFlight(id));
        resultOf(outbox->markDone(id));
        QCOMPARE(resultOf(outbox->markRetry(1, "time limit exceeded", clock->now(), id)), 0);
        QCOMPARE(resultOf(outbox->markFailed(403, "late", id)), 0);
        QCOMPARE(statusOf("op"), "done");
    }

    void nothingWaitsForAClockThatWasSetBack()
    {
        add("pending");
        const auto id = add("retry");
        resultOf(outbox->markInFlight(id));
        resultOf(outbox->markRetry(6, "no answer", clock->now().addSecs(60), id));
        QCOMPARE(resultOf(outbox->dueRows()).size(), 1);
        clock->set(clock->now().addSecs(-3600));
        QCOMPARE(resultOf(outbox->dueRows()).size(), 2);
        QCOMPARE(resultOf(outbox->markInFlight(id)), 1);
        clock->set(clock->now().addSecs(-3600));            // and the program was killed meanwhile
        QCOMPARE(resultOf(outbox->reclaimStaleInFlight()), 1);
        QCOMPARE(statusOf("retry"), "pending");
    }

    void aWithdrawnRowStaysAway()
    {
        const auto id = add("op");
        QCOMPARE(resultOf(outbox->withdraw("op")), "pending");
        QVERIFY(resultOf(outbox->withdraw("op")).isNull());
        QCOMPARE(resultOf(outbox->markRetry(1, "late", clock->now(), id)), 0);
        QVERIFY(resultOf(outbox->dueRows()).isEmpty());
    }

    void operationIdsAreRandomUuids()
    {
        const QRegularExpression version4("^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$");
        QSet<QString> ids;
        for (int i = 0; i < 200; ++i) {
            ids.insert(OutboxRepository::newOpId());
            QVERIFY(version4.match(OutboxRepository::newOpId()).hasMatch());
        }
        QCOMPARE(ids.size(), 200);
    }
};

QTEST_GUILESS_MAIN(OutboxRepositoryTest)
#include "outbox_repository_test.moc"
