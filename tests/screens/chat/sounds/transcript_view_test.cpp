#include "screens/chat/sounds/transcript_item.h"
#include "screens/home/home_window.h"
#include "service/domains/transcripts.h"
#include "service/samples/sound.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// What a voice message shows of its transcript.
class TranscriptViewTest : public QObject
{
    Q_OBJECT

private slots:
    void choosesWhatToShow_data()
    {
        QTest::addColumn<Transcript>("transcript");
        QTest::addColumn<TranscriptItem::Kind>("kind");
        QTest::newRow("nothing known") << Transcript() << TranscriptItem::Offer;
        QTest::newRow("asked") << Transcript{Transcript::Processing, u" "_s} << TranscriptItem::Waiting;
        QTest::newRow("growing") << Transcript{Transcript::Processing, u"При"_s} << TranscriptItem::Words;
        QTest::newRow("there") << Transcript{Transcript::Done, u"Привет"_s} << TranscriptItem::Words;
        QTest::newRow("only spaces") << Transcript{Transcript::Done, u"  "_s} << TranscriptItem::Silent;
        QTest::newRow("silent") << Transcript{Transcript::Empty} << TranscriptItem::Silent;
        QTest::newRow("failed") << Transcript{Transcript::Failed} << TranscriptItem::Failed;
        QTest::newRow("refused") << Transcript{Transcript::Unsupported} << TranscriptItem::Unsupported;
    }
    void choosesWhatToShow()
    {
        QFETCH(Transcript, transcript);
        QTEST(TranscriptItem::kindOf(transcript), "kind");
    }

    void estimates_data()
    {
        QTest::addColumn<int>("length");                    // of the message, in s
        QTest::addColumn<int>("whole");                     // time that it takes
        QTest::newRow("unknown") << 0 << 20;
        QTest::newRow("short") << 4 << 4;
        QTest::newRow("a minute") << 60 << 30;
        QTest::newRow("long") << 400 << 180;
    }
    void estimates()
    {
        QFETCH(int, length);
        QFETCH(int, whole);
        QCOMPARE(TranscriptItem::estimate(std::chrono::seconds(whole) / 2, length), 0.5);
        QCOMPARE(TranscriptItem::estimate(std::chrono::seconds(whole), length), 0.95);
    }

    void looks_data()
    {
        WindowLook::addTwoRows({900, 900}, QSize(400, 900));
    }
    void looks()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        QList<standin::Id> messages;
        for (int i = 0; i < 4; ++i)
            messages.append(service.sendFile(i % 2 ? anna : boris, chat, u"voice_%1.wav"_s.arg(i), standin::voice(i, 3), {{"is_voice", true}}));
        const auto partOf = [&](int i, const char *name) {
            const qint64 file = service.with([&](standin::World &world) { return world.message(messages[i]).attachments.first()["id"_L1].toInteger(); });
            return QLatin1StringView(name) + QString::number(file);
        };
        const QString longText = u"Мы выехали рано, по дороге заезжали на озеро. "_s.repeated(6);
        service.with([&](standin::World &world) {
            world.transcripts->course = standin::Transcripts::Never;
            world.transcripts->text = longText;
        });

        HomeWindow home(service, anna, WindowLook::ofRow());
        home.settings.setAutoTranscribe(false);
        home.openChat(chat);
        home.driver().item(partOf(3, "transcribe"));
        const auto picture = [&](const QString &name) {
            pass(600);
            home.driver().picture(u"transcripts-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
        };
        const auto becomes = [&](int i, Transcript::Status status) {
            home.driver().click(partOf(i, "transcribe"));
            return waitUntil([&] { return home.providers.all.transcripts.of(messages[i]).status == status; });
        };
        picture(u"1-offered"_s);
        service.on(u"POST"_s, u"/messages/*/transcribe"_s).once().answer(500);
        QVERIFY(becomes(0, Transcript::Failed));
        service.on(u"POST"_s, u"/messages/*/transcribe"_s).once().answer(404);
        QVERIFY(becomes(1, Transcript::Unsupported));
        QVERIFY(becomes(2, Transcript::Processing));
        picture(u"2-waiting"_s);
        service.passTime(1s);
        home.driver().item(partOf(2, "transcript"));
        picture(u"3-growing"_s);

        service.with([&](standin::World &world) { world.transcripts->course = standin::Transcripts::AtOnce; });
        QVERIFY(becomes(3, Transcript::Done));
        picture(u"4-there"_s);
        const qreal height = home.driver().item(partOf(3, "transcript")).height();
        home.driver().click(partOf(3, "foldTranscript"));
        picture(u"5-folded"_s);
        QVERIFY(home.driver().item(partOf(3, "transcript")).height() < height);
        home.driver().click(u"bubble%1"_s.arg(messages[3]), Qt::RightButton);
        home.driver().item(u"copyItem"_s);
        home.driver().click(u"copyItem"_s);
        QCOMPARE(home.stage.clipboard.text(), longText.trimmed());
    }
};

QTEST_MAIN(TranscriptViewTest)
#include "transcript_view_test.moc"
