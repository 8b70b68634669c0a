/*
 * Drives the recorder of round videos by mouse and keyboard in a window, with scripted cameras and
 * a service run by the test. init() starts the service with one message in the chat; each test
 * then builds its window through open() or openAndWait(), and usually presses the ring with hold()
 * before it lets go, slides or interrupts. The outcome is read from the items on screen, from the
 * upload tasks and from cameras().done, the log of what the cameras were told. Much of it comes
 * later than the input that causes it, hence the many polling checks.
 */
#include "models/upload_task.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_focus.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "service/world/world.h"
#include "widgets/pages/navigator.h"

#include <QKeyEvent>

using namespace Qt::StringLiterals;

// Round videos are recorded over an open chat.
class RoundRecorderTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QQuickWindow &window() { return *m_home->stage.window; }
    ScriptedCameras &cameras() { return m_home->account.machine.cameras; }
    bool isOpen() { return driver().find(u"honeycombRecorder"_s); }
    QString time() { return driver().item(u"roundVideoTime"_s).property("text").toString(); }
    // Tests read this point before they press and keep using it, so that slides and releases are
    // offsets from where the press began.
    QPoint ring() { return driver().placeOf(u"recordRing"_s).toPoint(); }
    // Null as long as no upload is queued; otherwise only the first task is looked at.
    const UploadTask *sent()
    {
        const QList<UploadTask *> tasks = m_home->account.chats().uploads().tasks();
        return tasks.isEmpty() ? nullptr : tasks.first();
    }
    // Doesn't wait for a live picture, so it also serves where there is no camera at all.
    void open(const QList<CameraInfo> &list = {ScriptedCameras::back(), ScriptedCameras::front()}, QSize size = {900, 640})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, size);
        cameras().cameras = list;
        m_home->openChat(m_chat);
        driver().item(u"chatScreen"_s).setProperty("showsRoundRecorder", true);
    }
    void openAndWait(QSize size = {900, 640})
    {
        open({ScriptedCameras::back(), ScriptedCameras::front()}, size);
        driver().item(u"livePicture"_s);
    }
    // Returns with the button still down, as soon as the time label exists. Nothing may have been
    // recorded by then, and the caller has to release.
    void hold()
    {
        QTest::mousePress(&window(), Qt::LeftButton, {}, ring());
        QTRY_VERIFY(driver().find(u"roundVideoTime"_s));
    }

private slots:
    void init()
    {
        begin();
        m_service->write(m_boris, m_chat, u"Покажи, как там у вас!"_s);
    }
    void cleanup() { end(); }

    void sendsWhatWasHeld()
    {
        // While the request is held back the upload can't finish, so its task is still there to be
        // examined below.
        m_service->on("POST", "/messages/honeycomb").hold();
        openAndWait();
        // The back camera comes first in the list, yet the front one is opened.
        QVERIFY(cameras().done.contains("open front medium"));
        driver().picture(u"round-1-ready"_s);
        const QPoint start = ring();
        hold();
        QCOMPARE(time(), u"Подготовка…"_s);
        QTRY_COMPARE(time(), u"00:01"_s);
        // 60 to the left doesn't cancel yet; 120 does in sendsNothing().
        QTest::mouseMove(&window(), start + QPoint(-60, -20));
        pass(200);
        driver().picture(u"round-2-held"_s);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        driver().press(Qt::Key_Escape);                     // too late
        QTRY_VERIFY(sent());
        QVERIFY(!isOpen());
        QCOMPARE(sent()->type, u"honeycomb"_s);
        QTRY_COMPARE(cameras().done.last(), u"close front"_s);
    }

    void sendsAlsoWhenTheChatIsLeftAtOnce()
    {
        openAndWait();
        const QPoint start = ring();
        hold();
        QTRY_COMPARE(time(), u"00:01"_s);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        // Nothing is awaited after the release, so saving and queueing the clip mustn't depend on
        // the recorder still being shown.
        driver().item(u"chatScreen"_s).setProperty("showsRoundRecorder", false);
        QTRY_VERIFY(sent());
        QCOMPARE(sent()->chatId, m_chat);
    }

    void goesOnAlone()
    {
        openAndWait({380, 640});
        m_home->stage.look.themeProvider.setMode(ThemeProvider::Light);
        const QPoint start = ring();
        hold();
        // 120 to the left would discard the recording, but with 90 upwards it goes on without the
        // hand, and the release below neither sends nor discards.
        QTest::mouseMove(&window(), start + QPoint(-120, -90));                 // up counts before left
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        QTRY_COMPARE(time(), u"00:01"_s);
        driver().picture(u"round-3-alone"_s);
        // If the repeated event counted as a second press, it would resume the recording. After
        // the 1200 ms below the time would then have passed 00:02, so an unchanged 00:01 proves
        // the pause.
        for (const bool isRepeated : {false, true}) {       // a held space bar pauses, and that is all
            QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier, u" "_s, isRepeated);
            QCoreApplication::sendEvent(&window(), &space);
        }
        QTRY_VERIFY(cameras().done.contains("pause"));
        pass(1200);
        QCOMPARE(time(), u"00:01"_s);
        QTest::mousePress(&window(), Qt::LeftButton, {}, start);
        QTest::qWait(700);                                  // a slow hand
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        QTRY_VERIFY(cameras().done.contains("resume"));
        driver().click(u"recorderTurn"_s);
        QTRY_VERIFY(driver().find(u"recorderTorch"_s));     // the back has one
        driver().click(u"recorderTorch"_s);
        QTRY_VERIFY(cameras().done.contains("flash torch"));
        driver().picture(u"round-4-torch"_s);
        driver().click(u"sendRoundVideo"_s);
        QTRY_VERIFY(sent());
    }

    // An empty toast means that none may appear.
    void sendsNothing_data()
    {
        QTest::addColumn<QPoint>("slide");
        QTest::addColumn<QString>("toast");
        QTest::newRow("let go too soon") << QPoint() << u"Слишком коротко — удерживайте, чтобы записать"_s;
        QTest::newRow("slid to the left") << QPoint(-120, -50) << QString();
    }
    void sendsNothing()
    {
        openAndWait();
        const QPoint start = ring();
        hold();
        QFETCH(QPoint, slide);
        // The first row has a null slide: the ring is released where it was pressed, right after
        // hold() returns and so before a second is recorded.
        if (!slide.isNull())
            QTest::mouseMove(&window(), start + slide);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start + slide);
        QTRY_VERIFY(!isOpen());
        QTEST(toast(), "toast");
        QVERIFY(!sent());
        QTRY_VERIFY(QDir(cameras().folder.path()).isEmpty());
    }

    // An overlay closes the camera while nothing is recorded, but only pauses it once a recording
    // has begun, since that has to stay sendable.
    void leavesTheCameraToACall()
    {
        openAndWait();
        Navigator &navigator = *engineObject<Navigator>(&m_home->stage.engine);
        navigator.setOverlay(true, true);
        QTRY_COMPARE(cameras().done.last(), u"close front"_s);
        navigator.setOverlay(false, false);
        driver().item(u"livePicture"_s);

        const QPoint start = ring();
        hold();
        QTRY_COMPARE(time(), u"00:01"_s);
        // The test itself takes the audio focus, which the recorder thereby loses.
        m_home->providers.all.audioFocus.take(*this, [] {});                    // it rings
        QTRY_COMPARE(cameras().done.last(), u"pause"_s);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        QCOMPARE(cameras().done.last(), u"pause"_s);        // what was held isn't sent
        driver().click(u"recordRing"_s);
        QTRY_COMPARE(cameras().done.last(), u"resume"_s);
        navigator.setOverlay(true, true);
        QTRY_COMPARE(cameras().done.last(), u"pause"_s);
        navigator.setOverlay(false, false);
        driver().click(u"sendRoundVideo"_s);
        QTRY_VERIFY(sent());
    }

    void keepsWhatItHasWhenTheCameraIsPulledOut()
    {
        openAndWait();
        const QPoint start = ring();
        hold();
        QTRY_COMPARE(time(), u"00:01"_s);
        emit cameras().latest->lost();
        QTRY_COMPARE(cameras().done.last(), u"pause"_s);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        driver().click(u"sendRoundVideo"_s);
        QTRY_VERIFY(sent());
    }

    void saysThatARecordingIsLost()
    {
        openAndWait();
        const QPoint start = ring();
        hold();
        QTRY_COMPARE(time(), u"00:01"_s);
        // Set only now, so that opening and recording succeed and just the stopping fails.
        cameras().failures = {"stop"};
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, start);
        QCOMPARE(driver().item(u"revealedText"_s).property("text"), u"Не удалось сохранить запись"_s);
        QTRY_VERIFY(!isOpen());
        QVERIFY(!sent());
    }

    void closesWithoutACamera()
    {
        // openAndWait() wouldn't do here, as no live picture can come from an empty list.
        open({});
        QTRY_VERIFY(!isOpen());
        QCOMPARE(toast(), QString());
    }
};

QTEST_MAIN(RoundRecorderTest)
#include "round_recorder_test.moc"
