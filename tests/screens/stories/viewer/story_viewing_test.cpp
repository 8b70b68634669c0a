/*
 * Drives the story viewer through Qt Test without a window, with scripted media players, a clock
 * moved by hand and a service whose answers can be held, refused or dropped. Each test publishes
 * stories or queues uploads, opens a reel through Scene, then reports media as ready and moves the
 * clock in the window's place. Checks read the viewer's state, the feed, the toasts and the
 * requests that reached the service. Because work runs through the event loop, rest(), resultOf()
 * or a QTRY check has to come between an action and what it causes on the service.
 */
#include "kit/manual_clock.h"
#include "kit/test_providers.h"
#include "platform/player/scripted_player.h"
#include "providers/account/auth_provider.h"
#include "providers/chat/messages/message_store.h"
#include "providers/media/audio_focus.h"
#include "providers/stories/stories_upload_provider.h"
#include "published_stories.h"
#include "screens/stories/strip/strip_look.h"
#include "screens/stories/viewer/story_viewing.h"
#include "utils/json.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

#include <random>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using standin::Id;

namespace {

// Anna's viewer of stories without its window: the test draws the pictures and works the players.
struct Scene : PublishedStories
{
    // Signs in before a test publishes or opens anything, since the feed and the uploads belong to
    // the session. The rest() lets what signing in set going come to an end before the test body
    // starts.
    Scene()
    {
        account.open();
        resultOf(all.auth.checkAuth());
        rest();
    }

    // Refreshes the feed first, so stories published a moment ago are in the reel. The author must
    // have at least one story, since the group is dereferenced unchecked. The index is handed on
    // as it is, which lets tests pass values outside the reel.
    void open(Id author, int index = 0)
    {
        resultOf(all.stories.feed.refresh());
        open({StoryReel::itemsOf(all.stories.feed.groupForUser(author)->stories), index, author == anna, author});
    }
    void open(const StoryReel &reel)
    {
        // The new viewer is built before the assignment destroys an earlier one, so for a moment
        // both exist. The isClosed flag is cleared afterwards and then speaks for the new viewer
        // alone.
        viewing = std::make_unique<StoryViewing>(reel, StorySurroundings(all, toasts), navigator);
        isClosed = false;
        // The handler runs inside the viewer's own signal, so it ends the viewer but doesn't
        // destroy it. The object stays readable after closing, and tests still ask it for its
        // index or players.
        QObject::connect(viewing.get(), &StoryViewing::closeWanted, [this] {
            isClosed = true;
            viewing->end();
        });
        viewing->begin(nullptr);
    }
    // Queues a local file and returns the reel item that points to the same path, with no story
    // id. The file is a PNG even when the type is "video": the type matters only to the item, as
    // the players are scripted. Each call writes to the same path.
    StoryItem upload(const QString &type)
    {
        const QString file = folder.filePath(u"own.png"_s);
        QImage(9, 16, QImage::Format_RGB32).save(file);
        resultOf(all.stories.uploads.enqueue({.path = file}));
        return {.mediaUrl = file, .mediaType = type};
    }
    Id scriptedFilm(Id author) { return publish(author, "a film", u"video"_s); }

    // The rest() comes first because the player or the picture must exist before it can be told
    // that it is ready. A film gets 8 s, the length behind the shares in the tests: 2 s played
    // make 0.25, 4 s make 0.5.
    void show()                             // the medium is there
    {
        rest();
        if (playback().media()->isFilm())
            player().change([](MediaPlayer::State &state) { state.isReady = true, state.duration = 8s; });
        else
            playback().media()->notePictureRead();
    }
    void breakPlayer()
    {
        player().change([](MediaPlayer::State &state) { state.error = u"broken"_s; });
        rest();
    }
    // Gives the player made last. It must still be alive, because a destroyed one leaves a null
    // entry in the list.
    ScriptedPlayer &player() { return *players.all.last(); }
    // Entries of destroyed players stay in the list as nulls, so the living are the size less the
    // nulls.
    qsizetype playersAlive() const { return players.all.size() - players.all.count(nullptr); }
    StoryPlayback &playback() { return *viewing->playback(); }
    StoryActions &actions() { return *viewing->actions(); }
    StoryReply &reply() { return *viewing->reply(); }
    double share() { return playback().countdown()->share(); }
    // Reads the newest toast after pending work has settled, or an empty string if there is none.
    // Earlier toasts are not cleared away, so a test that expects silence must not have caused one
    // before.
    QString toast()
    {
        rest();
        return toasts.toasts()->last() ? toasts.toasts()->last()->value(u"message"_s).toString() : QString();
    }
    // Asks the service as the receiver, so this shows what was delivered and not what the sender's
    // app believes. Sorting by id makes first and last mean sending order whatever order the
    // answer has.
    QList<QJsonObject> messages()           // that Boris has got, the oldest first
    {
        rest();
        const standin::Answer answer = service.call(boris, "GET", u"/chats/%1/messages"_s.arg(service.personalChat(anna, boris)));
        QList<QJsonObject> list = json::objects(QJsonDocument::fromJson(answer.body).array());
        std::ranges::sort(list, std::less(), [](const QJsonObject &message) { return message["id"].toInteger(); });
        return list;
    }

    // The order of these members matters: each is built from those above it and destroyed before
    // them. The service and the users come from the base class and so exist already.
    ManualClock clock{QDateTime::currentDateTime()};
    TestAccount account{service, anna};
    // Replaces the machine's players before the providers are built on the account. The assignment
    // yields the owning pointer, and the cast keeps a typed reference to the object it owns, so
    // nothing may replace it again while the scene lives.
    ScriptedPlayers &players = static_cast<ScriptedPlayers &>(*(account.machine.machine.players = std::make_unique<ScriptedPlayers>()));
    TestProviders providers{account};
    SessionProviders &all = providers.all;
    AppToast toasts{nullptr};
    Navigator navigator{nullptr};
    // Stands below the providers, toasts and navigator it refers to, so it is destroyed before
    // them.
    std::unique_ptr<StoryViewing> viewing;
    bool isClosed = false;
};

// Marks a watcher who liked the story with a heart after the name, so one string comparison checks
// names, order and likes.
QStringList namesIn(const ValueRows<StoryWatcher> &rows)
{
    QStringList names;
    for (int row = 0; row < rows.rowCount(); ++row)
        names.append(rows.at(row)->name + (rows.at(row)->hasLiked ? u"♥"_s : QString()));
    return names;
}

} // namespace

// Every test function, and every data row of one, gets a Scene of its own from init(), so rules
// set on the service, drafts and toasts don't leak from one to the next.
class StoryViewingTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<Scene> s;

private slots:
    void init() { s = std::make_unique<Scene>(); }
    void cleanup() { s.reset(); }

    // Playback

    void eachItemHasItsTime()
    {
        const Id first = s->picture(s->boris);
        s->scriptedFilm(s->boris);
        // An index below the range opens the first item.
        s->open(s->boris, -3);
        s->clock.advance(7s);                               // the picture isn't there yet
        s->show();
        QVERIFY(s->all.stories.feed.story(first)->viewedByMe);
        QCOMPARE(s->service.requests("POST", s->path(first, "/view")).size(), 1);
        // A picture has 5 s, counted from the moment it is shown: 4999 ms keep it and one more
        // moves on. The 7 s before it was there don't count.
        s->clock.advance(4999ms);
        QCOMPARE(s->playback().index(), 0);
        s->clock.advance(1ms);
        QCOMPARE(s->playback().index(), 1);

        // The film plays 2 of its 8 s, and the 9 s of buffering add nothing, so the share stays
        // 2/8 = 0.25. After that 5999 ms bring it to 7.999 s, and the last millisecond closes the
        // viewer and lets the player go.
        s->show();
        s->clock.advance(2s);
        s->player().change([](MediaPlayer::State &state) { state.isBuffering = true; });
        s->clock.advance(9s);
        QCOMPARE(s->share(), 0.25);
        QVERIFY(s->playback().media()->isWaiting());
        s->player().change([](MediaPlayer::State &state) { state.isBuffering = false; });
        s->clock.advance(5999ms);
        QVERIFY(!s->isClosed && s->player().state().isPlaying);
        s->clock.advance(1ms);
        QVERIFY(s->isClosed);
        QCOMPARE(s->playersAlive(), 0);
    }

    void waitsUntilNoReasonIsLeft()
    {
        s->scriptedFilm(s->boris);
        // An index past the end opens the last item, here the only one.
        s->open(s->boris, 9);
        // Reasons to wait are kept separately. Menu is set before the film is ready, and Press is
        // added before Menu is lifted, so there is always one left and 9 s pass with a share of 0.
        // Only when Press goes too do 4 of 8 s count.
        s->playback().setHeld(StoryPlayback::Menu, true);
        s->show();
        QVERIFY(!s->player().state().isPlaying);
        s->playback().setHeld(StoryPlayback::Press, true);
        s->playback().setHeld(StoryPlayback::Menu, false);
        s->clock.advance(9s);
        QCOMPARE(s->share(), 0);
        s->playback().setHeld(StoryPlayback::Press, false);
        s->clock.advance(4s);
        QCOMPARE(s->share(), 0.5);

        // Something else takes the sound, and the film stops. The position is set to 4 s by hand
        // so that the 0 ms below can only come from a new seek. Beginning anew also starts the
        // film again.
        s->all.audioFocus.take(*this, [] {});
        QVERIFY(!s->player().state().isPlaying);
        s->player().sought = 4s;
        s->viewing->goPrev();                               // the first one begins anew
        QCOMPARE(s->player().sought, 0ms);
        QCOMPARE(s->share(), 0);
        QVERIFY(s->player().state().isPlaying);
    }

    void aStoryIsViewedOnceItCanBeSeen()
    {
        s->picture(s->boris);
        const Id story = s->picture(s->boris);
        // Counts the views sent for the second story only, since opening the reel shows the first
        // one.
        const auto views = [&] {
            rest();
            return s->service.requests("POST", s->path(story, "/view")).size();
        };
        s->open(s->boris);
        s->playback().setHeld(StoryPlayback::Unseen, true);
        s->viewing->goNext();
        QCOMPARE(views(), 0);
        // Seen, hidden and seen again must still give a single request. Nothing notes the picture
        // as read here, so the view doesn't depend on that.
        for (const bool isUnseen : {false, true, false})
            s->playback().setHeld(StoryPlayback::Unseen, isUnseen);
        QCOMPARE(views(), 1);
        QVERIFY(s->all.stories.feed.story(story)->viewedByMe);
    }

    void passesOverWhatCantBePlayed()
    {
        const StoryItem film = s->upload(u"video"_s);
        // The four items fail in different ways: a local picture that isn't there, two films whose
        // player breaks, and a picture the service doesn't have.
        s->open({{{u"/gone.JPG"_s}, film, film, {s->service.origin() + u"/media/gone.jpg"_s}}});
        rest();
        QCOMPARE(s->playback().index(), 1);
        s->breakPlayer();                                   // before it began
        QCOMPARE(s->playback().index(), 2);
        s->show();
        // A broken film is left even while a finger holds the story, as waiting would bring
        // nothing.
        s->playback().setHeld(StoryPlayback::Press, true);
        s->breakPlayer();
        QCOMPARE(s->playback().index(), 3);

        // Unlike the missing local file, a picture the service can't give is not passed over: it
        // stays for the usual 5 s, and then the reel ends.
        s->playback().setHeld(StoryPlayback::Press, false);
        s->show();
        QVERIFY(!s->playback().media()->isPictureFile());   // it is asked for once more, and has its time
        s->clock.advance(5s);
        QVERIFY(s->isClosed);
    }

    void whatItsAuthorDeletesGoesUnlessItIsBeingAnswered()
    {
        const QList<Id> ids{s->picture(s->boris), s->picture(s->boris), s->picture(s->boris)};
        s->open(s->boris);
        // The deletion goes straight to the service, so the viewer can learn of it only from the
        // outside. The deleted item keeps its place in the numbering, the next one being index 1,
        // but stepping back doesn't enter it any more.
        s->service.call(s->boris, "DELETE", s->path(ids[0]));
        rest();
        QCOMPARE(s->playback().index(), 1);
        s->viewing->goPrev();
        QCOMPARE(s->playback().index(), 1);

        // Focus and text hold the story on the screen although it is deleted. Once the answer is
        // sent nothing holds it, and the viewer goes on to index 2.
        s->reply().noteFocus(true);
        s->reply().setText(u"Красиво"_s);
        s->service.call(s->boris, "DELETE", s->path(ids[1]));
        rest();
        QCOMPARE(s->playback().index(), 1);
        s->reply().send();
        // The comparison is with the whole object, so it also checks that no story_id is sent for
        // a story that is gone. A missing caption goes out as null.
        const QJsonObject answered{{"author_id", s->boris}, {"media_type", "image"}, {"caption", QJsonValue()}};
        QCOMPARE(s->messages().constLast()["meta"]["story_reply"].toObject(), answered);
        QCOMPARE(s->playback().index(), 2);
    }

    void twoHundredQuickSteps()
    {
        QList<Id> ids;
        QList<QColor> colors;
        // Even places are pictures, odd ones films. The red value rises by 18 per place, up to 234
        // at place 13, so a single pixel tells which story a picture belongs to.
        for (int i = 0; i < 14; ++i) {
            colors.append(QColor(18 * i, 0, 0));
            ids.append(i % 2 ? s->scriptedFilm(s->boris) : s->picture(s->boris, colors[i]));
        }
        standin::Rule &late = s->service.on("GET", "/media/stories/*").hold();
        s->open(s->boris);
        const StoryReel reel{StoryReel::itemsOf(s->all.stories.feed.groupForUser(s->boris)->stories)};
        // Place 4 never gets its picture file, which brings the other branch of the picture check
        // below into play.
        s->service.on("GET", QUrl(reel.items[4].mediaUrl).path()).answer(500);
        // A fixed seed, with the raw numbers used directly, gives the same walk on every run, so a
        // failing step can be repeated.
        std::mt19937 chance(27);
        QList<Id> answered;
        QPointer<ScriptedPlayer> before;
        for (int step = 0; step < 200; ++step) {
            const int from = s->playback().index();
            // The pointer turns null when the player is destroyed. It is taken only when a film is
            // shown and a player lives, as player() must not be called otherwise.
            before = s->playback().media()->isFilm() && s->playersAlive() ? &s->player() : nullptr;
            // Places 0 and 1 always go forward and 11 always goes back, so the walk neither closes
            // the viewer at the end nor restarts the first story.
            if (from < 11 && (from < 2 || chance() % 2))
                s->viewing->goNext();
            else
                s->viewing->goPrev();
            // The player left behind must be gone as soon as the step returns, before any event is
            // processed.
            QVERIFY(!before);
            // Step 60 deletes place 3, a film, and step 120 place 6, a picture. Places don't
            // shift, so ids, colors and the reel copy still match the index afterwards.
            if (step == 60 || step == 120)
                s->service.call(s->boris, "DELETE", s->path(ids[step / 20]));
            // Decides how much happens between two steps. Case 0 lets the held media answers go
            // and then also processes events, and 5 does nothing, so the next step comes straight
            // after this one.
            switch (chance() % 6) {
            case 0: late.release(); [[fallthrough]];
            case 1: QCoreApplication::processEvents(); break;
            case 2: s->show(); break;
            case 3:
                // The rest() may itself move the viewer on, so the medium and the index are looked
                // at only afterwards. Below place 11 a broken film has somewhere to go without
                // leaving the walk's range.
                rest();
                if (s->playback().media()->isFilm() && s->playback().index() < 11)
                    s->breakPlayer();
                break;
            case 4:
                // A deletion that is still arriving could change the story, so the index is read
                // after resting and the expected id is noted before the reply goes out.
                rest();
                answered.append(ids[s->playback().index()]);
                s->reply().setText(QString::number(step));
                s->reply().send();
                rest();
            }
            // Whatever came late, only the shown film may have a player, and a picture must be
            // that of the current place: by its pixel if it is a file, by its address if not.
            const StoryMedia &media = *s->playback().media();
            const int index = s->playback().index();
            QVERIFY(s->playersAlive() <= (media.isFilm() ? 1 : 0));
            if (!media.picture().isEmpty() && media.isPictureFile())
                QCOMPARE(QImage(media.picture(), "PNG").pixelColor(1, 1), colors[index]);
            else if (!media.picture().isEmpty())
                QCOMPARE(media.picture(), reel.items[index].mediaUrl);
        }
        QList<Id> named;
        for (const QJsonObject &message : s->messages())
            named.append(message["meta"]["story_reply"]["story_id"].toInteger());
        // Compares order as well as content: each reply arrived once and names the story shown
        // when it was sent.
        QCOMPARE(named, answered);
    }

    // Own ones on their way

    void anUploadWaitsAndThenBeginsAnew()
    {
        s->service.on("POST", "/stories").once().answer(422);
        s->open({.items = {s->upload(u"video"_s)}, .isOwn = true});
        s->show();
        QCOMPARE(s->viewing->look().upload.text, u"Ошибка · Повторить"_s);
        standin::Rule &upload = s->service.on("POST", "/stories").hold();
        // With the event held back as well, only the answer to the upload can tell the viewer that
        // the story is through.
        s->service.events("story.created").hold();
        s->viewing->retryUpload();
        QTRY_COMPARE(upload.waiting(), 1);
        // More than the film's 8 s pass, yet the share stays 0: an own film loops while it is
        // being sent and doesn't use up its time.
        s->clock.advance(9s);
        QVERIFY(s->viewing->look().upload.isUnderWay);
        // The percentage is cut and not rounded: 99.7 shows as 99, so 100 doesn't appear before
        // the end.
        QCOMPARE(StoryUploadLook::of({.status = StoryUploadStatus::uploading, .progress = 0.997}).text, u"Отправка 99%"_s);
        QCOMPARE(s->viewing->look().postedAgo, u"Отправка…"_s);
        QVERIFY(s->share() == 0 && s->player().isLooping && s->player().state().isPlaying);
        s->actions().editCaption();
        QCOMPARE(s->toast(), u"Эта сторис ещё не загружена"_s);

        // Set by hand, so the 0 ms checked below proves a seek back to the start. From there 4 of
        // 8 s give 0.5.
        s->player().sought = 1s;
        upload.release();
        QTRY_VERIFY(!s->player().isLooping);
        s->clock.advance(4s);
        QVERIFY(s->share() == 0.5 && s->player().sought == 0ms && s->viewing->look().upload.text.isEmpty());
    }

    void ofATrimmedFilmOnlyTheChosenPartPlays()
    {
        standin::Rule &upload = s->service.on("POST", "/stories").hold();
        const QString film = s->filmFile(Qt::blue, 7);
        // The chosen part runs from 1 s to 6 s of the source film.
        resultOf(s->all.stories.uploads.enqueue({.path = film, .isVideo = true, .trimStartMs = 1000, .trimEndMs = 6000}));
        s->open(strip_look::ownReel({}, s->all.stories.uploads.tasks()));
        s->show();
        // Until the cut file is there the original plays, so the viewer itself must keep to the
        // bounds: it starts at 1 s, and reaching 6 s sends it back to 1 s.
        QCOMPARE(s->player().source, film);
        QCOMPARE(s->player().sought, 1s);
        s->player().seek(6s);
        QCOMPARE(s->player().sought, 1s);
        QTRY_COMPARE(upload.waiting(), 1);
        upload.release();
        QTRY_VERIFY(s->player().source != film);            // the cut one is there
        QCOMPARE(s->player().source, s->all.stories.uploads.tasks().first().compressedPath);
        // The cut file needs a player made ready again. It holds only the chosen part, so it
        // starts at 0 s and the old offset no longer applies.
        s->show();
        QCOMPARE(s->player().sought, 0s);
    }

    void aDeletedUploadIsNotPublished_data()
    {
        // The upload ends either after the user has confirmed the deletion or while the question
        // is still open.
        QTest::addColumn<bool>("endsUnderTheQuestion");
        QTest::newRow("still on its way") << false;
        QTest::newRow("through meanwhile") << true;
    }
    void aDeletedUploadIsNotPublished()
    {
        standin::Rule &upload = s->service.on("POST", "/stories").hold();
        s->open({.items = {s->upload(u"image"_s)}, .isOwn = true});
        QTRY_COMPARE(upload.waiting(), 1);
        s->actions().remove();
        QFETCH(bool, endsUnderTheQuestion);
        if (endsUnderTheQuestion)
            upload.release();
        rest();
        s->actions().answer(true);
        // The viewer closes without waiting for the upload. In both rows one DELETE must follow,
        // which needs the id that the upload's answer brings, and the queue ends up empty.
        QTRY_VERIFY(s->isClosed);
        upload.release();
        QTRY_COMPARE(s->service.requests("DELETE", "/stories/*").size(), 1);
        QVERIFY(s->all.stories.uploads.tasks().isEmpty());
    }

    void anUploadLeavesTheQueueWithItsStory()
    {
        StoriesUploadProvider &uploads = s->all.stories.uploads;
        s->upload(u"image"_s);
        // The story in the feed and the end of the upload are reported separately, so both are
        // awaited before the deletion.
        QTRY_VERIFY(s->all.stories.feed.ownGroup() && !uploads.hasActiveUpload());
        s->service.call(s->anna, "DELETE", s->path(s->all.stories.feed.ownGroup()->stories[0].id));     // on her phone
        QTRY_VERIFY(uploads.tasks().isEmpty());
    }

    void aStoryDeletedBeforeItsUploadIsAnsweredStaysDeleted_data()
    {
        // In both rows the service has the story while the uploader doesn't know it yet.
        QTest::addColumn<bool>("isAnswerLost");
        QTest::newRow("the answer is lost") << true;
        QTest::newRow("the answer is late") << false;
    }
    void aStoryDeletedBeforeItsUploadIsAnsweredStaysDeleted()
    {
        QFETCH(bool, isAnswerLost);
        StoriesUploadProvider &uploads = s->all.stories.uploads;
        const QSignalSpy complaints(&uploads, &StoriesUploadProvider::withdrawalFailed);
        standin::Rule &upload = s->service.on("POST", "/stories").once();
        isAnswerLost ? upload.dropAnswer() : upload.hold();
        StoryItem item = s->upload(u"image"_s);
        QTRY_VERIFY(s->all.stories.feed.ownGroup());
        // The id comes from the feed, as the upload has had no answer. The viewer thus deletes a
        // published story whose upload is still in the queue.
        item.storyId = s->all.stories.feed.ownGroup()->stories[0].id;
        s->open({.items = {item}, .isOwn = true});
        s->actions().remove();
        s->actions().answer(true);
        QTRY_VERIFY(s->isClosed);
        upload.release();
        rest();
        s->clock.advance(2s);
        QTRY_VERIFY(!uploads.hasActiveUpload());
        // Reading the feed anew asks the service itself, so a story published a second time by a
        // repeated upload would show up here.
        resultOf(s->all.stories.feed.refresh());
        QVERIFY(!s->all.stories.feed.ownGroup() && uploads.tasks().isEmpty() && complaints.isEmpty());
    }

    // Answers

    void aReplyNamesTheStoryThatWasAnswered()
    {
        const Id first = s->picture(s->boris, Qt::red, u"Закат"_s);
        s->picture(s->boris);
        s->open(s->boris);
        // Holding the creation of the chat keeps the reply on its way while the viewer steps on
        // and is destroyed.
        standin::Rule &chat = s->service.on("POST", "/chats").hold();
        EmojiStatus wave{.id = 5, .emoji = u"👋"_s};
        // The outer spaces and the typed ":ce9:" are there on purpose: the spaces before the text
        // are dropped, and what only looks like a code for an emoji stays plain text.
        s->reply().setText(u" 😀 :ce9: "_s);
        s->reply().addCustomEmoji(wave);
        s->reply().send();
        // The first send has emptied the field, so this one must not produce a second message.
        s->reply().send();
        s->viewing->goNext();
        QTRY_COMPARE(chat.waiting(), 1);
        s->viewing.reset();                                 // it goes out all the same
        chat.release();

        const QList<QJsonObject> messages = s->messages();
        QCOMPARE(messages.size(), 1);
        QCOMPARE(messages[0]["text"].toString(), u"😀 :ce9: 👋"_s);
        // The offset counts UTF-16 units in the trimmed text: 2 for the first emoji, 1 for a
        // space, 5 for ":ce9:" and 1 for a space make 9.
        QCOMPARE(messages[0]["meta"]["custom_emoji"][0]["o"].toInt(), 9);
        const QJsonObject answered{{"story_id", first}, {"author_id", s->boris}, {"media_type", "image"}, {"caption", u"Закат"_s}};
        QCOMPARE(messages[0]["meta"]["story_reply"].toObject(), answered);
    }

    void whatIsTypedKeepsTheStoryWaiting()
    {
        s->picture(s->boris);
        s->picture(s->boris);
        s->open(s->boris);
        s->show();
        s->reply().noteFocus(true);
        s->reply().setText(u"Ну"_s);
        s->viewing->goNext();                               // only leaves the field
        QVERIFY(s->playback().index() == 0 && s->reply().mode() == StoryReply::Idle && s->playback().isPaused());

        // A refused send puts the text back into the field, and with it the reason to wait.
        s->service.on("POST", "/chats").once().answer(500);
        s->reply().send();
        rest();
        QVERIFY(s->reply().hasText() && s->playback().isPaused());

        s->reply().togglePanel();
        // A sticker is sent on its own: it neither takes the typed text along nor closes the
        // panel.
        s->reply().sendSticker({.filePath = u"stickers/a/1.webp"_s});
        QCOMPARE(s->messages().last()["type"].toString(), u"sticker"_s);
        QVERIFY(s->reply().hasText() && s->reply().mode() == StoryReply::Panel && s->playback().isPaused());
        s->reply().send();
        QVERIFY(!s->reply().hasText() && s->reply().mode() == StoryReply::Idle && !s->playback().isPaused());

        s->reply().noteFocus(true);
        s->reply().setText(u"Ещё"_s);
        s->reply().noteFocus(false);
        QVERIFY(s->playback().isPaused());
        s->viewing->goNext();                               // it is about the story before
        QVERIFY(s->playback().index() == 1 && s->reply().hasText() && !s->playback().isPaused());
        s->viewing->goNext();
        QVERIFY(s->isClosed);
        // The unsent text outlives the viewer and is offered again for the same author.
        s->open(s->boris);
        QCOMPARE(s->reply().property("text").toString(), u"Ещё"_s);
        s->reply().send();
        s->viewing.reset();
        s->open(s->boris);                                  // it has been sent
        QVERIFY(!s->reply().hasText());
    }

    void whatIsRefusedIsTakenBack()
    {
        const Id story = s->picture(s->boris);
        s->open(s->boris);
        s->reply().toggleLike();
        // The look changes at once, before the service has answered. The rest() then lets the like
        // go through, so the refusal below concerns only its removal.
        QVERIFY(s->viewing->look().isLiked);
        rest();
        s->service.on("DELETE", "/stories/*/like").answer(500);
        s->reply().toggleLike();
        QVERIFY(!s->viewing->look().isLiked);
        QCOMPARE(s->toast(), u"Не удалось обновить"_s);
        QCOMPARE(s->all.stories.feed.story(story)->likeCount, 1);

        // The menu is prepared before each change of the notifications, as when a user opens it
        // again.
        s->actions().prepareMenu();
        s->actions().toggleMute();
        QCOMPARE(s->toast(), u"Уведомления о новых историях отключены"_s);
        s->service.on("DELETE", "/stories/mute/*").answer(500, QJsonObject{{"message", "позже"}});
        s->actions().prepareMenu();
        s->actions().toggleMute();
        // The refusal arrives when the viewer is gone, and must still show the toast with the
        // service's own words and set the feed back to muted.
        s->viewing.reset();
        QCOMPARE(s->toast(), u"Не удалось обновить: позже"_s);
        QVERIFY(s->all.stories.feed.groupForUser(s->boris)->notificationsMuted);
    }

    void theLastOfTwoQuickLikesCounts()
    {
        s->picture(s->boris);
        s->open(s->boris);
        standin::Rule &like = s->service.on("POST", "/stories/*/like").hold();
        s->reply().toggleLike();
        s->reply().toggleLike();
        QTRY_COMPARE(like.waiting(), 1);
        rest();
        // The removal waits for the like's answer. Sent side by side, the two could arrive in
        // either order and leave the story liked.
        QVERIFY(s->service.requests("DELETE", "/stories/*/like").isEmpty());
        like.release();
        QTRY_COMPARE(s->service.requests("DELETE", "/stories/*/like").size(), 1);
    }

    void twoQuickLikesThatAreRefusedLeaveNone()
    {
        const Id story = s->picture(s->boris);
        s->open(s->boris);
        for (const char *method : {"POST", "DELETE"})
            s->service.on(method, "/stories/*/like").answer(500);
        // Going back one step for each refusal would not do: the state before the second tap was
        // "liked". Both must end at what the service last confirmed, no like.
        s->reply().toggleLike();
        s->reply().toggleLike();
        QTRY_COMPARE(s->service.requests("DELETE", "/stories/*/like").size(), 1);
        rest();
        QVERIFY(!s->viewing->look().isLiked);
        QCOMPARE(s->all.stories.feed.story(story)->likeCount, 0);
    }

    void theLastOfTwoQuickChangesOfAnAuthorsNotificationsCounts()
    {
        s->picture(s->boris);
        s->open(s->boris);
        standin::Rule &mute = s->service.on("POST", "/stories/mute/*").hold();
        // Mutes and unmutes again. As with likes, the second request may go out only after the
        // first is answered.
        for (int change = 0; change < 2; ++change) {
            s->actions().prepareMenu();
            s->actions().toggleMute();
        }
        QTRY_COMPARE(mute.waiting(), 1);
        rest();
        QVERIFY(s->service.requests("DELETE", "/stories/mute/*").isEmpty());
        mute.release();
        QTRY_COMPARE(s->service.requests("DELETE", "/stories/mute/*").size(), 1);
    }

    void tellsHowAReportWent()
    {
        s->picture(s->boris);
        s->open(s->boris);
        const QMap<int, QString> texts{{200, u"Жалоба отправлена"_s}, {400, u"Нельзя пожаловаться на свою сторис"_s},
                                       {403, u"Нет доступа к этой сторис"_s}, {404, u"Сторис уже удалена"_s},
                                       {500, u"Не удалось отправить жалобу"_s}};
        for (const auto &[status, text] : texts.asKeyValueRange()) {
            s->service.on("POST", "/stories/*/report").once().answer(status);
            s->actions().report();
            QVERIFY(s->playback().isPaused());
            s->actions().answer(true);
            // Playback goes on as soon as the question is answered, without waiting for the
            // service. The outcome comes later as a toast, with a text of its own for each status.
            QVERIFY(!s->playback().isPaused());
            QCOMPARE(s->toast(), text);
        }
    }

    void savesToTheGallery()
    {
        s->picture(s->boris);
        s->open(s->boris);
        s->actions().save();
        // Saving must finish without the viewer, down to the file and the toast.
        s->viewing.reset();
        QTRY_COMPARE(s->toast(), u"Сохранено в галерею"_s);
        QCOMPARE(QDir(s->account.home.filePath(u"pictures"_s)).entryList({u"story_*.png"_s}).size(), 1);

        s->open({{{u"/gone.jpg"_s}}});
        s->actions().save();
        QCOMPARE(s->toast(), u"Не удалось сохранить"_s);
    }

    // The author

    void deletesTheStoryThatWasAskedAbout()
    {
        const QList<Id> ids{s->picture(s->anna), s->picture(s->anna), s->picture(s->anna)};
        s->open(s->anna);
        s->service.on("DELETE", "/stories/*").once().answer(500, QJsonObject{{"message", "позже"}});
        s->actions().remove();
        s->actions().answer(true);
        QCOMPARE(s->toast(), u"Не удалось удалить: позже"_s);
        QVERIFY(!s->isClosed && !s->playback().isPaused());

        s->actions().remove();
        // The question was about ids[0], and the viewer has moved on before it is answered. The
        // answer must still delete that story and not the one now on the screen.
        s->playback().next();                               // as after a player's error
        standin::Rule &slow = s->service.on("DELETE", "/stories/*").hold();
        s->actions().answer(true);
        QTRY_COMPARE(slow.waiting(), 1);
        QVERIFY(s->playback().isPaused() && s->actions().isFetching());
        s->viewing->goNext();                               // which doesn't wait for it
        QVERIFY(!s->playback().isPaused() && !s->actions().isFetching());
        slow.release();
        QTRY_VERIFY(s->isClosed);
        QVERIFY(!s->all.stories.feed.story(ids[0]) && s->all.stories.feed.story(ids[1]));
    }

    void aStoryThatHasGoneIsDeleted_data()
    {
        // Either way the story is no longer wanted and the first request brings no success: its
        // answer is lost, or it says 404.
        QTest::addColumn<bool>("isAnswerLost");
        QTest::newRow("only the answer was lost") << true;
        QTest::newRow("deleted on another device") << false;
    }
    void aStoryThatHasGoneIsDeleted()
    {
        QFETCH(bool, isAnswerLost);
        const Id id = s->picture(s->anna);
        s->open(s->anna);
        standin::Rule &rule = s->service.on("DELETE", "/stories/*").once();
        isAnswerLost ? rule.dropAnswer() : rule.answer(404);
        s->actions().remove();
        s->actions().answer(true);
        QTRY_VERIFY(s->isClosed && !s->all.stories.feed.story(id));
        rest();
        // The user wanted the story gone and it is gone, so no complaint may appear.
        QCOMPARE(s->toast(), QString());
    }

    void changesTheCaption()
    {
        s->picture(s->anna, Qt::red, u"Было"_s);
        s->open(s->anna);
        QSignalSpy asked(&s->actions(), &StoryActions::captionAsked);
        s->actions().editCaption();
        QCOMPARE(asked.first().first(), u"Было"_s);
        // The service's message is empty, so the toast falls back to a general text after the
        // colon.
        s->service.on("PATCH", "/stories/*").once().answer(500, QJsonObject{{"message", ""}});
        s->actions().answer(u"Стало"_s);
        QCOMPARE(s->toast(), u"Не удалось сохранить: ошибка сервера"_s);
        s->actions().editCaption();
        // After a failure the question offers what the user typed, not the caption that is still
        // stored.
        QCOMPARE(asked.last().first(), u"Стало"_s);
        // Only spaces count as no caption, so this removes it.
        s->actions().answer(u"  "_s);
        QCOMPARE(s->toast(), u"Подпись обновлена"_s);
        QVERIFY(!s->viewing->look().hasCaption() && !s->playback().isPaused());
    }

    void sendsWhatChangedInTheHideList()
    {
        const Id story = s->picture(s->anna), vera = s->service.addUser(u"Вера"_s);
        s->picture(s->anna);
        s->service.call(s->anna, "POST", s->path(story, "/hidden-from"), {{"user_id", s->boris}});
        s->open(s->anna);
        QTRY_COMPARE(s->actions().hideLabel(), u"Скрыто от 1"_s);
        QSignalSpy asked(&s->actions(), &StoryActions::hideListAsked);
        s->service.on("GET", "/stories/*/hidden-from").once().answer(500);
        s->actions().editHideList();
        // Without the current list there is nothing to compare a choice with, so the question
        // isn't asked at all.
        QVERIFY(s->toast().startsWith(u"Не удалось") && asked.isEmpty() && !s->playback().isPaused());

        // The service takes its time: the user sees it, and nothing else waits for it.
        standin::Rule &late = s->service.on("GET", "/stories/*/hidden-from").hold();
        s->actions().editHideList();
        QVERIFY(s->actions().isFetching() && s->playback().isPaused());
        s->viewing->goNext();
        QVERIFY(!s->actions().isFetching() && !s->playback().isPaused());
        // With the rule removed, the next read gets the service's real list.
        late.remove();
        s->actions().editHideList();
        QTRY_COMPARE(asked.size(), 1);
        standin::Rule &slow = s->service.on("POST", "/stories/*/hidden-from").hold();
        // The list held Boris and the answer names only Vera, so the difference is one addition
        // and one removal, sent while playback goes on.
        s->actions().answer(QVariantList{QVariant::fromValue(User{.id = vera})});
        QVERIFY(!s->actions().isFetching() && !s->playback().isPaused());
        QTRY_COMPARE(slow.waiting(), 1);
        slow.release();
        QTRY_COMPARE(s->toast(), u"Скрыта от 1"_s);
        const auto added = s->service.requests("POST", "/stories/*/hidden-from"), removed = s->service.requests("DELETE", "/stories/*/hidden-from/*");
        // The addition comes first, so between the two requests the story is hidden from both
        // people, and at no moment from nobody.
        QVERIFY(added.size() == 1 && removed.size() == 1 && added[0].number < removed[0].number);
        QCOMPARE(added[0].json()["user_id"].toInteger(), vera);

        s->actions().editHideList();
        QTRY_COMPARE(asked.size(), 2);
        s->actions().answer(QVariantList());
        QCOMPARE(s->toast(), u"Видна всем"_s);
        QCOMPARE(s->actions().hideLabel(), u"Скрыть от..."_s);
    }

    void listsThePeopleOfTheStoryThatIsShown()
    {
        const Id first = s->picture(s->anna), second = s->picture(s->anna);
        s->watcher(u"Вера"_s, first);
        s->watcher(u"Глеб"_s, second, true);
        // Only the first story's list is late, so its answer comes when the second story is shown
        // and must not replace that one's rows.
        standin::Rule &late = s->service.on("GET", s->path(first, "/viewers")).hold();
        s->open(s->anna);
        StoryAudience &audience = *s->viewing->audience();
        audience.open();
        QVERIFY(audience.isLoading() && s->playback().isPaused());
        s->viewing->goNext();
        rest();
        late.release();
        rest();
        QCOMPARE(namesIn(*audience.rows()), QStringList{u"Глеб♥"_s});

        for (int more = 0; more < 5; ++more) {
            s->watcher(QString::number(more), second);
            rest();
            // One watcher was there already, so after each round there are more + 2. The faces
            // number 2, 3, 4 and 4, stopping at four, and with the sixth watcher there are none.
            QCOMPARE(audience.faces()->rowCount(), more < 4 ? std::min(4, more + 2) : 0);
        }
        QCOMPARE(audience.rows()->rowCount(), 6);
        s->service.call(s->anna, "DELETE", s->path(second));        // elsewhere: its list is still read
        QTRY_VERIFY(!s->all.stories.feed.story(second));
        QVERIFY(audience.title().startsWith(u"6 "_s));
    }

    void aListThatStaysShortIsNotAskedForAgain()
    {
        s->watcher(u"Вера"_s, s->picture(s->anna));
        // The service knows one watcher but the list comes back empty, so the two disagree. That
        // must not make each refresh of the feed ask again.
        const standin::Rule &viewers = s->service.on("GET", "/stories/*/viewers").answer(200, "[]");
        s->open(s->anna);
        rest();
        resultOf(s->all.stories.feed.refresh());
        rest();
        QCOMPARE(viewers.count(), 1);
    }

    // Words

    void readsWhoHasWatched()
    {
        s->clock.set(QDateTime({2026, 4, 10}, {12, 0}));
        // Times are given as local and sent as UTC, so the expected texts hold in whatever time
        // zone the test runs.
        const auto at = [](int day, int hour, int minute) { return json::toIsoUtc(QDateTime({2026, 4, day}, {hour, minute})); };
        // The entries mix the forms that must be understood: fields at the top or inside "user",
        // and a missing time. An empty "liked_at" and a numeric "liked" are no likes; a filled
        // "liked_at" and a true "has_liked" are.
        const QList<QJsonObject> entries{
            {{"id", 1}, {"name", "a"}, {"viewed_at", at(9, 23, 40)}, {"liked_at", ""}},
            {{"user", QJsonObject{{"id", 2}, {"name", "b"}}}, {"viewed_at", at(3, 18, 20)}, {"liked_at", "then"}},
            {{"name", "c"}, {"liked", 1}},
            {{"user", QJsonObject{{"name", "d"}, {"has_liked", true}, {"viewed_at", at(9, 0, 0)}}}},
            {{"name", "e"}, {"viewed_at", at(10, 9, 5)}}};
        QStringList lines;
        for (const StoryWatcher &watcher : StoryWatcher::listOf(entries))
            lines.append(watcher.name + (watcher.hasLiked ? u'+' : u' ') + watcher.when());
        // Those who liked come first, then the others, each part with the newest on top and no
        // time last. "Yesterday" goes by the calendar: 00:00 on the 9th is 36 hours before noon on
        // the 10th and still counts.
        QCOMPARE(lines, (QStringList{"d+вчера в 00:00", "b+03.04 в 18:20", "e сегодня в 09:05", "a вчера в 23:40", "c "}));
        // The word's form depends on more than the last digit: 21 takes the singular, 111 doesn't.
        QCOMPARE(watchersTitle(21) + watchersTitle(111) + watchersTitle(2), u"21 просмотревший111 просмотревших2 просмотревших"_s);
    }

    void tellsTheAge()
    {
        const QDateTime now = s->clock.now();
        // A time in the future, as from a clock that is ahead, reads as "just now". Units are cut
        // and not rounded: 3599 s are 59 minutes, and 26 h 3599 s stay 26 hours, with no change to
        // days.
        const QMap<int, QString> ages{{-500, u"только что"_s}, {59, u"только что"_s}, {60, u"1 мин назад"_s}, {3599, u"59 мин назад"_s},
                                      {3600, u"1 ч назад"_s}, {26 * 3600 + 3599, u"26 ч назад"_s}};
        for (const auto &[seconds, text] : ages.asKeyValueRange())
            QCOMPARE(postedAgoLabel(now.addSecs(-seconds), now), text);
    }
};

// Supplies main() with the application object. The class with Q_OBJECT is declared in a .cpp, so
// its generated moc code has to be included below.
QTEST_MAIN(StoryViewingTest)
#include "story_viewing_test.moc"
