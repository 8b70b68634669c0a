/*
 * Runs a NicknameProvider against a local service and checks which names it holds, what it sends
 * and what it does with late or failed answers. init() gives each test a fresh service, client and
 * provider. The tests script answers with on(), hold one back with hold() and let it go with
 * release(), so the order of events is fixed and not left to chance.
 */
#include "kit/test_client.h"
#include "providers/chat/people/nickname_provider.h"
#include "service/service.h"

class NicknameProviderTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<NicknameProvider> m_names;
    standin::Id m_boris = 0;

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_boris = m_service->addUser("Boris");
        m_client = std::make_unique<TestClient>(m_service->origin(), m_service->issueToken(m_service->addUser("Anna")));
        m_names = std::make_unique<NicknameProvider>(m_client->api);
    }

    void cleanup()
    {
        // The provider works on the api of the client, and the client talks to the service, so
        // they go in the reverse order of their making.
        m_names.reset();
        m_client.reset();
        m_service.reset();
    }

    void aNameLastsUntilItIsTakenAway()
    {
        QCOMPARE(m_names->displayName(m_boris, "Boris"), "Boris");
        resultOf(m_names->setNickname(m_boris, " Borya "));
        m_names->clear();
        QVERIFY(!m_names->hasNickname(m_boris));
        resultOf(m_names->load());
        // The second load must find the names there and send nothing, so the count below stays at
        // 1.
        resultOf(m_names->load());
        QCOMPARE(m_service->requests("GET", "/contacts/nicknames").size(), 1);
        QCOMPARE(m_names->displayName(m_boris, "Boris"), "Borya");

        m_service->on("PUT", "/contacts/*/nickname").once().answer(500);
        QVERIFY_EXCEPTION_THROWN(resultOf(m_names->setNickname(m_boris, "Bob")), ApiException);
        m_service->on("DELETE", "/contacts/*/nickname").once().answer(500);
        // A name of white space alone goes out as a DELETE. While that is refused, the old name
        // stays.
        QVERIFY_EXCEPTION_THROWN(resultOf(m_names->setNickname(m_boris, " \t")), ApiException);
        QVERIFY(m_names->hasNickname(m_boris));
        resultOf(m_names->setNickname(m_boris, " \t"));
        QVERIFY(!m_names->hasNickname(m_boris));
        // The two are "Borya" and the refused "Bob".
        QCOMPARE(m_service->requests("PUT", "/**").size(), 2);
        QCOMPARE(m_names->displayName(m_boris, "Boris"), "Boris");
    }

    void unreadableEntriesAreSkippedAndAFailedLoadIsRepeated()
    {
        m_service->on("GET", "/contacts/nicknames").answer(200, R"({"7":"Vera","x":"No","8":5})");
        // The once() answer is used before the standing one: the first load meets the 500 and ends
        // without throwing, the second gets the list. There "x" is no id and 5 is no name, so only
        // 7 remains.
        m_service->on("GET", "/contacts/nicknames").once().answer(500);
        resultOf(m_names->load());
        QVERIFY(!m_names->hasNickname(7));
        resultOf(m_names->load());
        QCOMPARE(m_names->nickname(7), "Vera");
        QVERIFY(!m_names->hasNickname(8));
    }

    void aNameGivenWhileTheyLoadStays()
    {
        auto &slow = m_service->on("GET", "/contacts/nicknames").once().answer(200, "{}").hold();
        auto loading = m_names->load();
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(m_names->setNickname(m_boris, "Borya"));
        // The empty list arrives after the name was set and must not wipe it.
        slow.release();
        resultOf(std::move(loading));
        QCOMPARE(m_names->nickname(m_boris), "Borya");
    }

    void nothingIsAskedAgainForNobody()
    {
        auto &slow = m_service->on("GET", "/contacts/nicknames").answer(503).hold();
        auto loading = m_names->load();
        QTRY_COMPARE(slow.waiting(), 1);
        m_names.reset();
        slow.release();
        resultOf(std::move(loading));
        // Neither the late 503 nor this signal may start another request once the provider is
        // gone.
        emit m_client->api.answering();
        QCOMPARE(slow.count(), 1);
    }

    void anotherAccountLoadsItsOwn()
    {
        auto &slow = m_service->on("GET", "/contacts/nicknames").once().answer(200, R"({"7":"Old"})").hold();
        auto old = m_names->load();
        QTRY_COMPARE(slow.waiting(), 1);
        m_names->clear();
        m_service->on("GET", "/contacts/nicknames").answer(200, R"({"7":"New"})");
        resultOf(m_names->load());
        // The answer for the old account comes last and must not replace "New".
        slow.release();
        resultOf(std::move(old));
        QCOMPARE(m_names->nickname(7), "New");
    }
};

QTEST_GUILESS_MAIN(NicknameProviderTest)
#include "nickname_provider_test.moc"
