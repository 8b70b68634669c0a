/*
 * Drives a client against a service run by the test and checks when a refused request ends the
 * session. A 401 on an ordinary request makes the client ask GET /me, and the session ends when
 * that is refused as well. The tests count those checks and the sessionEnded signals while they
 * move time by hand. Clock, service and client are made anew for each test and share m_token.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/service.h"

#include <QTest>

using namespace std::chrono_literals;

class ApiSessionTest : public QObject
{
    Q_OBJECT
private slots:
    void init()
    {
        m_clock = std::make_unique<ManualClock>();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_token = m_service->issueToken(m_service->addUser("Анна"));
        m_program = std::make_unique<TestClient>(m_service->origin(), m_token);
        m_endings = 0;
        connect(&m_program->api, &ApiService::sessionEnded, this, [this] { ++m_endings; });
    }

    void cleanup()
    {
        // Taken down in the reverse order of init: the client goes before the service it talks to,
        // and the clock last.
        m_program.reset();
        m_service.reset();
        m_clock.reset();
    }

    void aConfirmedRefusalEndsTheSessionOnce()
    {
        m_service->endToken(m_token);
        // Both requests are under way before either is awaited, so two refusals have to share one
        // check and one ending.
        auto chats = m_program->api.get("/chats");
        auto contacts = m_program->api.get("/contacts");
        failureOf<ApiException>(std::move(chats));
        failureOf<ApiException>(std::move(contacts));
        QTRY_COMPARE(m_endings, 1);
        QVERIFY(resultOf(m_program->api.token()).isNull());
        QVERIFY(!resultOf(m_program->secrets.read("auth_token")));
        failureOf<ApiException>(m_program->api.get("/chats"));
        settle();
        QCOMPARE(checks(), 1);
        QCOMPARE(m_endings, 1);
    }

    void aGoodCheckHoldsForFifteenSeconds()
    {
        // /chats refuses while the token itself stays valid, so the check on /me succeeds and the
        // session goes on.
        m_service->on("GET", "/chats").answer(401);
        refuseOne();
        QTRY_COMPARE(checks(), 1);
        settle();
        // At 14 s the good check still covers a new refusal; at 14 + 1 = 15 s the next refusal is
        // checked again.
        m_clock->advance(14s);
        refuseOne();
        QCOMPARE(checks(), 1);
        m_clock->advance(1s);
        refuseOne();
        QTRY_COMPARE(checks(), 2);
        QCOMPARE(m_endings, 0);
        QCOMPARE(resultOf(m_program->api.token()), m_token);
    }

    void aFreshSignInIsNotDoubted()
    {
        // The token is really dead, so a check would end the session: none comes at 4 s, and at 4
        // + 1 = 5 s it does.
        m_service->endToken(m_token);
        m_program->api.resetLogoutFlag();
        m_clock->advance(4s);
        refuseOne();
        QCOMPARE(checks(), 0);
        m_clock->advance(1s);
        refuseOne();
        QTRY_COMPARE(m_endings, 1);
    }

    void nothingElseSignsAnybodyOut_data()
    {
        // The rows are built before init has run, so the functions reach m_service and m_program
        // through this when the test calls them.
        QTest::addColumn<std::function<void()>>("prepare");
        QTest::newRow("the check fails otherwise")
            << std::function<void()>([this] { m_service->on("GET", "/me").answer(500); });
        QTest::newRow("signed out already") << std::function<void()>([this] { m_program->api.setSignedOut(); });
        QTest::newRow("nobody is signed in")
            << std::function<void()>([this] { resultOf(m_program->api.setToken(QString())); });
        QTest::newRow("another account meanwhile") << std::function<void()>([this] {
            m_service->on("GET", "/me").answer(401).then([this] {
                m_program->signIn(1, m_service->issueToken(m_service->addUser("Борис")));
            });
        });
    }

    void nothingElseSignsAnybodyOut()
    {
        QFETCH(std::function<void()>, prepare);
        m_service->on("GET", "/chats").answer(401);
        prepare();
        // Read after prepare, because a row may itself change the stored token.
        const auto stored = resultOf(m_program->secrets.read("auth_token"));
        refuseOne();
        QCOMPARE(m_endings, 0);
        QCOMPARE(resultOf(m_program->secrets.read("auth_token")), stored);
    }

private:
    void refuseOne()
    {
        QCOMPARE(failureOf<ApiException>(m_program->api.get("/chats")).status, 401);
        settle();
    }
    int checks() const { return int(m_service->requests("GET", "/me").size()); }
    // Whatever is under way is over when a later exchange has come back.
    void settle() { resultOf(m_program->api.fetchLinkPreview("https://example.org")); }

    std::unique_ptr<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_program;
    QString m_token;
    int m_endings = 0;
};

QTEST_GUILESS_MAIN(ApiSessionTest)
#include "api_session_test.moc"
