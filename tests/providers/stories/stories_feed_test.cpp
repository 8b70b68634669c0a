#include "kit/test_providers.h"
#include "providers/account/auth_provider.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "service/domains/stories.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_exception.h"
#include "services/transport/web_socket_service.h"

using namespace std::chrono_literals;

// The calls of stories, and the feed as answers and events make it.
class StoriesFeedTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0;
    std::unique_ptr<TestAccount> m_account;
    std::unique_ptr<TestProviders> m_providers;

    StoriesService &calls() { return m_providers->all.stories.service; }
    StoriesFeedProvider &feed() { return m_providers->all.stories.feed; }
    // Creates the story inside the service, past the client, so the feed can learn of it only from
    // an event or a reading.
    standin::Id publish(standin::Id author)
    {
        return m_service->with([=](standin::World &world) {
            return world.stories->publish({.author = author, .type = "image"}, {"a.png", "image/png", "picture"});
        });
    }
    // Waits until the feed has the story, because tests go on to dereference it at once.
    standin::Id published(standin::Id author)
    {
        const standin::Id story = publish(author);
        waitUntil([&] { return feed().story(story).has_value(); });
        return story;
    }
    static QString path(standin::Id story, const char *rest = "") { return QString("/stories/%1").arg(story) + rest; }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        m_vera = m_service->addUser("Вера");
        // Boris and Vera are contacts of Anna but not of each other. Their stories reach her feed
        // through this tie, as followsTheAuthors shows by cutting it.
        m_service->makeContacts(m_anna, m_boris);
        m_service->makeContacts(m_anna, m_vera);
        m_account = std::make_unique<TestAccount>(*m_service, m_anna);
        m_providers = std::make_unique<TestProviders>(*m_account);
        m_account->open();
        resultOf(m_providers->all.auth.checkAuth());
        // Lets what the sign-in started settle, so that a first reading doesn't mix with the rules
        // and stories of a test.
        rest();
    }
    // Taken down in the reverse order of use: providers refer to the account, and the account to
    // the service.
    void cleanup()
    {
        m_providers.reset();
        m_account.reset();
        m_service.reset();
    }

    void everyCallReachesTheService()
    {
        // One story for the calls of an author and one for those of a viewer.
        const standin::Id own = published(m_anna), theirs = published(m_boris);
        resultOf(calls().markViewed(theirs));
        resultOf(calls().like(theirs));
        const Story seen = resultOf(calls().getUserStories(m_boris)).first();
        QVERIFY(seen.viewedByMe && seen.likedByMe);
        resultOf(calls().unlike(theirs));
        QCOMPARE(resultOf(calls().getUserStories(m_boris)).first().likeCount, 0);
        resultOf(calls().report(theirs));
        // One's own story can't be reported: the refusal must come through as an ApiException with
        // its status.
        QCOMPARE(failureOf<ApiException>(calls().report(own)).status, 400);
        // 404 is a story id here, not a status. Viewing a story that isn't there has to end
        // quietly.
        resultOf(calls().markViewed(404));

        QCOMPARE(resultOf(calls().updateCaption(own, "утро")).caption, "утро");
        m_service->call(m_vera, "POST", path(own, "/view"));
        QCOMPARE(resultOf(calls().getViewers(own)).size(), 1);

        // Two separate lists: the first hides all stories of the author from a user, the second a
        // single story. Different users are put in them, so a mix-up would show.
        resultOf(calls().addHiddenFrom(m_boris));
        resultOf(calls().addStoryHiddenFrom(own, m_vera));
        QCOMPARE(resultOf(calls().getHiddenFrom()).first().id, m_boris);
        QCOMPARE(resultOf(calls().getStoryHiddenFrom(own)).first().id, m_vera);
        resultOf(calls().removeHiddenFrom(m_boris));
        resultOf(calls().removeStoryHiddenFrom(own, m_vera));
        QVERIFY(resultOf(calls().getHiddenFrom()).isEmpty() && resultOf(calls().getStoryHiddenFrom(own)).isEmpty());

        resultOf(calls().mutePushForAuthor(m_boris));
        // The feed holds two groups now, Anna's own and that of Boris, which is expected last.
        QVERIFY(resultOf(calls().getFeed()).last().notificationsMuted);
        resultOf(calls().unmutePushForAuthor(m_boris));
        resultOf(calls().setStoryPushEnabled(false));
        QCOMPARE(resultOf(calls().getStoryPushEnabled()), false);
        resultOf(calls().remove(own));
        const QList<StoryGroup> left = resultOf(calls().getFeed());
        // Removing her only story took Anna's group away, so the one left is Boris's, with its
        // mute lifted.
        QVERIFY(left.size() == 1 && !left.first().notificationsMuted);
    }

    void readsOtherFormsOfAnswers()
    {
        // Numbers 1 and 0 count as true and false. A text or a server error gives no value at all,
        // which the caller can tell from a plain false, and throws nothing.
        const QList<std::tuple<int, QByteArray, std::optional<bool>>> switches{
            {200, R"({"enabled":1})", true}, {200, R"({"enabled":0})", false}, {200, R"({"enabled":"yes"})", {}}, {500, "{}", {}}};
        for (const auto &[status, body, isOn] : switches) {
            m_service->on("GET", "/stories/push").once().answer(status, body);
            QCOMPARE(resultOf(calls().getStoryPushEnabled()), isOn);
        }
        // A null list is read as an empty one.
        for (const auto &[body, count] : {std::pair{R"({"viewers":[{"id":1}]})", 1}, {R"({"viewers":null})", 0}}) {
            m_service->on("GET", "/stories/*/viewers").once().answer(200, QByteArray(body));
            QCOMPARE(resultOf(calls().getViewers(1)).size(), count);
        }
        m_service->on("GET", "/stories/hidden-from").answer(200, QByteArray(R"({"users":[{"id":1,"avatar_url":"a"},{"id":2,"avatar":"b","avatar_url":"c"}]})"));
        const QList<User> users = resultOf(calls().getHiddenFrom());
        // The first user has only avatar_url and gives "a"; the second has both and gives "b", so
        // avatar wins.
        QCOMPARE(users[0].avatar + users[1].avatar, "ab");
        // The three points fit 120 s plus 6 s per MiB under a ceiling: 5 MiB gives 150 s, while
        // 100 MiB would come to 720 s and is cut to 600 s.
        QCOMPARE(StoriesService::uploadLimit(0), 120s);
        QCOMPARE(StoriesService::uploadLimit(5 << 20), 150s);
        QCOMPARE(StoriesService::uploadLimit(100 << 20), 600s);
    }

    void followsTheEvents()
    {
        const standin::Id first = published(m_boris), second = published(m_boris), own = published(m_anna);
        QVERIFY(feed().groupForUser(m_boris)->hasUnviewed);
        QVERIFY(!feed().ownGroup()->hasUnviewed);
        // A story already in the feed is applied a second time, as a repeated event would do. It
        // must not be doubled.
        feed().applyCreated(*feed().story(second));
        QCOMPARE(feed().groupForUser(m_boris)->stories.size(), 2);

        m_service->call(m_boris, "PATCH", path(first), {{"caption", "море"}});
        m_service->call(m_boris, "POST", path(own, "/view"));
        // Names Anna as a viewer of Boris's second story. The check further down expects that this
        // doesn't mark the story as seen by her.
        m_service->sendToUser(m_anna, "story.viewed", {{"story_id", second}, {"viewer", QJsonObject{{"id", QString::number(m_anna)}}}});
        m_service->call(m_anna, "POST", path(first, "/view"));          // on her phone
        // Waits for the effect of the last call; the checks after it count on the earlier events
        // having been applied by then.
        QTRY_VERIFY(feed().story(first)->viewedByMe);
        QCOMPARE(feed().story(first)->caption, "море");
        QVERIFY(feed().story(own)->viewCount == 1 && !feed().story(own)->viewedByMe);
        // The first story is seen and the second isn't, so index 1 is where watching would go on.
        QCOMPARE(feed().groupForUser(m_boris)->firstUnviewedIndex(), 1);
        QVERIFY(!feed().story(second)->viewedByMe);

        // Hiding one story takes away that story alone, hiding from all takes away the whole
        // group, and lifting either brings the content back.
        m_service->call(m_boris, "POST", path(second, "/hidden-from"), {{"user_id", m_anna}});
        QTRY_VERIFY(!feed().story(second));
        m_service->call(m_boris, "DELETE", path(second, "/hidden-from/") + QString::number(m_anna));
        QTRY_VERIFY(feed().story(second));
        m_service->call(m_boris, "POST", "/stories/hidden-from", {{"user_id", m_anna}});
        QTRY_VERIFY(!feed().groupForUser(m_boris));
        m_service->call(m_boris, "DELETE", QString("/stories/hidden-from/%1").arg(m_anna));
        QTRY_VERIFY(feed().groupForUser(m_boris));
        m_service->call(m_anna, "DELETE", path(own));
        QTRY_VERIFY(!feed().ownGroup());
    }

    void followsTheAuthors()
    {
        const standin::Id story = published(m_boris);
        m_service->sendToUser(m_anna, "user.updated", {{"user_id", m_boris}, {"name", "Боря"}});
        QTRY_COMPARE(feed().groupForUser(m_boris)->user.name, "Боря");
        m_service->call(m_boris, "DELETE", QString("/contacts/%1").arg(m_anna));
        QTRY_VERIFY(!feed().story(story));
        m_service->makeContacts(m_anna, m_boris);
        QTRY_VERIFY(feed().story(story));
    }

    void learnsWhatItMissedWithoutASocket()
    {
        // Cut before publishing, so the event has no socket to travel on. The feed has to fetch
        // the story itself after the gap.
        m_service->cutSockets();
        const standin::Id story = publish(m_vera);
        QTRY_VERIFY(feed().story(story));
    }

    void aRefusedFeedIsReadAgainWhileTheConnectionLasts()
    {
        const standin::Id story = published(m_boris);
        rest();
        feed().reset();
        // Refuses a single reading. The refresh ends without throwing and leaves the feed empty,
        // and the signal below must be enough to read again without a reconnect.
        m_service->on("GET", "/stories/feed").once().answer(503);
        resultOf(feed().refresh());
        QVERIFY(feed().groups().isEmpty());
        emit m_providers->all.api.answering();
        QTRY_VERIFY(feed().story(story));
    }

    void contactsComeByTheirNewestStory()
    {
        published(m_anna);
        Story later = *feed().story(published(m_boris));
        published(m_vera);
        // A copy of Boris's story under a new id, an hour later. Without it Vera, who published
        // last, would come first. Anna's own group isn't among the contacts, hence 2 and not 3.
        later.id = 9000;
        later.createdAt = later.createdAt.addSecs(3600);
        feed().applyCreated(later);
        const QList<StoryGroup> groups = feed().contactGroups();
        QCOMPARE(groups.size(), 2);
        QCOMPARE(groups.first().user.id, m_boris);
    }

    void aLateAnswerUndoesNothing()
    {
        const standin::Id gone = published(m_boris), kept = published(m_boris);
        // Holds every reading and not just one, since the second half of the test needs it again.
        standin::Rule &slow = m_service->on("GET", "/stories/feed").hold();
        QCoro::Task<> reading = feed().refresh();
        QTRY_COMPARE(slow.waiting(), 1);
        // These changes touch only the feed, so the held answer still lists both stories as
        // unseen, unliked and unmuted. The feed must lay them over the answer when it comes.
        feed().applyDeleted(gone, m_boris);
        feed().applyViewed(kept, true);
        feed().applyLike(kept, true);
        // Liking twice must count once: likeCount is 1 at the end.
        feed().applyLike(kept, true);
        feed().applyAuthorMuteChange(m_boris, true);
        slow.release();
        resultOf(std::move(reading));
        const StoryGroup group = *feed().groupForUser(m_boris);
        QCOMPARE(group.stories.size(), 1);
        QVERIFY(group.notificationsMuted && !group.hasUnviewed);
        QCOMPARE(group.stories.first().likeCount, 1);

        QCoro::Task<> ofTheAccountBefore = feed().refresh();
        QTRY_COMPARE(slow.waiting(), 1);
        // The account changes while its reading is under way. The answer that then arrives belongs
        // to the one before and must not fill the emptied feed.
        m_providers->all.forgetAccount();
        slow.release();
        resultOf(std::move(ofTheAccountBefore));
        QVERIFY(feed().groups().isEmpty());
    }

    void aBrokenAnswerKeepsTheFeed()
    {
        const standin::Id story = published(m_boris);
        // The group lacks its stories. Such an answer is dropped as a whole, and what the feed had
        // stays.
        m_service->on("GET", "/stories/feed").answer(200, QByteArray(R"({"groups":[{"user":{"id":1}}]})"));
        resultOf(feed().refresh());
        QVERIFY(feed().story(story));
    }
};

QTEST_GUILESS_MAIN(StoriesFeedTest)
#include "stories_feed_test.moc"
