/*
 * Signs Anna in against a service that runs inside the test, lets other people or her own other
 * devices act there, and waits until the client's chats, contacts and sounds show it. Actions go
 * straight to the service through write and call, and the client learns of them by events or by
 * reading the list again. Rules set on the service hold, repeat, change or leave out traffic to
 * force an order. Where nothing further may happen, some tests first wait for a later message in
 * another chat, as proof that what came before it has been handled.
 */
#include "database/database_service.h"
#include "kit/test_account.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/people/public_profiles.h"
#include "services/chat/contact_events.h"
#include "services/sync/event_sync.h"
#include "services/transport/web_socket_service.h"

#include <QSignalSpy>

// What others do, and the account's other devices, as it reaches the chats.
class ChatEventsTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    // The service runs through all tests, so init adds people and chats anew before each run and
    // overwrites these ids.
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0;
    standin::Id m_withBoris = 0, m_group = 0;
    std::unique_ptr<TestAccount> m_client;
    // Both counters are raised by the signals connected in init and set back to zero at its end,
    // so a test counts just its own sounds.
    int m_sounds = 0;
    int m_requestSounds = 0;

    ChatProvider &chats() { return m_client->chats(); }
    ChatList &list() { return chats().list(); }
    ChatPtr chat(qint64 id) { return list().getChat(id); }
    // Gives 0 while the chat or its preview isn't there, so a wait can poll it before the chat has
    // arrived.
    qint64 previewId(qint64 id) { return chat(id) && chat(id)->lastMessage ? chat(id)->lastMessage->id : 0; }
    bool hears(std::function<bool()> condition) { return waitUntil(condition); }
    // Counts the delivery requests recorded since the last forgetRequests. One request may cover
    // many messages, so this isn't a number of messages.
    int acknowledged(qint64 id) { return int(m_service.requests("POST", QString("/chats/%1/delivered").arg(id)).size()); }

private slots:
    void initTestCase() { m_service.start(); }
    // QtTest runs this before each test and each data row. The order matters: the chats and the
    // "hello" exist before the client opens, so they come with the first list and not as events.
    void init()
    {
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_vera = m_service.addUser("Vera");
        m_withBoris = m_service.personalChat(m_anna, m_boris);
        m_service.write(m_boris, m_withBoris, "hello");
        m_group = m_service.group("Hikers", m_vera, {m_anna, m_boris});
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        connect(&chats().notices(), &ChatNotices::messageSoundDue, this, [this] { ++m_sounds; });
        connect(&chats().notices(), &ChatNotices::contactRequestSoundDue, this, [this] { ++m_requestSounds; });
        m_client->open();
        // The messages of both are fetched ahead, and acknowledged with that.
        QVERIFY(hears([&] { return acknowledged(m_withBoris) > 0 && acknowledged(m_group) > 0; }));
        // Has to come after the wait above: an acknowledgement of the start that arrived later
        // would be counted as the test's own.
        m_sounds = m_requestSounds = 0;
        m_service.forgetRequests();
    }
    // QtTest calls this after a failed test too, so no client stays connected into the next one.
    void cleanup() { m_client.reset(); }

    // The numbers are what the one message "news" adds, not totals: "hello" from init may be
    // unread already, and the test subtracts it.
    void aNewMessageSoundsAndCountsWhereItShould_data()
    {
        QTest::addColumn<QString>("situation");
        QTest::addColumn<int>("sounds");
        QTest::addColumn<int>("unread");
        QTest::addColumn<bool>("isAcknowledged");
        QTest::addColumn<bool>("isRead");

        QTest::newRow("another chat is open") << "" << 1 << 1 << true << false;
        QTest::newRow("muted") << "muted" << 0 << 1 << true << false;
        QTest::newRow("open in the focused window") << "watched" << 0 << 0 << true << true;
        QTest::newRow("open, the window without focus") << "open" << 1 << 1 << true << false;
        QTest::newRow("read on another device as it comes") << "auto" << 0 << 0 << true << false;
        QTest::newRow("written on another device") << "own" << 0 << 0 << false << false;
        QTest::newRow("a push was first") << "push" << 1 << 1 << true << false;
        QTest::newRow("told twice") << "twice" << 1 << 1 << true << false;
    }
    void aNewMessageSoundsAndCountsWhereItShould()
    {
        QFETCH(QString, situation);
        // The rule covers message events of both chats until it is removed, so it also applies to
        // the "later" message below.
        auto &rule = m_service.events("message.sent");
        if (situation == "muted")
            resultOf(list().toggleMute(m_withBoris));
        if (situation == "watched" || situation == "open")
            chats().setActiveChat(m_withBoris);
        // Reads "hello" first. The request this sends is forgotten below, so a read request found
        // at the end can come only from "news".
        if (situation == "watched")
            resultOf(chats().reads().markRead(m_withBoris));
        // The focus is taken away after the chat was opened: the chat stays the active one, yet
        // its new message must sound and count.
        if (situation == "open")
            chats().setAppFocused(false);
        if (situation == "auto")
            rule.change([this](QJsonObject &data) { data["auto_read_by_user_ids"] = QJsonArray{m_anna}; });
        if (situation == "twice")
            rule.repeat(2);
        // Keeps the event back, so that the push handled below is the first to tell of the
        // message.
        if (situation == "push")
            rule.hold();
        m_service.forgetRequests();

        const int before = chat(m_withBoris)->unreadCount;
        const auto id = m_service.write(situation == "own" ? m_anna : m_boris, m_withBoris, "news");
        if (situation == "push") {
            // Counts the message by its id before its event comes. When the event is released, the
            // same id must not be counted again: the unread number rises by 1, not by 2.
            list().incrementUnreadIfNeeded(m_withBoris, id);
            rule.release();
            rule.remove();
        }
        QVERIFY(hears([&] { return previewId(m_withBoris) == id; }));
        m_service.write(m_vera, m_group, "later");          // what came before it has been heard whole
        // The requests were forgotten before "news" was written, so exactly 1 here stands for
        // "later".
        QVERIFY(hears([&] { return acknowledged(m_group) == 1; }));
        rule.remove();
        // A repeated event, or one that follows a push, must not put the same message in the chat
        // twice.
        QCOMPARE(m_client->texts(m_withBoris).count("news"), 1);
        // The "later" message sounds as well and is subtracted. For "muted", m_sounds is 1, and 1
        // - 1 gives the expected 0. With "auto" the rule marks "later" as read too, so it makes no
        // sound and nothing is subtracted.
        QTEST(m_sounds - (situation == "auto" ? 0 : 1), "sounds");
        QTEST(chat(m_withBoris)->unreadCount - before, "unread");
        QTEST(acknowledged(m_withBoris) > 0, "isAcknowledged");
        QTEST(!m_service.requests("POST", QString("/chats/%1/read").arg(m_withBoris)).isEmpty(), "isRead");
    }

    // Holds the first delivery request while 30 messages arrive. The client must not send one
    // request for each, but wait and then cover the rest with a single further one.
    void oneAcknowledgementServesManyMessages()
    {
        auto &slow = m_service.on("POST", QString("/chats/%1/delivered").arg(m_withBoris)).hold();
        standin::Id last = 0;
        for (int i = 0; i < 30; ++i)
            last = m_service.write(m_boris, m_withBoris, QString::number(i));
        QVERIFY(hears([&] { return previewId(m_withBoris) == last; }));
        slow.release();
        slow.remove();
        // One request was on its way while the messages came, and one follows for all that arrived
        // meanwhile, which makes 2.
        QVERIFY(hears([&] { return acknowledged(m_withBoris) == 2; }));
        m_service.write(m_vera, m_group, "later");
        QVERIFY(hears([&] { return acknowledged(m_group) == 1; }));
        // Compared again after the group's message was acknowledged, since a third request could
        // otherwise still have been about to come.
        QCOMPARE(acknowledged(m_withBoris), 2);
    }

    // The chat is made after the client opened, so its list doesn't have it. Two quick messages
    // must bring it once, at the top, with both counted.
    void aFirstMessageBringsItsChat()
    {
        const auto withVera = m_service.personalChat(m_anna, m_vera);
        m_service.write(m_vera, withVera, "hi");
        m_service.write(m_vera, withVera, "are you there?");
        QVERIFY(hears([&] { return chat(withVera) && chat(withVera)->lastMessage->text == "are you there?"; }));
        QCOMPARE(list().chats().first()->id, withVera);
        QCOMPARE(chat(withVera)->unreadCount, 2);
        // Without joining the chat's own channel the client would miss what is sent there later.
        QVERIFY(hears([&] { return m_service.channels(m_anna).contains(QString("private-chat.%1").arg(withVera)); }));
    }

    void followsEditsAndDeletions()
    {
        const auto id = m_service.write(m_boris, m_withBoris, "frist");
        QVERIFY(hears([&] { return previewId(m_withBoris) == id; }));
        m_service.call(m_boris, "PUT", QString("/chats/%1/messages/%2").arg(m_withBoris).arg(id), {{"text", "first"}});
        QVERIFY(hears([&] { return m_client->texts(m_withBoris).contains("first"); }));
        // Compared without a wait: once the loaded message shows the new text, the preview must
        // show it too.
        QCOMPARE(chat(m_withBoris)->lastMessage->text, "first");
        m_service.call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(id));
        QVERIFY(hears([&] { return !m_client->texts(m_withBoris).contains("first"); }));

        // The list follows them where the chat isn't loaded, too.
        const auto last = m_service.write(m_boris, m_withBoris, "last");
        QVERIFY(hears([&] { return previewId(m_withBoris) == last; }));
        // Drops the loaded messages, so the edit and the deletion below have to reach the preview
        // without them.
        chats().messages().dropChat(m_withBoris);
        m_service.call(m_boris, "PUT", QString("/chats/%1/messages/%2").arg(m_withBoris).arg(last), {{"text", "latest"}});
        QVERIFY(hears([&] { return chat(m_withBoris)->lastMessage->text == "latest"; }));
        m_service.call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(last));
        // "first" was deleted above and "latest" just now, so the "hello" from init is the newest
        // message left and becomes the preview again.
        QVERIFY(hears([&] { return chat(m_withBoris)->lastMessage->text == "hello"; }));
    }

    void aNewPictureReachesTheProfileThatAChatWasOpenedWith()
    {
        resultOf(chats().profiles().fetchUserInfo(m_boris));
        // Sends only the event. The service's own record of Boris stays without a picture, which
        // is what the next reading of the list then tells.
        m_service.sendToUser(m_anna, "user.updated", {{"user_id", m_boris}, {"avatar", "avatars/new.png"}});
        QVERIFY(hears([&] { return chats().profiles().getUserInfo(m_boris)->avatar == "avatars/new.png"; }));
        resultOf(list().loadChats());                       // where he has none: nobody tells of a removed one
        // The list disagrees with the remembered profile, so the profile must be dropped, not kept
        // with the old picture.
        QVERIFY(!chats().profiles().getUserInfo(m_boris));
    }

    // A reaction and an edit of the same message are both missed and then caught up on. Taking
    // over one must not write back an older state of the other.
    void missedChangesOfOneMessageLeaveEachOtherAlone()
    {
        const auto id = m_service.write(m_boris, m_withBoris, "frist");
        QVERIFY(hears([&] { return previewId(m_withBoris) == id; }));
        // Leaves out all events, so the client can learn of both changes only by the catching up
        // below.
        auto &silence = m_service.events().leaveOut();
        m_service.call(m_boris, "POST", QString("/messages/%1/react").arg(id), {{"emoji", "👍"}});
        m_service.call(m_boris, "PUT", QString("/chats/%1/messages/%2").arg(m_withBoris).arg(id), {{"text", "first"}});
        silence.remove();
        resultOf(m_client->engine->sync.catchUp.probe(m_client->engine->api));
        QVERIFY(hears([&] { return m_client->texts(m_withBoris).contains("first"); }));
        // Looks at the stored row and not at memory, because the two changes could be right on the
        // screen and still overwrite each other in the database.
        const Message stored = resultOf(m_client->engine->database.getMessages(m_withBoris, 1)).first();
        QCOMPARE(stored.text, "first");
        QCOMPARE(stored.reactions.size(), 1);
    }

    void followsTheAccountsOtherDevices()
    {
        // Acts as Anna but past the client, just as another device of hers would. The client isn't
        // told by any call of its own.
        const auto act = [this](const char *method, const QString &path, const QJsonObject &body = {}) {
            m_service.call(m_anna, method, path, body);
        };
        act("POST", QString("/chats/%1/read").arg(m_withBoris));
        QVERIFY(hears([&] { return chat(m_withBoris)->unreadCount == 0; }));
        act("POST", QString("/chats/%1/mute").arg(m_group));
        QVERIFY(hears([&] { return chat(m_group)->isMuted; }));
        // The order of chat_ids is the order of the pinned chats, so the chat with Boris has to
        // come first in the list.
        act("PUT", "/chats/pinned", {{"chat_ids", QJsonArray{m_withBoris, m_group}}});
        QVERIFY(hears([&] { return list().isChatPinned(m_group); }));
        QCOMPARE(list().chats().first()->id, m_withBoris);
        m_service.call(m_boris, "DELETE", QString("/chats/%1?for_all=1").arg(m_withBoris));
        QVERIFY(hears([&] { return !chat(m_withBoris); }));
    }

    // Vera owns the group and does all the changes. It starts with three members: Vera, Anna and
    // Boris.
    void followsTheMembersOfGroups()
    {
        const auto oleg = m_service.addUser("Oleg");
        const auto member = [this](qint64 user, const QString &rest = {}) {
            return QString("/chats/%1/members/%2").arg(m_group).arg(user) + rest;
        };
        m_service.call(m_vera, "POST", QString("/chats/%1/members").arg(m_group), {{"user_ids", QJsonArray{oleg}}});
        QVERIFY(hears([&] { return chat(m_group)->members.size() == 4; }));
        m_service.call(m_vera, "DELETE", member(oleg));
        QVERIFY(hears([&] { return chat(m_group)->members.size() == 3; }));
        m_service.call(m_vera, "POST", member(m_anna, "/mute"));
        QVERIFY(hears([&] { return chat(m_group)->isMutedInGroup; }));

        chats().setActiveChat(m_group);
        // Must be set up before the removal, as a spy records only signals sent after it was made.
        QSignalSpy removed(&chats(), &ChatProvider::removedFromGroup);
        std::optional<qint64> open = m_group;               // as the notifications know it
        // The lambda below refers to a local variable while the notices outlive this test. The
        // listener is declared after that variable and so destroyed before it, which ends the
        // connection in time.
        const QObject listener;
        connect(&chats().notices(), &ChatNotices::activeChatChanged, &listener, [&open](std::optional<qint64> id) { open = id; });
        m_service.call(m_vera, "DELETE", member(m_anna));
        QVERIFY(hears([&] { return !chat(m_group); }));
        // value(0) gives an empty list if there was no signal, so the comparison fails instead of
        // reading past the end.
        QCOMPARE(removed.value(0), (QVariantList{m_group, "Hikers"}));
        // Being removed must also close the open chat, both in the session and for those who
        // follow activeChatChanged.
        QVERIFY(!chats().session().activeChatId);
        QVERIFY(!open);
    }

    // Twenty people join at once while the answer about the group is held. The client must not ask
    // again for each of them.
    void asksOnceForAGroupToWhichManyAreAdded()
    {
        const QString path = QString("/chats/%1").arg(m_group);
        auto &slow = m_service.on("GET", path).hold();
        QJsonArray added;
        for (int i = 0; i < 20; ++i)
            added << m_service.addUser(QString::number(i));
        m_service.call(m_vera, "POST", path + "/members", {{"user_ids", added}});
        const auto later = m_service.write(m_boris, m_withBoris, "later");
        // The message in the other chat shows that events still get through, and that only one
        // question is waiting although all were added before it.
        QVERIFY(hears([&] { return slow.waiting() == 1 && previewId(m_withBoris) == later; }));
        slow.remove();
        slow.release();
        // Three members from init and the twenty added make 23. The answer that was held back must
        // not leave the list with an older number.
        QVERIFY(hears([&] { return chat(m_group)->members.size() == 23; }));
        // One question was on its way, and at most one more may follow for what changed meanwhile.
        QVERIFY(m_service.requests("GET", path).size() <= 2);
    }

    void followsContacts()
    {
        const auto accepted = [&] { return chat(m_withBoris)->contactStatus == "accepted"; };
        QSignalSpy told(&m_client->engine->contactEvents, &ContactEvents::accepted);
        m_service.call(m_boris, "POST", "/contacts", {{"user_id", m_anna}});
        QVERIFY(hears([&] { return m_requestSounds == 1; }));
        QVERIFY(resultOf(chats().contacts().acceptContactFromChat(m_boris)));
        // Both the status in the chat and the signal are awaited, and the signal must have come
        // exactly once.
        QVERIFY(hears([&] { return accepted() && told.count() == 1; }));
        QVERIFY(chats().contacts().hasAcceptedBanner(m_withBoris));
        m_service.call(m_boris, "DELETE", QString("/contacts/%1").arg(m_anna));
        QVERIFY(hears([&] { return !accepted(); }));
    }

    // The conversation stays with its mark, whatever the service said before it knew of the block.
    void aBlockedPersonsChatStays_data()
    {
        QTest::addColumn<bool>("isRequest");
        QTest::newRow("on another device") << false;
        QTest::newRow("in answer to a request") << true;
    }
    void aBlockedPersonsChatStays()
    {
        QFETCH(bool, isRequest);
        m_service.write(m_boris, m_withBoris, "hello");
        m_service.call(m_boris, "POST", "/contacts", {{"user_id", m_anna}});
        QVERIFY(hears([&] { return chat(m_withBoris)->contactStatus == "pending_in"; }));
        // The list is asked for before the block and answered after it, so an answer that is out
        // of date arrives last.
        auto &older = m_service.on("GET", "/chats").once().hold();
        auto reading = chats().list().loadChats();
        QVERIFY(hears([&] { return older.waiting() == 1; }));
        // The two rows differ in who blocks: the client itself, or another device whose block it
        // must hear of.
        if (isRequest)
            QVERIFY(resultOf(chats().contacts().blockUserFromChat(m_boris)));
        else
            m_service.call(m_anna, "POST", QString("/contacts/%1/block").arg(m_boris));
        QVERIFY(hears([&] { return chat(m_withBoris)->isBlocked; }));
        older.release();
        resultOf(std::move(reading));
        QVERIFY(chat(m_withBoris)->isBlocked);
        // A list asked for after the block must not remove the chat or its preview either.
        resultOf(chats().list().loadChats());
        QVERIFY(chat(m_withBoris)->isBlocked && chat(m_withBoris)->lastMessage);
        m_service.call(m_anna, "POST", QString("/contacts/%1/unblock").arg(m_boris));      // nobody is told of it
        m_service.write(m_boris, m_withBoris, "hello again");
        // A new message from Boris is the only sign that he is no longer blocked, so it has to
        // take the mark away.
        QVERIFY(hears([&] { return !chat(m_withBoris)->isBlocked; }));
    }

    void aRequestMadeAnewDuringABreakCanBeAccepted()
    {
        const auto ask = [this] { m_service.call(m_boris, "POST", "/contacts", {{"user_id", m_anna}}); };
        ask();
        QVERIFY(hears([&] { return m_requestSounds == 1; }));
        // Only the events of new requests are left out, so the client isn't told live that Boris
        // asked a second time.
        auto &unheard = m_service.events("contact.request").leaveOut();
        m_service.call(m_boris, "DELETE", QString("/contacts/%1").arg(m_anna));
        ask();
        unheard.remove();
        QSignalSpy joined(&m_client->engine->socket, &WebSocketService::resubscribed);
        m_service.cutSockets();
        // Accepting has to wait until the client is back on its channels, for only then can it
        // have caught up with the newer request.
        QVERIFY(hears([&] { return joined.count() == 1; }));
        QVERIFY(resultOf(chats().contacts().acceptContactFromChat(m_boris)));
    }

    void followsRequestsToJoin()
    {
        const auto group = m_service.group("Own", m_anna, {m_boris});
        resultOf(list().loadChats());
        // Vera's request comes as an event, so the client must have joined the new group's channel
        // first.
        QVERIFY(hears([&] { return m_service.channels(m_anna).contains(QString("private-chat.%1").arg(group)); }));
        m_service.call(m_vera, "POST", QString("/groups/%1/request-join").arg(group));
        QVERIFY(hears([&] { return chat(group)->pendingJoinRequests == 1; }));
        chats().groups().decrementJoinRequests(group);
        // Called once more than there are requests: the number goes from 1 to 0 and must stay
        // there, not become -1.
        chats().groups().decrementJoinRequests(group);
        QCOMPARE(chat(group)->pendingJoinRequests, 0);
    }
};

// Runs without a GUI application. The moc output is included after it because the class with
// Q_OBJECT is declared in a source file, not in a header.
QTEST_GUILESS_MAIN(ChatEventsTest)
#include "chat_events_test.moc"
