/*
 * Drives the photo editor and the avatar dialog with mouse and keys, and checks the edit that
 * builds up and the picture file that comes out. Editor opens one on a stage of its own; a test
 * waits for the photo, points at it in shares of its size, and reads marks and frame from editing
 * or the saved path from result. The source pictures of all tests share one temporary folder. Only
 * the first test compares its screenshot with anything; the other shots are there to be looked at.
 */
#include "kit/window/stage.h"
#include "kit/window/window_look.h"
#include "screens/media/editor/circle_crop_dialog.h"
#include "screens/media/editor/photo_editing.h"
#include "screens/media/editor/photo_view.h"
#include "service/samples/picture.h"
#include "utils/clock.h"

using namespace Qt::StringLiterals;

// The photo editor as a person uses it.
class PhotoEditorTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_files;

    // The name holds the number but not the size, so asking for number 5 again with another size
    // writes over the earlier file.
    QString photo(int number, QSize size)
    {
        QFile file(m_files.filePath(u"photo %1.png"_s.arg(number)));
        (void)file.open(QIODevice::WriteOnly);
        file.write(standin::picture(number, size.width(), size.height()));
        return file.fileName();
    }

    // The stage is declared first, so it exists before the editor is shown and is destroyed after
    // the other members. result is taken from editing at once, because editing is a QPointer and
    // becomes null when that object is deleted, while the answer may still be wanted.
    struct Editor
    {
        Editor(const QString &path, const QString &folder, QSize size = {900, 700}) : stage(u"Item {}"_s, size)
        {
            editing = PhotoEditing::show(stage.look.navigator, u"PhotoEditor"_s, {path, folder, u"edited_"_s}, koltaPhotoEditorConfigs());
            result = editing->result;
        }
        PhotoView &view() { return static_cast<PhotoView &>(stage.driver.item("photoView")); }
        // With the photo shown at 720 x 480, (0.5, 0.25) lies 360 right of and 120 below the
        // corner of its place, rounded to a whole pixel. The place is read on each call, so wait()
        // has to come first.
        QPoint at(qreal x, qreal y)             // shares of the photo
        {
            const QRectF place = view().place();
            return view().mapToScene({place.x() + x * place.width(), place.y() + y * place.height()}).toPoint();
        }
        void wait()
        {
            waitUntil([&] { return view().hasPhoto(); });
            pass(250);                          // it has come up, and everything is painted
        }
        // The way is cut into six moves, so that a tool sees a path and not one jump: 60 pixels
        // become steps of 10, and the sixth move is exactly at the end before the button goes up.
        void drag(QPoint from, QPoint to, Qt::MouseButton button = Qt::LeftButton)
        {
            QQuickWindow *window = stage.window.get();
            QTest::mouseMove(window, from);
            QTest::mousePress(window, button, {}, from);
            for (int step = 1; step <= 6; ++step)
                QTest::mouseMove(window, from + (to - from) * step / 6);
            QTest::mouseRelease(window, button, {}, to);
        }
        void click(const char *name) { stage.driver.click(name); }
        void press(Qt::Key key, Qt::KeyboardModifiers modifiers = Qt::NoModifier) { stage.driver.press(key, modifiers); }
        bool isGone() { return waitUntil([&] { return !stage.driver.find("photoEditor"); }); }
        QImage picture(const QString &name)
        {
            pass(300);
            return stage.driver.picture(u"photo-editor-"_s + name);
        }

        Stage stage;
        QPointer<PhotoEditing> editing;
        Deferred<QString> result;
    };

private slots:
    void initTestCase() { Clock::current(); }               // it keeps to the thread that asks first

    void savesThePixelsThatItShowed()
    {
        Editor editor(photo(1, {720, 480}), m_files.path());
        editor.wait();
        editor.click("paintTask");
        editor.click("penColor3");
        editor.drag(editor.at(0.1, 0.2), editor.at(0.6, 0.3));
        editor.click("pen2");                   // an arrow
        editor.click("penColor8");
        editor.drag(editor.at(0.2, 0.8), editor.at(0.7, 0.5));
        editor.click("pen10");
        editor.drag(editor.at(0.7, 0.1), editor.at(0.9, 0.3));
        editor.click("finishEdit");
        editor.click("filterTask");
        editor.click("filter3");
        editor.click("finishEdit");
        editor.click("textTask");
        editor.stage.driver.type(u"Перевал 😀"_s);
        editor.click("finishEdit");
        editor.press(Qt::Key_Escape);           // nothing is chosen any more
        editor.stage.driver.clickAt({450, 20}); // the pointer leaves the photo
        // Saved and shown pixels can be compared one by one only if the photo is not scaled. A
        // window of 900 x 700 has room for 720 x 480, and the next line makes sure that it is
        // shown so.
        const QRect place = editor.view().mapRectToScene(editor.view().place()).toRect();
        QCOMPARE(place.size(), QSize(720, 480));
        const QImage shown = editor.picture(u"finished"_s).copy(place).convertToFormat(QImage::Format_RGB32);
        editor.click("finishEdit");
        QVERIFY(waitUntil([&] { return editor.result.isReady(); }));
        const QImage saved = QImage(editor.result.get()).convertToFormat(QImage::Format_RGB32);
        QCOMPARE(saved.size(), shown.size());
        // The worst difference in any channel of any pixel: one wrong spot is enough to fail,
        // where an average would hide it.
        int largest = 0;
        for (int y = 0; y < saved.height(); ++y) {
            for (int x = 0; x < saved.width(); ++x) {
                const QRgb a = saved.pixel(x, y), b = shown.pixel(x, y);
                largest = std::max({largest, std::abs(qRed(a) - qRed(b)), std::abs(qGreen(a) - qGreen(b)), std::abs(qBlue(a) - qBlue(b))});
            }
        }
        QVERIFY2(largest <= 4, qPrintable(QString::number(largest)));       // what a JPEG rounds
        QVERIFY(editor.isGone());
    }

    void asksBeforeTheWorkIsLost()
    {
        Editor editor(photo(1, {720, 480}), m_files.path());
        editor.wait();
        editor.click("paintTask");
        editor.drag(editor.at(0.1, 0.2), editor.at(0.6, 0.3));
        editor.press(Qt::Key_Escape);           // back from the pen: the line stays
        QVERIFY(editor.editing->hasChanges());
        editor.press(Qt::Key_Escape);
        editor.click("stayInEditor");
        pass(300);
        QVERIFY(!editor.result.isReady());
        // Staying does not use the question up: Escape asks again, and this time the work is given
        // up.
        editor.press(Qt::Key_Escape);
        editor.click("closeEditor");
        QVERIFY(editor.isGone());
        QCOMPARE(editor.result.get(), QString());
    }

    void worksByKeyboardAlone()
    {
        Editor editor(photo(2, {720, 480}), m_files.path());
        editor.wait();
        const auto focus = [&] { return editor.stage.window->activeFocusItem()->objectName(); };
        // Tab is pressed at most 30 times, so a name that cannot be reached ends in a failed
        // comparison and not in an endless loop.
        const auto tabTo = [&](const QString &name) {
            for (int i = 0; i < 30 && focus() != name; ++i)
                editor.press(Qt::Key_Tab);
            QCOMPARE(focus(), name);
        };
        tabTo(u"paintTask"_s);
        editor.press(Qt::Key_Return);
        QCOMPARE(focus(), u"photoView"_s);
        editor.press(Qt::Key_Right);            // the pen comes to the middle
        editor.press(Qt::Key_Space);
        // Even steps go right and odd ones down, a staircase of five each. The second Space lifts
        // the pen, and the whole way is one mark.
        for (int i = 0; i < 10; ++i)
            editor.press(i % 2 ? Qt::Key_Down : Qt::Key_Right);
        editor.press(Qt::Key_Space);
        QCOMPARE(editor.editing->edit().marks.size(), 1);
        tabTo(u"pen1"_s);
        editor.press(Qt::Key_Right);
        editor.press(Qt::Key_Space);            // the arrow
        tabTo(u"penWidth"_s);
        editor.press(Qt::Key_Right);
        tabTo(u"finishEdit"_s);
        editor.press(Qt::Key_Return);

        tabTo(u"emojiTask"_s);
        editor.press(Qt::Key_Return);
        // The word finds an emoji, and Return puts it on the photo as the second mark. It is
        // chosen at once, so the keys below act on it without a click.
        editor.stage.driver.type(u"grinning"_s);
        editor.press(Qt::Key_Return);
        QCOMPARE(editor.editing->edit().marks.size(), 2);
        const QRectF before = editor.editing->edit().marks.last()->area();
        editor.press(Qt::Key_Left);
        editor.press(Qt::Key_Plus);
        QVERIFY(editor.editing->edit().marks.last()->area().width() > before.width());
        editor.press(Qt::Key_Delete);
        QCOMPARE(editor.editing->edit().marks.size(), 1);

        tabTo(u"cropTask"_s);
        editor.press(Qt::Key_Return);
        // Takes 10 pixels off the right side: 720 becomes 710, while the left side stays at 0.
        editor.press(Qt::Key_Left, Qt::ControlModifier);
        QCOMPARE(editor.editing->edit().frame.part, QRect(0, 0, 710, 480));
        tabTo(u"finishEdit"_s);
        editor.press(Qt::Key_Return);
        tabTo(u"finishEdit"_s);
        editor.press(Qt::Key_Return);
        QVERIFY(editor.isGone());
        QCOMPARE(QImage(editor.result.get()).size(), QSize(710, 480));
    }

    void losesNothingThatIsDrawn()
    {
        Editor editor(photo(3, {720, 480}), m_files.path());
        editor.wait();
        QQuickWindow *window = editor.stage.window.get();
        const auto marks = [&] { return editor.editing->edit().marks.size(); };
        editor.click("paintTask");
        // On a text a double click opens it for changes; with the pen it has to stay two presses,
        // and so two marks.
        QTest::mouseDClick(window, Qt::LeftButton, {}, editor.at(0.2, 0.2));
        QCOMPARE(marks(), 2);                   // two quick dots
        QTest::mousePress(window, Qt::LeftButton, {}, editor.at(0.3, 0.3));
        QTest::mouseMove(window, editor.at(0.4, 0.3));
        // A click of the right button must not end the line that the left one draws. From 0.3 to
        // 0.5 it is 0.2 * 720 = 144 wide, above the limit of 136.8; had it stopped at 0.4, it
        // would be about 72.
        QTest::mouseClick(window, Qt::RightButton, {}, editor.at(0.4, 0.3));
        QTest::mouseMove(window, editor.at(0.5, 0.3));
        QTest::mouseRelease(window, Qt::LeftButton, {}, editor.at(0.5, 0.3));
        QVERIFY(editor.editing->edit().marks.last()->area().width() > 0.19 * 720);
        editor.press(Qt::Key_Space);            // the pen is still down when the tool ends
        editor.press(Qt::Key_Down);
        editor.click("finishEdit");
        // Two dots, the line, and the stroke by keyboard that finishing the tool has to keep: 2 +
        // 1 + 1.
        QCOMPARE(marks(), 4);
        editor.click("paintTask");
        editor.click("pen9");                   // a polygon
        editor.stage.driver.clickAt(editor.at(0.6, 0.6));
        editor.stage.driver.clickAt(editor.at(0.8, 0.6));
        editor.press(Qt::Key_Z, Qt::ControlModifier);           // takes back what is begun, and nothing else
        QTest::mouseMove(window, editor.at(0.7, 0.7));
        QCOMPARE(marks(), 4);
    }

    void textsMayGoWhileTheyAreHeld()
    {
        Editor editor(photo(4, {720, 480}), m_files.path());
        editor.wait();
        QQuickWindow *window = editor.stage.window.get();
        editor.click("textTask");
        editor.stage.driver.type(u"Утро"_s);
        editor.click("finishEdit");
        // The double click opens the text again, and the new word takes the place of the old one,
        // so there is still one mark.
        QTest::mouseDClick(window, Qt::LeftButton, {}, editor.at(0.5, 0.5));
        editor.stage.driver.type(u"Вечер"_s);
        editor.click("finishEdit");
        QCOMPARE(editor.editing->edit().marks.size(), 1);
        QTest::mousePress(window, Qt::LeftButton, {}, editor.at(0.5, 0.5));
        // The text goes while the button still holds it. The move and the release that follow find
        // nothing to move, and must not bring it back.
        editor.press(Qt::Key_Delete);
        QTest::mouseMove(window, editor.at(0.6, 0.5));
        QTest::mouseRelease(window, Qt::LeftButton, {}, editor.at(0.6, 0.5));
        QVERIFY(editor.editing->edit().marks.isEmpty());
    }

    void textsAndEmojiStayInHand()
    {
        Editor editor(photo(4, {720, 480}), m_files.path());
        editor.wait();
        editor.click("textTask");
        editor.stage.driver.type(u"Утро"_s);
        editor.press(Qt::Key_Return, Qt::ControlModifier);
        const QPoint middle = editor.at(0.5, 0.5), aside = editor.at(0.3, 0.3);
        editor.drag(middle, aside);
        const auto center = [&] { return editor.editing->edit().marks.last()->area().center(); };
        // Marks are measured in pixels of the photo, so the shares 0.3 and 0.3 are (216, 144). The
        // 3 pixels allow for pointer positions that were rounded.
        QVERIFY(QLineF(center(), QPointF(0.3 * 720, 0.3 * 480)).length() < 3);
        const QQuickItem &handle = editor.stage.driver.item("turnCaption");
        const QPoint corner = handle.mapToScene(handle.boundingRect().center()).toPoint();
        // The vector from the text's middle to its handle is turned by a quarter and doubled: a
        // handle at (60, 20) from the middle would be dragged to (-40, 120).
        editor.drag(corner, aside + QPoint(-(corner - aside).y(), (corner - aside).x()) * 2);       // a quarter, and twice as large
        const QSizeF size = editor.editing->edit().marks.last()->area().size();
        QVERIFY(size.height() > 1.5 * size.width());
        editor.click("changeCaption");
        editor.stage.driver.type(u"Вечер"_s);   // in place of what is selected
        editor.click("captionPlate");
        editor.click("finishEdit");
        QCOMPARE(editor.editing->edit().marks.size(), 1);
        QVERIFY(QLineF(center(), QPointF(0.3 * 720, 0.3 * 480)).length() < 3);
        editor.picture(u"chosen-text"_s);
        editor.click("removeCaption");
        QVERIFY(editor.editing->edit().marks.isEmpty());
        editor.press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(editor.editing->edit().marks.size(), 1);
    }

    void whatComesBackIsNotChosenInPlaceOfAnother()
    {
        Editor editor(photo(4, {720, 480}), m_files.path());
        editor.wait();
        for (const qreal height : {0.2, 0.8}) {
            editor.click("textTask");
            // Both texts are alike, so only their places tell them apart. Each is made in the
            // middle and dragged away before the next one is made there.
            editor.stage.driver.type(u"Утро"_s);
            editor.press(Qt::Key_Return, Qt::ControlModifier);
            pass(50);
            editor.drag(editor.at(0.5, 0.5), editor.at(0.5, height));
        }
        editor.stage.driver.clickAt(editor.at(0.5, 0.2));
        editor.press(Qt::Key_Delete);
        QCOMPARE(editor.editing->edit().marks.size(), 1);
        editor.stage.driver.clickAt(editor.at(0.5, 0.8));
        // Undo brings the upper text back and leaves nothing chosen, so the Delete that follows
        // takes nothing away and 2 marks remain. Otherwise a text could go that nobody had clicked
        // since its return.
        editor.press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(editor.editing->edit().marks.size(), 2);
        editor.press(Qt::Key_Delete);
        QCOMPARE(editor.editing->edit().marks.size(), 2);
    }

    void tellsWhatCannotBeDone()
    {
        QFile broken(m_files.filePath("broken.jpg"));
        QVERIFY(broken.open(QIODevice::WriteOnly));
        broken.write("<svg/>");
        broken.close();
        {
            Editor editor(broken.fileName(), m_files.path());
            QVERIFY(waitUntil([&] { return editor.editing->state() == PhotoEditing::Unreadable; }));
            editor.picture(u"broken"_s);
            editor.press(Qt::Key_Escape);
            QVERIFY(editor.isGone());
            QVERIFY(editor.result.get().isNull());
        }
        // This photo opens, but the folder for the result is not there: finishing fails, a toast
        // tells of it, and the state is Ready again.
        Editor editor(photo(1, {720, 480}), u"/nowhere"_s);
        editor.wait();
        editor.click("finishEdit");
        QVERIFY(waitUntil([&] { return editor.stage.look.toast.toasts()->last() != nullptr; }));
        QCOMPARE(editor.editing->state(), PhotoEditing::Ready);         // the work is still there
    }

    void cutsAvatars()
    {
        Stage stage(u"Item {}"_s, {500, 600});
        // Has three states: nothing while the dialog is open, a null string after cancelling, and
        // otherwise the file that was cut.
        std::optional<QString> path;
        const auto ask = [&](const QString &photo) {
            path.reset();
            CircleCropDialog::show(stage.look.navigator, m_files.path(), photo).then([&](const QString &cut) { path = cut; });
            auto &view = static_cast<PhotoView &>(stage.driver.item("photoView"));
            waitUntil([&] { return view.hasPhoto(); });
            pass(300);
        };
        // Waits for the dialog to vanish as well as for its answer; else the next ask() could find
        // the photoView of the old one.
        const auto isOver = [&] { return path && !stage.driver.find("circleCropDialog"); };
        ask(photo(5, {1600, 1200}));
        stage.driver.picture(u"photo-editor-avatar"_s);
        const QRectF place = static_cast<PhotoView &>(stage.driver.item("photoView")).place();
        QVERIFY(place.width() > place.height());                // also what is cut off can be seen, and chosen
        stage.driver.click("turnAvatar");
        stage.driver.click("finishCrop");
        QVERIFY(waitUntil(isOver));
        // The saved square follows the shorter side, but is at most 1024: 1600 x 1200 gives 1024,
        // while 300 x 200 below gives 200 and is not enlarged.
        QCOMPARE(QImage(*path).size(), QSize(1024, 1024));
        ask(photo(5, {300, 200}));
        stage.driver.press(Qt::Key_Return);
        QVERIFY(waitUntil(isOver));
        QCOMPARE(QImage(*path).size(), QSize(200, 200));
        ask(photo(5, {300, 200}));
        stage.driver.click("cancelCrop");
        QVERIFY(waitUntil(isOver));
        QVERIFY(path->isNull());

        // A photo that cannot be read ends in an exception and not in a null string, so it can be
        // told from cancelling.
        bool hasFailed = false;
        CircleCropDialog::show(stage.look.navigator, m_files.path(), u"/nowhere.jpg"_s)
            .then([](const QString &) {}, [&](const std::exception &) { hasFailed = true; });
        QVERIFY(waitUntil([&] { return hasFailed; }));
    }

    void looks_data()
    {
        WindowLook::addRows({1280, 800}, {380, 560});
    }
    void looks()
    {
        // Nothing is compared here: the test walks through the tools and leaves pictures to view.
        // The row is read first, because the editor is made in its size.
        const WindowLook worn = WindowLook::ofRow();
        Editor editor(photo(6, {1600, 1067}), m_files.path(), worn.size);
        worn.wear(editor.stage.look);
        editor.wait();
        const auto look = [&](const char *name) { editor.picture(u"%1-%2"_s.arg(QLatin1StringView(name), QLatin1StringView(QTest::currentDataTag()))); };
        look("start");
        editor.click("paintTask");
        editor.drag(editor.at(0.1, 0.2), editor.at(0.6, 0.3));
        editor.click("pen4");
        editor.drag(editor.at(0.2, 0.4), editor.at(0.5, 0.8));
        look("paint");
        editor.click("finishEdit");
        editor.click("textTask");
        editor.stage.driver.type(u"Вид с перевала, утро второго дня"_s);
        editor.click("captionPlate");
        look("text");
        editor.click("finishEdit");
        look("text-chosen");
        editor.click("cropTask");
        editor.click("photoRatio");
        pass(50);                               // the ratios have their places
        editor.click("ratio2");
        look("crop");
        editor.click("finishEdit");
        editor.click("tuneTask");
        editor.click("tuning2");
        editor.click("tuningSlider");
        look("tune");
        editor.click("finishEdit");
        editor.click("filterTask");
        editor.click("filter1");
        look("filter");
        editor.click("finishEdit");
        editor.click("blurTask");
        editor.click("blurSlider");
        look("blur");
        editor.click("finishEdit");
        editor.stage.driver.item("emojiTask").forceActiveFocus(Qt::TabFocusReason);     // brings it into a narrow window
        editor.click("emojiTask");
        look("emoji");
        // The first Escape leaves the emoji tool, and the second asks whether to give up the work;
        // that question is the last picture.
        editor.press(Qt::Key_Escape);
        editor.press(Qt::Key_Escape);
        look("leave");
    }
};

QTEST_MAIN(PhotoEditorTest)
#include "photo_editor_test.moc"
