/*
 * Plays stories in real windows and checks what is drawn, how pointer, touch and keys steer it,
 * and when playing pauses. The tests publish through PublishedStories and then open a StoryWindow,
 * which reads the feed on construction; watch() opens somebody's stories in it. A test keeps the
 * story still by holding the object that pause() returns, and playing may go on once that is
 * dropped. Colours are read in two ways: middle() grabs one frame when asked, while DrawnColors
 * notes the changes over all frames drawn. Stories have to be published before the window is made
 * if they are to be in its first feed.
 */
#include "kit/window/gallery.h"
#include "providers/stories/stories_upload_provider.h"
#include "published_stories.h"
#include "screens/home/home_window.h"
#include "screens/stories/viewer/story_viewer.h"
#include "screens/stories/viewer/story_viewing.h"
#include "service/samples/picture.h"
#include "utils/media_key.h"

#include <QOpenGLContext>
#include <QOpenGLFunctions>

#include <random>

using namespace Qt::StringLiterals;
using standin::Id;

namespace {

// Somebody's window, signed in and with the feed read.
struct StoryWindow : HomeWindow
{
    // Waits for the feed after the home screen has loaded, so groupForUser() can be used right
    // away for people who have published before.
    StoryWindow(standin::Service &service, Id user, QSize size = {900, 640}) : HomeWindow(service, user, size)
    {
        openAndLoad();
        resultOf(providers.all.stories.feed.refresh());
    }

    StoryViewer &viewer() { return *engineObject<StoryViewer>(&stage.engine); }
    // The 300 ms let the viewer finish opening, and they already count towards the first story's
    // time unless something pauses it.
    void watch(Id author)
    {
        settle();
        viewer().openStoriesFor(author);
        pass(300);
    }
    // Gives a closing viewer 300 ms to go before looking for it. Asking is therefore not free: a
    // story that isn't paused plays on meanwhile.
    bool isWatching()
    {
        pass(300);
        return driver().find(u"storyViewer"_s);
    }
    // Looked up again on each call and dereferenced unchecked, so there must be a StoryViewing
    // below the window, as there is after watch(). playback() rests on the same condition.
    StoryViewing &viewing() { return *stage.window->findChild<StoryViewing *>(); }
    StoryPlayback &playback() { return *viewing().playback(); }
    QString text(const QString &name) { return driver().item(name).property("text").toString(); }
    // Half way across and a third of the way down, where the plain colours of the test stories are
    // not covered by a caption.
    QColor middle() { return stage.window->grabWindow().pixelColor(stage.window->width() / 2, stage.window->height() / 3); }
    // Gives up after 20 tabs and reports whether the item got the focus. A false answer is of use
    // too: it shows that an item can't be reached while a panel is open.
    bool tabTo(const QString &name)
    {
        for (int tabs = 0; tabs < 20 && !driver().item(name).hasActiveFocus(); ++tabs)
            driver().press(Qt::Key_Tab);
        return driver().item(name).hasActiveFocus();
    }
    // The second argument is the way to go, not the end point. From {600, 200} by {0, 80} the
    // pointer moves through y = 208, 216 and so on to 280, with 50 ms a step, so it is a slow drag
    // and not a flick.
    void drag(QPoint from, QPoint way)
    {
        QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, from);
        for (int step = 1; step <= 10; ++step)
            QTest::mouseEvent(QTest::MouseMove, stage.window.get(), Qt::NoButton, {}, from + way * step / 10, 50);
        QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, from + way);
    }
};

// The colour above the window's middle, in every frame that is drawn.
class DrawnColors : public QObject
{
public:
    explicit DrawnColors(QQuickWindow &window)
    {
        // OpenGL counts rows from the bottom, so two thirds of the height here is the same spot as
        // a third from the top in middle().
        const QPoint place(window.width() / 2, 2 * window.height() / 3);
        // A direct connection runs this where the frame is drawn, with the OpenGL context current,
        // which glReadPixels needs. That may be another thread than the test's, hence the mutex.
        // The shared pointer is copied into the lambda so that the list doesn't depend on this
        // object.
        connect(&window, &QQuickWindow::afterRenderPassRecording, this, [drawn = m_drawn, &window, place] {
            uchar pixel[4];
            // Reading pixels goes past Qt's own renderer, which has to be told before and after
            // such calls.
            window.beginExternalCommands();
            QOpenGLContext::currentContext()->functions()->glReadPixels(place.x(), place.y(), 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
            window.endExternalCommands();
            const QString name = nameOf(QColor(pixel[0], pixel[1], pixel[2]));
            const QMutexLocker lock(&drawn->mutex);
            // Only changes are kept: thirty red frames followed by green ones give "r", "g". A
            // single black frame in between would add an empty name and make it "r", "", "g".
            if (drawn->names.isEmpty() || drawn->names.last() != name)
                drawn->names.append(name);
        }, Qt::DirectConnection);
    }

    static QString nameOf(const QColor &color)              // "r", "gb"; "" is black
    {
        // Each channel counts as on from 128, which leaves room for the films' noise and
        // compression. Yellow becomes "rg", magenta "rb" and white "rgb".
        return (color.red() > 127 ? u"r"_s : QString()) + (color.green() > 127 ? u"g"_s : QString()) + (color.blue() > 127 ? u"b"_s : QString());
    }
    QStringList names()
    {
        const QMutexLocker lock(&m_drawn->mutex);
        return m_drawn->names;
    }

private:
    struct Drawn
    {
        QMutex mutex;
        QStringList names;
    };
    const std::shared_ptr<Drawn> m_drawn = std::make_shared<Drawn>();       // a frame may be under way when this object ends
};

} // namespace

class StoryViewerTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<PublishedStories> s;

    Id hills(Id author, int number, const QString &caption = {}) { return s->publish(author, standin::picture(number, 540, 960), u"image"_s, caption); }

private slots:
    // Each test gets a service of its own. The windows are locals of the tests and refer to it, so
    // they are gone by the time cleanup() takes it down.
    void init() { s = std::make_unique<PublishedStories>(); }
    void cleanup() { s.reset(); }

    void twoPeopleSideBySide()
    {
        const Id chat = s->service.personalChat(s->anna, s->boris);
        s->service.write(s->anna, chat, u"Привет!"_s);
        StoryWindow anna(s->service, s->anna), boris(s->service, s->boris);
        boris.openChat(chat);
        const QString ring = u"storyRing%1"_s.arg(s->anna), photo = s->folder.filePath(u"hills.png"_s);
        QVERIFY(!boris.driver().find(ring));

        QImage::fromData(standin::picture(3, 540, 960)).save(photo);
        StoriesUploadProvider &uploads = anna.providers.all.stories.uploads;
        resultOf(uploads.enqueue({.path = photo, .caption = u"Доброе утро"_s}));
        QTRY_VERIFY(!uploads.hasActiveUpload());
        // The file has 80 s, of which the first 59 are to be sent. The length that Boris's player
        // reports further down shows that the cut was made.
        resultOf(uploads.enqueue({.path = s->filmFile(Qt::blue, 80), .isVideo = true, .trimStartMs = 0, .trimEndMs = 59'000}));
        // Boris's feed is not refreshed by hand here: the ring has to grow to two segments from
        // the service's news alone.
        QTRY_COMPARE(boris.driver().item(ring).property("segmentCount").toInt(), 2);
        boris.driver().picture(u"stories-two-1-ring"_s);

        boris.driver().click(ring);
        pass(300);
        boris.driver().click(u"likeStory"_s);
        boris.driver().click(u"storyReplyInput"_s);
        boris.driver().type(u"Какая красота!"_s);
        pass(300);
        boris.driver().picture(u"stories-two-2-answer"_s);
        boris.driver().press(Qt::Key_Return);
        // Asked for straight after Return, while the reply is still on its way across the screen.
        QVERIFY(boris.driver().find(u"storyReplyFlight"_s));
        boris.driver().click(u"nextStory"_s);
        QTRY_VERIFY(boris.playback().media()->isReady());
        QCOMPARE(qRound(double(boris.playback().media()->duration().count()) / 1000), 59);
        QTRY_COMPARE(DrawnColors::nameOf(boris.middle()), u"b"_s);
        boris.playback().previous();
        // Holds Boris at the picture while Anna is at work in her window. Without it his story
        // would run out and he would be at the film before the picture is deleted.
        auto pause = boris.playback().pause();

        anna.openChat(chat);
        QCOMPARE(anna.text(u"storyReplyTitle"_s) + anna.text(u"storyReplyLabel"_s), u"Ответил(а) на историюДоброе утро"_s);
        anna.driver().picture(u"stories-two-3-message"_s);
        anna.driver().click(u"storyReplyPill"_s);
        pass(300);
        anna.driver().click(u"watcherFace%1"_s.arg(s->boris));
        pass(300);
        QVERIFY(anna.driver().find(u"watcherLike%1"_s.arg(s->boris)) && anna.driver().find(u"storyLikeCount"_s));
        anna.driver().picture(u"stories-two-4-viewers"_s);
        anna.driver().clickAt({450, 200});
        pass(300);

        anna.driver().click(u"deleteStory"_s);
        anna.driver().click(u"confirmButton"_s);
        // Released after the deletion, so that what moves Boris on is the missing story and not
        // the end of its time.
        pause.reset();
        // Anna came by way of the reply in the chat, and her viewer closes with that story
        // although her film is still there. Boris, who came by the ring, is taken on to the blue
        // film.
        QVERIFY(!anna.isWatching());
        QTRY_COMPARE(DrawnColors::nameOf(boris.middle()), u"b"_s);
        boris.driver().picture(u"stories-two-5-deleted"_s);
        boris.driver().click(u"closeStoryViewer"_s);
        QVERIFY(!boris.isWatching());
        QCOMPARE(boris.driver().item(ring).property("segmentCount").toInt(), 1);
        // The reply outlives its story: the message still shows the pill, and a click on it ends
        // in a toast instead of the viewer.
        boris.driver().click(u"storyReplyPill"_s);
        QTRY_COMPARE(boris.stage.toast(), u"Сторис недоступна"_s);

        for (const Id from : {s->anna, s->boris}) {
            // Written once from either side, each time about the other one's story. There is no
            // caption in it, so the label falls back to the word for a video.
            const QJsonObject answered{{"author_id", from == s->anna ? s->boris : s->anna}, {"media_type", "video"}};
            s->service.write(from, chat, u"🔥"_s, {{"meta", QJsonObject{{"story_reply", answered}}}});
        }
        pass(700);
        QCOMPARE(boris.text(u"storyReplyLabel"_s), u"Видео"_s);
        boris.driver().picture(u"stories-two-6-answers"_s);
    }

    void noBlackFrameBetweenWhatIsInTheCache()
    {
        s->picture(s->boris, Qt::red);
        s->picture(s->boris, Qt::green);
        s->film(s->boris, Qt::blue);
        s->film(s->boris, Qt::yellow);
        s->picture(s->boris, Qt::magenta);
        StoryWindow anna(s->service, s->anna, {380, 500});
        const QList<Story> stories = anna.providers.all.stories.feed.groupForUser(s->boris)->stories;
        // Puts all five files into the cache under the key made from their address, so that no
        // step has to wait for the network and a black frame can't be blamed on it.
        for (const Story &story : stories)
            resultOf(anna.providers.all.media.getFile({story.fullMediaUrl(), mediaKeyOf(story.fullMediaUrl()), DownloadKind::File}));
        anna.watch(s->boris);
        // Made after watch(), so the frames of the viewer's opening are not in the list.
        DrawnColors drawn(*anna.stage.window);
        const QStringList all{"r", "g", "b", "rg", "rb"};
        for (const QString &color : all) {
            QTRY_VERIFY(drawn.names().contains(color));
            // There is no step after the last colour, as it would lead out of Boris's stories.
            if (color != all.last())
                anna.playback().next();
        }
        // The whole list has to match: a black frame would add an empty name and a flash of the
        // former story a repeated one.
        QCOMPARE(drawn.names(), all);
    }

    void quickStepsNeverShowAnotherPicture()
    {
        const QList<QColor> colors{Qt::red, Qt::green, Qt::blue, Qt::yellow, Qt::magenta, Qt::cyan, Qt::white};
        for (const QColor &color : colors)
            color == Qt::blue || color == Qt::yellow ? s->film(s->boris, color) : s->picture(s->boris, color);
        // Set before the window opens, so the first steps are taken while no file has come in.
        standin::Rule &late = s->service.on("GET", "/media/stories/*").hold();
        StoryWindow anna(s->service, s->anna, {380, 500});
        anna.watch(s->boris);
        // A fixed seed gives the same steps in every run, so a failure can be repeated.
        std::mt19937 chance(27);
        for (int step = 1; step <= 200; ++step) {
            // Index 6 is the last of the seven stories, and a step to the right from there would
            // leave them; the first condition turns it into a step back. At index 0 a step to the
            // left is allowed to happen.
            anna.driver().press(anna.playback().index() < 6 && chance() % 2 ? Qt::Key_Right : Qt::Key_Left);
            // Events are handled after about a third of the steps, so that several steps often
            // pile up before the viewer can react.
            if (chance() % 3 == 0)
                QCoreApplication::processEvents();
            if (step == 70) {
                late.release();
                late.remove();
            }
            // Looks at the screen at steps 70, 80 and so on up to 200, which is 14 times. Before
            // step 70 the files are held back and there is no colour to wait for.
            if (step < 70 || step % 10)
                continue;
            // Keeps the index where it is while the colour is waited for; a story that ended
            // meanwhile would change what is expected.
            const auto pause = anna.playback().pause();
            QTRY_COMPARE(DrawnColors::nameOf(anna.middle()), DrawnColors::nameOf(colors[anna.playback().index()]));
        }
    }

    void followsThePointer()
    {
        for (int i = 0; i < 3; ++i)
            s->picture(s->boris, Qt::darkCyan, u"example.org/a."_s);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        // In a window of 900 the border between back and forward lies at x = 360: one pixel to the
        // right steps on, one to the left steps back.
        anna.driver().clickAt({361, 200});
        QCOMPARE(anna.playback().index(), 1);
        anna.driver().clickAt({359, 200});
        QCOMPARE(anna.playback().index(), 0);

        const QPointF caption = anna.driver().item(u"shownStoryCaption"_s).mapToScene({30, 10});
        anna.driver().clickAt(caption);
        QTRY_COMPARE(anna.account.machine.opener.opened, QStringList{u"https://example.org/a"_s});
        // Level with the link but far beside its text, so the click counts as a step.
        anna.driver().clickAt(caption + QPointF(500, 0));
        QCOMPARE(anna.playback().index(), 1);

        QTest::mousePress(anna.stage.window.get(), Qt::LeftButton, {}, {600, 200});
        // Longer than a picture is shown. Holding the button stops the time, and letting go after
        // so long must not count as a click, so the index stays at 1.
        pass(6000);
        QTest::mouseRelease(anna.stage.window.get(), Qt::LeftButton, {}, {600, 200});
        QVERIFY(anna.playback().index() == 1 && !anna.playback().isPaused());

        // A pull of 80 down is too short and a pull up does nothing, however long; one pixel more,
        // 81, closes the viewer.
        anna.drag({600, 200}, {0, 80});
        anna.drag({600, 300}, {0, -150});
        QVERIFY(anna.isWatching() && anna.playback().index() == 1);
        anna.drag({600, 200}, {0, 81});
        QVERIFY(!anna.isWatching());
    }

    void captionIsReadOnWhite()
    {
        s->picture(s->boris, Qt::white, u"1\n2\n3\n4"_s);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        // With four lines the first one stands highest. The colour is taken two pixels below its
        // top in the middle of the window, beside the short text, so it is the ground and not a
        // letter.
        const QPointF firstLine = anna.driver().item(u"shownStoryCaption"_s).mapToScene({0, 2});
        const QColor ground = anna.stage.window->grabWindow().pixelColor(anna.stage.window->width() / 2, int(firstLine.y()));
        // White on a grey of 118 has a contrast of about 4.54:1, on 119 already less than 4.5:1.
        QVERIFY2(ground.red() <= 118, qPrintable(ground.name()));           // white is read from 4.5:1 on
    }

    void twoFingersEnlargeIt()
    {
        s->picture(s->boris);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        QQuickWindow *window = anna.stage.window.get();
        // A point to the side of the story at its normal size, which turns red only once the
        // picture has grown over it.
        const auto isRedAtTheSide = [window] { return window->grabWindow().pixelColor(150, 200) == QColor(Qt::red); };
        QPointingDevice *screen = QTest::createTouchDevice();
        QTest::touchEvent(window, screen).press(0, {420, 300}).press(1, {480, 300});
        // The fingers start 60 apart, at 420 and 480, and end 460 apart, at 220 and 680. The
        // picture stays enlarged and paused while they are down, and letting go must bring both
        // back.
        for (int apart = 20; apart <= 200; apart += 20) {
            QTest::touchEvent(window, screen).move(0, {420 - apart, 300}).move(1, {480 + apart, 300});
            pass(16);
        }
        QVERIFY(anna.playback().isPaused() && isRedAtTheSide());
        QTest::touchEvent(window, screen).release(0, {220, 300}).release(1, {680, 300});
        QVERIFY(anna.isWatching() && !anna.playback().isPaused() && !isRedAtTheSide());
    }

    void followsTheKeys()
    {
        s->picture(s->boris);
        s->picture(s->boris);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        QVERIFY(anna.tabTo(u"likeStory"_s));
        // A held space bar sends a second, repeated press. The like must be switched once: taking
        // the repeat as a press of its own would undo it. The space must not pause the story
        // either.
        for (const auto &[type, isRepeated] : {std::pair(QEvent::KeyPress, false), {QEvent::KeyPress, true}, {QEvent::KeyRelease, false}}) {
            QKeyEvent space(type, Qt::Key_Space, Qt::NoModifier, u" "_s, isRepeated);
            QCoreApplication::sendEvent(anna.stage.window.get(), &space);
        }
        QVERIFY(anna.viewing().look().isLiked && !anna.playback().isPaused());

        QVERIFY(anna.tabTo(u"storyReplyInput"_s));
        // Inside the reply field the arrow and Escape must not reach the viewer: it neither steps
        // on nor closes, and it stays paused for as long as the field has the focus.
        anna.driver().press(Qt::Key_Right);
        anna.driver().press(Qt::Key_Escape);
        QVERIFY(anna.isWatching() && anna.playback().index() == 0 && anna.playback().isPaused());
        anna.driver().type(u"Да"_s);
        QVERIFY(anna.tabTo(u"storyReplyPanelButton"_s));
        anna.driver().press(Qt::Key_Space);
        QVERIFY(anna.driver().find(u"storyReplyPanel"_s));
        anna.viewing().reply()->addEmoji(u"🔥"_s);
        anna.driver().click(u"storyReplyInput"_s);
        anna.driver().press(Qt::Key_Return);
        // There is no chat with Boris before this reply, so the list is waited for before the next
        // line reads the chat's id.
        QTRY_VERIFY(anna.list().getChatByUserId(s->boris));
        QTRY_COMPARE(anna.account.texts(anna.list().getChatByUserId(s->boris)->id), QStringList{u"Да🔥"_s});
        anna.driver().click(u"storyReplyInput"_s);              // a second answer holds it like the first
        QVERIFY(anna.playback().isPaused());
        anna.driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        QVERIFY(!anna.playback().isPaused());
        anna.driver().press(Qt::Key_Right);
        QCOMPARE(anna.playback().index(), 1);
        anna.driver().press(Qt::Key_Escape);
        QVERIFY(!anna.isWatching());
    }

    void waitsWhileNobodySeesIt()
    {
        s->picture(s->boris);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        anna.driver().click(u"storyAuthor"_s);
        anna.driver().item(u"chatScreen"_s);
        // The author's chat lies over the viewer. Boris has a single story, so if its time ran on
        // during these 6 s the viewer would be gone on return.
        pass(6000);
        anna.stage.look.navigator.pop();
        QVERIFY(anna.isWatching() && !anna.playback().isPaused());
        anna.stage.look.attendance.setSeen(false);              // behind another window, or a lock
        QVERIFY(anna.playback().isPaused());
        anna.stage.look.attendance.setSeen(true);
        QVERIFY(!anna.playback().isPaused());
        anna.stage.window->hide();
        QVERIFY(anna.playback().isPaused());
        anna.stage.window->show();
        // Once the window is back the rest of the time runs off, and with no further story the
        // viewer closes by itself. This shows that the pauses above were really lifted.
        pass(5000);
        QVERIFY(!anna.isWatching());
    }

    void theAuthorsPanelAndQuestions()
    {
        const Id story = hills(s->anna, 5, u"Выходные"_s);
        s->service.write(s->boris, s->service.personalChat(s->anna, s->boris), u"Привет"_s);
        const Id vera = s->watcher(u"Вера"_s, story, true);
        s->watcher(u"Глеб Константинопольский-Задунайский Младший"_s, story);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->anna);
        // Kept through all panels, menus and questions, so that the only story doesn't end during
        // the test. Those take pauses of their own, which the last lines check.
        auto pause = anna.playback().pause();
        keepEveryLook(anna.stage, u"story-own"_s);
        anna.driver().click(u"storyAudienceStatus"_s);
        keepEveryLook(anna.stage, u"story-viewers"_s);
        // Dragging the panel's head by 50 leaves it open, by 120 closes it.
        anna.drag(anna.driver().placeOf(u"storyAudienceHead"_s).toPoint(), {0, 50});
        pass(300);
        QVERIFY(anna.viewing().audience()->isOpen());
        anna.drag(anna.driver().placeOf(u"storyAudienceHead"_s).toPoint(), {0, 120});
        QTRY_VERIFY(!anna.driver().find(u"storyAudience"_s));
        QVERIFY(anna.tabTo(u"storyAudienceStatus"_s));
        anna.driver().press(Qt::Key_Return);
        pass(300);
        // While the panel is open the tab key stays inside it: 20 tabs don't reach the delete
        // button behind it, but do reach a person in the list. Escape then closes the panel alone
        // and gives the focus back to the button that opened it.
        QVERIFY(!anna.tabTo(u"deleteStory"_s) && anna.tabTo(u"watcher%1"_s.arg(vera)));
        anna.driver().press(Qt::Key_Escape);
        QVERIFY(anna.isWatching() && !anna.viewing().audience()->isOpen());
        QVERIFY(anna.driver().item(u"storyAudienceStatus"_s).hasActiveFocus());

        anna.driver().click(u"storyMenuButton"_s);
        pass(300);
        anna.driver().picture(u"story-own-menu"_s);
        anna.driver().click(u"editStoryCaption"_s);
        // Typed without clearing anything: the field opens with the present caption and the cursor
        // at its end.
        anna.driver().type(u" в горах"_s);
        keepEveryLook(anna.stage, u"story-caption"_s);
        anna.driver().click(u"confirmButton"_s);
        QTRY_COMPARE(anna.text(u"shownStoryCaption"_s), u"Выходные в горах"_s);

        // The same person is picked both times. The first round hides the story from Boris, the
        // second takes him off the list again, so it is visible to all.
        for (const QString &said : {u"Скрыта от 1"_s, u"Видна всем"_s}) {
            pass(300);
            anna.driver().click(u"storyMenuButton"_s);
            anna.driver().click(u"hideStory"_s);
            anna.driver().click(u"offeredUser%1"_s.arg(s->boris));
            anna.driver().click(u"usersChosen"_s);
            QTRY_COMPARE(anna.stage.toast(), said);
        }
        anna.stage.look.toast.dismiss();
        pass(300);
        anna.driver().click(u"deleteStory"_s);
        pass(300);
        anna.driver().picture(u"story-delete"_s);
        anna.driver().click(u"cancelButton"_s);
        // Called directly, without the 300 ms that the other steps allow, so the new question has
        // to open over one that is just closing.
        anna.viewing().actions()->prepareMenu();
        anna.viewing().actions()->editCaption();            // while the question before it still fades
        pass(300);
        anna.driver().type(u"!"_s);
        anna.driver().click(u"confirmButton"_s);
        QTRY_COMPARE(anna.text(u"shownStoryCaption"_s), u"Выходные в горах!"_s);
        pass(300);
        // With the test's own pause gone, the story must run: none of the panels or questions may
        // have left a pause behind. The cancelled deletion must not have sent anything either.
        pause.reset();
        QVERIFY(!anna.playback().isPaused() && s->service.requests("DELETE", "/stories/*").isEmpty());
    }

    void looks()
    {
        hills(s->boris, 2, u"Смотрите, где мы были 🏔 Все фотографии на example.org/trip, пишите на boris@example.org. "_s.repeated(5));
        hills(s->boris, 7);
        // These bytes are no picture, which gives the viewer a story it can load but not show.
        s->publish(s->boris, "no picture", u"image"_s);
        StoryWindow anna(s->service, s->anna);
        anna.watch(s->boris);
        pass(2000);
        auto pause = anna.playback().pause();
        keepEveryLook(anna.stage, u"story"_s);
        anna.driver().click(u"storyMenuButton"_s);
        pass(300);
        anna.driver().picture(u"story-menu"_s);
        anna.driver().click(u"reportStory"_s);
        pass(300);
        anna.driver().picture(u"story-report"_s);
        anna.driver().press(Qt::Key_Escape);
        pass(300);
        anna.playback().next();
        anna.driver().click(u"storyReplyInput"_s);
        anna.driver().type(u"Очень длинный ответ, который не помещается в одну строку. "_s.repeated(3));
        anna.driver().click(u"storyReplyPanelButton"_s);
        keepEveryLook(anna.stage, u"story-answer"_s);
        // The reply is closed and emptied before stepping on, so that the broken story is seen
        // without the panel or a leftover text.
        anna.viewing().reply()->dismiss();
        anna.viewing().reply()->setText({});
        anna.playback().next();
        anna.driver().item(u"brokenStory"_s);
        pass(300);
        anna.driver().picture(u"story-broken"_s);
        anna.driver().click(u"closeStoryViewer"_s);
        QVERIFY(!anna.isWatching());

        const QString thumbnail = anna.providers.all.stories.feed.groupForUser(s->boris)->stories[0].fullThumbnailUrl();
        // This answer never comes, so the viewer stays in its loading state with the thumbnail of
        // a story that does exist. The reel is built by hand and needs no story in the feed.
        s->service.on("GET", "/media/late.jpg").hold();
        anna.viewer().open({.items = {{.mediaUrl = s->service.origin() + u"/media/late.jpg"_s, .thumbnailUrl = thumbnail}}, .authorUserId = s->boris});
        pass(500);
        anna.driver().picture(u"story-loading"_s);
        anna.driver().click(u"closeStoryViewer"_s);

        const QString photo = s->folder.filePath(u"hills.png"_s);
        QImage::fromData(standin::picture(3, 540, 960)).save(photo);
        // Refuses one upload. The viewer is then opened on the same local file, which is how it
        // finds the failed upload and offers to repeat it.
        s->service.on("POST", "/stories").once().answer(422);
        resultOf(anna.providers.all.stories.uploads.enqueue({.path = photo}));
        anna.viewer().open({.items = {{photo}}, .isOwn = true});
        QTRY_COMPARE(anna.text(u"storyUploadText"_s), u"Ошибка · Повторить"_s);
        pass(300);
        anna.driver().picture(u"story-failed"_s);
        // Keeps the repeated upload from finishing, so that the pill still says it is being sent
        // when the picture is taken. Only the start of the text is compared, as the rest may
        // change while it waits.
        s->service.on("POST", "/stories").hold();
        anna.driver().click(u"storyUploadPill"_s);
        QTRY_VERIFY(anna.text(u"storyUploadText"_s).startsWith(u"Отправка "));
        anna.driver().picture(u"story-sending"_s);
    }
};

QTEST_MAIN(StoryViewerTest)
#include "story_viewer_test.moc"
