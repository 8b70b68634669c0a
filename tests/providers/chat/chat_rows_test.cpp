#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_table.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "service/domains/messages.h"
#include "services/sync/event_sync.h"
#include "service/world/records.h"

using namespace std::chrono_literals;

// What the rows of the chat list tell while answers are late, connections break and other devices are at work.
class ChatRowsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    // The ids come from the service in init() and hold for one test.
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0, m_other = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatProvider &chats() { return m_client->chats(); }
    // The result is null while the list has no such chat. preview() allows for that, but
    // hasHeart() and described() need the row to exist.
    ChatPtr row(standin::Id chat) { return chats().list().getChat(chat); }
    QString preview(standin::Id chat)                       // an own message with its state
    {
        // A missing row and a row without a last message both give an empty string, so a test that
        // must tell them apart asks row() as well.
        const ChatPtr listed = row(chat);
        if (!listed || !listed->lastMessage)
            return {};
        const Message &message = *listed->lastMessage;
        return message.userId == m_anna ? message.text + ' ' + nameOf(message.status) : message.text;
    }
    // Either source is enough: the count in the row or the reaction ids that are known one by one.
    // A heart has gone only when both are empty.
    bool hasHeart() { return row(m_chat)->unseenReactionsCount > 0 || !chats().reactions().getUnseenReactionIds(m_chat).isEmpty(); }
    QString described()                                     // all that Anna sees of her chat with Boris
    {
        // Boris's unread "his" in a pinned chat gives "his (1) pinned". An emptied chat gives "
        // (0)", with the space in front, because the preview before it is empty.
        return QString("%1 (%2)%3%4%5").arg(preview(m_chat)).arg(row(m_chat)->unreadCount)
            .arg(row(m_chat)->isMuted ? " muted" : "", chats().list().isChatPinned(m_chat) ? " pinned" : "", hasHeart() ? " heart" : "");
    }
    bool shows(const QString &text) { return m_time->passUntil([&] { return preview(m_chat) == text; }); }
    int held(standin::Id chat)                              // unread, says the service
    {
        // Reads the service's own records and not the client's, so a test can check that both
        // sides arrive at the same number.
        return m_service->with([&](standin::World &world) { return standin::unreadCount(world.chat(chat), m_anna); });
    }

    // Opening another chat also takes Anna's eyes off the one before. Tests therefore look at
    // m_other when new messages in m_chat are to count as unread. The two seconds let the page and
    // the read mark go through.
    void look(standin::Id chat)
    {
        chats().setActiveChat(chat);
        chats().loader().loadMessages(chat);
        chats().reads().markRead(chat);
        m_time->pass(2s);
    }
    standin::Id write(const QString &text) { return m_service->write(m_boris, m_chat, text); }
    // Acts through the service's interface as the given user and lets a second pass. With m_anna
    // it plays another device of hers, as the client under test has no part in the request. Where
    // no time may pass in between, tests use m_service->call() directly.
    void call(standin::Id who, const QString &method, const QString &path, const QJsonObject &body = {})
    {
        m_service->call(who, method, path, body);
        m_time->pass(1s);
    }
    // New sockets are refused before the present ones are cut, or the client could be back at
    // once. Plain requests are still answered; m_service->stop() is what takes those away too.
    void breakLine()
    {
        m_service->refuseSockets();
        m_service->cutSockets();
        m_time->pass(1s);
    }
    // The minute leaves room for the client to connect again and to repeat what was refused
    // meanwhile.
    void mendLine()
    {
        m_service->refuseSockets(false);
        m_time->pass(60s);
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
        m_other = m_service->group("Friends", m_anna, {m_boris});
        // Written before the client exists, this is the older text that a row can fall back on
        // when later ones are deleted.
        write("hi");
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
        m_time->watch(*m_client);
        m_client->show();
        m_time->pass(5s);
        // Reading "hi" brings the count of m_chat to 0, and moving on to the group lets later
        // messages count from there.
        look(m_chat);
        look(m_other);
    }
    void cleanup()
    {
        // The client goes first, as it was built on the service. The service goes before the time,
        // because some tests give it a clock that reads m_time.
        m_client.reset();
        m_service.reset();
        m_time.reset();
    }

    void aPinMadeWithoutALineStays_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::newRow("until the line is back") << false;
        QTest::newRow("until the next start") << true;
    }
    void aPinMadeWithoutALineStays()
    {
        QFETCH(bool, isRestarted);
        // With the whole service stopped the pin can't be told. In the second row the client is
        // closed before the service is back, so the pin has to survive in what was stored.
        m_service->stop();
        m_time->pass(1s);
        chats().list().togglePinChat(m_chat);
        m_time->pass(1s);
        if (isRestarted)
            m_client->close();
        m_service->start();
        if (isRestarted)
            m_client->show();
        m_time->pass(60s);
        QVERIFY(chats().list().isChatPinned(m_chat));
        const auto told = m_service->requests("PUT", "/chats/pinned");
        // The pin must also have reached the service, and the last request must name this chat
        // alone. The check for an empty list comes first because last() needs an element.
        QVERIFY(!told.isEmpty() && told.last().json()["chat_ids"].toArray() == QJsonArray{m_chat});
    }

    void aPinThatWasRefusedForNowIsToldAgain()
    {
        m_service->on("PUT", "/chats/pinned").once().answer(503);
        chats().list().togglePinChat(m_chat);
        m_time->pass(60s);
        // Two requests are expected: the one refused with 503 and a single repetition.
        QCOMPARE(m_service->requests("PUT", "/chats/pinned").size(), 2);
    }

    void anOlderListUndoesNothing_data()
    {
        QTest::addColumn<QString>("shown");
        QTest::newRow("pin") << "his (1) pinned";
        QTest::newRow("pin elsewhere") << "his (1) pinned";
        QTest::newRow("mute") << "his (1) muted";
        QTest::newRow("edit") << "changed (1)";
        // With Boris's "his" gone the row falls back on Anna's own "mine", which shows its state,
        // and nothing is left unread.
        QTest::newRow("delete") << "mine delivered (0)";
        QTest::newRow("clear") << " (0)";
        QTest::newRow("write and clear here") << " (0)";
        QTest::newRow("read") << "his (0)";
        QTest::newRow("write") << "more (2)";
        QTest::newRow("react") << "his (1) heart";
        QTest::newRow("take a reaction back") << "his (1)";
    }
    void anOlderListUndoesNothing()
    {
        QFETCH(QString, shown);
        const QString what = QTest::currentDataTag();
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        // The state of "mine" is brought to delivered beforehand, so the fallback after a deletion
        // has a known text.
        call(m_boris, "POST", QString("/chats/%1/delivered").arg(m_chat));
        const auto his = write("his");
        // The same request sets the reaction and takes it back. For "take a reaction back" it runs
        // once here and once after the list was asked for, which leaves no heart.
        const auto react = [&] { call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}}); };
        if (what == "take a reaction back")
            react();
        m_time->pass(2s);
        // The list is asked for now and its answer kept back, so whatever happens below is newer
        // than the request. The check of waiting() proves that the request was really under way.
        auto &slow = m_service->on("GET", "/chats").hold();
        chats().list().loadChats();
        m_time->pass(1s);
        QCOMPARE(slow.waiting(), 1);

        if (what == "pin")
            chats().list().togglePinChat(m_chat);
        else if (what == "pin elsewhere")
            call(m_anna, "PUT", "/chats/pinned", {{"chat_ids", QJsonArray{m_chat}}});
        else if (what == "mute")
            chats().list().toggleMute(m_chat);
        else if (what == "edit")
            call(m_boris, "PUT", QString("/chats/%1/messages/%2").arg(m_chat).arg(his), {{"text", "changed"}});
        else if (what == "delete")
            call(m_boris, "DELETE", QString("/messages/%1?for_all=true").arg(his));
        else if (what == "clear")
            call(m_boris, "POST", QString("/chats/%1/clear?for_all=true").arg(m_chat));
        else if (what == "read")
            call(m_anna, "POST", QString("/chats/%1/read").arg(m_chat));
        else if (what.startsWith("write"))
            write("more");
        else
            react();
        // The data tag starts with "write", so "more" has been written by the branch above. The
        // second lets it arrive before Anna clears the chat herself.
        if (what == "write and clear here") {
            m_time->pass(1s);
            chats().list().clearChat(m_chat, false);
        }
        // The change has to show before the old list is let go. Otherwise the last comparison
        // could pass without the list having had anything to undo.
        QVERIFY(m_time->passUntil([&] { return described() == shown; }));
        slow.release();
        slow.remove();
        m_time->pass(5s);
        QCOMPARE(described(), shown);
    }

    void aPinKeepsThoseBeforeIt()
    {
        auto &slow = m_service->on("GET", "/chats").hold();
        chats().list().loadChats();
        m_time->pass(1s);
        chats().list().togglePinChat(m_chat);
        m_time->pass(1s);
        slow.release();
        slow.remove();
        m_time->pass(1s);
        // The held list was asked for before the first pin. Had it wiped that pin, this second one
        // would be told as m_other alone; expected are both, the newest in front.
        chats().list().togglePinChat(m_other);
        m_time->pass(1s);
        QCOMPARE(m_service->requests("PUT", "/chats/pinned").last().json()["chat_ids"].toArray(), (QJsonArray{m_other, m_chat}));
    }

    void thePinsBeforeUndoNoNewerOne()
    {
        // The event of the first pin is kept back until the second pin is made. It knows of m_chat
        // only, and must not remove m_other while the request for that one is still held.
        auto &late = m_service->events("chats.pinned").once().hold();
        chats().list().togglePinChat(m_chat);
        m_time->pass(1s);
        auto &slow = m_service->on("PUT", "/chats/pinned").hold();
        chats().list().togglePinChat(m_other);
        m_time->pass(1s);
        QCOMPARE(late.waiting(), 1);
        late.release();
        m_time->pass(1s);
        QVERIFY(chats().list().isChatPinned(m_other));
        slow.release();
    }

    void anotherDevicesPinsUndoNoneThatIsStillToBeTold()
    {
        m_service->on("PUT", "/chats/pinned").once().answer(503);
        chats().list().togglePinChat(m_chat);
        m_time->pass(1s);
        // Another device of Anna's sets the pins to m_other alone while the client's own pin of
        // m_chat, refused with 503, still waits to be told again. The pin here has to outlast
        // that.
        call(m_anna, "PUT", "/chats/pinned", {{"chat_ids", QJsonArray{m_other}}});
        QVERIFY(chats().list().isChatPinned(m_chat));
    }

    void aBadgeCountsAsTheServiceDoes_data()
    {
        QTest::addColumn<int>("unread");
        // Three messages are written in each case. Reading up to the first leaves 2, and so does
        // deleting one; after a clear only the new one counts.
        QTest::newRow("read elsewhere, up to the first") << 2;
        QTest::newRow("one deleted") << 2;
        QTest::newRow("one deleted that the list had counted") << 2;
        QTest::newRow("cleared, and written again") << 1;
        QTest::newRow("looked at without a network before") << 3;
        QTest::newRow("a text of one's own waited") << 3;
        QTest::newRow("looked at without a network before, and told directly") << 4;        // nobody can tell apart what was seen
    }
    void aBadgeCountsAsTheServiceDoes()
    {
        QFETCH(int, unread);
        const QString what = QTest::currentDataTag();
        const bool isOffline = what.startsWith("looked") || what.startsWith("a text");
        // Without capabilities, learnt anew, the client uses the direct requests. The read mark
        // made offline then covers "seen" no longer by itself, and the row expects 4 and not 3.
        if (what.endsWith("directly")) {
            m_service->setCapabilities({});
            m_client->engine->learnCapabilities();
        }
        // The client gets "seen" while it is connected, and Anna reads it after the service has
        // stopped, so her mark has to wait. Looking at the other chat afterwards keeps the next
        // three messages unread.
        if (isOffline) {
            write("seen");
            m_time->pass(1s);
            m_service->stop();
            m_time->pass(5s);
            look(m_chat);
            if (what.startsWith("a text"))
                chats().sender().sendMessage(m_chat, "written in a tunnel", {});
            look(m_other);
        }
        const bool isListed = what.endsWith("counted");
        // The line is broken around the three messages here, so the client learns their number
        // from the list and not from single events. The deletion of one then has to lower a count
        // it was merely told.
        if (isListed)
            breakLine();
        const auto first = write("one");
        write("two");
        write("three");
        if (isListed)
            mendLine();
        m_time->pass(2s);

        if (isOffline) {
            m_service->start();
            m_time->pass(60s);
        } else if (what.startsWith("read")) {
            call(m_anna, "POST", QString("/v2/chats/%1/read").arg(m_chat), {{"up_to_message_id", first}});
        } else if (what.startsWith("one deleted")) {
            call(m_boris, "DELETE", QString("/messages/%1?for_all=true").arg(first));
        } else {
            call(m_boris, "POST", QString("/chats/%1/clear?for_all=true").arg(m_chat));
            write("new");
        }
        // Both sides must reach the number at the same time. The five seconds after it catch a
        // late answer or event that would move the count again.
        QVERIFY(m_time->passUntil([&] { return held(m_chat) == unread && row(m_chat)->unreadCount == unread; }));
        m_time->pass(5s);
        QCOMPARE(row(m_chat)->unreadCount, unread);
    }

    void whatComesWhileTheListIsOnItsWayCountsToo()
    {
        breakLine();
        write("one");
        write("two");
        auto &slow = m_service->on("GET", "/chats").hold();
        m_service->refuseSockets(false);
        // Waiting for both conditions puts "three" into the gap: the list was asked for when there
        // were two unread, and the client is connected again to hear of the third. The sum has to
        // be 3.
        QVERIFY(m_time->passUntil([&] { return slow.waiting() > 0 && m_client->isOnline(); }));
        write("three");
        m_time->pass(1s);
        slow.release();
        slow.remove();
        QVERIFY(m_time->passUntil([&] { return row(m_chat)->unreadCount == 3; }));
    }

    void aListFromBeforeAReadMarkCountsNothing()
    {
        m_service->setCapabilities({});
        m_client->engine->learnCapabilities();
        breakLine();
        // The client can't hear of this message by socket. The list asked for next would count it
        // as 1, and that answer is kept back until the read mark is made.
        write("unheard");
        auto &slow = m_service->on("GET", "/chats").hold();
        chats().list().loadChats();
        m_time->pass(1s);
        chats().reads().markRead(m_chat);                  // covers all there is
        m_time->pass(1s);
        // The service must have taken the mark before the list is let go, or the final 0 would not
        // show that an outdated count was ignored.
        QCOMPARE(held(m_chat), 0);
        slow.release();
        m_time->pass(1s);
        QCOMPARE(row(m_chat)->unreadCount, 0);
    }

    void groupsAppearAtOnce()
    {
        // Anna is not in this group when "long ago" is written. Once she is added, the row has to
        // show a text from before her time.
        const auto old = m_service->group("Old", m_boris, {});
        m_service->write(m_boris, old, "long ago");
        const auto fresh = m_service->group("New", m_boris, {m_anna});
        const QJsonObject anna{{"user_ids", QJsonArray{m_anna}}};
        call(m_boris, "POST", QString("/chats/%1/members").arg(old), anna);
        QVERIFY(m_time->passUntil([&] { return row(fresh) && row(old); }));
        QCOMPARE(row(fresh)->unreadCount, 1);
        QCOMPARE(preview(old), "long ago");

        // Removal has to take the row away and a second invitation has to bring it back, so having
        // dropped a chat must not keep it out for good.
        call(m_boris, "DELETE", QString("/chats/%1/members/%2").arg(fresh).arg(m_anna));
        QVERIFY(m_time->passUntil([&] { return !row(fresh); }));
        call(m_boris, "POST", QString("/chats/%1/members").arg(fresh), anna);
        QVERIFY(m_time->passUntil([&] { return bool(row(fresh)); }));
    }

    void aNoticeHidesNoNews_data()
    {
        QTest::addColumn<bool>("isNoticeTold");
        QTest::newRow("missed, too") << false;
        QTest::newRow("told as soon as the line is back") << true;
    }
    void aNoticeHidesNoNews()
    {
        QFETCH(bool, isNoticeTold);
        breakLine();
        const auto news = write("news");
        // One refused list lets the connection return while "news" is still unknown. The notice of
        // the pin then comes as an event, ahead of the text it would hide. In the other row both
        // are missed.
        if (isNoticeTold) {
            auto &refusal = m_service->on("GET", "/chats").once().answer(503);
            m_service->refuseSockets(false);
            QVERIFY(m_time->passUntil([&] { return refusal.count() == 1; }));
        }
        call(m_boris, "POST", QString("/chats/%1/pin").arg(m_chat), {{"message_id", news}});
        mendLine();
        QVERIFY(shows("news"));
    }

    // She was out of the group for a moment. The log of events brings the notice of her return, but nothing from before it.
    void aReturnToAGroupHidesNoNews()
    {
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString members = QString("/chats/%1/members").arg(group);
        m_service->write(m_boris, group, "old");
        // The client must know "old" before the break. The row then has an outdated text to hold
        // on to, and the test can see it replaced.
        QVERIFY(m_time->passUntil([&] { return preview(group) == "old"; }));
        breakLine();
        call(m_boris, "DELETE", members + QString("/%1").arg(m_anna));
        m_service->write(m_boris, group, "news");
        call(m_boris, "POST", members, {{"user_ids", QJsonArray{m_anna}}});
        // The list is held for twelve seconds after the connection is allowed again, so that the
        // log of events gets its turn first. Only then may the list supply "news".
        auto &list = m_service->on("GET", "/chats").once().hold();
        m_service->refuseSockets(false);
        m_time->pass(12s);
        list.release();
        QVERIFY(m_time->passUntil([&] { return preview(group) == "news"; }));
    }

    // Likewise, and so much was written since that no page which is asked for by itself reaches back to it.
    void nobodyFindsWhatWasDeletedWhileSheWasOut_data()
    {
        QTest::addColumn<QString>("away");
        QTest::newRow("without a line") << "offline";
        QTest::newRow("closed") << "closed";
        QTest::newRow("back with the line, before the list has come") << "told";
    }
    void nobodyFindsWhatWasDeletedWhileSheWasOut()
    {
        QFETCH(QString, away);
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        const QString members = QString("/chats/%1/members").arg(group);
        const auto secret = m_service->write(m_boris, group, "secret");
        QVERIFY(m_time->passUntil([&] { return preview(group) == "secret"; }));
        breakLine();
        if (away == "closed")
            m_client->close();
        // The order matters: she is removed first, and "secret" is deleted while she is no member.
        // Her client still has it stored from before.
        call(m_boris, "DELETE", members + QString("/%1").arg(m_anna));
        call(m_boris, "DELETE", QString("/messages/%1?for_all=true").arg(secret));
        auto &list = m_service->on("GET", "/chats").hold();
        // A waiting list request shows that the client has connected again, so her return and the
        // 70 messages reach it before the list does.
        if (away == "told") {
            m_service->refuseSockets(false);
            QVERIFY(m_time->passUntil([&] { return list.waiting() > 0; }));
        }
        call(m_boris, "POST", members, {{"user_ids", QJsonArray{m_anna}}});
        for (int i = 0; i < 70; ++i)
            m_service->write(m_boris, group, "news");
        m_time->settle();
        list.release();
        list.remove();
        if (away == "closed")
            m_client->show();
        mendLine();
        m_time->freeDatabases();
        MessagesRepository &stored = m_client->engine->sync.stack.messages();
        // Finding "news" proves that the search works and that messages were stored. Without it
        // the empty result for "secret" would prove nothing.
        QVERIFY(!resultOf(stored.searchAll({}, "news")).isEmpty());
        QVERIFY(resultOf(stored.searchAll({}, "secret")).isEmpty());
    }

    // The notice that one has been added tells her name alone.
    void aNamesakeTakesNoPageAway()
    {
        const auto group = m_service->group("Hikers", m_boris, {m_anna});
        for (int i = 0; i < 600; ++i)
            m_service->write(m_boris, group, "news");
        m_time->pass(5s);
        look(group);
        // Starting with true loads at least one older page; the loop then runs until the chat has
        // no more. Work must settle after each request, so that hasMoreMessages() speaks of a
        // finished load.
        for (bool hasMore = true; hasMore; hasMore = chats().messages().hasMoreMessages(group)) {
            chats().loader().loadOlderMessages(group);
            m_time->settle();
        }
        const auto first = chats().messages().getMessages(group).constFirst();
        // The newcomer is also called Anna. If the client took the notice for its own user's
        // return, it could drop the loaded pages, and the first message would no longer be the
        // same.
        call(m_boris, "POST", QString("/chats/%1/members").arg(group), {{"user_ids", QJsonArray{m_service->addUser("Anna")}}});
        m_time->pass(10s);
        QCOMPARE(chats().messages().getMessages(group).constFirst()->id, first->id);
    }

    void aNoticeHidesNoStatus_data()
    {
        QTest::addColumn<bool>("hasOlderAnswer");
        QTest::newRow("asked for") << false;
        QTest::newRow("beside an answer from before") << true;
    }
    void aNoticeHidesNoStatus()
    {
        QFETCH(bool, hasOlderAnswer);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        call(m_boris, "POST", QString("/chats/%1/pin").arg(m_chat), {{"message_id", mine}});
        QVERIFY(shows("mine sent"));
        // Without hold() this rule merely watches. In the second row it keeps back an answer that
        // was asked for before Boris read the message, so the client must not be content with that
        // one.
        auto &slow = m_service->on("GET", QString("/chats/%1/messages").arg(m_chat)).once();
        if (hasOlderAnswer) {
            slow.hold();
            chats().loader().refreshMessages(m_chat);
        }
        breakLine();
        call(m_boris, "POST", QString("/chats/%1/read").arg(m_chat));
        m_service->refuseSockets(false);
        m_time->pass(5s);
        // One answer still waits in the second row and none in the first. This makes sure that the
        // old page is really outstanding before it is released.
        QCOMPARE(slow.waiting(), hasOlderAnswer ? 1 : 0);
        slow.release();
        m_time->pass(60s);
        QVERIFY(shows("mine read"));
    }

    // The log of events brings what the phone has written, but not who has got it.
    void aNoticeHidesNoStatusOfAnotherDevicesMessage()
    {
        breakLine();
        // Written as Anna but not by this client, whose line is broken, so it stands for her other
        // device. The pin, a notice, follows it and becomes the newest entry of the chat.
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        call(m_boris, "POST", QString("/chats/%1/pin").arg(m_chat), {{"message_id", mine}});
        call(m_boris, "POST", QString("/chats/%1/read").arg(m_chat));
        auto &list = m_service->on("GET", "/chats").once().hold();
        m_service->refuseSockets(false);
        m_time->pass(12s);
        list.release();
        QVERIFY(shows("mine read"));
    }

    void aStatusNeverFalls_data()
    {
        QTest::addColumn<QString>("event");
        QTest::newRow("the message itself") << "message.sent";
        QTest::newRow("a clear of what was before it") << "chat.cleared";
    }
    void aStatusNeverFalls()
    {
        QFETCH(QString, event);
        // This is sent and received before the events are held, so the rule for "message.sent"
        // catches just the event of "mine".
        write("old");
        m_time->pass(2s);
        // With the pages refused and the status events left out, the list is the one source for
        // "delivered". The late event was made earlier, and must not set the state back.
        m_service->on("GET", "/chats/*/messages").answer(503);
        m_service->events("message.status").leaveOut();     // so only the list tells of it
        auto &late = m_service->events(event).hold();
        call(m_boris, "POST", QString("/chats/%1/clear?for_all=true").arg(m_chat));
        m_service->write(m_anna, m_chat, "mine");
        call(m_boris, "POST", QString("/chats/%1/delivered").arg(m_chat));
        chats().list().loadChats();
        QVERIFY(shows("mine delivered"));
        QCOMPARE(late.waiting(), 1);
        late.release();
        m_time->pass(2s);
        QCOMPARE(preview(m_chat), "mine delivered");
    }

    // Only the new message of a chat is loaded that nobody has opened.
    void aRowFallsBackOnWhatIsOlder()
    {
        m_client->close();
        const auto vera = m_service->addUser("Vera");
        const auto chat = m_service->personalChat(m_anna, vera);
        m_service->write(vera, chat, "old");
        // The pages of this chat are refused while the client starts and while "new" arrives. Once
        // that is lifted, the deletion of "new" forces the row to find "old".
        auto &pages = m_service->on("GET", QString("/chats/%1/messages").arg(chat)).answer(503);
        m_client->show();
        m_time->pass(5s);
        const auto last = m_service->write(vera, chat, "new");
        m_time->pass(1s);
        pages.remove();
        call(vera, "DELETE", QString("/messages/%1?for_all=true").arg(last));
        QVERIFY(m_time->passUntil([&] { return preview(chat) == "old"; }));
    }

    // The program may end before it has stored the row, and the service hear of the deletions only then.
    void aRowFindsWhatIsLeftAfterARestart()
    {
        const QList<standin::Id> gone{write("one"), write("two")};
        look(m_chat);
        // This copies the record itself, as the row will change with the deletions. It is written
        // back to the database below, which leaves the stored row naming a message that is gone.
        const Chat before = *row(m_chat);
        m_service->stop();
        for (const standin::Id id : gone)
            chats().actions().deleteMessage(m_chat, id, false);
        m_time->pass(1s);
        resultOf(m_client->engine->database.upsertChat(before));
        m_client->close();
        m_service->start();
        m_client->show();
        QVERIFY(shows("hi"));
    }

    // Only the times tell of a message that the log doesn't know yet, and the clocks differ.
    void aClearTakesNothingThatFollowsIt()
    {
        // The service's clock runs two seconds behind the client's, and the event of a new message
        // loses its id and its number. The client is left without an order to go by other than the
        // times.
        m_service->setClock([this] { return m_time->clock.now().toUTC().addSecs(-2); });
        m_service->events("message.sent").without({"event_id", "seq"});
        // Called on the service directly, so no second passes between the clear and "new". The
        // helper call() would separate the two and make the case easy.
        m_service->call(m_boris, "POST", QString("/chats/%1/clear?for_all=1").arg(m_chat));
        write("new");
        m_time->pass(5s);
        QCOMPARE(preview(m_chat), "new");
        look(m_other);
        QCOMPARE(m_client->texts(m_chat), QStringList{"new"});
    }

    void aClearBringsNothingBackThatIsDeletedMeanwhile()
    {
        m_service->setClock([this] { return m_time->clock.now().toUTC().addSecs(-2); });
        m_service->events("message.sent").without({"event_id", "seq"});
        // The page is kept back while "new" is deleted. When it comes it may still contain that
        // message, and neither the row nor the texts of the chat may take it up again.
        auto &page = m_service->on("GET", "/chats/*/messages").hold();
        m_service->call(m_boris, "POST", QString("/chats/%1/clear?for_all=1").arg(m_chat));
        const standin::Id message = write("new");
        m_time->pass(2s);
        m_service->call(m_boris, "DELETE", QString("/messages/%1?for_all=true").arg(message));
        m_time->pass(1s);
        page.release();
        page.remove();
        m_time->pass(5s);
        QCOMPARE(preview(m_chat), QString());
        QCOMPARE(m_client->texts(m_chat), QStringList());
    }

    void aRowShowsHowItsTextFares()
    {
        // A 422 ends the attempt and the text shows as failed. The 503 further down is a refusal
        // for now: the retried text stays at "sending" and goes out once the rule is removed.
        auto &refusal = m_service->on("POST", "/v2/chats/*/messages").once().answer(422);
        chats().sender().sendMessage(m_chat, "text", {});
        m_time->pass(1s);
        QVERIFY(shows("text failed"));
        QCOMPARE(refusal.count(), 1);

        auto &busy = m_service->on("POST", "**").answer(503);
        chats().actions().retryMessage(m_chat, row(m_chat)->lastMessage->id);
        m_time->pass(1s);
        QCOMPARE(preview(m_chat), "text sending");
        busy.remove();
        QVERIFY(shows("text sent"));
    }

    void aRowShowsWhatWasJustWrittenAlsoByASlowClock()
    {
        write("his");
        m_time->pass(2s);
        m_service->stop();
        m_time->pass(1s);
        // The clock is set back an hour, so "mine" gets an earlier time than "his". With the
        // service stopped nothing can correct that, and the row still has to prefer what was just
        // written.
        m_time->clock.set(m_time->clock.now().addSecs(-3600));
        chats().sender().sendMessage(m_chat, "mine", {});
        m_time->pass(1s);
        QCOMPARE(preview(m_chat), "mine sending");
    }

    void aLateAnswerBringsNoOlderText_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::newRow("queued") << QStringList{"write_v2", "read_v2", "multi_device_v2"};
        QTest::newRow("directly") << QStringList();
    }
    void aLateAnswerBringsNoOlderText()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        m_client->engine->learnCapabilities();
        m_time->pass(2s);
        QStringList shown;
        connect(&chats(), &ChatProvider::changed, this, [&] {
            // Only the first word is kept, which drops the state: "one sending" and "one sent"
            // count as the same text. A return from "three" to "one" would add an entry and fail
            // the comparison at the end.
            const QString text = preview(m_chat).section(' ', 0, 0);
            if (shown.isEmpty() || shown.last() != text)
                shown.append(text);
        });
        // The path depends on how the client sends, by queue or directly. All three texts are
        // written while the answer is held, so answers for older texts come when "three" is
        // already shown.
        auto &slow = m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").hold();
        for (const char *text : {"one", "two", "three"}) {
            chats().sender().sendMessage(m_chat, text, {});
            m_time->pass(1s);
        }
        slow.release();
        slow.remove();
        m_time->pass(10s);
        QVERIFY(shows("three sent"));
        QCOMPARE(shown, (QStringList{"one", "two", "three"}));
    }

    // The list has dropped the emptied chat, and its channel was left.
    void theFirstTextInAnEmptyChatIsFollowed()
    {
        call(m_boris, "POST", QString("/chats/%1/clear?for_all=true").arg(m_chat));
        m_service->cutSockets();
        QVERIFY(m_time->passUntil([&] { return !row(m_chat); }));
        // Holding the authorisation keeps the client from joining the channel again. Boris's
        // delivery falls into that time, so its event can be missed and the state has to be found
        // in another way.
        auto &slow = m_service->on("POST", "/broadcasting/auth").hold();
        chats().sender().sendMessage(m_chat, "first", {});
        m_time->pass(1s);
        call(m_boris, "POST", QString("/chats/%1/delivered").arg(m_chat));
        slow.release();
        slow.remove();
        QVERIFY(shows("first delivered"));
    }

    // It was written after the chat's page was read, and before anybody listened.
    void aMessageOfTheFirstMomentIsStored()
    {
        m_service->setCapabilities({});
        // Boris gets a client of his own, which is destroyed at the end of the method and so
        // before cleanup() removes the service. The rules use from() to leave Anna's client alone.
        TestAccount boris(*m_service, m_boris);
        auto &page = m_service->on("GET", QString("/chats/%1/messages").arg(m_chat)).from(m_boris).once().hold();
        auto &joining = m_service->on("POST", "/broadcasting/auth").from(m_boris).hold();
        boris.show();
        // Both requests must be waiting before "first" is written. He then joins the channel
        // before the page is released, and that page was asked for too early to be relied on for
        // the message.
        QVERIFY(m_time->passUntil([&] { return page.waiting() == 1 && joining.waiting() > 0; }, 5s));
        m_service->write(m_anna, m_chat, "first");
        joining.release();
        joining.remove();
        m_time->pass(2s);
        page.release();
        m_time->pass(5s);
        QCOMPARE(resultOf(boris.engine->database.getMessages(m_chat, 1)).first().text, "first");
    }

    void aRefusedListComesAllTheSame()
    {
        const auto vera = m_service->addUser("Vera");
        breakLine();
        const auto missed = m_service->personalChat(m_anna, vera);
        m_service->write(vera, missed, "unheard");
        auto &refusal = m_service->on("GET", "/chats").once().answer(503);
        mendLine();
        QVERIFY(m_time->passUntil([&] { return preview(missed) == "unheard"; }));
        // One refusal was met, so the row came from a later attempt and not from a first list that
        // simply went through.
        QCOMPARE(refusal.count(), 1);
    }

    void aFirstMessageBringsItsChatAlsoWhereThatIsRefused()
    {
        const auto vera = m_service->addUser("Vera");
        const auto chat = m_service->personalChat(m_anna, vera);
        // The request for the single chat is refused each time, so the row has to be obtained by
        // another way. The count at the end confirms that this one was tried.
        auto &refusals = m_service->on("GET", QString("/chats/%1").arg(chat)).answer(503);
        m_service->write(vera, chat, "hello");
        QVERIFY(m_time->passUntil([&] { return preview(chat) == "hello"; }));
        QVERIFY(refusals.count() > 0);
    }

    void aHeartComesAfterABreak()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        m_time->pass(1s);
        m_client->close();
        m_service->call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}});
        m_client->show();
        // The row is checked first, as the list may still be without it just after the start and
        // hasHeart() would follow a null pointer.
        QVERIFY(m_time->passUntil([&] { return row(m_chat) && hasHeart(); }));
        call(m_boris, "DELETE", QString("/messages/%1?for_all=true").arg(mine));
        QVERIFY(m_time->passUntil([&] { return !hasHeart(); }));
    }

    void aHeartGoesWithItsReaction()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        const auto toggle = [&] { call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}}); };
        toggle();
        // The list puts the reaction into the row as a count of 1. Taking the reaction back must
        // clear that count too, and not only ids learnt from events.
        chats().list().loadChats();
        m_time->pass(1s);
        QCOMPARE(row(m_chat)->unseenReactionsCount, 1);
        toggle();
        QVERIFY(m_time->passUntil([&] { return !hasHeart(); }, 5s));
    }

    void heartsAndPinsGoWithTheirMessages_data()
    {
        QTest::addColumn<QString>("method");
        QTest::addColumn<QString>("path");
        QTest::newRow("deleted") << "DELETE" << "/messages/%1?for_all=true";
        QTest::newRow("cleared") << "POST" << "/chats/%2/clear?for_all=true";
    }
    void heartsAndPinsGoWithTheirMessages()
    {
        QFETCH(QString, method);
        QFETCH(QString, path);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        m_time->pass(1s);
        call(m_boris, "POST", QString("/messages/%1/react").arg(mine), {{"emoji", "👍"}});
        call(m_boris, "POST", QString("/chats/%1/pin").arg(m_chat), {{"message_id", mine}});
        const auto pins = [this] { return m_client->engine->pins.getPinnedMessageIds(m_chat); };
        // Heart and pin must both have arrived first; otherwise their absence afterwards would say
        // nothing about the deletion or the clear.
        QVERIFY(m_time->passUntil([&] { return hasHeart() && pins() == QList<qint64>{mine}; }));
        // The placeholders are replaced by name because each path has just one of them. arg()
        // fills the lowest number it finds, so it would put the message id into the "%2" of the
        // clear.
        call(m_boris, method, path.replace("%1", QString::number(mine)).replace("%2", QString::number(m_chat)));
        QVERIFY(m_time->passUntil([&] { return !hasHeart() && pins().isEmpty(); }));
    }
};

QTEST_GUILESS_MAIN(ChatRowsTest)
#include "chat_rows_test.moc"
