#include "kit/manual_clock.h"
#include "kit/window/gallery.h"
#include "models/user.h"
#include "platform/player/scripted_player.h"
#include "screens/media/media_window.h"
#include "screens/stories/capture/story_capture.h"
#include "screens/stories/capture/story_trimmer.h"
#include "theme/motion.h"
#include "widgets/pages/navigator.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// From the camera or the library through the editors to what is handed on.
class StoryCaptureTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    std::unique_ptr<MediaWindow> m_window;

    ScriptedCameras &cameras() { return m_window->account.machine.cameras; }
    WindowDriver &driver() { return m_window->driver(); }
    QString textOf(const QString &name) { return driver().item(name).property("text").toString(); }
    static void advance(milliseconds time) { static_cast<ManualClock &>(Clock::current()).advance(time); }
    void open(const QList<CameraInfo> &list = {ScriptedCameras::front(), ScriptedCameras::back()})
    {
        m_window = std::make_unique<MediaWindow>(m_service, u"property var story; StoryRecordScreen { objectName: 'screen'; onMade: made => story = made }"_s);
        cameras().cameras = list;
        cameras().size = {640, 360};
        cameras().maxZoom = 1.15;
        QDir().mkpath(m_window->account.home.filePath("videos"));
        QMetaObject::invokeMethod(m_window->stage.window->findChild<QQuickItem *>("screen"), "open");
        driver().item(list.isEmpty() ? "storyMakingError" : "livePicture");
    }
    void record()
    {
        driver().click("storyShutter");
        driver().item("storyRecordingTime");
    }
    bool isCameraFree() { return waitUntil([&] { return cameras().done.last().startsWith("close"); }); }
    StoryEditResult made()
    {
        waitUntil([&] { return m_window->stage.window->property("story").isValid(); });
        return m_window->stage.window->property("story").value<StoryEditResult>();
    }
    void finishEdit()
    {
        waitUntil([&] { return driver().item("finishEdit").isEnabled(); });
        driver().click("finishEdit");
        waitUntil([&] { return !driver().find("photoEditor"); });
    }

private slots:
    void initTestCase()
    {
        Motion::setSlowness(0);
        m_service.start();
    }
    void cleanup() { m_window.reset(); }

    void makesAPhotoStory()
    {
        open();
        QCOMPARE(cameras().done.first(), "open back ultraHigh");
        driver().click("storyFlash");
        driver().turnWheel({450, 300}, 3);
        QCOMPARE(textOf("storyZoom"), "1.1×");
        QVERIFY(cameras().done.contains("flash auto") && cameras().done.contains("zoom 1.15"));
        keepEveryLook(m_window->stage, "story-camera");
        driver().click("flipStoryCamera");
        QVERIFY(!driver().item("storyFlash").isEnabled());
        driver().item("livePicture");
        driver().click("storyPhotoMode");
        driver().click("storyShutter");
        driver().item("photoEditor");
        QVERIFY(isCameraFree());
        driver().click("leaveEditor");                      // the first edit: back to the same camera
        driver().item("livePicture");
        QCOMPARE(cameras().done.filter("open").last(), "open front ultraHigh");
        QVERIFY(!driver().find("storyPhotoPreview"));

        driver().click("storyShutter");
        finishEdit();
        const QString edited = driver().item("storyPhoto").property("url").toString();
        driver().click("editStoryPhoto");
        driver().click("leaveEditor");                      // a later one: nothing changes
        driver().click("newStoryCaption");
        driver().type("  sea");
        driver().click("storyEmojiToggle");
        driver().item("storyEmojiPanel");
        keepEveryLook(m_window->stage, "story-photo");
        driver().click("eraseButton");
        driver().press(Qt::Key_Escape);
        QVERIFY(!driver().find("storyEmojiPanel") && driver().item("newStoryCaption").hasActiveFocus());
        driver().press(Qt::Key_Escape);                     // only leaves the caption
        QVERIFY(driver().find("storyPhotoPreview") && !driver().item("newStoryCaption").hasActiveFocus());
        driver().click("storyOptions");
        driver().picture("story-options");
        driver().click("archiveStory");
        driver().click("publishStory");
        const StoryEditResult story = made();
        QCOMPARE(story.path, edited);
        QVERIFY(QFileInfo(story.path).fileName().startsWith("story_edited_"));
        QCOMPARE(story.caption, "se");
        QVERIFY(!story.isVideo && !story.archiveInProfile);
        QTRY_VERIFY(!driver().find("storyCapture"));
        QVERIFY(isCameraFree());
    }

    void recordsBetweenTheLimits()
    {
        open();
        record();
        advance(2100ms);
        driver().press(Qt::Key_Escape);
        driver().click("closeStoryCapture");
        driver().click("storyShutter");
        QVERIFY(m_window->toast().startsWith("Минимум 5 сек — ещё "));
        cameras().failures = {"move"};
        driver().click("flipStoryCamera");
        QCOMPARE(m_window->toast(), "Не удалось сменить камеру");
        QVERIFY(!driver().item("storyGallery").isEnabled());
        advance(20s);
        driver().picture("story-recording");
        QVERIFY(!cameras().done.contains("stop"));
        advance(37s);
        QVERIFY(cameras().done.contains("stop"));
        QCOMPARE(textOf("storyMakingErrorText"), "Не удалось открыть видео: оно короче 5 сек");      // as this camera's films are
        driver().click("closeStoryError");
        driver().item("livePicture");
    }

    // Cameras begin late: the film would be just too short.
    void aRecordingOfFiveSecondsGoesOnForAMoment()
    {
        open();
        record();
        StoryCapture &capture = *driver().item("screen").findChild<StoryCapture *>();
        while (capture.progress() * 59 < 5)
            advance(100ms);
        capture.shoot();
        QVERIFY(!cameras().done.contains("stop"));
        advance(300ms);
        QTRY_VERIFY(cameras().done.contains("stop"));
    }

    void nobodyIsFilmedByAHiddenWindow()
    {
        open();
        record();
        advance(6s);
        m_window->stage.window->hide();
        QVERIFY(isCameraFree());
        m_window->stage.window->show();
        driver().item("storyFilmEditor");                   // with what was recorded
    }

    // A clicked notification opens somebody's stories over it.
    void nobodyIsFilmedBelowAnotherViewer()
    {
        open();
        engineObject<Navigator>(&m_window->stage.engine)->showPopup("FullscreenPhotoViewer", {{"photoUrls", QStringList{"photo"}}});
        QVERIFY(isCameraFree());
        driver().press(Qt::Key_Escape);
        driver().item("livePicture");
    }

    void aCameraIsPulledOut()
    {
        open();
        record();
        advance(6s);
        cameras().cameras = {ScriptedCameras::front()};
        emit cameras().latest->lost();
        driver().item("storyFilmEditor");                   // with what was recorded
        driver().click("closeStoryError");                  // for which this camera's films are too short
        driver().item("livePicture");
        QCOMPARE(cameras().done.filter("open").last(), "open front ultraHigh");

        cameras().cameras.clear();
        emit cameras().latest->lost();
        QCOMPARE(textOf("storyMakingErrorText"), "Камера не найдена");
    }

    void theEditorDoesNotCoverACall()
    {
        open();
        record();
        advance(6s);
        Navigator &navigator = *engineObject<Navigator>(&m_window->stage.engine);
        navigator.setOverlay(true, true);
        QVERIFY(isCameraFree());
        pass(50);
        QVERIFY(!driver().find("storyFilmEditor"));
        navigator.setOverlay(false, false);
        driver().item("storyFilmEditor");
    }

    void tellsWhatTheCameraCantDo_data()
    {
        QTest::addColumn<QString>("told");
        QTest::newRow("open") << "Ошибка камеры: ";
        QTest::newRow("picture") << "Не удалось сделать фото: ";
        QTest::newRow("record") << "Не удалось начать запись: ";
        QTest::newRow("stop") << "Ошибка остановки записи: ";
    }
    void tellsWhatTheCameraCantDo()
    {
        QFETCH(QString, told);
        const QString step = QTest::currentDataTag();
        open();
        cameras().failures = {step};
        if (step == "picture")
            driver().click("storyPhotoMode");
        if (step == "stop") {
            record();
            advance(5s);
        }
        driver().click(step == "open" ? "flipStoryCamera" : "storyShutter");
        QVERIFY2(textOf("storyMakingErrorText").startsWith(told), qPrintable(textOf("storyMakingErrorText")));
        QVERIFY(isCameraFree());
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find("storyCapture"));
    }

    void trimsAFilmOfTheLibraryWithoutACamera()
    {
        open({});
        QCOMPARE(textOf("storyMakingErrorText"), "Камера не найдена");
        driver().picture("story-no-camera");
        const QString film = MediaWindow::makeFilm(m_window->account.home.filePath("videos/clip.MOV"), 20);
        driver().press(Qt::Key_Return);
        driver().item("assetclip.MOV");
        QVERIFY(!driver().find("pickLocation"));
        driver().click("assetclip.MOV");
        QTRY_COMPARE(textOf("storyLength"), "00:20 / 00:59 макс.");
        QVERIFY(driver().item("newStoryCaption").hasActiveFocus());
        QQuickWindow *window = m_window->stage.window.get();
        const QPoint from = driver().placeOf("trimStart").toPoint(), to = from + QPoint(692 / 4, 0);
        QTest::mousePress(window, Qt::LeftButton, {}, from);
        QTest::mouseMove(window, to);
        QTest::mouseRelease(window, Qt::LeftButton, {}, to);
        driver().item("trimEnd").forceActiveFocus();
        driver().press(Qt::Key_Left);
        QTRY_VERIFY(!driver().find("storyFilmPaused"));
        driver().click("storyFilm");
        driver().item("storyFilmPaused");
        QTRY_COMPARE(driver().item("storyFilmEditor").findChild<StoryTrimmer *>()->property("frames").toStringList().size(), 12);
        keepEveryLook(m_window->stage, "story-film");
        driver().click("publishStory");
        const StoryEditResult story = made();
        QCOMPARE(story.path, film);
        QVERIFY(story.isVideo && story.caption.isNull() && story.archiveInProfile);
        QCOMPARE(story.trimStartMs, 5000);
        QCOMPARE(story.trimEndMs, 19000);
    }

    void tellsOfAFilmThatIsNotPlayed()
    {
        m_window = std::make_unique<MediaWindow>(m_service);
        SessionProviders &all = m_window->providers.all;
        ScriptedPlayers players;
        FilmServices films{all.api, all.media, all.arrivingFilms, players};
        StoryTrimmer trimmer;
        trimmer.open(QCoreApplication::applicationFilePath(), films);
        players.all.first()->change([](MediaPlayer::State &state) { state.error = u"its player has ended"_s; });
        QTRY_COMPARE(trimmer.property("error").toString(), "Не удалось открыть видео: оно не воспроизводится");
    }

    void thePartKeepsItsLimits_data()
    {
        QTest::addColumn<int>("duration");
        QTest::addColumn<StoryTrimmer::Grip>("grip");
        QTest::addColumn<int>("time");
        QTest::addColumn<QString>("part");
        QTest::newRow("whole") << 40'000 << StoryTrimmer::Whole << 3000 << "";
        QTest::newRow("just long enough") << 5000 << StoryTrimmer::Start << 1000 << "";
        QTest::newRow("no longer than 59 s") << 75'000 << StoryTrimmer::End << 70'000 << "0-59000";
        QTest::newRow("no shorter than 5 s") << 40'000 << StoryTrimmer::Start << 39'000 << "35000-40000";
        QTest::newRow("moved to the end") << 80'000 << StoryTrimmer::Whole << 60'000 << "21000-80000";
    }
    void thePartKeepsItsLimits()
    {
        QFETCH(int, duration);
        QFETCH(StoryTrimmer::Grip, grip);
        QFETCH(int, time);
        m_window = std::make_unique<MediaWindow>(m_service);
        SessionProviders &all = m_window->providers.all;
        ScriptedPlayers players;
        FilmServices films{all.api, all.media, all.arrivingFilms, players};
        StoryTrimmer trimmer;
        trimmer.open(QCoreApplication::applicationFilePath(), films);
        ScriptedPlayer *player = players.all.first();
        player->change([=](MediaPlayer::State &state) { state = {.isReady = true, .duration = milliseconds(duration), .size = {9, 16}}; });
        trimmer.drag(grip, time);
        advance(1s);
        QVERIFY(!trimmer.isPlaying());
        trimmer.letGo();
        advance(119ms);
        QVERIFY(!trimmer.isPlaying());
        advance(1ms);
        QVERIFY(trimmer.isPlaying());
        QCOMPARE(trimmer.position(), trimmer.start() + 250);
        player->seek(milliseconds(trimmer.end() % duration));       // at its end the film begins again by itself
        QCOMPARE(trimmer.position(), trimmer.start());

        StoryDraft draft;
        draft.setProperty("hiddenFrom", QVariantList{QVariant::fromValue(User{.id = 7}), QVariant::fromValue(User{.id = 3})});
        const QSignalSpy made(&trimmer, &StoryTrimmer::made);
        trimmer.confirm(&draft);
        const auto story = made.first().first().value<StoryEditResult>();
        QTEST(story.trimStartMs ? u"%1-%2"_s.arg(*story.trimStartMs).arg(*story.trimEndMs) : QString(), "part");
        QCOMPARE(story.hiddenFromUserIds, QList<qint64>({7, 3}));
    }
};

QTEST_MAIN(StoryCaptureTest)
#include "story_capture_test.moc"
