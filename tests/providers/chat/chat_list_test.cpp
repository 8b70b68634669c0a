/*
 * Checks that the chat list keeps its order, previews and unread numbers right through live
 * events, reloads, restarts and changed database rows. init only prepares three chats and the
 * account, and each test opens the client itself, so it can decide what happens before. Some tests
 * watch the signals of a ChatListModel to catch rows that vanish and return. Others hold or leave
 * out what the service sends, so that a late answer, a refusal or a lost event meets a list that
 * has moved on.
 */
#include "database/database_service.h"
#include "kit/test_account.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_list_model.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/sending/text_sender.h"

#include <QAbstractItemModelTester>
#include <QRandomGenerator>
#include <QSignalSpy>

// The chat list against the service: what it shows after a start, under live events, and when the stored rows change.
class ChatListTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    // Filled anew by init before each run, as the one service keeps running between the tests.
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0;
    standin::Id m_withBoris = 0, m_withVera = 0, m_group = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatList &list() { return m_client->chats().list(); }
    // Keeps the order in which the list shows the chats, so a test can compare it with the three
    // chats from init alone.
    QList<qint64> order()                                   // without the chat with oneself
    {
        QList<qint64> ids;
        for (const ChatPtr &chat : list().chats()) {
            if (chat != list().selfChat())
                ids.append(chat->id);
        }
        return ids;
    }
    // Gives -1 for a chat that isn't in the list, so it can't be mistaken for one with nothing
    // unread.
    int unread(qint64 chatId) { return list().getChat(chatId) ? list().getChat(chatId)->unreadCount : -1; }
    QString preview(qint64 chatId)
    {
        const ChatPtr chat = list().getChat(chatId);
        return chat && chat->lastMessage ? chat->lastMessage->text : QString();
    }

private slots:
    void initTestCase() { m_service.start(); }
    // The order of writing sets the order that tests expect: "g1" is the newest, then "v1", then
    // "b1", so the group comes first and Boris last.
    void init()
    {
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_vera = m_service.addUser("Vera");
        m_withBoris = m_service.personalChat(m_anna, m_boris);
        m_withVera = m_service.personalChat(m_anna, m_vera);
        m_group = m_service.group("Hikers", m_vera, {m_anna, m_boris});
        m_service.write(m_boris, m_withBoris, "b1");
        m_service.write(m_vera, m_withVera, "v1");
        m_service.write(m_boris, m_group, "g1");
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
    }
    void cleanup() { m_client.reset(); }

    void followsLiveMessagesWithoutFlicker()
    {
        m_client->open();
        QCOMPARE(order(), (QList<qint64>{m_group, m_withVera, m_withBoris}));
        ChatListModel model(m_client->chats());
        // Checks the model's consistency at each of its signals and reports a breach as a test
        // failure.
        QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);
        QSignalSpy moves(&model, &ChatListModel::rowsMoved), resets(&model, &ChatListModel::modelReset),
            removals(&model, &ChatListModel::rowsRemoved), insertions(&model, &ChatListModel::rowsInserted);

        m_service.write(m_boris, m_withBoris, "b2");
        // The preview alone isn't enough: the chat must have gone from the last row to the first
        // in exactly one move, without being removed and inserted.
        QVERIFY(waitUntil([&] { return preview(m_withBoris) == "b2" && moves.count() == 1; }));
        QCOMPARE(order(), (QList<qint64>{m_withBoris, m_group, m_withVera}));
        // "b1" from init and "b2".
        QCOMPARE(unread(m_withBoris), 2);

        // Neither the list as the service knows it nor the stored rows move anything.
        resultOf(list().loadChats());
        resultOf(m_client->engine->database.getAllChats());
        // Still the one move from above. A reload that brings the same data must not send the rows
        // around again.
        QCOMPARE(moves.count(), 1);
        QCOMPARE(removals.count() + insertions.count() + resets.count(), 0);
        QCOMPARE(model.at(0)->id, m_withBoris);
    }

    void agreesWithTheServiceAfterABusyHour_data()
    {
        QTest::addColumn<quint32>("seed");
        // A fixed seed repeats the same choice of steps, so a failing row can be run again, though
        // the timing of the answers may differ.
        for (quint32 seed = 1; seed <= 3; ++seed)
            QTest::newRow(qPrintable(QString::number(seed))) << seed;
    }
    // Live events, reloads, reading elsewhere and written rows all at once: nothing may blink, and all must be right.
    void agreesWithTheServiceAfterABusyHour()
    {
        QFETCH(quint32, seed);
        QRandomGenerator random(seed);
        m_client->open();
        ChatListModel model(m_client->chats());
        const QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);
        QSignalSpy resets(&model, &ChatListModel::modelReset), removals(&model, &ChatListModel::rowsRemoved),
            insertions(&model, &ChatListModel::rowsInserted);
        // Each chat is paired with someone other than Anna who writes there, so new messages can
        // count as unread for her.
        const QList<std::pair<standin::Id, standin::Id>> talks{{m_withBoris, m_boris}, {m_withVera, m_vera}, {m_group, m_boris}};
        // Only messages written in the loop are deleted. "b1", "v1" and "g1" stay, so no chat runs
        // empty and the preview can be read below without a check.
        QHash<standin::Id, QList<standin::Id>> written;
        for (int step = 0; step < 300; ++step) {
            const auto [chat, other] = talks.at(random.bounded(talks.size()));
            // Cases 0 to 3 stand for one number each and the other eight of the twelve write a
            // message, so about two thirds of the steps do.
            switch (random.bounded(12)) {
            case 0:
                // Isn't awaited, so that its answer arrives among the events of later steps and
                // may already be out of date.
                list().loadChats();
                break;
            case 1:
                m_service.call(m_anna, "POST", QString("/chats/%1/read").arg(chat));
                break;
            case 2:
                // takeLast picks the newest message of the loop in this chat, often the one in the
                // preview, and removes its id so that it isn't deleted twice.
                if (!written[chat].isEmpty())
                    m_service.call(other, "DELETE", QString("/messages/%1?for_all=1").arg(written[chat].takeLast()));
                break;
            case 3:
                // Writes the row as the list has it now. Newer messages may arrive before the list
                // hears of this write, and the row must not set them back.
                m_client->engine->database.upsertChats({*list().getChat(chat)});
                break;
            default:
                written[chat].append(m_service.write(other, chat, QString::number(step)));
            }
            // Events are handled after about every third step only, so several changes pile up and
            // reach the client together.
            if (random.bounded(3) == 0)
                QCoreApplication::processEvents();
        }

        m_service.write(m_vera, m_group, "end");
        QVERIFY(waitUntil([&] { return preview(m_group) == "end"; }));
        resultOf(list().loadChats());                       // deleted messages no longer count as unread

        // A second client of the same account that saw none of the turmoil. What it reads from the
        // service is the measure for the first one.
        TestAccount fresh(m_service, m_anna);
        fresh.open();
        const auto view = [this](TestAccount &client) {
            QStringList rows;
            for (const ChatPtr &chat : client.chats().list().chats()) {
                if (chat != client.chats().list().selfChat())
                    rows.append(QString("%1: %2 (%3)").arg(chat->id).arg(chat->lastMessage->text).arg(chat->unreadCount));
            }
            return rows;
        };
        // The result isn't checked here: if the two never agree, the comparison below fails and
        // tells where they differ.
        waitUntil([&] { return view(*m_client) == view(fresh); });
        QCOMPARE(view(*m_client), view(fresh));
        // Moves are allowed, as new messages reorder the chats, but no row may have gone or come
        // in all the steps.
        QCOMPARE(resets.count() + removals.count() + insertions.count(), 0);
    }

    // Pins a chat, so that the stored order differs from the plain order by time, and then starts
    // again without the service.
    void showsTheStoredListAtOnce()
    {
        m_client->open();
        resultOf(list().togglePinChat(m_withBoris));
        const auto before = order();
        const int unreadBefore = list().totalUnreadCount();
        m_client->close();

        // With the service stopped, the order, the unread sum and the pin can come only from the
        // database.
        m_service.stop();
        m_client->show();
        QCOMPARE(order(), before);
        QCOMPARE(list().totalUnreadCount(), unreadBefore);
        QVERIFY(list().isChatPinned(m_withBoris));
        m_client->close();
        // The other tests share this service, and initTestCase starts it just once.
        m_service.start();
    }

    void chatsThatWereLeftStayAway()
    {
        m_client->open();
        QCOMPARE(resultOf(m_client->chats().groups().leaveGroup(m_group)), GroupActions::Outcome::Done);
        QVERIFY(!list().getChat(m_group));
        // Neither a written row nor a start may bring it back.
        resultOf(list().toggleMute(m_withVera));
        resultOf(m_client->engine->database.getAllChats());
        QVERIFY(!list().getChat(m_group));
        m_client->close();
        m_client->show();
        // The start reads the stored chats, so leaving must have removed the group there as well.
        QCOMPARE(order(), (QList<qint64>{m_withVera, m_withBoris}));

        // Being added again is a different matter: having left once must not keep the group away
        // for good.
        m_service.call(m_vera, "POST", QString("/chats/%1/members").arg(m_group), {{"user_ids", QJsonArray{m_anna}}});
        // show doesn't wait for the connection, unlike what the reload below needs.
        QVERIFY(waitUntil([&] { return m_client->isOnline(); }));
        resultOf(list().loadChats());
        QVERIFY(list().getChat(m_group));
    }

    void aGroupThatWasLeftOnAnotherDeviceGoes()
    {
        m_client->open();
        m_service.call(m_anna, "POST", QString("/chats/%1/leave").arg(m_group));
        // Tries again until the order fits or the time is up, since the news comes as an event.
        QTRY_COMPARE(order(), (QList<qint64>{m_withVera, m_withBoris}));
    }

    void aNewNameReachesChatsAndMessagesAlsoWhenNobodyToldOfIt()
    {
        m_client->open();
        // Loads the messages before the name changes, so that copies with the old name are in
        // memory and have to be corrected.
        resultOf(m_client->chats().loader().loadMessages(m_withBoris));
        // Without the event, only the reloaded list can tell of the new name.
        auto &unheard = m_service.events("user.updated").leaveOut();
        m_service.call(m_boris, "PUT", "/profile", {{"name", "Borya"}});
        unheard.remove();
        resultOf(list().loadChats());
        // One reload must correct three places: the chat, the loaded messages and the stored ones.
        QCOMPARE(list().getChat(m_withBoris)->displayNameFor(m_anna), "Borya");
        QCOMPARE(m_client->chats().messages().getMessages(m_withBoris).last()->user->name, "Borya");
        QCOMPARE(resultOf(m_client->engine->database.getMessages(m_withBoris, 1)).first().user->name, "Borya");
    }

    void whoIsBlockedInAGroupIsWithoutItUntilLetBack()
    {
        m_client->open();
        const auto block = [this](bool isBlocked) {
            m_service.call(m_vera, "POST", QString("/groups/%1/members/%2/block").arg(m_group).arg(m_anna), {{"block", isBlocked}});
        };
        block(true);
        QVERIFY(waitUntil([&] { return !list().getChat(m_group); }));
        // Written while Anna is blocked. Neither this message nor the reload after it may bring
        // the group back.
        m_service.write(m_vera, m_group, "unheard");
        resultOf(list().loadChats());
        QVERIFY(!list().getChat(m_group));
        block(false);
        m_service.write(m_vera, m_group, "back");
        // No reload here: the message after the block was lifted has to bring the group back by
        // itself.
        QVERIFY(waitUntil([&] { return preview(m_group) == "back"; }));
    }

    void anEmptiedChatStaysWhileSomethingIsOnItsWayThere()
    {
        m_client->open();
        // Refuses every POST of Anna's, so her message stays unsent, while Boris can still write
        // and clear the chat.
        auto &refusals = m_service.on("POST", "**").from(m_anna).answer(503);
        m_client->chats().sender().sendMessage(m_withBoris, "unsent", {});
        m_service.write(m_boris, m_withBoris, "b2");
        QVERIFY(waitUntil([&] { return m_client->texts(m_withBoris).contains("b2"); }));
        // The clearing is told by no event, so the client meets it only in the list it reads next.
        auto &silence = m_service.events().leaveOut();
        m_service.call(m_boris, "POST", QString("/chats/%1/clear?for_all=1").arg(m_withBoris));
        resultOf(list().loadChats());
        silence.remove();
        refusals.remove();
        QVERIFY(list().getChat(m_withBoris));
        // The unsent text exists nowhere but in this client, so dropping the chat or its messages
        // would lose it.
        QVERIFY(m_client->texts(m_withBoris).contains("unsent"));
    }

    void takesOverRowsThatOthersChanged()
    {
        m_client->open();
        m_service.stop();                                   // what it still tells would put the rows right again
        rest();
        // A copy, so that the changes below don't touch the chat in the list and must come to it
        // through the database.
        Chat changed = *list().getChat(m_withVera);
        changed.unreadCount = 5;
        Chat further = changed;
        // The same chat under another id makes a row that the list doesn't know yet.
        further.id = 900'000;
        resultOf(m_client->engine->database.upsertChats({changed, further}));
        QVERIFY(waitUntil([&] { return unread(m_withVera) == 5 && list().getChat(further.id); }));
        resultOf(m_client->engine->database.deleteChat(further.id));
        QVERIFY(waitUntil([&] { return !list().getChat(further.id); }));
        m_service.start();
    }

    void aListThatWasAskedForEarlierUndoesNothing()
    {
        m_client->open();
        // Holds only the reading of the list. Creating a group and deleting a chat use other
        // requests and go through meanwhile.
        auto &slow = m_service.on("GET", "/chats").hold();
        auto loading = list().loadChats();
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        const Chat made = resultOf(m_client->chats().groups().createGroupChat("New", {m_boris}));
        QVERIFY(resultOf(list().deleteChat(m_withBoris)));
        slow.release();
        slow.remove();
        resultOf(std::move(loading));
        // The late answer may know neither of the new group nor of the deletion, yet it must not
        // remove the one or bring back the other.
        QVERIFY(list().getChat(made.id));
        QVERIFY(!list().getChat(m_withBoris));
    }

    void aDescriptionCanBeTakenAway()
    {
        m_client->open();
        // Without the events, the list must take the new description from the client's own update.
        auto &unheard = m_service.events("chat.updated").leaveOut();
        GroupActions &groups = m_client->chats().groups();
        const qint64 group = resultOf(groups.createGroupChat("New", {m_boris})).id;
        // The second text is empty but given, so it has to clear the first one and not be taken
        // for a field left unchanged.
        for (const QString &description : {QString("On Sundays"), QString("")}) {
            QCOMPARE(resultOf(groups.updateGroupChat(group, {.description = description})), GroupActions::Outcome::Done);
            QCOMPARE(list().getChat(group)->description, description);
        }
        unheard.remove();
    }

    void aMuteThatIsRefusedIsTakenBack()
    {
        m_client->open();
        auto &refusal = m_service.on("POST", "/chats/*/mute").once().answer(500);
        // Not awaited, so the second call comes while the first is still under way.
        auto first = list().toggleMute(m_withVera);
        auto second = list().toggleMute(m_withVera);        // one at a time
        // The mark is shown before the service has answered, and the second call must not flip it
        // back.
        QVERIFY(list().getChat(m_withVera)->isMuted);
        resultOf(std::move(first));
        resultOf(std::move(second));
        // The rule refuses only once, so a second request would have got past it. The refusal must
        // leave the chat as it was before.
        QVERIFY(!list().getChat(m_withVera)->isMuted);
        QCOMPARE(refusal.count(), 1);
    }
};

QTEST_GUILESS_MAIN(ChatListTest)
#include "chat_list_test.moc"
