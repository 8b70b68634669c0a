/*
 * Runs a whole client against a service and checks the online, typing and viewing marks it keeps,
 * and the requests it sends about them. hear() hands an event straight to the tracker, while
 * changes made on the service have to arrive over the socket or as the answer to a question. Time
 * moves only when a test advances the ManualClock, and waitUntil() or rest() then lets the traffic
 * settle. The tests share one service, so init() makes new users and forgets the requests so far.
 */
#include "kit/manual_clock.h"
#include "kit/test_account.h"
#include "models/user_status.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/presence_tracker.h"
#include "service/domains/focus.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"

#include <QSignalSpy>

using namespace std::chrono_literals;

// Who is there, as Anna's client shows it, and what it tells others.
class PresenceTrackerTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<ManualClock> m_clock;
    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_chat = 0, m_group = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatProvider &chats() { return m_client->chats(); }
    PresenceTracker &presence() { return chats().presence(); }
    // Any name but "user.status" goes to the viewing handler. The channel is that of m_chat, so
    // what is heard about viewing counts for that chat.
    void hear(const QString &name, const QJsonObject &data)
    {
        const SocketEvent event{name, QString("private-chat.%1").arg(m_chat), data};
        if (name == "user.status")
            presence().handleUserStatusChanged(event);
        else
            presence().handleChatViewing(event);
    }
    // Somebody without a known status reads as a default UserStatus. Asking also marks the user as
    // looked at, which strangersComeAndGoUnseen() relies on.
    bool isOnline(standin::Id user) { return presence().getUserStatus(user).value_or(UserStatus()).online; }
    int asked(const QString &method, const QString &path) { return int(m_service.requests(method, path).size()); }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        // The clock is there before the client and goes after it in cleanup(), so the client has
        // it for its whole life.
        m_clock = std::make_unique<ManualClock>();
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_vera = m_service.addUser("Vera");
        m_service.makeContacts(m_anna, m_boris);
        m_service.makeContacts(m_anna, m_vera);
        m_chat = m_service.personalChat(m_anna, m_boris);
        m_service.write(m_boris, m_chat, "hello");
        m_group = m_service.group("Hikers", m_vera, {m_anna, m_boris});
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        // Forgotten before open(), so that the question awaited below is one this client sent.
        m_service.forgetRequests();
        m_client->open();
        QVERIFY(waitUntil([&] { return asked("POST", "/users/statuses") > 0; }));
        rest();                                             // a question still open would end with a step of the clock
        m_service.forgetRequests();
    }
    void cleanup()
    {
        m_client.reset();
        m_clock.reset();
    }

    void believesANewDeviceAfterAWhile_data()
    {
        QTest::addColumn<QString>("told");                  // at which second, by which device ("-" = offline)
        QTest::addColumn<QString>("shown");
        // A new device has to be named for 40 seconds without another in between. B is first named
        // at 0, so 39 is too early and 45 is enough.
        QTest::newRow("it stays") << "0 A, 0 B, 20 B, 39 B, 45 B" << "A A A A B";
        // C at 30 breaks the run of B, which starts again at 50: at 89 it is 39 seconds old, at 90
        // it is 40, and B is shown.
        QTest::newRow("a third one in between") << "0 A, 0 B, 30 C, 50 B, 89 B, 90 B" << "A A A A A B";
        // Hearing A at 20 ends the claim of B. At 45 B starts from nothing, although it was first
        // named 45 seconds earlier.
        QTest::newRow("back to the old one") << "0 A, 0 B, 20 A, 45 B" << "A A A A";
        // Going offline shows at once and drops the old device, so B is taken without a wait.
        QTest::newRow("offline in between") << "0 A, 5 -, 6 B" << "A - B";
    }
    void believesANewDeviceAfterAWhile()
    {
        QFETCH(QString, told);
        QStringList shown;
        int now = 0;
        for (const QString &status : told.split(", ")) {
            const int second = status.section(' ', 0, 0).toInt();
            const QString device = status.section(' ', 1);
            // Seconds in a row count from its start, but the clock wants steps. std::exchange
            // gives the previous second and stores the new one: after 20, the entry at 39 advances
            // by 19.
            m_clock->advance(std::chrono::seconds(second - std::exchange(now, second)));
            // The id goes as a string here and as a number in other tests, and both must be
            // understood.
            hear("user.status", {{"user_id", QString::number(900)}, {"online", device != "-"}, {"device", device}});
            shown.append(presence().getUserStatus(900)->device);
        }
        QTEST(shown.join(' '), "shown");
        chats().setOffline(true);
        // While the client is offline, a status is still returned, but as offline and without a
        // device.
        QCOMPARE(presence().getUserStatus(900)->online, false);
        QVERIFY(presence().getUserStatus(900)->device.isNull());
    }

    void strangersComeAndGoUnseen()
    {
        QSignalSpy changes(&chats(), &ChatProvider::changed);
        hear("user.status", {{"user_id", 901}, {"online", true}});
        rest();
        // Nobody has asked for this user yet, so the news must not make the views redraw.
        QCOMPARE(changes.count(), 0);
        QVERIFY(isOnline(901));                             // now somebody looks at them
        hear("user.status", {{"user_id", 901}, {"online", false}});
        rest();
        QCOMPARE(changes.count(), 1);
        m_clock->advance(30s);                              // times grow older
        rest();
        QVERIFY(changes.count() > 1);
    }

    void tellsWhereSomebodyPlays()
    {
        const QJsonObject game{{"id", 5}, {"type", "erudit"}, {"chat_id", m_group}};
        hear("user.status", {{"user_id", 900}, {"online", true}, {"active_game", game}});
        QVERIFY(presence().isPlayedIn(m_group));
        QVERIFY(!presence().isPlayedIn(m_chat));
        // A status without a game ends the one told before, though the user is still online.
        hear("user.status", {{"user_id", 900}, {"online", true}});
        QVERIFY(!presence().isPlayedIn(m_group));
    }

    void anAnswerFromBeforeSomebodyLeftBringsNobodyBack()
    {
        m_service.setOnline(m_boris);
        QVERIFY(waitUntil([&] { return isOnline(m_boris); }));
        // The next question is sent while Boris is online and is held until the client has heard
        // that he left.
        auto &slow = m_service.on("POST", "/users/statuses").once().hold();
        m_clock->advance(30s);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        m_service.setOnline(m_boris, false);
        QVERIFY(waitUntil([&] { return !isOnline(m_boris); }));
        // The late answer must not overrule the event, which is newer than the question.
        slow.release();
        rest();
        QVERIFY(!isOnline(m_boris));
    }

    // Otherwise only the first fifty of the list are asked for.
    void whoLeftDuringABreakIsGoneFurtherDownInTheList()
    {
        m_service.setOnline(m_boris);
        QVERIFY(waitUntil([&] { return isOnline(m_boris); }));
        const auto listed = chats().list().chats().size();
        // Each friend writes a message, so fifty newer chats push the one with Boris out of the
        // first fifty.
        for (int i = 0; i < 50; ++i) {
            const auto friendId = m_service.addUser(QString("Friend %1").arg(i));
            m_service.write(friendId, m_service.personalChat(m_anna, friendId), "hi");
        }
        QVERIFY(waitUntil([&] { return chats().list().chats().size() == listed + 50; }));
        rest();
        // The client must not hear that Boris leaves, as if it had happened while the line was
        // down. After noteBreak(), the next round of questions has to reach him further down.
        auto &silence = m_service.events("user.status").leaveOut();
        m_service.setOnline(m_boris, false);
        presence().noteBreak();
        m_clock->advance(30s);
        QVERIFY(waitUntil([&] { return !isOnline(m_boris); }));
        silence.remove();
    }

    void showsWhoTypes()
    {
        const auto type = [&](standin::Id user, standin::Id chat) {
            m_service.call(user, "POST", QString("/chats/%1/typing").arg(chat));
        };
        type(m_boris, m_group);
        QVERIFY(waitUntil([&] { return presence().getTypingUser(m_group) == "Boris"; }));
        m_clock->advance(3s);
        type(m_vera, m_group);
        QVERIFY(waitUntil([&] { return presence().getTypingUserId(m_group) == m_vera; }));
        // The mark lasts four seconds from the last typing event. Vera typed at 3 s, so she shows
        // at 6.999 s and is gone at 7 s. Boris typed at 0 and does not come back in her place.
        m_clock->advance(3999ms);
        QCOMPARE(presence().getTypingUser(m_group), "Vera");
        m_clock->advance(1ms);
        QVERIFY(presence().getTypingUser(m_group).isNull());

        type(m_boris, m_group);
        QVERIFY(waitUntil([&] { return presence().getTypingUserId(m_group) == m_boris; }));
        // A message from Vera must not end the mark of Boris. Waiting until it is loaded makes
        // sure that the client has dealt with it before the check.
        const standin::Id other = m_service.write(m_vera, m_group, "first");
        QVERIFY(waitUntil([&] { return chats().messages().findLoadedMessage(m_group, other) != nullptr; }));
        QCOMPARE(presence().getTypingUserId(m_group), m_boris);
        m_service.write(m_boris, m_group, "that was it");
        QVERIFY(waitUntil([&] { return presence().getTypingUser(m_group).isNull(); }));
    }

    void saysThatTheUserTypesNotTooOften()
    {
        presence().sendTypingEvent(m_chat);
        // The limit of three seconds holds across chats: at 2.999 s the call for the group is
        // dropped and not sent later, at 3 s it goes out.
        m_clock->advance(2999ms);
        presence().sendTypingEvent(m_group);
        QVERIFY(waitUntil([&] { return asked("POST", "/chats/*/typing") == 1; }));
        m_clock->advance(1ms);
        presence().sendTypingEvent(m_group);
        QVERIFY(waitUntil([&] { return asked("POST", "/chats/*/typing") == 2; }));
    }

    void forgetsWhoLookedAtAChat()
    {
        // The text "true" does not count as viewing, while the number 1 and a real true do.
        hear("chat.viewing", {{"user_id", m_boris}, {"viewing", "true"}});
        QVERIFY(!presence().isViewingChat(m_chat, m_boris));
        hear("chat.viewing", {{"user_id", m_boris}, {"viewing", 1}});
        // A look lasts 75 seconds unless it is renewed: still there at 74, gone at 75.
        m_clock->advance(74s);
        QVERIFY(presence().isViewingChat(m_chat, m_boris));
        // Being offline only hides the look. It shows again on return, and its time has gone on
        // from when it was heard.
        chats().setOffline(true);
        QVERIFY(!presence().isViewingChat(m_chat, m_boris));
        chats().setOffline(false);
        QVERIFY(presence().isViewingChat(m_chat, m_boris));
        m_clock->advance(1s);
        QVERIFY(!presence().isViewingChat(m_chat, m_boris));
        hear("chat.viewing", {{"user_id", m_boris}, {"viewing", true}});
        hear("chat.viewing", {{"user_id", m_boris}, {"viewing", false}});
        QVERIFY(!presence().isViewingChat(m_chat, m_boris));
    }

    void asksForThePeopleOfTheOpenChat()
    {
        // Without status events, whatever the client learns here must come from its own questions.
        auto &silence = m_service.events("user.status").leaveOut();
        m_service.setOnline(m_boris);
        m_service.setOnline(m_vera);
        chats().setActiveChat(m_group);
        QVERIFY(waitUntil([&] { return presence().getGroupOnlineCount(m_group) == 2; }));
        m_service.setOnline(m_vera, false);
        m_clock->advance(30s);
        QVERIFY(waitUntil([&] { return presence().getGroupOnlineCount(m_group) == 1; }));
        // One focus request came from opening the group and one from the 30 seconds that followed.
        QVERIFY(waitUntil([&] { return asked("POST", "/chats/*/focus") == 2; }));

        m_service.setOnline(m_boris, false);
        rest();                                             // what is still on its way would be told again
        // Boris left unheard, so opening his chat has to ask for him. That is the single GET
        // counted below.
        chats().setActiveChat(m_chat);
        QVERIFY(waitUntil([&] { return !presence().getUserStatus(m_boris)->online; }));
        rest();
        chats().setActiveChat({});
        QVERIFY(waitUntil([&] { return asked("POST", "/chats/unfocus") == 1; }));
        // With no chat open, another 30 seconds bring neither a status question nor a focus
        // request: the three are two for the group and one for the personal chat.
        m_clock->advance(30s);
        QCOMPARE(asked("GET", "/users/*/status"), 1);
        QVERIFY(waitUntil([&] { return asked("POST", "/chats/*/focus") == 3; }));
        silence.remove();
    }

    // Or new messages would count as read by somebody who never saw them.
    void aLateLookOutlivesNeitherItsChatNorItsConnection_data()
    {
        QTest::addColumn<bool>("isChatLeft");
        QTest::newRow("the chat was left") << true;
        QTest::newRow("the line broke, and the program ended soon after") << false;
    }
    void aLateLookOutlivesNeitherItsChatNorItsConnection()
    {
        QFETCH(bool, isChatLeft);
        const WebSocketService &socket = m_client->engine->socket;
        // Kept from before the line is cut, because the look belongs to this connection and not to
        // a later one.
        const QString connection = socket.socketId();
        auto &slow = m_service.on("POST", "/chats/*/focus").once().hold();
        chats().setActiveChat(m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        const QString device = m_service.requests("POST", "/chats/*/focus").first().header("X-Kolta-Device-Id");
        if (isChatLeft) {
            chats().setActiveChat({});
            QVERIFY(waitUntil([&] { return asked("POST", "/chats/unfocus") == 1; }));
        } else {
            m_service.cutSockets();
            QVERIFY(waitUntil([&] { return !socket.isConnected(); }));
            // No time passes here: the broken connection has to be reported without waiting for a
            // later step of the clock.
            m_clock->advance(0s);
            QVERIFY(waitUntil([&] { return asked("POST", "/chats/focus/disconnect") == 1; }));
        }
        // Enters the look by hand after the client has already signed off, with the device and
        // connection of the held request, as if the service had dealt with it only now. Once the
        // answer is released, the look has to be gone again.
        m_service.with([&](standin::World &world) { world.focus->look(m_anna, device, m_chat, connection); });
        slow.release();
        rest();
        if (!isChatLeft) {
            // Closing at once leaves the client no time to mend anything later, so the look must
            // not depend on that.
            m_client->close();
            QVERIFY(waitUntil([&] { return m_service.socketCount(m_anna) == 0; }));
        }
        QVERIFY(!m_service.with([&](standin::World &world) { return world.focus->looksAt(m_anna, m_chat); }));
    }

    void asksForALargeGroupWhileSomebodyLooks()
    {
        QList<standin::Id> people;
        for (int i = 0; i < 120; ++i)
            people << m_service.addUser(QString::number(i));
        // This also appends Anna to people itself, as the last entry. That is why the count below
        // stops at end() - 1: a question that names only her is not one about the crowd.
        const standin::Id crowd = m_service.group("Crowd", m_boris, people << m_anna);
        QVERIFY(waitUntil([&] { return chats().list().getChat(crowd) != nullptr; }));
        rest();
        const auto questions = [&] {
            const auto all = m_service.requests("POST", "/users/statuses");
            return std::count_if(all.begin(), all.end(), [&](const standin::Request &request) {
                const QJsonArray ids = request.json()["user_ids"].toArray();        // those of the chat list ask for friends
                return std::any_of(people.begin(), people.end() - 1, [&](standin::Id person) { return ids.contains(person); });
            });
        };
        chats().setActiveChat(crowd);
        rest();
        // The members are asked for in three bulk requests, and nobody is asked for alone.
        QCOMPARE(questions(), 3);
        QCOMPARE(asked("GET", "/users/*/status"), 0);

        chats().setAppFocused(false);
        m_clock->advance(60s);
        rest();
        // Two rounds of 30 seconds pass without a question, because nobody is looking at the
        // window.
        QCOMPARE(questions(), 3);

        auto &slow = m_service.on("POST", "/users/statuses").once().hold();
        chats().setAppFocused(true);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        // The chat is closed while the first question of a new round waits for its answer. The
        // rest of the round must not follow, so the count goes from 3 to 4 and not to 6.
        chats().setActiveChat({});
        slow.release();
        rest();
        QCOMPARE(questions(), 4);

        chats().setAppFocused(false);
        resultOf(presence().fetchGroupMemberStatuses(chats().list().getChat(crowd)));       // somebody joined, and its page is open
        // Even a direct call asks nothing while the window is out of focus.
        QCOMPARE(questions(), 4);
        chats().setAppFocused(true);
    }

    void asksForThePeopleOfTheChatList()
    {
        m_service.events("user.status").leaveOut();
        m_service.setOnline(m_boris);
        m_clock->advance(30s);
        QVERIFY(waitUntil([&] { return isOnline(m_boris); }));
        // Vera is a contact and in the group but has no personal chat with Anna, so the questions
        // for the list leave her out and no status is known.
        QVERIFY(!presence().getUserStatus(m_vera));
    }
};

QTEST_GUILESS_MAIN(PresenceTrackerTest)
#include "presence_tracker_test.moc"
