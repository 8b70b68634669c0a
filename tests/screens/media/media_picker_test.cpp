/*
 * Drives the media picker over a folder of generated photos and one film, and checks what it hands
 * back. pick() starts the picker and stores its result when it ends; open() also waits for the
 * sheet to appear, and result() waits until it is over and gone. The photo library is replaced by
 * one whose access and delivery the tests control, and the cameras by scripted ones that record
 * each opening and closing. The folder is filled once and shared by the tests, while window,
 * library and cameras are new for each.
 */
#include "media_window.h"
#include "screens/media/picker/media_picker.h"
#include "widgets/pages/navigator.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// A library whose files come when the test says so.
class DistantPhotoLibrary : public FolderPhotoLibrary
{
public:
    using FolderPhotoLibrary::FolderPhotoLibrary;

    Access access = Authorised;
    // Decides both answers below: the asset is reported as not on the device, and its file comes
    // from arrived instead of the folder.
    bool isDistant = false;
    // The listener of the latest file() call, kept so that a test can report progress itself. It
    // is empty until the picker has asked for a file.
    PhotoLibrary::Progress progress;
    // Good for one delivery. A test that wants a second one has to put a new Deferred here before
    // the next click.
    Deferred<QString> arrived;
    int settingsOpened = 0;

    QCoro::Task<Access> requestAccess() override { co_return Access(access); }
    void openSettings() override { ++settingsOpened; }
    QCoro::Task<bool> isOnDevice(PhotoAsset) override { co_return !isDistant; }
    QCoro::Task<QString> file(PhotoAsset asset, Progress listener) override
    {
        progress = listener;
        return isDistant ? arrived.task() : FolderPhotoLibrary::file(asset, listener);
    }
};

class MediaPickerTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    std::unique_ptr<MediaWindow> m_window;
    // Owned by the machine inside m_window, so it is valid just as long as that window. init()
    // sets it anew.
    DistantPhotoLibrary *m_library = nullptr;
    // Lives as long as the test class. A test that adds files has to remove them again, because
    // others count what is there.
    QTemporaryDir m_photos;
    std::optional<MediaPickerResult> m_result;
    // An empty m_result may mean either that the picker still runs or that it was left without a
    // choice, and this tells the two apart. open() clears it; pick() alone does not.
    bool m_isOver = false;

    WindowDriver &driver() { return m_window->driver(); }
    QString textOf(const QString &name) { return driver().item(name).property("text").toString(); }
    // The age decides the place in the list. It is counted back from noon on 1 January 2026: 200
    // gives 08:40 of that day. It also varies the width, so an age of 9 makes a picture 180 wide.
    void addPhoto(const QString &name, int age)             // in minutes
    {
        const QString path = m_photos.filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        // ReadWrite does not empty an existing file. One that has content keeps it and gets only a
        // new time, which is how the film is dated.
        QVERIFY(file.open(QIODevice::ReadWrite));
        if (file.size() == 0)
            file.write(standin::picture(age, 160 + 10 * (age % 7), 120));
        file.flush();                                       // else that would be its time
        file.setFileTime(QDateTime(QDate(2026, 1, 1), QTime(12, 0)).addSecs(-60 * age), QFileDevice::FileModificationTime);
    }
    // Runs up to the first wait as soon as it is called, and goes on when the picker ends although
    // the callers drop the task. The flag is set after the result, so whoever sees it finds the
    // result in place.
    QCoro::Task<> pick(int maxSelection)
    {
        m_result = co_await MediaPicker::show(m_window->stage.engine, maxSelection);
        m_isOver = true;
    }
    void open(int maxSelection = 1)
    {
        m_isOver = false;
        pick(maxSelection);
        driver().item("mediaPicker");
        pass(400);
    }
    std::optional<MediaPickerResult> result()
    {
        // The answer alone is not enough: the sheet may still be on its way out, and the next step
        // should not find it.
        waitUntil([&] { return m_isOver && !driver().find("mediaPicker"); });
        return m_result;
    }
    QStringList paths(const QStringList &names)
    {
        QStringList paths;
        for (const QString &name : names)
            paths.append(m_photos.filePath(name));
        return paths;
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        for (int i = 0; i < 100; ++i)
            addPhoto(u"photo%1.png"_s.arg(i), i);
        QDir().mkpath(m_photos.filePath("Путешествие"));
        MediaWindow::makeFilm(m_photos.filePath(u"Путешествие/film.mp4"_s), 3);
        addPhoto(u"Путешествие/film.mp4"_s, 2);             // only its time
        addPhoto(u"Путешествие/sea.png"_s, 200);
        // Gets the bytes of a picture under the name of a text file. The library must leave it
        // out: 100 photos, the film and sea.png make the 102 that loadsFurtherPages() counts.
        addPhoto(u"notes.txt"_s, 0);
    }
    void init()
    {
        m_window = std::make_unique<MediaWindow>(m_service, u"Item {}"_s, QSize(900, 760), [&](ScriptedMachine &machine) {
            auto library = std::make_unique<DistantPhotoLibrary>(QStringList{m_photos.path()}, machine.home.path());
            // The plain pointer is taken before the move, after which the local one is empty.
            m_library = library.get();
            machine.machine.photos = std::move(library);
            machine.cameras.cameras = {ScriptedCameras::front()};
        });
    }
    void cleanup() { m_window.reset(); }

    void sendsAtOnce()
    {
        open();
        QVERIFY(waitUntil([&] { return driver().find("livePicture") && driver().find("assetDuration"); }));
        QCOMPARE(textOf("assetDuration"), "00:03");
        QCOMPARE(textOf("pickerSubtitle"), u"Нажмите на фото или видео"_s);
        pass(300);
        driver().picture("picker");
        driver().click("assetfilm.mp4");
        const std::optional<MediaPickerResult> picked = result();
        QVERIFY(picked && picked->isVideo && !picked->fromSelection);
        QCOMPARE(picked->files, paths({u"Путешествие/film.mp4"_s}));
        QCOMPARE(m_window->account.machine.cameras.done.last(), "close front");
    }

    void sendsASelection()
    {
        m_window->stage.look.themeProvider.setMode(ThemeProvider::Dark);
        open(2);
        // The corner of a photo selects it, here by keyboard alone: focus as if by Tab, then the
        // space bar.
        driver().item("assetphoto1.pngCorner").forceActiveFocus(Qt::TabFocusReason);
        driver().press(Qt::Key_Space);
        driver().click("assetphoto0.png");
        // With two allowed, a third click changes nothing: the subtitle stays at 2 of 2 and the
        // film is missing from the result.
        driver().click("assetfilm.mp4");                    // one too many
        QCOMPARE(textOf("pickerSubtitle"), u"Выбрано 2 из 2"_s);
        pass(400);                                          // the bar has grown
        driver().click("pickerCaption");
        driver().type(" Две картинки ");
        pass(400);
        QVERIFY(driver().item("mediaPicker").property("share").toReal() > 0.94);
        driver().picture("picker-selection");
        driver().click("sendPicked");
        const std::optional<MediaPickerResult> picked = result();
        QVERIFY(picked && picked->fromSelection);
        // The files come in the order of choosing, not by age: photo1 was taken first, though
        // photo0 is newer. The caption loses the spaces around it.
        QCOMPARE(picked->files, paths({"photo1.png", "photo0.png"}));
        QCOMPARE(picked->caption, u"Две картинки"_s);
    }

    void theKeyboardBringsPhotosIntoSight()
    {
        open();
        const QQuickItem &grid = driver().item("assetGrid");
        const auto area = [](const QQuickItem &item) { return item.mapRectToScene(item.boundingRect()); };
        for (const char *name : {"assetphoto3.png", "assetphoto7.png", "assetphoto0.pngCorner"}) {      // down, and up again
            QQuickItem &photo = driver().item(name);
            // Each photo has to be at least partly out of sight before it gets the focus, or its
            // being in sight afterwards would prove nothing.
            QVERIFY2(!area(grid).contains(area(photo)), name);
            photo.forceActiveFocus(Qt::TabFocusReason);
            // One pixel of tolerance on each side, since positions may be fractions after
            // scrolling.
            QTRY_VERIFY2(area(grid).adjusted(-1, -1, 1, 1).contains(area(photo)), name);
        }
    }

    void loadsFurtherPages()
    {
        open();
        QQuickItem &grid = driver().item("assetGrid");
        const auto count = [&] { return grid.property("count").toInt(); };
        // The first page thus holds 80 assets: 76 in the grid and 4 next to the camera tile.
        QCOMPARE(count(), 76);                              // and four beside the camera
        // Stops 100 pixels short of the end, so the next page has to be loaded before the end is
        // reached. 98 and the same 4 make 102, which is everything.
        grid.setProperty("contentY", grid.property("contentHeight").toReal() - grid.height() - 100);
        QVERIFY(waitUntil([&] { return count() == 98; }));
    }

    void showsAlbums()
    {
        open(3);
        driver().click("assetphoto1.pngCorner");
        driver().click("albumTitle");
        driver().item(u"albumПутешествие"_s);
        pass(500);
        driver().picture("picker-albums");
        driver().click(u"albumПутешествие"_s);
        QVERIFY(waitUntil([&] { return driver().find("assetsea.png") && !driver().find("albumSelector"); }));
        QVERIFY(!driver().find("assetphoto1.png"));
        QCOMPARE(textOf("pickerSubtitle"), u"Выбрано 1 из 3"_s);
        driver().picture("picker-album");
        driver().press(Qt::Key_Escape);
        // Leaving with Escape gives no result at all, even though a photo was selected.
        QVERIFY(!result());
    }

    void showsTheNextAlbumFromItsStart()
    {
        QStringList more;
        // Forty more join the film and sea.png, which makes 42 in the album: 38 in the grid and 4
        // beside the camera. That is enough to scroll.
        for (int i = 0; i < 40; ++i)
            more.append(u"Путешествие/more%1.png"_s.arg(i));
        for (const QString &name : more)
            addPhoto(name, 300);
        open();
        QQuickItem &grid = driver().item("assetGrid");
        grid.setProperty("contentY", 600);
        driver().click("albumTitle");
        driver().item(u"albumПутешествие"_s);
        pass(500);
        driver().click(u"albumПутешествие"_s);
        QTRY_COMPARE(grid.property("count").toInt(), 38);           // and four beside the camera
        // The first tile is back at the top edge of the grid, within a pixel. Had the old position
        // of 600 been kept, it would lie far above.
        QTRY_VERIFY(driver().item("cameraTile").mapToItem(&grid, {0, 0}).y() > -1);
        // The folder is shared, so leaving these would change the counts in other tests.
        for (const QString &path : paths(more))
            QVERIFY(QFile::remove(path));
    }

    void fetchesWhatIsElsewhere()
    {
        m_library->isDistant = true;
        open();
        driver().click("assetphoto0.png");
        QCOMPARE(textOf("assetLoadingTitle"), u"Загрузка фото"_s);
        // Possible only because the loading title has been seen: by then the picker has asked for
        // the file and left its listener.
        m_library->progress(0.4);
        pass(300);
        driver().picture("picker-fetching");
        driver().click("cancelAssetLoading");
        QVERIFY(waitUntil([&] { return !driver().find("assetLoading"); }));
        // The file comes after the user has given up. It must neither end the picker nor be handed
        // back.
        m_library->arrived.resolve(u"/tmp/late.png"_s);
        QVERIFY(!m_isOver && driver().find("mediaPicker"));

        m_library->arrived = {};
        driver().click("assetphoto1.png");
        // Waits until the loading shows, so the second file arrives during a running request.
        driver().item("assetLoading");
        m_library->arrived.resolve(u"/tmp/one.png"_s);
        const std::optional<MediaPickerResult> picked = result();
        QVERIFY(picked && picked->files == QStringList{u"/tmp/one.png"_s});
    }

    void takesWhatTheCameraHasMade()
    {
        open();
        driver().click("cameraTile");
        driver().item("cameraScreen");
        pass(600);
        driver().click("closeCamera");
        QVERIFY(waitUntil([&] { return !driver().find("cameraScreen") && driver().find("livePicture"); }));
        driver().click("cameraTile");
        pass(700);
        driver().click("shutter");
        driver().item("shotPhoto");
        pass(600);
        driver().click("sendShot");
        const std::optional<MediaPickerResult> picked = result();
        QVERIFY(picked && picked->fromCamera && !picked->isVideo && picked->files.size() == 1);
    }

    // Only one can have a camera.
    void leavesTheCameraToItsScreen()
    {
        pick(1);
        driver().click("cameraTile");
        driver().item("cameraScreen");
        pass(700);
        // The small live picture has to let go of the camera before the full screen opens it. The
        // order of the entries shows that, as well as the change from medium to ultraHigh.
        QCOMPARE(m_window->account.machine.cameras.done.first(3), (QStringList{"open front medium", "close front", "open front ultraHigh"}));
    }
    void leavesTheCameraToACall()
    {
        Navigator &navigator = *engineObject<Navigator>(&m_window->stage.engine);
        pick(1);
        // The overlay is there before the live picture could start. In the time that follows the
        // camera must not be opened at all.
        navigator.setOverlay(true, false);                  // before the photos are there
        pass(1500);
        QVERIFY(m_window->account.machine.cameras.done.isEmpty());
        navigator.setOverlay(false, false);
        driver().item("livePicture");
        navigator.setOverlay(true, false);
        // Checked without a wait: the camera has to be closed by the time setOverlay() returns, so
        // that whatever lies on top can take it.
        QCOMPARE(m_window->account.machine.cameras.done.last(), "close front");
        navigator.setOverlay(false, false);
        driver().item("livePicture");
    }

    void asksForAPlace()
    {
        open();
        driver().click("pickLocation");
        const std::optional<MediaPickerResult> picked = result();
        QVERIFY(picked && picked->locationRequested && picked->files.isEmpty());
    }

    void needsAccess()
    {
        // Set before open(), because the picker asks for access when it is shown.
        m_library->access = PhotoLibrary::Refused;
        m_window->stage.look.themeProvider.setMode(ThemeProvider::Light);
        open();
        driver().picture("picker-refused");
        driver().click("openPhotoSettings");
        QCOMPARE(m_library->settingsOpened, 1);
        // Without access to the photos there is no live picture either, so no camera may have been
        // touched.
        QVERIFY(m_window->account.machine.cameras.done.isEmpty());
    }
};

QTEST_MAIN(MediaPickerTest)
#include "media_picker_test.moc"
