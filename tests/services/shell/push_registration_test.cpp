/*
 * Registers a device's push token for two signed-in accounts against a local service, with a
 * scripted port supplying the token. Before each test init() starts the service, signs in the
 * accounts, sets up the port and then creates the registration through build(). The tests trigger
 * it, move the manual clock and count the requests that arrived at "/device-token". Calling
 * build() again inside a test plays a restart: the registration is new, while the client and its
 * preferences stay.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/service.h"
#include "services/shell/push_registration.h"
#include "utils/json.h"

using namespace std::chrono_literals;

class PushRegistrationTest : public QObject
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<PushRegistration> m_registration;
    ScriptedPushPort m_port;
    QList<standin::Id> m_users;

    void build()
    {
        // The old registration is destroyed first, because plain assignment would construct the
        // new one while the old one still used the same port and preferences.
        m_registration.reset();
        m_registration = std::make_unique<PushRegistration>(m_port, m_client->api, m_client->device, m_client->accounts, m_client->preferences);
        m_registration->init();
    }
    QList<QJsonArray> named() const                         // the accounts in each registration
    {
        QList<QJsonArray> all;
        for (const standin::Request &request : m_service->requests("POST", "/device-token"))
            all << json::parseObject(request.body)["device_user_ids"].toArray();
        return all;
    }
    int sent() const { return int(m_service->requests("POST", "/device-token").size()); }

private slots:
    void init()
    {
        m_clock.emplace();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_client = std::make_unique<TestClient>(m_service->origin());
        m_users.clear();
        for (int slot = 0; slot < 2; ++slot) {
            m_users << m_service->addUser("Somebody");
            m_client->signIn(slot, m_service->issueToken(m_users.last()));
            m_client->accounts.remember(m_users.last(), "Somebody", {}, {}, {});
        }
        m_port.currentToken = "token";
        m_port.isFailing = false;
        build();
    }
    void cleanup()
    {
        // Torn down against the order of init(): the registration was handed parts of the client,
        // so it has to go before the client does.
        m_registration.reset();
        m_client.reset();
        m_service.reset();
        m_clock.reset();
    }

    void bindsEveryAccount()
    {
        resultOf(m_registration->registerToken());
        // One call makes two requests, and each names both accounts.
        QCOMPARE(named(), QList<QJsonArray>(2, json::array(m_users)));
        QCOMPARE(m_registration->lastRegisterOk(), true);
        resultOf(m_registration->unregisterToken(m_client->api.cachedToken()));
        QCOMPARE(m_service->requests("POST", "/device-token/remove").size(), 1);
    }

    void anEndedSessionStopsNobody()
    {
        // The rule holds for one request, so the first account gets 401 and the second a normal
        // answer. The 401 shows up in bindResults() but leaves nothing pending.
        m_service->on("POST", "/device-token").once().answer(401);
        resultOf(m_registration->registerToken());
        QCOMPARE(m_registration->lastRegisterOk(), true);
        QCOMPARE(m_registration->pendingTokenCount(), 0);
        QVERIFY(m_registration->bindResults()[m_users[0]].startsWith("ОШИБКА: "));
    }

    void failuresAreTriedAgainAlsoAfterARestart()
    {
        auto &refusal = m_service->on("POST", "/device-token").answer(500);
        resultOf(m_registration->registerToken());
        QCOMPARE(m_registration->pendingTokenCount(), 1);
        const int before = sent();
        // The retry is due after exactly 5 s: nothing at 4999 ms, and one millisecond later both
        // accounts' requests go out again, hence before + 2.
        m_clock->advance(4999ms);
        QCOMPARE(sent(), before);
        m_clock->advance(1ms);
        QVERIFY(waitUntil([&] { return sent() == before + 2; }));
        build();
        QCOMPARE(m_registration->pendingTokenCount(), 1);
        refusal.remove();
        m_clock->advance(5s);
        QVERIFY(waitUntil([&] { return m_registration->pendingTokenCount() == 0; }));
    }

    void anOldTokenIsForgotten()
    {
        // Neither key is the port's current "token". Of the two entries one is counted, as 5 is no
        // text, and after 5 s it is dropped without any registration being sent.
        m_client->preferences.setString("kolta.push.pending_tokens.v1", R"({"old": "android", "odd": 5})");
        build();
        QCOMPARE(m_registration->pendingTokenCount(), 1);
        m_clock->advance(5s);
        QVERIFY(waitUntil([&] { return m_registration->pendingTokenCount() == 0; }));
        QCOMPARE(sent(), 0);
    }
};

QTEST_GUILESS_MAIN(PushRegistrationTest)
#include "push_registration_test.moc"
