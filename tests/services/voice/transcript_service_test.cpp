#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "service/domains/transcripts.h"
#include "service/samples/sound.h"
#include "service/world/world.h"
#include "services/transport/web_socket_service.h"
#include "services/voice/transcript_service.h"

using namespace std::chrono_literals;

// The transcripts of Boris's voice messages at Anna's.
class TranscriptServiceTest : public QObject
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<TestAccount> m_anna;
    std::unique_ptr<TranscriptService> m_transcripts;
    standin::Id m_boris = 0, m_chat = 0, m_message = 0;

    void begin()
    {
        m_transcripts.reset();
        ChatEngine &engine = *m_anna->engine;
        m_transcripts = std::make_unique<TranscriptService>(engine.api, engine.database, engine.socket);
        resultOf(m_transcripts->init());
    }
    Transcript known() { return m_transcripts->of(m_message); }
    bool becomes(Transcript::Status status)
    {
        return waitUntil([=, this] { return known().status == status; });
    }
    standin::Id speak() { return m_service->sendFile(m_boris, m_chat, "voice_1.wav", standin::voice(1, 1), {{"is_voice", true}}); }
    void choose(standin::Transcripts::Course course)
    {
        m_service->with([=](standin::World &world) { world.transcripts->course = course; });
    }
    void tell(const QJsonObject &state)
    {
        QJsonObject data = state;
        data["message_id"] = m_message;
        m_service->sendToUser(m_anna->user, "message.transcript", data);
    }

private slots:
    void init()
    {
        m_clock.emplace();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        const standin::Id anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(anna, m_boris);
        m_message = speak();
        m_anna = std::make_unique<TestAccount>(*m_service, anna);
        m_anna->open();
        begin();
    }
    void cleanup()
    {
        m_transcripts.reset();
        m_anna.reset();
        m_service.reset();
        m_clock.reset();
    }

    void growsAndIsKept()
    {
        m_transcripts->request(m_message, m_chat);
        QCOMPARE(known(), Transcript{Transcript::Processing});
        QVERIFY(waitUntil([&] { return m_service->requests("POST", "/messages/*/transcribe").size() == 1; }));
        m_service->passTime(1s);
        QVERIFY(waitUntil([&] { return known().hasAnyText(); }));
        QCOMPARE(known().progress, 0.45);
        QVERIFY(!known().hasText());
        m_service->passTime(2s);
        QVERIFY(becomes(Transcript::Done));
        const Transcript whole = known();
        QVERIFY(whole.hasText());
        begin();
        QCOMPARE(known().text, whole.text);
        resultOf(m_anna->engine->database.clearAll());
        QCOMPARE(known(), Transcript());
    }

    void asksUntilItIsThere()
    {
        choose(standin::Transcripts::Never);
        m_service->events("message.transcript").leaveOut();
        m_transcripts->request(m_message, m_chat);
        const auto asked = [&] { return m_service->requests("GET", "/messages/*/transcript").size(); };
        const auto pass = [&](std::chrono::seconds time) {
            for (std::chrono::seconds passed{0}; passed < time; passed += 2s) {
                m_clock->advance(2s);
                rest();
            }
        };
        QVERIFY(waitUntil([&] { return m_service->requests("POST", "/messages/*/transcribe").size() == 1; }));
        rest();                                             // its answer arrives
        pass(30s);
        QCOMPARE(asked(), 15);
        pass(32s);                                          // every 6 s, after a pause
        QCOMPARE(asked(), 20);
        QCOMPARE(known().status, Transcript::Processing);
        m_clock->advance(11min);
        QCOMPARE(known().status, Transcript::Failed);
    }

    // The last word has been said: nothing that was on its way changes it.
    void keepsTheLastWord_data()
    {
        QTest::addColumn<QString>("late");
        for (const char *late : {"answer", "refusal", "poll", "event"})
            QTest::newRow(late) << late;
    }
    void keepsTheLastWord()
    {
        QFETCH(QString, late);
        choose(standin::Transcripts::Never);
        const bool isPoll = late == "poll";
        auto &rule = isPoll ? m_service->on("GET", "/messages/*/transcript") : m_service->on("POST", "/messages/*/transcribe");
        if (late == "refusal")
            rule.answer(500);
        if (late != "event")
            rule.hold();
        m_transcripts->request(m_message, m_chat);
        if (isPoll) {
            QVERIFY(waitUntil([&] { return m_service->requests("POST", "/messages/*/transcribe").size() == 1; }));
            rest();
            m_clock->advance(2s);
        }
        if (late != "event")
            QVERIFY(waitUntil([&] { return rule.waiting() == 1; }));
        tell({{"status", "done"}, {"text", "Всё"}});
        QVERIFY(becomes(Transcript::Done));
        if (late == "event")
            tell({{"status", "processing"}, {"progress", 0.9}});
        else
            rule.release();
        rest();
        m_clock->advance(13min);
        QCOMPARE(known().status, Transcript::Done);
        QCOMPARE(known().text, "Всё");
    }

    void keepsNothingOfADeletedMessage()
    {
        choose(standin::Transcripts::Never);
        m_transcripts->request(m_message, m_chat);
        QVERIFY(waitUntil([&] { return m_service->requests("POST", "/messages/*/transcribe").size() == 1; }));
        m_transcripts->noteDeleted(m_message);
        tell({{"status", "done"}, {"text", "Всё"}});
        QVERIFY(becomes(Transcript::Done));
        begin();
        QCOMPARE(known(), Transcript());
    }

    void canBeRefused_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<bool>("isFinal");
        for (const int status : {403, 404, 422, 501})
            QTest::addRow("%d", status) << status << true;
        QTest::newRow("500") << 500 << false;
    }
    void canBeRefused()
    {
        QFETCH(int, status);
        QFETCH(bool, isFinal);
        m_service->on("POST", "/messages/*/transcribe").once().answer(status);
        m_transcripts->request(m_message, m_chat);
        QVERIFY(becomes(isFinal ? Transcript::Unsupported : Transcript::Failed));
        choose(standin::Transcripts::AtOnce);
        m_transcripts->request(m_message, m_chat);
        QVERIFY(becomes(Transcript::Done));
    }

    void asksForFewByItself()
    {
        choose(standin::Transcripts::AtOnce);
        QList<standin::Id> messages;
        for (int i = 0; i < 41; ++i)
            messages.append(speak());
        for (const standin::Id message : messages)
            m_transcripts->autoRequest(message, m_chat);
        const auto asked = [&] { return m_service->requests("POST", "/messages/*/transcribe").size(); };
        m_clock->advance(449ms);
        QCOMPARE(m_transcripts->of(messages[0]).status, Transcript::None);
        m_clock->advance(1ms);
        QCOMPARE(m_transcripts->of(messages[0]).status, Transcript::Processing);
        QCOMPARE(m_transcripts->of(messages[1]).status, Transcript::None);
        for (int i = 0; i < 50; ++i)
            m_clock->advance(450ms);
        QVERIFY(waitUntil([&] { return m_transcripts->of(messages[39]).status == Transcript::Done; }));
        QCOMPARE(asked(), 40);
        QCOMPARE(m_transcripts->of(messages[40]).status, Transcript::None);
        m_transcripts->request(messages[40], m_chat);       // the user may still ask
        QVERIFY(waitUntil([&] { return m_transcripts->of(messages[40]).status == Transcript::Done; }));
    }
};

QTEST_GUILESS_MAIN(TranscriptServiceTest)
#include "transcript_service_test.moc"
