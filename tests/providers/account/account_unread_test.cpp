/*
 * Checks how unread messages are counted for an account that isn't active. Anna holds slot 0 and
 * Boris slot 1, where a message from Clara waits, so count(1) is the number looked at throughout.
 * The engine isn't started; the tests drive the watcher with refresh(), noteIncoming() and
 * start(), and compare its count with the questions the service received.
 */
#include "kit/passing_time.h"
#include "kit/shared_machine.h"

using namespace std::chrono_literals;

// What waits for the accounts that are not the active one.
class AccountUnreadTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    std::unique_ptr<SharedMachine> m_machine;
    QList<standin::Id> m_people;
    standin::Id m_chat = 0;                                 // Boris' with Clara

    AccountUnreadWatcher &unread() { return m_machine->all.unread; }
    // Counts the short question only. A count taken from the list at /chats doesn't show up here.
    int asked() const { return int(m_service->requests("GET", "/chats/unread-count").size()); }
    // Forced, it asks even if the last question was a moment ago. The result isn't checked, so a
    // refresh that doesn't end shows in the caller's comparison.
    void refresh(bool isForced = false)
    {
        const auto refreshing = unread().refresh(isForced);
        m_time->passUntil([&] { return refreshing.isReady(); });
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_people = {m_service->addUser("Anna"), m_service->addUser("Boris"), m_service->addUser("Clara")};
        m_chat = m_service->personalChat(m_people[1], m_people[2]);
        // Written before the machine exists, so a first refresh finds exactly 1.
        m_service->write(m_people[2], m_chat, "hello");
        m_machine = std::make_unique<SharedMachine>(*m_service, m_people.first(2));
    }
    void cleanup()
    {
        m_machine.reset();
        m_time.reset();
        m_service.reset();
    }

    // A number is cut to a whole one and kept from going below zero: 4.7 gives 4, -3 gives 0. With
    // a text or a 404 the chats are counted instead, which gives 3. A 503 or a broken body teaches
    // nothing, so the 7 stays.
    void theAnswerIsRead_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("count");                     // 7 was known before
        QTest::newRow("a number") << 200 << QByteArray(R"({"unread": 4.7})") << 4;
        QTest::newRow("below zero") << 200 << QByteArray(R"({"unread": -3})") << 0;
        QTest::newRow("a text") << 200 << QByteArray(R"({"unread": "5"})") << 3;
        QTest::newRow("no such call") << 404 << QByteArray("{}") << 3;
        QTest::newRow("refused") << 503 << QByteArray("{}") << 7;
        QTest::newRow("no JSON") << 200 << QByteArray("<p>") << 7;
    }

    void theAnswerIsRead()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        QFETCH(int, count);
        // Holds for one request. The next rule for the same path answers the second refresh.
        m_service->on("GET", "/chats/unread-count").once().answer(200, QByteArray(R"({"unread": 7})"));
        refresh();
        QCOMPARE(unread().count(1), 7);
        m_service->on("GET", "/chats/unread-count").answer(status, body);
        // Of this list only chat 3 counts. The channel, the muted group, the count given as text
        // and the entry that is no object add nothing, so the sum is 3.
        m_service->on("GET", "/chats").from(m_people[1]).answer(200, QByteArray(R"([
            {"id": 1, "type": "channel", "unread_count": 10}, {"id": 2, "type": "group", "is_muted": true, "unread_count": 5},
            {"id": 3, "type": "personal", "unread_count": 3}, {"id": 4, "type": "personal", "unread_count": "2"}, 5])"));
        // Forced, since the first refresh has only just asked.
        refresh(true);
        QCOMPARE(unread().count(1), count);
    }

    void hiddenChatsAreLeftOut()
    {
        const auto other = m_service->personalChat(m_people[1], m_people[0]);
        m_service->write(m_people[0], other, "one");
        // Boris has two unread messages and hides the chat with one of them. The service's total
        // can't leave that out, so the list is fetched, as Boris and marked as background,
        // although Anna is active.
        AccountPrefs(m_machine->client.preferences, AccountScope(1)).setStringList("hidden_chat_ids", {QString::number(m_chat)});
        refresh();
        QCOMPARE(unread().count(1), 1);
        QCOMPARE(asked(), 0);
        const auto request = m_service->requests("GET", "/chats").first();
        QCOMPARE(request.user, m_people[1]);
        QCOMPARE(request.header("X-Kolta-Background"), "1");
    }

    // Ten seconds after an answer an ordinary refresh asks nothing. Calling start() twice must not
    // double the rhythm: the 121 seconds bring one more question, 3 in all.
    void itAsksNowAndThen()
    {
        refresh();
        m_time->pass(10s);
        refresh();
        QCOMPARE(asked(), 1);
        refresh(true);
        QCOMPARE(asked(), 2);
        unread().start();
        unread().start();
        m_time->pass(121s, 1s);
        QCOMPARE(asked(), 3);
    }

    void onlyAKnownNumberRises()
    {
        QStringList told;
        connect(&unread(), &AccountUnreadWatcher::recounted, this, [&told](int slot, int before, int now) {
            told << QString("%1: %2 to %3").arg(slot).arg(before).arg(now);
        });
        // The first count goes from unknown to 1 and isn't announced. The second rises from 1 to 2
        // and is, the third stays at 2 and is silent.
        refresh();
        m_service->write(m_people[2], m_chat, "another");
        refresh(true);
        refresh(true);
        QCOMPARE(told, QStringList("1: 1 to 2"));
    }

    void aPushCountsAtOnce()
    {
        QVERIFY(!unread().anyUnread());
        unread().noteIncoming(1);
        QVERIFY(unread().anyUnread());
        QCOMPARE(asked(), 0);
        // The service can't answer, so the refresh has no number to replace the two pushes with,
        // one noted before it and one during it.
        m_service->on("GET", "/chats/unread-count").once().answer(503);
        const auto refreshing = unread().refresh();
        unread().noteIncoming(1);                           // a refresh that learns nothing doesn't forget it
        QVERIFY(m_time->passUntil([&] { return refreshing.isReady(); }));
        QCOMPARE(unread().count(1), 2);
    }

    void anotherAccountStartsAnew()
    {
        // Held across the reset, so its answer comes when the watcher has already begun anew.
        standin::Rule &slow = m_service->on("GET", "/chats/unread-count").once().hold();
        const auto refreshing = unread().refresh();
        QVERIFY(m_time->passUntil([&] { return slow.waiting() == 1; }));
        unread().reset();
        refresh();                                          // neither the pause nor the old question stand in its way
        QCOMPARE(unread().count(1), 1);
        // Makes the old answer recognizable: if it is counted on release it says 2, and the 1
        // shows that it was dropped.
        m_service->write(m_people[2], m_chat, "another");
        slow.release();
        QVERIFY(m_time->passUntil([&] { return refreshing.isReady(); }));
        QCOMPARE(unread().count(1), 1);
        // Without an account in slot 1 its number must no longer add to the whole.
        m_machine->client.accounts.forget(1);
        refresh(true);
        QVERIFY(!unread().anyUnread());
    }
};

QTEST_GUILESS_MAIN(AccountUnreadTest)
#include "account_unread_test.moc"
