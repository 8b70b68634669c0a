#include "providers/chat/uploads/media_uploads.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/media/honeycomb_player.h"
#include "service/samples/picture.h"

#include <QProcess>

using namespace Qt::StringLiterals;

// Round videos as people see and hear them in a chat.
class RoundVideoTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QTemporaryDir m_files;

    QString film(int seconds)
    {
        const QString path = m_files.filePath(u"round%1.mp4"_s.arg(seconds));
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", u"testsrc=size=240x240:rate=5:duration=%1"_s.arg(seconds), path});
        ffmpeg.waitForFinished();
        return path;
    }
    QString still()
    {
        QFile file(m_files.filePath(u"still.png"_s));
        (void)file.open(QIODevice::WriteOnly);
        file.write(standin::picture(4, 240, 240));
        return file.fileName();
    }
    static HoneycombPlayer *circle(HomeWindow &home, qint64 message)
    {
        return static_cast<HoneycombPlayer *>(home.driver().find(u"roundVideo%1"_s.arg(message)));
    }

private slots:
    void init()
    {
        begin();
        m_service->write(m_boris, m_chat, u"Смотри, как у нас сегодня"_s);
    }
    void cleanup() { end(); }

    void playsOneAtATime_data()
    {
        WindowLook::addTwoRows({900, 900});
    }
    void playsOneAtATime()
    {
        TestAccount boris(*m_service, m_boris);
        boris.mediaTools.thumbnail = still();
        boris.open();
        const auto sent = [&] {
            MessageList rounds = boris.chats().messages().getMessages(m_chat);
            rounds.removeIf([](const MessagePtr &message) { return !message->honeycomb || message->isTemporary(); });
            return rounds;
        };
        for (int i = 0; i < 2; ++i) {                       // the second one mustn't end while a busy machine holds the test up
            boris.chats().uploads().sendHoneycombInBubble(m_chat, film(2 + 58 * i), 2 + 58 * i);
            QVERIFY(waitUntil([&] { return sent().size() == i + 1; }));
        }
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        home.openChat(m_chat);
        const qint64 first = sent()[0]->id, second = sent()[1]->id;
        QVERIFY(waitUntil([&] { return circle(home, first) && circle(home, second); }));
        pass(500);
        home.driver().picture(u"round-video-%1"_s.arg(QTest::currentDataTag()));

        home.driver().click(u"roundVideo%1"_s.arg(second));
        QVERIFY(waitUntil([&] { return circle(home, second)->isPlaying() && circle(home, second)->played() > 0; }));
        QVERIFY(waitUntil([&] { return circle(home, second)->width() == 380; }));
        home.driver().picture(u"round-video-playing-%1"_s.arg(QTest::currentDataTag()));

        // The shorter one takes over, and comes to rest at its beginning.
        QVERIFY(waitUntil([&] { return circle(home, first); }));
        home.driver().click(u"roundVideo%1"_s.arg(first));
        QVERIFY(waitUntil([&] { return circle(home, first)->isPlaying(); }));
        QVERIFY(!circle(home, second)->isPlaying());
        QVERIFY(circle(home, second)->played() > 0);
        QVERIFY(waitUntil([&] { return !circle(home, first)->isPlaying(); }));
        QVERIFY(waitUntil([&] { return circle(home, first)->played() == 0 && circle(home, first)->width() == 200; }));

        home.driver().click(u"roundVideo%1"_s.arg(first));
        QVERIFY(waitUntil([&] { return circle(home, first)->isPlaying(); }));
        home.stage.window->showMinimized();
        QVERIFY(!circle(home, first)->isPlaying());
    }

    void staysSilentWhenItComesUnseen()
    {
        TestAccount boris(*m_service, m_boris);
        boris.mediaTools.thumbnail = still();
        boris.open();
        boris.chats().uploads().sendHoneycombInBubble(m_chat, film(5), 5);
        QVERIFY(boris.areSent(m_chat, 2));
        const qint64 message = boris.chats().messages().getMessages(m_chat).last()->id;
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return circle(home, message); }));
        HoneycombPlayer &video = *circle(home, message);
        auto &late = m_service->on("GET", "/media/**").when([](const standin::Request &request) { return request.path.endsWith(u".mp4"); }).hold();
        home.driver().click(video.objectName());
        QVERIFY(waitUntil([&] { return late.waiting() > 0; }));
        home.stage.window->hide();
        home.stage.window->show();                          // its picture needs one, the user may be elsewhere
        late.remove();
        late.release();
        QVERIFY(waitUntil([&] { return video.isReady(); }));
        pass(300);
        QVERIFY(!video.isPlaying() && !video.player()->state().isPlaying);
        home.driver().click(video.objectName());
        QVERIFY(waitUntil([&] { return video.isPlaying(); }));
        home.stage.look.attendance.setBehindLock(true);
        QVERIFY(!video.isPlaying());
        home.stage.look.attendance.setBehindLock(false);
        home.driver().click(video.objectName());
        QVERIFY(waitUntil([&] { return video.isPlaying(); }));
        home.stage.look.keyboardFocus.setCover(home.stage.window->contentItem());         // the program's own lock
        QVERIFY(!video.isPlaying());
    }

    void showsAnUploadThatFails()
    {
        HomeWindow home(*m_service, m_anna, {500, 700});
        home.openChat(m_chat);
        home.account.mediaTools.thumbnail = still();
        m_service->on("POST", "/messages/honeycomb").once().answer(422, R"({"message": "Not now"})");
        home.account.chats().uploads().sendHoneycombInBubble(m_chat, film(2), 2);
        const auto last = [&] { return home.account.chats().messages().getMessages(m_chat).last(); };
        QVERIFY(waitUntil([&] { return last()->honeycomb && last()->status == MessageStatus::failed && circle(home, last()->id); }));
        pass(400);
        home.driver().picture("round-video-failed");
        home.driver().click(u"roundVideo%1"_s.arg(last()->id));
        QVERIFY(waitUntil([&] { return !last()->isTemporary(); }));
        QVERIFY(waitUntil([&] { return circle(home, last()->id); }));
        QVERIFY(!circle(home, last()->id)->isPlaying());
    }
};

QTEST_MAIN(RoundVideoTest)
#include "round_video_test.moc"
