#include "painters/level_bars.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_provider.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/sounds/sound_file.h"
#include "screens/home/home_window.h"

#include <QProcess>

using namespace Qt::StringLiterals;

// Voice messages and music in a chat.
class SoundsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_files;

    QString sound(const QString &name, int seconds)
    {
        const QString path = m_files.filePath(name);
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", u"sine=duration=%1"_s.arg(seconds), path});
        ffmpeg.waitForFinished();
        return path;
    }

private slots:
    void drawsWaves_data()
    {
        QTest::addColumn<QList<qreal>>("wave");
        QTest::addColumn<qreal>("first");
        QTest::addColumn<qreal>("middle");                  // the 41st of 80
        QTest::addColumn<qreal>("last");
        QTest::newRow("one value") << QList<qreal>{0.4} << 0.4 << 0.4 << 0.4;
        QTest::newRow("stretched") << QList<qreal>{0, 0.79} << 0.0 << 0.4 << 0.79;
        QList<qreal> many(160, 0.1);
        many[1] = 0.9;
        many[80] = 0.5;
        QTest::newRow("the loudest count") << many << 0.9 << 0.5 << 0.1;
    }
    void drawsWaves()
    {
        QFETCH(QList<qreal>, wave);
        const QList<qreal> drawn = resampled(wave);
        QCOMPARE(drawn.size(), 80);
        QTEST(drawn.first(), "first");
        QTEST(drawn[40], "middle");
        QTEST(drawn.last(), "last");
    }

    void drawsBars_data()
    {
        QTest::addColumn<int>("levels");
        QTest::addColumn<int>("bars");
        QTest::addColumn<qreal>("gap");
        QTest::addColumn<int>("tallest");                   // bar; the level of sample 100 is 1
        QTest::newRow("few") << 10 << 10 << 4.0 << -1;
        QTest::newRow("many") << 200 << 48 << (200 - 96) / 47.0 << 24;
    }
    void drawsBars()
    {
        QFETCH(int, levels);
        QFETCH(int, bars);
        QFETCH(int, tallest);
        QList<qreal> values(levels, 0);
        if (levels > 100)
            values[100] = 1;
        const QList<QRectF> drawn = LevelBars::bars(values, {200, 30});
        QCOMPARE(drawn.size(), bars);
        QTEST(drawn[1].left() - drawn[0].right(), "gap");
        QCOMPARE(drawn.first().left(), 200 - drawn.last().right());
        for (int i = 0; i < bars; ++i)
            QCOMPARE(drawn[i].height(), i == tallest ? 30 : 0.05 * 28 + 2);
    }

    void namesMusic()
    {
        QCOMPARE(SoundFile::nameOf("my_song-final.v2.mp3"), "my song final.v2");
        QCOMPARE(SoundFile::nameOf(".hidden"), ".hidden");
        QCOMPARE(SoundFile::nameOf({}), "Audio");
    }

    void playsOneAfterTheOther_data()
    {
        WindowLook::addTwoRows();
    }
    void playsOneAfterTheOther()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        TestAccount other(service, boris);
        other.open();
        const auto messages = [&] { return other.chats().messages().getMessages(chat); };
        const auto send = [&](const QString &name, int seconds, const QString &type) {
            const int before = int(messages().size());
            const QString path = sound(name, seconds);
            other.chats().uploads().sendMediaInBubble({.chatId = chat, .filePath = path, .attachmentType = type,
                                                       .fileSize = QFileInfo(path).size(), .fileName = name, .uploadType = type});
            return other.areSent(chat, before + 1);         // the service orders them as they arrive
        };
        QVERIFY(send("voice_1.wav", 4, "voice"));
        QVERIFY(send("voice_2.wav", 1, "voice"));
        QVERIFY(send("evening_song.mp3", 1, "audio"));

        HomeWindow home(service, anna, WindowLook::ofRow());
        home.openChat(chat);
        const qint64 first = messages()[0]->attachments.first().id, last = messages()[2]->attachments.first().id;
        home.driver().click(u"playSound%1"_s.arg(first));
        AudioProvider &audio = home.providers.all.audio;
        QVERIFY(waitUntil([&] { return audio.position() > 500; }));
        QCOMPARE(audio.attachmentId(), first);
        home.driver().picture(u"sounds-%1"_s.arg(QTest::currentDataTag()));
        home.driver().click("miniPlayerButton");
        QVERIFY(waitUntil([&] { return !audio.isPlaying(); }));
        home.driver().click(u"playSound%1"_s.arg(first));
        QVERIFY(waitUntil([&] { return audio.attachmentId() == last; }));
        QCOMPARE(home.driver().item("miniPlayerTitle").property("text").toString(), "evening song");
        QVERIFY(waitUntil([&] { return audio.attachmentId() == 0; }));                  // a while after the last
    }
};

QTEST_MAIN(SoundsTest)
#include "sounds_test.moc"
