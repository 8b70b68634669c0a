/*
 * Drives the media gallery in a window as a user would, with keys, clicks, wheel and drags, and
 * checks what it shows, plays, saves and reports. A test builds a GalleryContent, open() hands it
 * to the gallery, and the outcome is read from items found by name, from the callbacks and from
 * the Deferred that open() returns. Files come from a local service whose answers can be held
 * back, so a test can act while something is still on its way. That service is started once, while
 * the window is made anew around each test.
 */
#include "media_window.h"
#include "platform/player/scripted_player.h"
#include "screens/media/gallery/media_gallery.h"
#include "widgets/pages/navigator.h"
#include "widgets/window/keyboard_focus.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

class MediaGalleryTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    // Made by init() and dropped by cleanup(), so no open page or toast passes from one test to
    // the next. Tests that need another root item or another player put their own window in its
    // place.
    std::unique_ptr<MediaWindow> m_window;

    WindowDriver &driver() { return m_window->driver(); }
    QString textOf(const QString &name) { return driver().item(name).property("text").toString(); }
    // The pointer from find() turns into the answer: null means that no such item is there at the
    // moment. It does not wait, so closing has to be awaited with waitUntil().
    bool isOpen() { return driver().find("mediaGallery"); }
    // Answers whether it has closed.
    Deferred<> open(const GalleryContent &content)
    {
        // Nobody awaits the task of show() here, so it is passed on to a Deferred that is thrown
        // away. The end of the gallery is seen through content.closed instead.
        detail::forward(MediaGallery::show(m_window->stage.engine, content), Deferred<>());
        driver().item("mediaGallery");
        pass(300);
        // A copy of the Deferred that show() was given with the content. looksThroughMedia()
        // counts on both sharing one state, as it asks the copy whether the gallery has closed.
        return content.closed;
    }
    GalleryContent content(const QList<Attachment> &attachments, int first = 0)
    {
        // Nobody resolves this Deferred, so by default a deletion gets no yes or no. A test that
        // deletes sets its own onDelete.
        return {.attachments = attachments, .initialIndex = first, .onDelete = [](const Attachment &) { return Deferred<bool>().task(); }};
    }
    // Step and pause set the speed: 5 pixels every 16 ms make about 0.3 pixels a millisecond, 35
    // every 8 ms about 4.4. The step must be above zero, or the loop would not end, and should
    // divide the distance: 140 by 35 gives moves to 0, 35, 70, 105 and 140, with the release at
    // that last point.
    void drag(int distance, int step, int pause)
    {
        QWindow *window = m_window->stage.window.get();
        const QPoint start(450, 300);
        QTest::mousePress(window, Qt::LeftButton, {}, start);
        for (int way = 0; way <= distance; way += step) {
            QTest::mouseMove(window, start + QPoint(0, way));
            pass(pause);
        }
        QTest::mouseRelease(window, Qt::LeftButton, {}, start + QPoint(0, distance));
    }

private slots:
    void initTestCase() { m_service.start(); }
    void init() { m_window = std::make_unique<MediaWindow>(m_service); }
    void cleanup() { m_window.reset(); }

    void aLateAvatarOpensOverNoOtherPage()
    {
        // The root item offers enlarge(), so that the test can have a picture shown from QML with
        // the host as its origin.
        m_window = std::make_unique<MediaWindow>(m_service, u"Item { id: host; objectName: 'host'; function enlarge(address) { FullScreenImage.show(address, host) } }"_s);
        m_service.with([](standin::World &world) { world.files->put("/storage/face.png", standin::picture(1, 300, 300), "image/png"); });
        const QVariant face = m_service.origin() + "/storage/face.png";
        // Holds back one answer, so the picture is still on its way when the page changes.
        standin::Rule &slow = m_service.on("GET", "/storage/face.png").once().hold();
        QMetaObject::invokeMethod(m_window->stage.window->findChild<QQuickItem *>("host"), "enlarge", Q_ARG(QVariant, face));
        // The request must have reached the service before the other page is pushed, else the page
        // would already be there when the picture is asked for.
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        m_window->stage.look.navigator.push("DebugLogScreen");
        slow.release();
        // Something that must not happen can't be awaited, so the late picture gets half a second
        // in which it could open the viewer.
        pass(500);
        QVERIFY(!driver().find("pictureViewer"));
        // Asked for again with the other page already on top, the viewer does come. So what kept
        // it away before was the change of page during loading.
        QMetaObject::invokeMethod(m_window->stage.window->findChild<QQuickItem *>("host"), "enlarge", Q_ARG(QVariant, face));
        driver().item("pictureViewer");
    }

    void writesDates_data()
    {
        QTest::addColumn<QDateTime>("date");
        QTest::addColumn<QString>("text");
        QTest::newRow("this year") << QDateTime(QDate(2026, 3, 7), QTime(9, 5)) << u"7 мар, 09:05"_s;
        QTest::newRow("another year") << QDateTime(QDate(2023, 5, 17), QTime(21, 40)) << u"17 мая 2023, 21:40"_s;
    }
    void writesDates()
    {
        QFETCH(QDateTime, date);
        // The present is passed in as 1 December 2026, so the result does not depend on the clock:
        // a date of 2026 goes without its year, one of 2023 carries it.
        QTEST(MediaGallery::dateText(date, QDateTime(QDate(2026, 12, 1), QTime(0, 0))), "text");
    }

    void looksThroughMedia()
    {
        // The first argument comes back as the id of the attachment, which is why forwarding the
        // second one below must report 2.
        const QList<Attachment> media{m_window->picture(1, {1600, 1000}), m_window->film(2), m_window->picture(3, {300, 500})};
        GalleryContent gallery = content(media);
        int forwarded = 0;
        gallery.onForward = [&](const Attachment &file) { forwarded = int(file.id); };
        gallery.onOpenInChat = [](const Attachment &) {};
        gallery.dateOf = [](const Attachment &) { return QDateTime(QDate(2024, 5, 2), QTime(8, 30)); };
        const Deferred<> closed = open(gallery);
        QCOMPARE(textOf("pictureCount"), "1 / 3");
        QCOMPARE(textOf("pictureDate"), u"2 мая 2024, 08:30"_s);
        QVERIFY(driver().find("copyMedium"));
        driver().picture("gallery-picture");

        driver().press(Qt::Key_Right);
        QVERIFY(waitUntil([&] { return textOf("pictureCount") == "2 / 3"; }));
        QVERIFY(!driver().find("copyMedium"));
        // Reads the property anew at each call. It may still be null just after paging, so the
        // wait below checks film() before asking it anything.
        const auto film = [&] { return driver().item("galleryFilm").property("film").value<WatchedFilm *>(); };
        QVERIFY(waitUntil([&] { return film() && film()->isPlaying() && film()->position() > 200; }));
        // The brightness goes from 0 to 255, so a black frame or an empty place would fail here
        // even though the player says that it plays.
        QVERIFY(driver().picture("gallery-film").pixelColor(500, 300).value() > 100);
        driver().click("forwardMedium");
        QCOMPARE(forwarded, 2);
        // Keeps hold of this very film after paging on, so the checks below tell whether it rests
        // or plays, and not whichever film is shown by then.
        const QPointer<WatchedFilm> player = film();
        driver().press(Qt::Key_Right);
        QVERIFY(waitUntil([&] { return textOf("pictureCount") == "3 / 3" && !player->isPlaying(); }));
        pass(400);
        driver().picture("gallery-small-picture");
        driver().press(Qt::Key_Left);
        QVERIFY(waitUntil([&] { return player->isPlaying(); }));
        QQuickItem lock(m_window->stage.window->contentItem());
        auto *focus = engineObject<KeyboardFocus>(&m_window->stage.engine);
        // An item that covers the window makes the film pause, and taking the cover away lets it
        // go on. The cover is a local of this test, so it must be taken back before the test ends.
        focus->setCover(&lock);
        QVERIFY(waitUntil([&] { return !player->isPlaying(); }));
        focus->setCover(nullptr);
        QVERIFY(waitUntil([&] { return player->isPlaying(); }));
        player->rest();
        player->retry();
        QVERIFY(waitUntil([&] { return player->isPlaying(); }));
        Navigator &navigator = *engineObject<Navigator>(&m_window->stage.engine);
        navigator.setOverlay(true, false);                  // something opens over it
        QVERIFY(waitUntil([&] { return !player->isPlaying(); }));
        navigator.setOverlay(false, false);
        driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return !isOpen(); }));
        QVERIFY(closed.isReady());
    }

    void saysThatAFilmWaitsForTheRest()
    {
        // The window of init() goes first. With a plain assignment the second one would be built
        // while the first still lives.
        m_window.reset();
        ScriptedPlayers *players = nullptr;
        m_window = std::make_unique<MediaWindow>(m_service, u"Item {}"_s, QSize(900, 700), [&](ScriptedMachine &machine) {
            // These players do nothing by themselves: the test sets their state. The machine owns
            // them, so the plain pointer is good for as long as m_window lives.
            machine.machine.players = std::make_unique<ScriptedPlayers>();
            players = static_cast<ScriptedPlayers *>(machine.machine.players.get());
        });
        open(content({m_window->film(21)}));
        QVERIFY(waitUntil([&] { return !players->all.isEmpty(); }));
        ScriptedPlayer &player = *players->all.last();
        // Once the player is ready and has a size, the gallery is expected to start it without a
        // key or a click.
        player.change([](MediaPlayer::State &state) { state.isReady = true, state.size = {640, 360}; });
        QVERIFY(waitUntil([&] { return player.state().isPlaying; }));
        // First the sign has to appear, then to go again. A second each time leaves room for a
        // sign that comes with a delay.
        for (const bool isWaiting : {true, false}) {
            player.change([&](MediaPlayer::State &state) { state.isBuffering = isWaiting; });
            pass(1000);
            QCOMPARE(driver().find("filmWaits") != nullptr, isWaiting);
        }
    }

    // Each film comes as a whole: of those that are only passed nothing may hold up the rest.
    void leavesNoPassedFilmOnItsWay()
    {
        const QList<Attachment> films{m_window->film(11), m_window->film(12)};
        const auto isFilm = [](const standin::Request &request) { return request.path.endsWith(u".mp4"); };
        // Only requests for films are held, so other files under the same path, if asked for, are
        // answered as usual.
        auto &slow = m_service.on("GET", "/media/**").when(isFilm).hold();
        open(content(films));
        QVERIFY(waitUntil([&] { return slow.count() == 1; }));
        driver().press(Qt::Key_Right);
        QVERIFY(waitUntil([&] { return slow.count() == 2; }));
        // The rule goes before the release: requests that come later are then answered at once,
        // and release() frees those that already wait. The reference is still used after remove().
        slow.remove();
        slow.release();
        const auto isKept = [&](const Attachment &film) { return !resultOf(m_window->providers.all.media.findFile(film.cacheKey())).isNull(); };
        QVERIFY(waitUntil([&] { return isKept(films[1]); }));
        // Both answers were freed together, so this is asked after the second film has been kept.
        // Before that, a missing first film would only mean that nothing had come yet.
        QVERIFY(!isKept(films[0]));
    }

    // It can't be read as long as nothing draws it.
    void opensAFilmAgainThatCameWhileTheWindowWasHidden()
    {
        const auto isFilm = [](const standin::Request &request) { return request.path.endsWith(u".mp4"); };
        auto &slow = m_service.on("GET", "/media/**").when(isFilm).hold();
        open(content({m_window->film(13)}));
        // The request has to be waiting before the window is hidden, so that the film arrives
        // while nothing is drawn.
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        const auto *film = driver().item("galleryFilm").property("film").value<WatchedFilm *>();
        m_window->stage.window->hide();
        slow.remove();
        slow.release();
        QVERIFY(waitUntil([&] { return film->player() != nullptr; }));
        pass(16'000);                                       // it has been given up
        m_window->stage.window->show();
        QVERIFY(waitUntil([&] { return film->player() != nullptr; }));
    }

    // Each pixel of a photo takes four bytes.
    void readsAllPixelsOnceTheyCanBeSeen()
    {
        // 3200 by 2000 pixels come to 25.6 million bytes. So a smaller picture is expected first,
        // the sharp one after enlarging, and its removal once the wheel has turned back.
        open(content({m_window->picture(9, {3200, 2000})}));
        // The implicit width tells how wide the picture was read, not how wide it is drawn. A
        // missing item counts as 0, so the waits can go on until it appears.
        const auto widthOf = [&](const QString &name) {
            const QQuickItem *picture = driver().find(name);
            return picture ? picture->implicitWidth() : 0;
        };
        QVERIFY(waitUntil([&] { return widthOf("viewedPicture") > 0; }));
        QVERIFY(widthOf("viewedPicture") < 3200);
        driver().turnWheel({450, 300}, 5);
        QVERIFY(waitUntil([&] { return widthOf("sharpPicture") == 3200; }));
        driver().picture("gallery-enlarged");
        driver().turnWheel({450, 300}, -5);
        QVERIFY(waitUntil([&] { return !driver().find("sharpPicture"); }));
    }

    void givesFilesAway()
    {
        // The name carries directories that must not be kept: both the dialog and the shared file
        // are expected to say just Sea.PNG.
        const Attachment picture = m_window->picture(4, {800, 600}, u"../../Sea.PNG"_s);
        auto &slow = m_service.on("GET", "/media/**").hold();
        open(content({picture}));
        QVERIFY(!driver().find("pictureCount"));
        const QString target = m_window->folder.filePath("kept.png");
        m_window->account.machine.dialogs.answers = {{target}};
        // The place is taken once, so the second click lands on the same spot whatever has become
        // of the button.
        const QPointF save = driver().placeOf("saveMedium");
        driver().clickAt(save);
        driver().clickAt(save);                             // while the first is under way
        slow.remove();
        slow.release();
        QVERIFY(waitUntil([&] { return m_window->toast() == u"Сохранено"_s; }));
        QCOMPARE(QFileInfo(target).size(), *picture.size);
        // One title and one name: the second click has opened no further dialog.
        QCOMPARE(m_window->account.machine.dialogs.asked, (QStringList{u"Сохранить"_s, u"Sea.PNG"_s}));
        driver().click("copyMedium");
        // Each toast awaited here differs from the one before, so an older message can't satisfy
        // the wait.
        QVERIFY(waitUntil([&] { return m_window->toast() == u"Скопировано"_s; }));
        QVERIFY(!m_window->account.machine.clipboard.content().image.isEmpty());
        driver().click("shareMedium");
        const QStringList &shared = m_window->account.machine.share.shared;
        QVERIFY(waitUntil([&] { return !shared.isEmpty(); }));
        QCOMPARE(QFileInfo(shared.first()).fileName(), "Sea.PNG");
        QCOMPARE(QFileInfo(shared.first()).size(), *picture.size);
    }

    void saysWhatDidNotWork()
    {
        Attachment lost = m_window->picture(5, {80, 60});
        // Only the path is changed, to one the service has no file for, so saving and drawing both
        // fail while the rest of the attachment stays plausible.
        lost.path = u"gallery/nowhere.png"_s;
        open(content({lost}));
        driver().click("saveMedium");
        QVERIFY(waitUntil([&] { return m_window->toast() == u"Не получилось — попробуй ещё"_s; }));
        QVERIFY(driver().item("saveMedium").isEnabled());
        driver().picture("gallery-lost");
    }

    void closesWhenItIsDeleted()
    {
        // Starting at index 1 shows the picture with id 7, so both questions about deleting must
        // name 7.
        GalleryContent gallery = content({m_window->picture(6, {800, 600}), m_window->picture(7, {800, 600})}, 1);
        QList<Deferred<bool>> answers;
        QList<qint64> asked;
        // Each question gets a Deferred of its own, kept in the list, so the test decides when and
        // how it is answered and can look at the buttons in between.
        gallery.onDelete = [&](const Attachment &file) {
            asked.append(file.id);
            answers.append(Deferred<bool>());
            return answers.last().task();
        };
        open(gallery);
        driver().click("deleteMedium");
        QVERIFY(!driver().item("shareMedium").isEnabled());
        answers.last().resolve(false);
        // Checked without a wait: the refusal has to take effect within resolve(), leaving the
        // gallery open and its buttons usable again.
        QVERIFY(isOpen() && driver().item("shareMedium").isEnabled());
        driver().click("deleteMedium");
        answers.last().resolve(true);
        QVERIFY(waitUntil([&] { return !isOpen(); }));
        QCOMPARE(asked, (QList<qint64>{7, 7}));
    }

    // Distance and speed are told apart here. In a window 700 high, 140 is a fifth and 210 is 0.3.
    // At the slow pace the first springs back and the second closes, while 140 at about fourteen
    // times that pace closes as well.
    void isDraggedAway_data()
    {
        QTest::addColumn<int>("distance");
        QTest::addColumn<int>("step");
        QTest::addColumn<int>("pause");
        QTest::addColumn<bool>("closes");
        QTest::newRow("a fifth of the window") << 140 << 5 << 16 << false;
        QTest::newRow("nearly a third") << 210 << 5 << 16 << true;
        QTest::newRow("a fifth, fast") << 140 << 35 << 8 << true;
    }
    void isDraggedAway()
    {
        open(content({m_window->picture(8, {800, 600})}));
        QFETCH(int, distance);
        QFETCH(int, step);
        QFETCH(int, pause);
        drag(distance, step, pause);
        QFETCH(bool, closes);
        pass(300);
        QCOMPARE(isOpen(), !closes);
    }
};

// The class with Q_OBJECT stands in a source file, so what moc makes of it has to be included
// below, after the class.
QTEST_MAIN(MediaGalleryTest)
#include "media_gallery_test.moc"
