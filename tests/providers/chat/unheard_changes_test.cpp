/*
 * Runs a client against a simulated service that loses, delays or refuses events and answers, and
 * checks that both end up in agreement without the user's own changes being lost. A test writes
 * the past, calls open(), disturbs something by a rule on m_service and then passes time on
 * m_time, so that retries and late events get their turn. Results are read from the loaded
 * messages, the list of chats, the database and the service's own world, since these can differ
 * for a while. A rule without a number of times stays in force until it is removed, so the place
 * of its removal is part of the test.
 */
#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "service/domains/pins.h"
#include "service/world/records.h"
#include "services/sync/event_sync.h"

using namespace std::chrono_literals;

// What happened elsewhere and is told late, in part or not at all; and what the service has to be told again.
class UnheardChangesTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    std::unique_ptr<TestAccount> m_client;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;

    ChatProvider &chats() { return m_client->chats(); }
    PinnedMessagesProvider &pins() { return m_client->engine->pins; }
    // The end may hold a %1 of its own: chatPath("messages/%1") leaves it in the result for a
    // further arg(). Paths of groups are built by the tests themselves, as this one is bound to
    // m_chat.
    QString chatPath(const char *what) const { return QString("/chats/%1/%2").arg(m_chat).arg(what); }
    void call(standin::Id who, const QString &method, const QString &path, const QJsonObject &body = {})
    {
        m_service->call(who, method, path, body);
    }
    // The five seconds are for connecting and the first loading. What was written before this call
    // is the past to the client, what is written after it comes live.
    void open()
    {
        m_client->show();
        m_time->pass(5s);
    }
    // The count that the client shows. The chat has to be in its list.
    int unread() { return chats().list().getChat(m_chat)->unreadCount; }
    // The count that the service holds, read from its world and not by a request, so it can be
    // compared without setting off anything in the client.
    int heldUnread()
    {
        return m_service->with([this](standin::World &world) { return standin::unreadCount(world.chat(m_chat), m_anna); });
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
        m_time->watch(*m_client);
    }
    void cleanup()
    {
        // One test gives the service a clock that reads m_time, so the service goes before it, and
        // the client goes before both.
        m_client.reset();
        m_service.reset();
        m_time.reset();
    }

    // The refreshed page brings "two" into the loaded messages while its event is held. The event
    // then meets a message that is known already, and has to raise the count from 1 to 2 all the
    // same.
    void aMessageCountsAlthoughAPageWasQuickerThanItsEvent()
    {
        m_service->write(m_boris, m_chat, "one");
        open();
        QCOMPARE(unread(), 1);
        auto &late = m_service->events("message.sent").hold();
        m_service->write(m_boris, m_chat, "two");
        chats().loader().refreshMessages(m_chat);
        m_time->pass(1s);
        QCOMPARE(m_client->texts(m_chat), QStringList({"one", "two"}));
        late.release();
        m_time->pass(1s);
        QCOMPARE(unread(), 2);
    }

    // Here the list brings the new count before the event does. The event, sent twice, must still
    // announce the message, but once, and must not raise the count beyond 2.
    void aMessageIsToldOnceAlthoughTheListWasQuickerThanItsEvent()
    {
        m_service->write(m_boris, m_chat, "one");
        open();
        QStringList told;
        // Declared after told, so the connection ends before the strings that it fills are gone.
        const QObject listener;
        connect(&chats().notices(), &ChatNotices::messageArrived, &listener, [&told](const Message &message) { told << message.text; });
        auto &late = m_service->events("message.sent").repeat(2).hold();
        m_service->write(m_boris, m_chat, "two");
        chats().list().loadChats();
        m_time->pass(1s);
        QCOMPARE(unread(), 2);
        late.release();
        m_time->pass(1s);
        QCOMPARE(told, QStringList("two"));
        QCOMPARE(unread(), 2);
    }

    // A direct read mark covers all that the service holds.
    void whatWasReadBeforeItWasHeardOfDoesNotCount()
    {
        // Without capabilities the mark goes the direct way, which doesn't say how far the user
        // has read.
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "one");
        open();
        auto &late = m_service->events("message.sent").hold();
        m_service->write(m_boris, m_chat, "two");
        chats().reads().markRead(m_chat);
        m_time->pass(1s);
        // The service took the mark for "two" as well, before the client had heard of it. Its late
        // event has to leave the client at 0, or the two would disagree until the next mark.
        late.release();
        m_time->pass(1s);
        QCOMPARE(heldUnread(), 0);
        QCOMPARE(unread(), 0);
    }

    void whoeverReadsAMessageOfAGroupHasGotIt()
    {
        const auto group = m_service->group("Friends", m_anna, {m_boris});
        m_service->write(m_anna, group, "mine");
        open();
        // Nobody has fetched the message yet, so it is just sent. The other member then marks the
        // group as read without a separate word of delivery, and that alone has to make it
        // delivered.
        QCOMPARE(chats().list().getChat(group)->lastMessage->status, MessageStatus::sent);
        call(m_boris, "POST", QString("/chats/%1/read").arg(group));
        m_time->pass(1s);
        QCOMPARE(chats().list().getChat(group)->lastMessage->status, MessageStatus::delivered);
    }

    // A large group comes without some of its members.
    void aRemovedMemberIsOneLess()
    {
        const auto group = m_service->group("Crowd", m_anna, {m_boris});
        open();
        // No event may tell of the removal, so the client has to count by itself.
        m_service->events().leaveOut();
        // The row says 5000 while far fewer members are known here. The new number has to come
        // from the row, 5000 - 1 = 4999, and not from the length of a list of members.
        chats().list().patchChat(group, [](Chat chat) {
            chat.membersCount = 5000;
            return chat;
        });
        chats().groups().removeGroupMember(group, m_boris);
        m_time->pass(1s);
        QCOMPARE(chats().list().getChat(group)->membersCount.value_or(0), 4999);
    }

    void pinsOfAClearedHistoryDoNotComeBack()
    {
        const auto pin = [this](const char *text) {
            const auto id = m_service->write(m_boris, m_chat, text);
            call(m_boris, "POST", chatPath("pin"), {{"message_id", id}});
            return id;
        };
        // Pinned before the client runs, so this pin comes with the first loading, while the later
        // one is told live.
        const auto old = pin("one");
        open();
        QCOMPARE(pins().getPinnedMessageIds(m_chat), QList<qint64>{old});
        // Clears the history for the user alone, so the service keeps the old pin for the other
        // member. It must not return here when the next pin is told.
        call(m_anna, "POST", chatPath("clear?for_all=0"));
        m_time->pass(2s);
        QCOMPARE(pins().getPinnedMessageIds(m_chat), QList<qint64>());
        const auto later = pin("two");                      // everybody is told of both
        m_time->pass(2s);
        QCOMPARE(pins().getPinnedMessageIds(m_chat), QList<qint64>{later});
        // Hiding a message for oneself has to take its pin along, too.
        call(m_anna, "DELETE", QString("/messages/%1?for_all=0").arg(later));
        m_time->pass(2s);
        QCOMPARE(pins().getPinnedMessageIds(m_chat), QList<qint64>());
    }

    void pinsOfAGroupComeWithIt()
    {
        const auto group = m_service->group("Hikers", m_boris, {});
        const auto pinned = m_service->write(m_boris, group, "pinned");
        call(m_boris, "POST", QString("/chats/%1/pin").arg(group), {{"message_id", pinned}});
        open();
        // The group and its pin are older than the membership, and the client was running before
        // it. It hears of both by being added, without an event for the pin itself.
        call(m_boris, "POST", QString("/chats/%1/members").arg(group), {{"user_ids", QJsonArray{m_anna}}});
        m_time->pass(2s);
        QCOMPARE(pins().getPinnedMessageIds(group), QList<qint64>{pinned});
    }

    // Of a message from before the first event that this device knows, only its time could tell.
    void aClearCountsWhateverTheClockSays_data()
    {
        QTest::addColumn<bool>("isFollowed");
        QTest::newRow("an empty chat") << false;
        QTest::newRow("written to since") << true;
    }
    void aClearCountsWhateverTheClockSays()
    {
        QFETCH(bool, isFollowed);
        // The service is 60 seconds ahead of the client, so a time from one side can't be compared
        // with a time from the other. What the clear covers has to follow from the order: "hi"
        // goes and "later" stays.
        m_service->setClock([this] { return m_time->clock.now().toUTC().addSecs(60); });
        m_service->write(m_boris, m_chat, "hi");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        call(m_boris, "POST", chatPath("clear?for_all=1"));
        if (isFollowed)
            m_service->write(m_boris, m_chat, "later");
        m_time->pass(3s);
        const QStringList left = isFollowed ? QStringList{"later"} : QStringList();
        QCOMPARE(m_client->texts(m_chat), left);
        // The database has to agree with the memory, or the cleared text would be back after a
        // restart.
        QCOMPARE(resultOf(m_client->engine->database.getMessages(m_chat, 10)).size(), left.size());
    }

    void aReadMarkThatFailedIsToldAgain_data()
    {
        QTest::addColumn<bool>("isFollowed");
        QTest::addColumn<bool>("isDeleted");
        QTest::addColumn<bool>("isRestarted");
        QTest::newRow("nothing came since") << false << false << false;
        QTest::newRow("by the next run") << false << false << true;
        QTest::newRow("something unread came since") << true << false << false;
        QTest::newRow("something came and was deleted") << true << true << false;
    }
    void aReadMarkThatFailedIsToldAgain()
    {
        QFETCH(bool, isFollowed);
        QFETCH(bool, isDeleted);
        QFETCH(bool, isRestarted);
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "one");
        open();
        // The mark is refused once, so the service still counts 1 and has to be told again without
        // the user doing anything.
        auto &refusal = m_service->on("POST", "/chats/*/read").once().answer(503);
        chats().reads().markRead(m_chat);
        m_time->pass(1s);
        QCOMPARE(refusal.count(), 1);
        QCOMPARE(heldUnread(), 1);
        // Stays 0 where nothing is written. It is used for the deletion alone, and the row that
        // deletes also writes.
        const standin::Id next = isFollowed ? m_service->write(m_boris, m_chat, "two") : 0;
        if (isRestarted) {
            m_client->close();
            open();
        }
        m_time->pass(60s);
        // With "two" unread, a repeated mark would cover that as well, so it is held back and the
        // service counts 1 + 1 = 2. Where nothing came since, the mark has been repeated by now
        // and 0 is left.
        QCOMPARE(heldUnread(), isFollowed ? 2 : 0);         // the service takes a direct mark for all there is
        m_service->forgetRequests();
        m_time->pass(60s);
        // A mark that waits for the user must not keep the client busy: a whole minute passes
        // without a request for the list.
        QVERIFY(m_service->requests("GET", "/chats").isEmpty());        // the user's next mark will tell it
        if (isDeleted)
            call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(next));
        else
            chats().reads().markRead(m_chat);
        // Once "two" is deleted nothing unread is in the way and the old mark is repeated by
        // itself, which is given a minute. A mark by the user goes out within a second.
        m_time->pass(isDeleted ? 60s : 1s);
        QCOMPARE(heldUnread(), 0);
    }

    void whatComesLateIntoAnOpenChatIsRead()
    {
        m_service->write(m_boris, m_chat, "one");
        open();
        // The chat is open and read up to "one", so whatever reaches it from here on counts as
        // read by the user.
        chats().setActiveChat(m_chat);
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        chats().reads().markRead(m_chat);
        m_time->pass(15s);
        m_service->cutSockets(m_anna);
        m_service->write(m_boris, m_chat, "two");
        // While this holds, neither the log nor a page can bring "two", so a first attempt to
        // catch up after the lost socket fails. The message comes after the rule has gone, and has
        // to be marked as read although it didn't arrive by a live event.
        standin::Rule &refusal = m_service->on("GET", "**").answer(503);
        m_time->pass(20s);
        refusal.remove();
        m_time->pass(60s);
        QCOMPARE(m_client->texts(m_chat), QStringList({"one", "two"}));
        QCOMPARE(heldUnread(), 0);
        QCOMPARE(unread(), 0);
    }

    // The service answers again, but takes nothing yet.
    void whatWasChangedOfflineStaysSo_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::newRow("while the program runs") << false;
        QTest::newRow("in the next run") << true;
    }
    void whatWasChangedOfflineStaysSo()
    {
        QFETCH(bool, isRestarted);
        const auto gone = m_service->write(m_boris, m_chat, "gone");
        const auto mine = m_service->write(m_anna, m_chat, "old");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        m_service->stop();
        // Both changes are made while nothing answers, so they have to wait on this side. With a
        // restart in between they must come from what is stored.
        chats().actions().deleteMessage(m_chat, gone, false);
        chats().actions().editMessage(m_chat, mine, "new", {});
        m_time->pass(1s);
        if (isRestarted) {
            m_client->close();
            open();
        }
        m_time->pass(90s);
        // The service can be read again but refuses both changes, so its pages still hold "gone"
        // and "old". Loading them must not undo what the user did.
        for (const char *method : {"DELETE", "PATCH"})
            m_service->on(method, "/v2/messages/*").answer(503);
        m_service->start();
        chats().loader().loadMessages(m_chat);
        chats().list().loadChats();
        m_time->pass(15s);
        QCOMPARE(m_client->texts(m_chat), QStringList{"new"});
        // The row in the list is filled by its own request and has to show the waiting edit as
        // well.
        QCOMPARE(chats().list().getChat(m_chat)->lastMessage->text, "new");
    }

    // What was written since then isn't what the user wanted to be rid of.
    void aClearThatWaitedIsTakenBack_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::addColumn<bool>("isDone");
        QTest::newRow("while the program runs") << false << false;
        QTest::newRow("in the next run") << true << false;
        QTest::newRow("only its answer was lost") << false << true;
        QTest::newRow("only its answer was lost, and the next run hears of it") << true << true;
    }
    void aClearThatWaitedIsTakenBack()
    {
        QFETCH(bool, isRestarted);
        QFETCH(bool, isDone);
        m_service->write(m_boris, m_chat, "old");
        open();
        int refusals = 0;
        // The connection belongs to the provider of one run, so this is called again after a
        // restart, while refusals goes on counting.
        const auto listen = [&] { connect(&chats(), &ChatProvider::clearFailed, &chats(), [&refusals] { ++refusals; }); };
        listen();
        // Without events the client can't learn from the socket that the clear was done. What is
        // left is the answer, which it doesn't get, and what it asks for later.
        standin::EventRule &silence = m_service->events().leaveOut();
        // Two ways to be left without an answer: the service does the clear and its answer is
        // lost, or it never hears of the request. To the client both look alike.
        if (isDone)
            m_service->on("POST", "/v2/chats/*/clear").once().dropAnswer();
        else
            m_service->stop();
        chats().list().clearChat(m_chat, true);
        m_time->pass(1s);
        m_service->stop();
        silence.remove();
        if (isRestarted)
            m_client->close();
        m_time->pass(90s);
        // Written while the clear is still undecided here. If the clear were simply repeated, it
        // would take "new" along, which the user never saw.
        m_service->write(m_boris, m_chat, "new");
        m_service->start();
        if (isRestarted) {
            m_client->show();
            listen();
        }
        m_time->pass(60s);
        // If the clear was done, "old" is gone and nothing is reported. If not, it is taken back:
        // both messages stay, and the user is told of it once.
        const QStringList held = isDone ? QStringList{"new"} : QStringList{"old", "new"};
        QCOMPARE(m_service->with([this](standin::World &world) { return world.chat(m_chat).messages.size(); }), size_t(held.size()));
        chats().loader().loadMessages(m_chat);
        m_time->pass(2s);
        QCOMPARE(m_client->texts(m_chat), held);
        QCOMPARE(refusals, isDone ? 0 : 1);
    }

    void aDirectClearWhoseAnswerIsLostIsDone()
    {
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "old");
        open();
        QSignalSpy refusals(&chats(), &ChatProvider::clearFailed);
        // The service clears the chat, but the client gets no answer. It has to take the clear for
        // done, so it neither shows "old" again nor reports a failure.
        m_service->on("POST", "/chats/*/clear").once().dropAnswer();
        chats().list().clearChat(m_chat, true);
        m_time->pass(5s);
        QCOMPARE(m_client->texts(m_chat), QStringList());
        QCOMPARE(refusals.size(), 0);
    }

    void aLateEditIsNotMadeOverOneFromElsewhere_data()
    {
        QTest::addColumn<bool>("isEditedElsewhere");
        QTest::addColumn<QString>("text");
        QTest::newRow("the user's second one counts") << false << "second";
        QTest::newRow("another device was quicker") << true << "elsewhere";
    }
    void aLateEditIsNotMadeOverOneFromElsewhere()
    {
        QFETCH(bool, isEditedElsewhere);
        QFETCH(QString, text);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        m_service->stop();
        // The second edit is made while the first still waits. The client must not take its own
        // first text for a change from elsewhere, so without another device "second" is what the
        // service ends up with.
        for (const char *edit : {"first", "second"}) {
            chats().actions().editMessage(m_chat, mine, edit, {});
            m_time->pass(5s);
        }
        m_time->pass(60s);
        if (isEditedElsewhere)
            call(m_anna, "PUT", chatPath("messages/%1").arg(mine), {{"text", "elsewhere"}});
        // Before the waiting edit is made, the text held by the service counts: if it is still
        // "mine" the edit goes through, if it has become "elsewhere" the edit is refused.
        m_service->start();
        m_time->pass(90s);
        QCOMPARE(m_service->with([&](standin::World &world) { return world.message(mine).text; }), text);
        QCOMPARE(m_client->texts(m_chat), QStringList{text});
        // A refused edit isn't simply dropped. There is one refusal for the chat, and the text
        // that the user wrote last, "second", can be taken back from the memory. In the other row
        // there is nothing to take.
        QCOMPARE(chats().memory().takeRefusals(m_chat).size(), isEditedElsewhere ? 1 : 0);
        QCOMPARE(chats().memory().takeRefusedEdit(mine).value_or(EncodedText()).text, isEditedElsewhere ? "second" : "");
    }

    // It has been given up by then, and tried again.
    void aLateEditWhoseQuestionIsAnsweredTooLateIsNotMade()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open();
        m_service->stop();
        chats().actions().editMessage(m_chat, mine, "here", {});
        m_time->pass(70s);
        // Before a late edit is made, the client asks what the service holds. That question is
        // known by its limit of 1, so it alone is held and ordinary pages pass.
        standin::Rule &question = m_service->on("GET", "/chats/*/messages").once().hold();
        question.when([](const standin::Request &request) { return request.value("limit") == "1"; });
        m_service->start();
        QVERIFY(m_time->passUntil([&] { return question.waiting() == 1; }));
        // The other edit falls between the question and its answer. When the answer comes 25
        // seconds later it belongs to an attempt that has ended, and must not let "here" go out
        // over "elsewhere".
        call(m_anna, "PUT", chatPath("messages/%1").arg(mine), {{"text", "elsewhere"}});
        m_time->pass(25s);
        question.release();
        m_time->pass(10s);
        QCOMPARE(m_service->with([&](standin::World &world) { return world.message(mine).text; }), "elsewhere");
    }

    void aServiceThatWasIllAtFirstIsAskedAgainWhatItOffers()
    {
        // Both questions are asked at the start of a run and fail there, one of them twice. The
        // client has to repeat each of them without a restart, or it would go on as if the service
        // offered nothing.
        m_service->on("GET", "/v2/capabilities").times(2).answer(503);
        m_service->on("POST", "/v2/sessions/connect").once().answer(503);
        open();
        const EventSync &sync = m_client->engine->sync;
        QVERIFY(m_time->passUntil([&] { return sync.capabilities.supports("write_v2") && sync.sessions.isConnected(); }, 180s));
    }

    void whatWasRefusedComesWithoutANewConnection_data()
    {
        QTest::addColumn<bool>("hasSocket");
        QTest::newRow("while one lasts") << true;
        QTest::newRow("where no socket opens") << false;
    }
    void whatWasRefusedComesWithoutANewConnection()
    {
        QFETCH(bool, hasSocket);
        // Where no socket opens there is no new connection that could start the loading over, so
        // the retries have to come by themselves.
        if (!hasSocket)
            m_service->on("GET", "/app/*").answer(503);
        m_service->makeContacts(m_anna, m_boris);
        call(m_anna, "PUT", QString("/contacts/%1/nickname").arg(m_boris), {{"nickname", "Borya"}});
        const auto pinned = m_service->write(m_boris, m_chat, "pinned");
        call(m_boris, "POST", chatPath("pin"), {{"message_id", pinned}});
        // Refused twice, so that one repeat isn't enough. What these requests bring was there
        // before the client ran, so no later event makes up for them.
        for (const char *path : {"/contacts", "/contacts/nicknames", "/chats/pins", "/v2/capabilities"})
            m_service->on("GET", path).times(2).answer(503);
        open();
        const ChatEngine &engine = *m_client->engine;
        QVERIFY(m_time->passUntil([&] { return engine.contacts.contacts().size() == 1; }));
        QVERIFY(m_time->passUntil([&] { return engine.nicknames.hasNickname(m_boris); }));
        QVERIFY(m_time->passUntil([&] { return pins().isPinned(m_chat, pinned); }));
        QVERIFY(m_time->passUntil([&] { return engine.sync.capabilities.supports("write_v2"); }));
    }

    void whatWasMissedIsAskedForAgainWhileTheConnectionLasts()
    {
        m_service->write(m_boris, m_chat, "first");         // without a single event there is nothing to catch up from
        open();
        // Lets the loading at the start come to its end, so that the requests counted below belong
        // to the probe.
        m_time->pass(15s);
        const auto asked = [this] { return m_service->requests("GET", "/v2/sync").size(); };
        m_service->forgetRequests();
        // The probe's request is refused. One repeat has to follow within the 90 seconds, 1 + 1 =
        // 2, and as that one succeeds there must be no third.
        m_service->on("GET", "/v2/sync").once().answer(503);
        m_client->engine->sync.catchUp.probe(m_client->engine->api);
        m_time->pass(1s);
        QCOMPARE(asked(), 1);
        m_time->pass(90s);
        QCOMPARE(asked(), 2);                               // and no more, now that nothing is missing
    }

    // Only the list tells of it, while other chats are still being fetched.
    void whatTheListShowsIsStored()                 // also when the service was ill at first
    {
        const auto first = m_service->write(m_boris, m_chat, "first");
        // With the chat's page refused, the message is known from the list alone after open().
        // Loading the list once more has to get it into the database, though nobody opens the
        // chat.
        m_service->on("GET", chatPath("messages")).once().answer(503);
        open();
        QCOMPARE(chats().list().getChat(m_chat)->lastMessage->id, first);
        chats().list().loadChats();
        m_time->pass(5s);
        QVERIFY(resultOf(m_client->engine->database.findMessage(first)));
    }

    // More live messages than a page holds follow what was missed, before anybody opens the chat.
    void whatWasMissedIsFoundWithoutALogOfEvents()
    {
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "known");
        open();
        m_client->close();
        // Written while the client is closed. The list shows the last message of a chat, so of the
        // two written now "missed" is the one that nothing tells of.
        const auto missed = m_service->write(m_boris, m_chat, "missed");
        m_service->write(m_boris, m_chat, "shown in the list");
        standin::Rule &pages = m_service->on("GET", chatPath("messages")).answer(503);
        open();
        pages.remove();
        // The live messages are stored as they come and hide the gap behind them. "missed" is the
        // 62nd from the end, after 60 live ones and the one from the list, so the newest page
        // doesn't reach it and the loading has to go further back.
        for (int i = 0; i < 60; ++i) {
            m_service->write(m_boris, m_chat, "live");
            m_time->pass(100ms);
        }
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        QVERIFY(resultOf(m_client->engine->database.findMessage(missed)));
    }

    // The log of events has nothing of that time.
    void whatWasWrittenWhileTheUserWasOutOfAGroupIsFound_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::addColumn<bool>("isBackBefore");
        QTest::newRow("in one run") << false << false;
        QTest::newRow("back in the next run") << true << false;
        QTest::newRow("back before the next run") << true << true;
    }
    void whatWasWrittenWhileTheUserWasOutOfAGroupIsFound()
    {
        QFETCH(bool, isRestarted);
        QFETCH(bool, isBackBefore);
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString members = QString("/chats/%1/members").arg(group), messages = QString("/chats/%1/messages").arg(group);
        // The messages after the return push the gap further back than a page. Depending on the
        // row they come while the client runs or while it is closed.
        const auto comeBack = [&] {
            call(m_boris, "POST", members, {{"user_ids", QJsonArray{m_anna}}});
            for (int i = 0; i < 60; ++i)                    // more than a page holds
                m_service->write(m_boris, group, "since");
        };
        m_service->write(m_boris, group, "known");
        open();
        chats().loader().loadMessages(group);
        m_time->pass(1s);
        call(m_boris, "DELETE", members + QString("/%1").arg(m_anna));
        m_time->pass(1s);
        QVERIFY(!chats().list().getChat(group));
        // Between "known" and the return lie 61 messages that were written while the user was no
        // member. With the 60 from comeBack() in front of them, "missed" is the 121st from the
        // end.
        const auto missed = m_service->write(m_boris, group, "missed");
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, group, "more");
        standin::Rule &pages = m_service->on("GET", messages).answer(503);      // events are quicker
        if (isRestarted)
            m_client->close();
        // If the return falls into the time when the client is closed, the client has seen the
        // removal but not the return, and has to conclude from what it loads that something is
        // missing.
        if (isBackBefore)
            comeBack();
        if (isRestarted)
            open();
        if (!isBackBefore)
            comeBack();
        m_time->pass(2s);
        pages.remove();
        chats().loader().loadMessages(group);
        m_time->pass(2s);
        QVERIFY(resultOf(m_client->engine->database.findMessage(missed)));
        // Once the gap is filled this has to be remembered. Otherwise each opening of the group
        // would walk through its history again, which would take three requests or more here.
        m_service->forgetRequests();
        chats().loader().loadMessages(group);
        m_time->pass(2s);
        QVERIFY(m_service->requests("GET", messages).size() < 3);               // nothing is missing any more
    }

    // It had come just before, and the service keeps no log of events.
    void whatWasDeletedDuringABreakLeavesTheOpenChat()
    {
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "old");
        open();
        chats().setActiveChat(m_chat);
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        const auto regretted = m_service->write(m_boris, m_chat, "regretted");
        m_time->pass(10s);
        // The deletion is told by no event, and without capabilities there is no log to ask
        // afterwards. Only a page from after the break can show that "regretted" is no longer
        // between "old" and "new".
        standin::EventRule &silence = m_service->events().leaveOut();
        call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(regretted));
        m_time->pass(1s);
        silence.remove();
        // The lost socket is what makes the client look again. Without it nothing would tell the
        // client that it missed something.
        m_service->cutSockets();
        m_service->write(m_boris, m_chat, "new");
        m_time->pass(120s);
        QCOMPARE(m_client->texts(m_chat), QStringList({"old", "new"}));
    }

    void whatWasDeletedWhileTheUserWasOutOfAGroupIsGone_data()
    {
        QTest::addColumn<int>("writtenAfter");
        QTest::addColumn<milliseconds>("age");
        // With nothing written after it, the message is on the newest page, which would show that
        // it is missing. With 60 after it and two minutes gone by, that page no longer reaches its
        // place.
        QTest::newRow("just heard of") << 0 << 0ms;
        QTest::newRow("further back than a page") << 60 << 120'000ms;
    }
    void whatWasDeletedWhileTheUserWasOutOfAGroupIsGone()
    {
        QFETCH(int, writtenAfter);
        QFETCH(milliseconds, age);
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString members = QString("/chats/%1/members").arg(group);
        open();
        const auto regretted = m_service->write(m_boris, group, "regretted");
        for (int i = 0; i < writtenAfter; ++i)
            m_service->write(m_boris, group, "more");
        m_time->pass(1s + age);
        QVERIFY(resultOf(m_client->engine->database.findMessage(regretted)));
        // Removal, deletion and return follow each other without time passing. The deletion falls
        // into the gap, when the user is no member and isn't told of it.
        call(m_boris, "DELETE", members + QString("/%1").arg(m_anna));
        call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(regretted));
        call(m_boris, "POST", members, {{"user_ids", QJsonArray{m_anna}}});
        m_time->pass(5s);
        // What was stored before the gap has to go even where no page has shown that it was
        // deleted.
        QVERIFY(!resultOf(m_client->engine->database.findMessage(regretted)));
    }

    // Her messages are stored still, and the page that would tell of the clear is refused at first.
    void aGroupThatWasClearedWhileTheUserWasOutOfItShowsNoOldText_data()
    {
        QTest::addColumn<bool>("isCleared");
        QTest::newRow("cleared") << true;
        QTest::newRow("written in") << false;
    }
    void aGroupThatWasClearedWhileTheUserWasOutOfItShowsNoOldText()
    {
        QFETCH(bool, isCleared);
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString path = QString("/chats/%1").arg(group);
        // A system message counts as no text, so an empty preview means that no written text is
        // shown, not that there is no last message.
        const auto preview = [&] {
            const auto last = chats().list().getChat(group)->lastMessage;
            return last && !last->isSystem() ? last->text : QString();
        };
        m_service->write(m_boris, group, "old");
        open();
        QCOMPARE(preview(), "old");
        call(m_boris, "DELETE", path + QString("/members/%1").arg(m_anna));
        m_time->pass(1s);
        if (isCleared)
            call(m_boris, "POST", path + "/clear?for_all=1");
        else
            m_service->write(m_boris, group, "new");
        standin::Rule &pages = m_service->on("GET", path + "/messages").answer(503);
        call(m_boris, "POST", path + "/members", {{"user_ids", QJsonArray{m_anna}}});
        m_time->pass(5s);
        // The pages are still refused, so the client can't know whether "old" was cleared. It has
        // to show nothing rather than a text that may be gone, in the row without a clear as well.
        QCOMPARE(preview(), QString());
        pages.remove();
        // Nobody opens the group, so the client itself has to ask for the page again within this
        // time.
        m_time->pass(35s);
        QCOMPARE(preview(), isCleared ? QString() : "new");
    }

    // More was written since than a page holds.
    void aGroupThatWasClearedWhileTheUserWasOutOfItKeepsNoOldText()
    {
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString path = QString("/chats/%1").arg(group);
        const auto old = m_service->write(m_boris, group, "old");
        open();
        QVERIFY(resultOf(m_client->engine->database.findMessage(old)));
        call(m_boris, "DELETE", path + QString("/members/%1").arg(m_anna));
        m_time->pass(1s);
        call(m_boris, "POST", path + "/clear?for_all=1");
        standin::Rule &pages = m_service->on("GET", path + "/messages").answer(503);
        call(m_boris, "POST", path + "/members", {{"user_ids", QJsonArray{m_anna}}});
        // These fill more than the newest page, so that "old" is missing from it proves nothing.
        // The client has to drop what it stored from before the gap without having seen the clear.
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, group, "since");
        m_time->pass(2s);
        pages.remove();
        chats().loader().loadMessages(group);
        m_time->pass(2s);
        QVERIFY(!resultOf(m_client->engine->database.findMessage(old)));
    }

    void whatIsInMemoryOutlivesALossOfTheStoredData()
    {
        const auto message = m_service->write(m_boris, m_chat, "hi");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        // With the service away, the message can't simply be fetched again. If it is stored
        // afterwards, it came from memory.
        m_service->stop();
        DatabaseService &database = m_client->engine->database;
        // The two lines together make up the loss: the message is taken out of the database, and
        // the signal says that the database has begun anew. The client has to answer the signal by
        // storing what it still holds.
        resultOf(database.deleteMessage(message));
        emit database.begunAnew();
        m_time->pass(1s);
        QVERIFY(resultOf(database.findMessage(message)));
    }

    void answersQuoteWhatThereIs_data()
    {
        QTest::addColumn<QString>("change");
        QTest::addColumn<QString>("when");
        QTest::addColumn<QString>("quote");
        // Two changes at three times, and the hidden message at once, make 7 rows. A deletion for
        // all empties the quote and an edit renews it.
        for (const char *when : {"at once", "while the program is closed", "while it is closed, without a log"}) {
            QTest::addRow("deleted %s", when) << "delete" << when << "";
            QTest::addRow("edited %s", when) << "edit" << when << "changed";
        }
        // Hiding a message concerns the message itself; the answer goes on quoting it.
        QTest::newRow("deleted for oneself") << "hide" << "at once" << "secret";
    }
    void answersQuoteWhatThereIs()
    {
        QFETCH(QString, change);
        QFETCH(QString, when);
        // This fits the third time alone. In the second the log tells of the change after the
        // restart, in the third the client has to see it from the pages.
        if (when.endsWith("log"))
            m_service->setCapabilities({});
        const auto quoted = m_service->write(m_boris, m_chat, "secret");
        const auto answer = m_service->write(m_anna, m_chat, "an answer", {{"reply_to_id", quoted}});
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        if (when != "at once")
            m_client->close();
        if (change == "edit")
            call(m_boris, "PUT", chatPath("messages/%1").arg(quoted), {{"text", "changed"}});
        else
            call(m_anna, "DELETE", QString("/messages/%1?for_all=%2").arg(quoted).arg(change == "delete"));
        // The engine is gone where the client was closed, and still there in the rows "at once".
        if (!m_client->engine)
            open();
        m_time->pass(2s);
        const auto quoteOf = [](const Message &message) { return message.replyTo ? message.replyTo->text : QString(); };
        QTEST(quoteOf(*chats().messages().findLoadedMessage(m_chat, answer)), "quote");
        // The reaction has the answer written to the database again. That must not bring back the
        // old quote, which the loaded message no longer has.
        call(m_boris, "POST", QString("/messages/%1/react").arg(answer), {{"emoji", "👍"}});        // stored anew
        m_time->pass(2s);
        QTEST(quoteOf(*resultOf(m_client->engine->database.findMessage(answer))), "quote");
    }

    void aReactionFromWhileTheProgramWasClosedIsFound()
    {
        m_service->setCapabilities({});
        const auto old = m_service->write(m_anna, m_chat, "old");
        call(m_boris, "POST", QString("/messages/%1/react").arg(old), {{"emoji", "👍"}});
        const auto newer = m_service->write(m_anna, m_chat, "newer");
        call(m_boris, "POST", QString("/messages/%1/react").arg(newer), {{"emoji", "👍"}});
        // Both messages have a reaction, but this mark covers the newer one, so the service counts
        // 1 and means "old" without saying so.
        call(m_anna, "POST", chatPath("reactions/seen"), {{"message_id", newer}});
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        const auto heart = [this] { return chats().list().getChat(m_chat)->unseenReactionsCount; };
        ReactionState &reactions = chats().reactions();
        // The newest message with a reaction is offered first. Consuming it leaves the count at 1,
        // since the service had it as seen already, so the search goes on to "old"; consuming that
        // brings the count to 0.
        for (const auto message : {newer, old}) {           // nothing tells which of them it was
            QCOMPARE(heart(), 1);
            reactions.findUnseen(m_chat);
            QCOMPARE(reactions.getUnseenReactionIds(m_chat), QList<qint64>{message});
            reactions.consumeUnseenReaction(m_chat, message);
            m_time->pass(2s);
        }
        QCOMPARE(heart(), 0);
        reactions.findUnseen(m_chat);
        QCOMPARE(reactions.getUnseenReactionIds(m_chat), QList<qint64>());
    }

    void severalReactionsLeadToTheirMessageAlone()
    {
        m_service->setCapabilities({});
        const standin::Id clara = m_service->addUser("Clara"), group = m_service->group("Hikers", m_anna, {m_boris, clara});
        const standin::Id old = m_service->write(m_anna, group, "old"), newer = m_service->write(m_anna, group, "newer");
        const auto react = [this](standin::Id who, standin::Id message) {
            call(who, "POST", QString("/messages/%1/react").arg(message), {{"emoji", "👍"}});
        };
        react(m_boris, old);
        call(m_anna, "POST", QString("/chats/%1/reactions/seen").arg(group), {{"message_id", old}});
        // Two members react to the same message, while the reaction to "old" has been marked as
        // seen. The count is therefore 2, although a single message is meant.
        react(m_boris, newer);
        react(clara, newer);
        open();
        chats().loader().loadMessages(group);
        m_time->pass(1s);
        QCOMPARE(chats().list().getChat(group)->unseenReactionsCount, 2);
        ReactionState &reactions = chats().reactions();
        // A search that took one message for each counted reaction would offer "old" as well. Both
        // belong to "newer", so it has to stop there.
        reactions.findUnseen(group);
        QCOMPARE(reactions.getUnseenReactionIds(group), QList<qint64>{newer});
        reactions.consumeUnseenReaction(group, newer);      // both are seen now, but one still counts here
        // The row may still say 1 at this moment. The search must not go looking for another
        // message because of it, and the row reaches 0 once the service has answered.
        reactions.findUnseen(group);
        QCOMPARE(reactions.getUnseenReactionIds(group), QList<qint64>());
        m_time->pass(2s);
        QCOMPARE(chats().list().getChat(group)->unseenReactionsCount, 0);
    }

    void aReactionToAMessageFromLongAgoIsNoticed_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::newRow("second generation") << QStringList{"write_v2", "read_v2", "multi_device_v2"};
        QTest::newRow("first generation") << QStringList();
    }
    void aReactionToAMessageFromLongAgoIsNoticed()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        const auto mine = m_service->write(m_anna, m_chat, "mine"), his = m_service->write(m_boris, m_chat, "his");
        // Puts both messages behind the newest page, so that neither is loaded when its reaction
        // comes and the client has to find out who wrote it.
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, "more");
        open();
        QSignalSpy news(&chats(), &ChatProvider::ownMessageReaction);
        for (const auto message : {mine, his})
            call(m_boris, "POST", QString("/messages/%1/react").arg(message), {{"emoji", "👍"}});
        m_time->pass(5s);
        QCOMPARE(chats().reactions().getUnseenReactionIds(m_chat), QList<qint64>{mine});
        // The other member reacts to both messages, but a reaction to his own is no news for the
        // user: 1 and not 2.
        QCOMPARE(news.count(), 1);
    }

    void aReactionToAMessageThatWasLookedAtIsNoticedAfterALostConnection()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, "more");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        // A jump to the message keeps it in memory apart from the loaded list, where findDistant()
        // finds it.
        const auto jump = chats().loader().fetchUpTo(m_chat, mine, 10);
        m_time->pass(15s);
        QVERIFY(chats().messages().findDistant(mine));
        QSignalSpy news(&chats(), &ChatProvider::ownMessageReaction);
        // The socket is cut before the reaction, so no live event tells of it. It has to be
        // noticed when the client catches up, for a message that the newest page doesn't contain.
        m_service->cutSockets(m_anna);
        call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}});
        m_time->pass(30s);
        QCOMPARE(chats().reactions().getUnseenReactionIds(m_chat), QList<qint64>{mine});
        QCOMPARE(news.count(), 1);
    }

    void aReactionToWhatIsOnlyStoredIsNewsOnce_data()
    {
        QTest::addColumn<QStringList>("leftOut");
        // Nothing is left out here, so the socket and the log can both tell of the same reaction.
        // In the other row the event has no number by which the log could repeat it.
        QTest::newRow("told by the log of events, too") << QStringList();
        QTest::newRow("told once") << QStringList{"event_id", "seq"};
    }
    void aReactionToWhatIsOnlyStoredIsNewsOnce()
    {
        QFETCH(QStringList, leftOut);
        m_service->events("message.reaction").without(leftOut);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        // Takes the message out of the memory alone; the database keeps it.
        chats().messages().forgetMessage(m_chat, mine);
        m_service->on("GET", chatPath("messages")).answer(503);         // what is stored says whose message it is
        QSignalSpy news(&chats(), &ChatProvider::ownMessageReaction);
        call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}});
        m_time->pass(5s);
        // However often it was told, the reaction is announced once and stored once.
        QCOMPARE(news.count(), 1);
        QCOMPARE(resultOf(m_client->engine->database.findMessage(mine))->reactions.size(), 1);
    }

    void aReactionToldAloneLeavesTheOthers()
    {
        const auto his = m_service->write(m_boris, m_chat, "his");
        call(m_anna, "POST", QString("/messages/%1/react").arg(his), {{"emoji", "🔥"}});
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        const auto count = [&] { return chats().messages().findLoadedMessage(m_chat, his)->reactions.size(); };
        // Held to the end of the test, so the event can't be what brings the second reaction.
        m_service->events("message.reaction").hold();
        call(m_boris, "POST", QString("/messages/%1/react").arg(his), {{"emoji", "👍"}});
        // Tells of one reaction by hand, without the full list. Taken for the whole, it would
        // replace the reaction that is there; so the count stays at 1 at first and reaches 2 when
        // the rest has been found out.
        chats().reactions().onV2ReactionApplied({m_chat, his, m_boris, std::nullopt, {}, true});
        QCOMPARE(count(), 1);
        m_time->pass(1s);
        QCOMPARE(count(), 2);
    }

    void aMessageFromLongAgoCanBeReactedToAndFollowsItsAuthor()
    {
        const auto old = m_service->write(m_boris, m_chat, "long ago");
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, "more");
        open();
        chats().loader().loadMessages(m_chat);
        m_time->pass(1s);
        // With 60 messages after it, the old one is on no page loaded so far and so isn't stored.
        // Neither the loaded list nor the database could serve the reaction below.
        QVERIFY(!resultOf(m_client->engine->database.findMessage(old)));
        const auto jump = chats().loader().fetchUpTo(m_chat, old, 10);
        m_time->pass(1s);
        // Works on the copy that the jump has brought. The reaction has to reach the service as
        // well as this copy, so both are counted below.
        chats().reactions().toggleReaction(old, "👍", {}, {});
        m_time->pass(3s);
        const auto held = m_service->with([&](standin::World &world) { return world.message(old).reactions; });
        QCOMPARE(held.size(), 1);
        QCOMPARE(chats().messages().findDistant(old)->reactions.size(), 1);
        // A new name of the author has to reach the copy from the jump, too, although it isn't
        // part of the loaded list.
        call(m_boris, "PUT", "/profile", {{"name", "Borya"}});
        m_time->pass(1s);
        QCOMPARE(chats().messages().findDistant(old)->user->name, "Borya");
    }
};

QTEST_GUILESS_MAIN(UnheardChangesTest)
#include "unheard_changes_test.moc"
