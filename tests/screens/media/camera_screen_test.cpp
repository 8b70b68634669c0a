/*
 * Drives the camera screen in a window against scripted cameras, from opening through a photo or
 * recording to the result it hands over. The cameras write what they are told into done, so a test
 * reads the order of opening, recording and closing from that list, and it can make a step slow or
 * let it fail. Each test gets a new window, and new cameras with it. Many of the tests interrupt
 * the screen and check that the camera is let go and that a recording is kept.
 */
#include "kit/window/slow_hand.h"
#include "media_window.h"
#include "screens/media/camera/camera_result.h"
#include "widgets/pages/navigator.h"

#include <QImageReader>

using namespace Qt::StringLiterals;

class CameraScreenTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    std::unique_ptr<MediaWindow> m_window;

    ScriptedCameras &cameras() { return m_window->account.machine.cameras; }
    WindowDriver &driver() { return m_window->driver(); }
    QQuickItem &screen() { return driver().item("cameraScreen"); }
    void open(const QList<CameraInfo> &list)
    {
        // The list comes first, because the screen needs its cameras as it opens.
        cameras().cameras = list;
        QMetaObject::invokeMethod(m_window->stage.window->findChild<QQuickItem *>("cameraScreen"), "open");
    }
    void openAndWait(const QList<CameraInfo> &list = {ScriptedCameras::front(), ScriptedCameras::back()})
    {
        open(list);
        QVERIFY(waitUntil([&] { return driver().find("livePicture"); }));
        pass(600);                                          // it has slid in
    }
    CameraResult taken()
    {
        // made is undefined until onTaken assigns it, so an invalid or null value means that
        // nothing has been handed over yet.
        waitUntil([&] { return !m_window->stage.window->property("made").isNull() && m_window->stage.window->property("made").isValid(); });
        return m_window->stage.window->property("made").value<CameraResult>();
    }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        m_window = std::make_unique<MediaWindow>(m_service, u"property var made; CameraScreen { objectName: 'cameraScreen'; onTaken: result => made = result }"_s);
    }
    void cleanup() { m_window.reset(); }

    void takesPhotos()
    {
        openAndWait();
        // The back camera is opened although the front one is listed first, and ultraHigh is tried
        // before a lower preset.
        QCOMPARE(cameras().done.first(), "open back ultraHigh");
        driver().picture("camera");
        driver().click("cameraFlash");
        driver().click("shutter");
        driver().item("shotPhoto");
        QVERIFY(cameras().done.contains("flash auto") && cameras().done.contains("picture"));
        pass(600);
        driver().picture("camera-photo");
        driver().click("backToCamera");
        QVERIFY(waitUntil([&] { return !driver().find("cameraPreview"); }));
        driver().click("shutter");
        driver().item("shotPhoto");
        // Typed without a click into a field, so the keys must reach the caption by themselves;
        // the blanks around the word are cut off.
        driver().type("  Море ");
        QVERIFY(waitUntil([&] { return driver().item("cameraPreview").property("shown") == 1.0; }));
        driver().click("sendShot");
        const CameraResult result = taken();
        QCOMPARE(result.caption, u"Море"_s);
        QVERIFY(!result.isVideo && result.file.endsWith("_frame.jpg"));
        // The photo has been cropped to 9:16: 1080 * 9 / 16 = 607.5, rounded to 608.
        QCOMPARE(QImageReader(result.file).size(), QSize(608, 1080));
        QVERIFY(waitUntil([&] { return !driver().find("cameraScreen"); }));
        QCOMPARE(cameras().done.last(), "close back");
    }

    void recordsVideos()
    {
        // Set before opening, since the zoom levels depend on the camera's range; up to 3 there is
        // a 2 to click.
        cameras().maxZoom = 3;
        openAndWait();
        driver().click("videoMode");
        driver().click("cameraFlash");
        driver().click("zoom2");
        driver().picture("camera-video");
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return driver().item("recordingTime").property("text") == "00:01"; }));
        QVERIFY(!driver().find("videoMode"));
        driver().click("turnCamera");
        driver().picture("camera-recording");
        driver().click("shutter");
        driver().click("shutter");                          // a double click stops it, and no more
        const QQuickItem &film = driver().item("shotFilm");
        const auto isPlaying = [&] { return film.property("film").value<QObject *>()->property("isPlaying").toBool(); };
        QVERIFY(waitUntil(isPlaying));
        pass(600);
        driver().picture("camera-film");
        {
            const SlowHand hand;
            driver().click("shotFilm");
        }
        driver().item("shotPaused");
        // mid(2) leaves out what came before the torch was lit. The torch is set again right
        // before recording, turning the camera goes on within the same recording, and the second
        // quick click adds neither another stop nor another record.
        QCOMPARE(cameras().done.mid(2), (QStringList{"flash torch", "zoom 2", "flash torch", "record", "move front", "stop"}));
        driver().click("sendShot");
        const CameraResult result = taken();
        QVERIFY(result.isVideo && result.caption.isNull() && QFileInfo(result.file).size() > 1000);
    }

    void endsARecordingThatBeganLate()
    {
        openAndWait();
        driver().click("videoMode");
        // Slow from here on, so that opening is over and the start of the recording is what hangs.
        cameras().isSlow = true;
        driver().click("shutter");
        driver().click("photoMode");
        cameras().opening.resolve();
        driver().item("recordingTime");
        // The recording has begun by now, so the shutter must stop it, even though photo mode was
        // clicked in the meantime.
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return cameras().done.contains("stop"); }));
        QVERIFY(!cameras().done.contains("picture"));
    }

    void keepsAVideoWhoseCameraIsPulledOut()
    {
        openAndWait();
        driver().click("videoMode");
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return driver().item("recordingTime").property("text") == "00:01"; }));
        // The camera vanishes in mid-recording, and what was recorded so far is still offered as a
        // film.
        emit cameras().latest->lost();
        driver().item("shotFilm");
    }

    void saysThatAVideoIsLost()
    {
        openAndWait();
        driver().click("videoMode");
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return driver().item("recordingTime").property("text") == "00:01"; }));
        cameras().failures = {"stop"};
        driver().click("shutter");
        QCOMPARE(driver().item("revealedText").property("text"), u"Не удалось сохранить запись"_s);
        QVERIFY(driver().find("videoMode") && !driver().find("cameraPreview"));
    }

    void forgetsTheShortestVideos()
    {
        openAndWait();
        driver().click("videoMode");
        driver().click("shutter");
        driver().item("recordingTime");
        // Stopped as soon as it runs, so the film is too short to keep: its file goes, and the
        // screen is back in video mode.
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return cameras().done.contains("stop") && !driver().find("recordingTime"); }));
        const QString folder = cameras().folder.path();
        QVERIFY(waitUntil([&] { return QDir(folder).isEmpty(); }));
        QVERIFY(driver().find("videoMode") && !driver().find("cameraPreview"));
    }

    // It has a use for the camera, and nothing opens over it.
    void keepsWhatACallInterrupts()
    {
        openAndWait({ScriptedCameras::front()});
        driver().click("videoMode");
        driver().click("shutter");
        QVERIFY(waitUntil([&] { return driver().item("recordingTime").property("text") == "00:01"; }));
        Navigator &navigator = *engineObject<Navigator>(&m_window->stage.engine);
        navigator.setOverlay(true, false);
        QVERIFY(waitUntil([&] { return cameras().done.last() == "close front"; }));
        pass(600);
        // The film stays out of sight for as long as the overlay is up.
        QVERIFY(!driver().find("cameraPreview"));
        navigator.setOverlay(false, false);
        driver().item("shotFilm");
        // A command after the close shows that the camera is put to use again once the call is
        // over.
        QVERIFY(waitUntil([&] { return cameras().done.last() != "close front"; }));
    }

    void restsInTheTray()
    {
        openAndWait();
        driver().click("turnCamera");
        const auto timesOpened = [&] { return cameras().done.count("open front ultraHigh"); };
        QVERIFY(waitUntil([&] { return driver().find("livePicture") && timesOpened() == 1; }));
        m_window->stage.window->hide();
        QVERIFY(waitUntil([&] { return cameras().done.last() == "close front"; }));
        m_window->stage.window->show();
        driver().item("livePicture");
        // Twice the front camera: the screen comes back with the one chosen by hand, not with the
        // back one it began with.
        QCOMPARE(timesOpened(), 2);
        m_window->stage.look.attendance.setBehindLock(true);
        QVERIFY(waitUntil([&] { return cameras().done.last() == "close front"; }));
    }

    void triesTheNextBestPicture()
    {
        cameras().failures = {"open"};
        openAndWait({ScriptedCameras::front()});
        // The failed attempt is not in the list itself. Its camera is closed before the next lower
        // preset is tried.
        QCOMPARE(cameras().done.first(), "close front");
        QCOMPARE(cameras().done[1], "open front veryHigh");
        QVERIFY(!driver().item("turnCamera").isEnabled());
    }

    void closesWithoutACamera_data()
    {
        QTest::addColumn<QString>("refusal");
        QTest::newRow("there is none") << QString();
        QTest::newRow("it is refused") << u"Нет доступа к камере"_s;
    }
    void closesWithoutACamera()
    {
        QFETCH(QString, refusal);
        cameras().refusal = refusal;
        open({});
        QVERIFY(waitUntil([&] { return !driver().find("cameraScreen"); }));
    }

    // Its light must not stay on.
    void leavesACameraThatIsStillOpening()
    {
        cameras().isSlow = true;
        open({ScriptedCameras::back()});
        QVERIFY(waitUntil([&] { return !cameras().done.isEmpty(); }));
        driver().press(Qt::Key_Escape);
        // Closed at once, without waiting for the opening to finish; resolving it afterwards must
        // not keep the screen up.
        QCOMPARE(cameras().done, (QStringList{"open back ultraHigh", "close back"}));
        cameras().opening.resolve();
        QVERIFY(waitUntil([&] { return !driver().find("cameraScreen"); }));
    }
};

QTEST_MAIN(CameraScreenTest)
#include "camera_screen_test.moc"
