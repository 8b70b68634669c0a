/*
 * Exercises the story strip of Anna's home screen, from the sums behind its layout to a story sent
 * in one window and answered in another. Three tests call plain functions with made-up stories and
 * upload tasks; the others seed a test service, open Anna's window with show() and work it through
 * driver(). publish() puts a story straight into the service's world, while the app's own uploads
 * go through its queue and a POST to /stories. init() makes Anna and Boris contacts before a test,
 * and show() has to run before m_home is used.
 */
#include "kit/window/gallery.h"
#include "platform/ffmpeg.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"
#include "screens/home/annas_window.h"
#include "screens/root/story_pushes.h"
#include "screens/stories/strip/story_upload_queue.h"
#include "screens/stories/strip/strip_look.h"
#include "service/domains/files.h"
#include "service/domains/stories.h"
#include "service/http/form.h"
#include "service/samples/picture.h"
#include "services/shell/notification_service.h"
#include "theme/motion.h"

#include <QProcess>

using namespace Qt::StringLiterals;
using Status = StoryUploadStatus;

// The stories on the first screen, and the way of an own one from there to somebody else's.
class StoryStripTest : public QObject, AnnasWindow
{
    Q_OBJECT

    Stories &stories() { return m_home->providers.all.stories; }
    static QString ring(standin::Id person) { return u"storyRing%1"_s.arg(person); }
    // Loads the home screen as part of opening it, so what a test publishes before this call
    // belongs to the first load, and what it publishes afterwards has to reach a window that is
    // already open.
    void show(QSize size = {900, 640})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, size);
        m_home->openAndLoad();
    }
    // Skips the upload queue and the POST rule: the story is made inside the service and its id
    // handed back. The lambda copies the author, and the author's id also picks the picture.
    standin::Id publish(standin::Id author)
    {
        return m_service->with([=](standin::World &world) {
            return world.stories->publish({.author = author, .type = "image"}, {"a.png", "image/png", standin::picture(int(author), 90, 160)});
        });
    }
    // Gives the path back only when the file could be opened and written, otherwise an empty
    // string. Writing nothing returns 0 and still counts as success, so an empty file can be made
    // just to get its folder and path. The file closes on return, before a caller reads it.
    static QString write(const QString &path, const QByteArray &content)
    {
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        return file.open(QIODevice::WriteOnly) && file.write(content) >= 0 ? path : QString();
    }
    // The name is the bare file name, since the gallery's items are called "asset" plus that name:
    // "hills.png" is found as "assethills.png". The file must be in Anna's pictures or videos
    // before this runs.
    void pickForANewStory(const QString &name)
    {
        driver().click("addStory");
        driver().click("storyFromGallery");
        driver().click("asset" + name);
    }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        begin();
        m_service->makeContacts(m_anna, m_boris);
    }
    void cleanup() { end(); }

    // Three rings need 24 + 3 * 88 = 288. What is left over is shared by the two gaps between
    // them: 343 leaves 55, so 27.5 each. At 900 the share would be 306, and the gap stops at 28.
    // At 288 the rings just fit with a gap of 0; at 287 they don't, and the result itself tests as
    // false.
    void ringsHaveTheirGaps()
    {
        QCOMPARE(strip_look::gapBetween(3, 900), 28);
        QCOMPARE(strip_look::gapBetween(3, 24 + 3 * 88 + 55), 27.5);
        QCOMPARE(strip_look::gapBetween(3, 24 + 3 * 88), 0);
        QVERIFY(!strip_look::gapBetween(3, 23 + 3 * 88));
    }

    void theOwnRingTellsOfUploads()
    {
        // One task for each end state, reused below. The progress of 0.456 is picked up twice:
        // unrounded by the ring, rounded by the row's label.
        const StoryUploadTask done{.status = Status::done}, failed{.status = Status::failed}, sent{.status = Status::uploading, .progress = 0.456};
        QCOMPARE(OwnStoryRing::of(2, {done}), OwnStoryRing{.segments = 2});
        // The finished task adds nothing to the two stories, but the one being sent adds a
        // segment, giving 3. The failure shows only as a count here: hasFailed stays at its
        // default while another upload is under way.
        QCOMPARE(OwnStoryRing::of(2, {done, sent, failed}), (OwnStoryRing{.segments = 3, .isActive = true, .progress = 0.456, .failures = "1"}));
        // With nothing being sent, failures take the ring over: hasFailed is set and segments is
        // left at its default in spite of the two stories. Ten failures are past what the badge
        // counts, so it reads "9+".
        QCOMPARE(OwnStoryRing::of(2, QList<StoryUploadTask>(10, failed)), (OwnStoryRing{.hasFailed = true, .failures = "9+"}));

        // One moment is used for both the creation times and the call, so the ages below are exact
        // to the second and a slow run can't push 59 s over to a minute.
        const QDateTime now = QDateTime::currentDateTime();
        QCOMPARE(StoryUploadRow::of(sent, now).label, "Загрузка 46%");
        // Values at the edges of the units: 59 s is still "just now" and 60 s the first minute,
        // 86,399 s is one second short of a day and so 23 h, 90,000 s is 25 h and rounds down to
        // one day.
        for (const auto &[seconds, age] : {std::pair{59, "только что"}, {60, "1 мин"}, {86'399, "23 ч"}, {90'000, "1 дн"}})
            QCOMPARE(StoryUploadRow::of({.createdAt = now.addSecs(-seconds)}, now).age, age);
        // The wording hangs on the error's text: a timeout is told as a missing connection, while
        // the other error gets the general sentence.
        for (const auto &[error, detail] : {std::pair{"TimeoutException: late", "Нет связи. Попробуй ещё раз когда появится сеть."},
                                            {"FormatException: no JSON", "Не удалось загрузить сторис"}})
            QCOMPARE(StoryUploadRow::of({.status = Status::failed, .error = error}, now).detail, detail);
    }

    void ownStoriesPlayFromTheirFiles()
    {
        const QTemporaryDir folder;
        const QDateTime now = QDateTime::currentDateTime();
        const auto story = [&](qint64 id, qint64 after) {
            return Story{.id = id, .mediaUrl = u"https://s/%1"_s.arg(id), .mediaType = "video", .createdAt = now.addMSecs(after)};
        };
        // The name "gone" stands for a task whose local file no longer exists: its path is never
        // written. For other names a file of one byte is made, which is enough because ownReel()
        // is given paths and nothing here plays them.
        const auto task = [&](const QString &name, Status status, qint64 after = 0, std::optional<Story> made = {}) {
            return StoryUploadTask{.id = name, .localPath = name == "gone" ? name : write(folder.filePath(name), "x"),
                                   .createdAt = now.addMSecs(after), .status = status, .serverStory = made};
        };
        // Writes a reel as text, so that one comparison covers order, source and start. An item
        // reads "id:last part of its address": "2:2" is story 2 from the server, "1:a" is story 1
        // from file a, and "0:b" is an upload that has no story yet.
        const auto played = [](const QList<Story> &stories, const QList<StoryUploadTask> &tasks) {
            const StoryReel reel = strip_look::ownReel(stories, tasks);
            QStringList items;
            for (const StoryItem &item : reel.items)
                items.append(u"%1:%2"_s.arg(item.storyId).arg(item.mediaUrl.section('/', -1)));
            return items.join(' ') + u" from %1"_s.arg(reel.initialIndex);
        };
        // Both uploads are finished and know their stories. Story 1 plays from its file; story 2
        // falls back to the server's address because its file is missing. Nothing is waiting to be
        // sent, so the reel starts at 0.
        QCOMPARE(played({story(1, 0), story(2, 0)}, {task("a", Status::done, 0, story(1, 0)), task("gone", Status::done, 0, story(2, 0))}),
                 "1:a 2:2 from 0");
        StoryUploadTask cut = task("a", Status::done, 0, story(1, 0));
        cut.durationMs = 5000;                              // the copy that was sent is gone
        // A finished task with a duration set must not lend its local file, though the file
        // exists, and ends up like the task whose file is gone. The upload still under way comes
        // after the published story, and the reel opens on it.
        for (const StoryUploadTask &sent : {cut, task("gone", Status::done, 0, story(1, 0))})
            QCOMPARE(played({story(1, 0)}, {sent, task("b", Status::uploading)}), "1:1 0:b from 1");
        // The task doesn't know its story yet, but one made up to 30 s after it is taken for its
        // own. Both stories lie within that time and the later one, at exactly 30,000 ms, gets the
        // file. The upload is thereby not shown a second time as an item of its own.
        QCOMPARE(played({story(1, 10), story(2, 30'000)}, {task("a", Status::uploading)}), "1:1 2:a from 0");
        // One millisecond past the limit, the story is somebody else's business: the upload keeps
        // its own item, with id 0, and the reel starts there.
        QCOMPARE(played({story(1, 30'001)}, {task("a", Status::uploading)}), "1:1 0:a from 1");
        // Uploads are put in order of creation, not of the list: a at 0 ms comes before b at 5 ms.
        // The failed one and the one without a file are left out. Story 1 has the same time as a
        // and isn't taken for it.
        QCOMPARE(played({story(1, 0)}, {task("b", Status::pending, 5), task("a", Status::pending), task("c", Status::failed), task("gone", Status::pending)}),
                 "1:1 0:a 0:b from 1");
    }

    void opensScrollsAndLeadsToTheViewer()
    {
        publish(m_boris);
        QList<standin::Id> others;
        for (const char *name : {"Вера", "Henry Baskerville-Montgomery III", "Игорь 🌲", "Кира", "Лев"}) {
            others.append(m_service->addUser(name));
            m_service->makeContacts(m_anna, others.last());
            publish(others.last());
        }
        // Лев now has two stories, of which Anna has seen the later one, so he is partly seen when
        // the window opens.
        m_service->call(m_anna, "POST", u"/stories/%1/view"_s.arg(publish(others.last())));
        show({560, 640});
        QTRY_COMPARE(driver().item("storyPile").width(), 86);
        // Pile and button take turns: in this narrow window the pile is there without the button,
        // and thePileIsGoneWhereItHasNoRoom() has it the other way round at 900.
        QVERIFY(!driver().find("storyStrip") && !driver().find("storiesButton"));
        driver().picture("story-pile");
        keepEveryLook(m_home->stage, "story-strip-closed");
        driver().click("storyPile");
        QTRY_COMPARE(driver().item("storyStrip").height(), 100);
        // The third name has a tree in it. Its place in the text is worked out some time after the
        // ring appears, so the pictures wait for it.
        QTRY_VERIFY(!driver().item(ring(others[2])).findChild<QQuickItem *>("storyRingName")->property("emojiRects").toList().isEmpty());
        keepEveryLook(m_home->stage, "story-strip");
        driver().turnWheel(driver().placeOf("storyStrip"), -9);
        // Six people with stories and the own ring make 7 * 88 + 8 = 624. In a window of 560 the
        // strip can scroll by 64, and nine notches of the wheel must stop there and not run past
        // the end.
        QCOMPARE(driver().item("storyRings").property("contentX").toReal() + 560, 7 * 88 + 8);
        driver().click("storiesButton");
        QTRY_VERIFY(!driver().find("storyStrip"));

        // The same way by keyboard: Return opens the strip, one step to the right reaches Лев, and
        // Return opens his stories, which takes the strip away.
        driver().item("storyPile").forceActiveFocus();
        driver().press(Qt::Key_Return);
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        QCOMPARE(driver().item("storyAuthorName").property("text"), "Лев");
        QVERIFY(!driver().find("storyStrip"));
    }

    // Unseen it would still name itself, over the user's own name.
    void thePileIsGoneWhereItHasNoRoom()
    {
        publish(m_boris);
        show();
        driver().item("storiesButton");
        QTRY_VERIFY(!driver().find("storyPile"));
    }

    void aFailedUploadIsToldAndCanBeRepeated()
    {
        show();
        // Covers just the two uploads below. The rule is used up by them, so the retry further
        // down meets a different answer.
        m_service->on("POST", "/stories").times(2).answer(429, QByteArray());
        const QString photo = write(m_home->account.home.filePath("a.png"), standin::picture(4, 90, 160));
        for (int i = 0; i < 2; ++i)
            resultOf(stories().uploads.enqueue({.path = photo}));
        QTRY_VERIFY(!stories().uploads.hasActiveUpload());
        QCOMPARE(toast(), "Сторис #4: Лимит сторис на сегодня исчерпан");
        // The place is kept from before the first click, because the second one has to land on the
        // same spot even if the button has changed by then.
        const QPointF button = driver().placeOf("storiesButton");
        driver().clickAt(button);
        driver().clickAgainAt(button);                      // it would close the strip again
        QCOMPARE(driver().item("storyRingName").property("text"), "Повтор…");
        driver().picture("story-strip-failed");
        driver().click("failedStories");
        // Has to be in place before the retry is clicked. The request then hangs at the service,
        // which keeps the upload under way for the pictures until release(); waiting() shows that
        // the retry really sent something.
        standin::Rule &slow = m_service->on("POST", "/stories").hold();
        driver().click("retryStoryUpload");
        QTRY_COMPARE(slow.waiting(), 1);
        pass(3000);
        keepEveryLook(m_home->stage, "story-uploads");
        slow.release();
        QTRY_VERIFY(stories().feed.ownGroup() && !stories().uploads.hasActiveUpload());
        // Across from the remove button, level with the first row. The point stays fixed while the
        // rows move up, so both rounds aim at whatever is on top.
        const QPointF bin(driver().placeOf("removeStoryUpload").x(), driver().placeOf("storyUpload0").y());
        // Two rows are left, the one that was repeated and the one that still failed, so the count
        // goes 2, 1, 0. The quick second click must not take the row that has just moved under the
        // pointer; the count is read again after 300 ms to catch a late removal.
        for (int left = 1; left >= 0; --left) {
            driver().clickAt(bin);
            QTRY_COMPARE(driver().item("storyUploadRows").property("count"), left);
            driver().clickAgainAt(bin);                     // the next one has come up
            pass(300);
            QCOMPARE(driver().item("storyUploadRows").property("count"), left);
        }
        driver().item("noStoryUploads");
    }

    void aNewStoryIsToldWhileTheWindowIsAway()
    {
        show();
        ScriptedMachine &machine = m_home->account.machine;
        NotificationService &notifications = m_home->providers.all.notifications;
        // Made before the first story is published and kept to the end of the test, since it is
        // what turns the feed's news into notifications.
        const StoryPushes pushes(m_home->providers.all, m_home->stage.look.texts, machine.push);
        resultOf(notifications.init());
        // Clears the screen first, so that an older notification can't answer for the new story.
        // Waiting until the story is in the feed gives a "no" its meaning: the news has arrived
        // and was kept quiet, rather than being still on its way.
        const auto isTold = [&](standin::Id author) {
            machine.notifier.onScreen.clear();
            const standin::Id story = publish(author);
            waitUntil([&] { return stories().feed.story(story).has_value(); });
            settle();
            return !machine.notifier.onScreen.isEmpty();
        };
        m_home->account.chats().setAppFocused(false);
        QVERIFY(isTold(m_boris));
        const DesktopNotification told = machine.notifier.onScreen.first();
        QCOMPARE(told.title, "Борис");
        std::optional<qint64> clicked;
        connect(&notifications, &NotificationService::storyClicked, this, [&](qint64, std::optional<qint64> story) { clicked = story; });
        machine.notifier.click(told.id);
        // The optional is empty until the signal comes, so the comparison also fails if the click
        // leads nowhere. Boris has a single story at this point, which makes the first one the one
        // just told.
        QCOMPARE(clicked, stories().feed.groupForUser(m_boris)->stories.first().id);

        QVERIFY(isTold(m_boris));
        // The newest story is the last of the group. Deleting it at the service must take its
        // notification off the screen without a click from Anna.
        m_service->call(m_boris, "DELETE", u"/stories/%1"_s.arg(stories().feed.groupForUser(m_boris)->stories.last().id));
        QTRY_VERIFY(machine.notifier.onScreen.isEmpty());
        QVERIFY(isTold(m_boris));                               // and watched on another device
        m_service->call(m_anna, "POST", u"/stories/%1/view"_s.arg(stories().feed.groupForUser(m_boris)->stories.last().id));
        QTRY_VERIFY(machine.notifier.onScreen.isEmpty());
        QVERIFY(!isTold(m_anna));
        m_home->settings.setNotifyStories(false);
        QVERIFY(!isTold(m_boris));
        // Switched on again, so that the silence after the next story can be put down to muting
        // alone.
        m_home->settings.setNotifyStories(true);
        m_service->call(m_anna, "POST", u"/stories/mute/%1"_s.arg(m_boris));
        // Muting was done at the service, behind the app's back; the feed is read again before the
        // next story so that it knows.
        resultOf(stories().feed.refresh());
        QVERIFY(!isTold(m_boris));
    }

    // Anna has no story yet and no camera. Of her film the first 21 s are red, the rest is blue.
    void twoPeopleSideBySide()
    {
        const standin::Id vera = m_service->addUser("Вера");
        // Vera is not made a contact. A personal chat with a message is enough for her to be
        // offered in the list further down.
        m_service->write(vera, m_service->personalChat(m_anna, vera), "привет");
        HomeWindow boris(*m_service, m_boris);
        boris.openAndLoad();
        show();
        write(m_home->account.home.filePath("pictures/hills.png"), standin::picture(3, 540, 960));
        // Writes an empty file to have the folder made; ffmpeg then overwrites it because of -y.
        const QString film = write(m_home->account.home.filePath("videos/long.mp4"), {});
        QCOMPARE(QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", "color=blue:size=90x160:rate=5:duration=80", "-f", "lavfi",
                                              "-i", "sine=duration=80", "-vf", "drawbox=color=red:t=fill:enable='lt(t,21)'", "-pix_fmt", "yuv420p", film}), 0);

        driver().click("storiesButton");
        pickForANewStory("hills.png");
        QTRY_VERIFY(driver().item("finishEdit").isEnabled());
        driver().click("finishEdit");
        QTRY_VERIFY(!driver().find("photoEditor"));
        driver().type("Hills");
        driver().click("storyOptions");
        driver().click("hideStoryFrom");
        driver().click(u"offeredUser%1"_s.arg(vera));
        driver().click("usersChosen");
        driver().click("storyOptions");
        QCOMPARE(driver().item("hideStoryFrom").property("text"), "Скрыто от 1");
        driver().press(Qt::Key_Escape);
        driver().click("publishStory");
        QTRY_VERIFY(stories().feed.ownGroup() && !stories().uploads.hasActiveUpload());

        pickForANewStory("long.mp4");
        QTRY_COMPARE(driver().item("storyLength").property("text"), "00:59 / 00:59 макс.");
        // A part of 59 s in a film of 80 s can start at 21 s at the latest, so 22 steps push it
        // against the end and its length stays at 59 s. That start is also the first moment
        // without the red box, which is drawn while t is under 21.
        driver().item("trimmedPart").forceActiveFocus();
        for (int second = 0; second < 22; ++second)
            driver().press(Qt::Key_Right);
        driver().click("publishStory");
        driver().item("ownStoryProgress");
        driver().picture("stories-anna-sends");
        StoriesFeedProvider &his = boris.providers.all.stories.feed;
        // Read in Boris's own feed, so both stories have gone through the service. He has no group
        // for Anna before the first one arrives, and the empty group then counts as 0.
        QTRY_COMPARE(his.groupForUser(m_anna).value_or(StoryGroup()).stories.size(), 2);
        const QList<Story> made = his.groupForUser(m_anna)->stories;
        QCOMPARE(made[0].caption, "Hills");
        QCOMPARE(made[1].durationMs, 59'000);
        const QList<standin::Request> sent = m_service->requests("POST", "/stories");
        QCOMPARE(standin::Form(sent[0]).fields["hidden_from_user_ids[0]"], QString::number(vera));
        // Takes the bytes that were really sent and measures them, since the duration in the feed
        // is only what was stated. The length may be off by less than 250 ms, as a cut rarely
        // meets it exactly.
        const QString cut = write(m_home->account.home.filePath("cut.mp4"), standin::Form(sent[1]).file("file").data);
        Ffmpeg ffmpeg;
        QVERIFY(qAbs(resultOf(ffmpeg.getMediaInfo(cut))->duration.count() - 59'000) < 250);
        QCOMPARE(QProcess::execute("ffmpeg", {"-v", "error", "-i", cut, "-frames:v", "1", cut + ".png"}), 0);
        // The first frame tells where the cut began: blue means past 21 s. The bound leaves room
        // for what the compression does to the colour.
        QVERIFY(QImage(cut + ".png").pixelColor(40, 40).blue() > 200);

        boris.stage.window->requestActivate();
        boris.driver().click("storiesButton");
        boris.driver().item(ring(m_anna));
        boris.driver().picture("stories-boris-sees");
        boris.driver().click(ring(m_anna));
        boris.driver().click("storyReplyInput");            // which holds the story
        boris.driver().click("likeStory");
        // Back into the field, so that the words typed next go into the reply and not to the like
        // button.
        boris.driver().click("storyReplyInput");
        boris.driver().type("Wow");
        QTRY_VERIFY(!boris.driver().find("storyLoader"));
        boris.driver().picture("stories-boris-answers");
        QVERIFY(!boris.driver().find("brokenStory"));
        boris.driver().click("sendStoryReply");
        // The chat and its last message are asked for one after the other, since the chat may not
        // be in Anna's list before the reply arrives.
        QTRY_VERIFY(m_home->list().getChatByUserId(m_boris) && m_home->list().getChatByUserId(m_boris)->lastMessage);
        // The reply must name the picture, the first of the two stories, at which Boris's viewer
        // opened.
        QCOMPARE(m_home->list().getChatByUserId(m_boris)->lastMessage->meta->value("story_reply").toObject()["story_id"].toInteger(), made[0].id);

        m_home->stage.window->requestActivate();
        driver().click("ownStoryRing");
        driver().click("storyAudienceStatus");
        driver().item(u"watcherLike%1"_s.arg(m_boris));
        driver().picture("stories-anna-sees-who");
    }
};

QTEST_MAIN(StoryStripTest)
#include "story_strip_test.moc"
