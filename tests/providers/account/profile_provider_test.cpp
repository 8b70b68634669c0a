#include "kit/test_client.h"
#include "providers/account/profile_provider.h"
#include "service/service.h"

#include <QSignalSpy>

class ProfileProviderTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestClient> m_client;
    std::unique_ptr<ProfileProvider> m_profile;

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_client = std::make_unique<TestClient>(m_service->origin(), m_service->issueToken(m_service->addUser("Anna")));
        m_profile = std::make_unique<ProfileProvider>(m_client->api);
    }
    void cleanup()
    {
        m_profile.reset();
        m_client.reset();
        m_service.reset();
    }

    void changesAreAnsweredWithThePerson()
    {
        QSignalSpy changes(m_profile.get(), &ProfileProvider::changed);
        QCOMPARE(resultOf(m_profile->updateName("Anna M."))->name, "Anna M.");
        QCOMPARE(changes.size(), 2);
        QVERIFY(!m_profile->isLoading());
        QCOMPARE(resultOf(m_profile->updatePhoneHidden(false))->phoneHidden, false);
        QCOMPARE(resultOf(m_profile->updateSearchable(false))->isSearchable, false);
        QCOMPARE(resultOf(m_profile->updateBirthDate({1990, 3, 7}))->birthDate, QDate(1990, 3, 7));
        m_service->on("PUT", "/profile").answer(200, R"({"user": {"id": 5, "name": "Wrapped"}})");
        QCOMPARE(resultOf(m_profile->updateName("Anna"))->name, "Wrapped");
    }

    void tellsWhatWentWrong()
    {
        m_service->on("PUT", "/profile").once().answer(422, R"({"message": "Слишком длинное имя"})");
        QVERIFY(!resultOf(m_profile->updateName("Anna")));
        QCOMPARE(m_profile->error(), "Слишком длинное имя");
        m_service->stop();
        QVERIFY(!resultOf(m_profile->updateName("Anna")));
        QCOMPARE(m_profile->error(), "Ошибка: Нет связи с сервером");
        QCOMPARE(resultOf(m_profile->checkWaitCall())["status"], "error");
    }

    void theNextAccountHearsNothingOfIt()
    {
        auto &slow = m_service->on("PUT", "/profile").answer(422, R"({"message": "Слишком длинное имя"})").hold();
        const auto change = m_profile->updateName("Anna");
        QVERIFY(waitUntil([&] { return m_service->requests("PUT", "/profile").size() == 1; }));
        m_profile->forgetAccount();
        slow.release();
        QVERIFY(waitUntil([&] { return change.isReady(); }));
        QVERIFY(m_profile->error().isNull());

        auto &late = m_service->on("PUT", "/profile").hold();
        auto success = m_profile->updateName("Anna M.");
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        m_profile->forgetAccount();
        late.release();
        QVERIFY(!resultOf(std::move(success)));
    }

    void requestsForACodeBringAWord()
    {
        m_service->on("POST", "/profile/phone/*").answer(200, "{}");
        m_service->on("POST", "/profile/email/request-change").answer(200, R"({"message": "Проверьте почту"})");
        QVERIFY(resultOf(m_profile->requestEmailChange("a@example.org", "password")));
        QCOMPARE(m_profile->message(), "Проверьте почту");
        QVERIFY(resultOf(m_profile->requestPhoneSms("+79000000000")));
        QCOMPARE(m_profile->message(), "SMS отправлено");
        QCOMPARE(resultOf(m_profile->requestWaitCall("+79000000000")), "");
        QVERIFY(m_profile->message().isNull() && m_profile->error().isNull());
    }
};

QTEST_GUILESS_MAIN(ProfileProviderTest)
#include "profile_provider_test.moc"
