/*
 * Runs a signed-in client against a scripted service and checks what its conversation state keeps,
 * drops and reports. One service runs for the whole class, while each test gets new people, a
 * personal chat with one message, and a client that is already open. The tests hold back answers,
 * events or sockets to bring about an awkward order, let them go, and then look at the chat list,
 * the database and the requests made. Many effects arrive later, so checks wait for a condition,
 * and rest() is called where something still on its way could spoil the check.
 */
#include "database/database_service.h"
#include "kit/test_account.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "services/sync/event_sync.h"
#include "services/transport/web_socket_service.h"

#include <QSignalSpy>

// The life of the conversation state: who is signed in, which chat is open, and whether anybody looks.
class ChatSessionTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    // init() assigns these anew, so chats that an earlier test left in the shared service belong
    // to other people.
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;
    std::unique_ptr<TestAccount> m_client;

    int count(const char *method, const QString &path) { return int(m_service.requests(method, path).size()); }
    QList<Chat> stored() { return resultOf(m_client->engine->database.getAllChats()); }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_chat = m_service.personalChat(m_anna, m_boris);
        // Written before the client exists, so it comes with the first chat list and Anna begins
        // with one unread message. The unread counts in the tests below build on that 1.
        m_service.write(m_boris, m_chat, "hello");
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        m_client->open();
        m_service.forgetRequests();
    }
    void cleanup() { m_client.reset(); }

    // Each of the two requests fails once during the start, and nothing asks for them again by
    // hand. Cutting the sockets forces a new connection, and that alone has to bring the contact
    // and the nickname.
    void whatTheStartCouldNotFetchComesWithTheNextConnection()
    {
        m_client.reset();
        m_service.makeContacts(m_anna, m_boris);
        m_service.call(m_anna, "PUT", QString("/contacts/%1/nickname").arg(m_boris), {{"nickname", "Borya"}});
        for (const char *path : {"/contacts", "/contacts/nicknames"})
            m_service.on("GET", path).once().answer(503);
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        m_client->open();
        m_service.cutSockets();
        const ChatEngine &engine = *m_client->engine;
        QVERIFY(waitUntil([&] { return engine.nicknames.hasNickname(m_boris) && engine.contacts.contacts().size() == 1; }));

        // The second round loses an event instead of an answer: Vera is accepted while the event
        // is left out, so the client can learn of her only from the list it fetches after
        // reconnecting. The count then goes from 1 to 2.
        auto &unheard = m_service.events("contact.accepted").leaveOut();
        m_service.makeContacts(m_anna, m_service.addUser("Vera"));
        unheard.remove();
        m_service.cutSockets();
        QVERIFY(waitUntil([&] { return engine.contacts.contacts().size() == 2; }));
    }

    // reset(false) empties the list in memory and closes the socket but leaves the database alone.
    // Until the account is opened again, neither a resume nor a direct load may fill the list.
    void anAccountSwitchKeepsWhatIsStored()
    {
        ChatProvider &chats = m_client->chats();
        QSignalSpy changes(&chats, &ChatProvider::changed);
        resultOf(chats.reset(false));
        QVERIFY(chats.list().chats().isEmpty());
        QVERIFY(!m_client->engine->socket.isConnected());
        // The signal comes after reset() has returned, not from within it, so the count is still 0
        // here and reaches 1 only once waiting lets events run.
        QCOMPARE(changes.count(), 0);
        QVERIFY(waitUntil([&] { return changes.count() == 1; }));
        QCOMPARE(stored().size(), 2);                       // with the chat with oneself
        resultOf(chats.onAppResumed());                     // the window comes forward at the same moment
        resultOf(chats.list().loadChats());
        QVERIFY(chats.list().chats().isEmpty());

        m_service.write(m_boris, m_chat, "meanwhile");
        m_client->open();
        QCOMPARE(chats.list().getChat(m_chat)->lastMessage->text, "meanwhile");
    }

    // setCurrentUser() tells a repeated sign-in from a change of person by the id. A different id
    // empties the list and the database, and the sync applier must get the new id as well.
    void anotherPersonFindsNothing()
    {
        ChatProvider &chats = m_client->chats();
        chats.setCurrentUser(m_anna);                       // the same one: nothing is lost
        QVERIFY(chats.list().getChat(m_chat));
        chats.setCurrentUser(m_boris);
        QVERIFY(chats.list().chats().isEmpty());
        QCOMPARE(chats.session().currentUserId, m_boris);
        QVERIFY(stored().isEmpty());
        QCOMPARE(m_client->engine->sync.applier.myUserId, m_boris);
    }

    // Anna leaves something of everything half done. Boris, who signs in after her, sees the chats as they are.
    void nothingHalfDoneIsLeftToTheNextPerson()
    {
        ChatProvider &chats = m_client->chats();
        const auto group = m_service.group("Hikers", m_boris, {m_anna});
        const auto theirs = m_service.write(m_boris, group, "welcome");
        m_service.call(m_boris, "PUT", "/chats/pinned", {{"chat_ids", QJsonArray{m_chat}}});
        // The message has to be loaded before it can be deleted below, and the client must be
        // online so that its requests go out.
        QVERIFY(waitUntil([&] { return m_client->isOnline() && chats.messages().findLoadedMessage(group, theirs); }));
        // With 503 for Anna alone, her pin reaches the service but is not accepted, and so stays
        // unfinished when she leaves. Boris's own pin of the personal chat was stored before.
        auto &busy = m_service.on("PUT", "/chats/pinned").from(m_anna).answer(503);
        resultOf(chats.list().togglePinChat(group));
        QVERIFY(resultOf(chats.list().clearChat(m_chat, false)));
        QVERIFY(resultOf(chats.actions().deleteMessage(group, theirs, false)));
        QVERIFY(waitUntil([&] { return busy.count() == 1 && count("DELETE", "/v2/messages/*") == 1; }));

        // From here the service receives what Anna posts, but she hears neither the answer nor the
        // event. Her messages therefore stay temporary on her side although the service has them.
        auto &echoes = m_service.events("message.sent").hold();
        auto &answers = m_service.on("POST", "**").from(m_anna).hold();
        // Returns the temporary id, the only one known while the answer is held. Taking the first
        // works because each chat gets just one such message here.
        const auto write = [&chats](qint64 chat, const QString &text) {
            chats.sender().sendMessage(chat, text, {});
            return chats.messages().temporaryMessages(chat).first()->id;
        };
        const qint64 edited = write(m_chat, "frist");
        chats.setOutboxWritesEnabled(false);                // it sends one at a time
        const qint64 withdrawn = write(group, "never mind");
        chats.setOutboxWritesEnabled(true);
        // Two waiting events prove that the service has stored both texts. Only then are the edit
        // and the withdrawal made, so that they come too late for the sending and stay behind as
        // pending work.
        QVERIFY(waitUntil([&] { return echoes.waiting() == 2; }));
        resultOf(chats.actions().editMessage(m_chat, edited, "first", {}));
        resultOf(chats.actions().deleteMessage(group, withdrawn, true));

        // The switch happens while answers to Anna are still held. The account, the current user
        // and the token change before open() starts the engine for Boris.
        m_client->accounts.setActive(1);
        chats.setCurrentUser(m_boris);
        resultOf(m_client->engine->api.setToken(m_service.issueToken(m_boris)));
        resultOf(m_client->engine->open(m_boris));
        // Boris must be subscribed before the events are released, or he would miss them and the
        // test would not show how they are handled under his name.
        QVERIFY(waitUntil([&] { return m_service.channels(m_boris).contains(QString("private-chat.%1").arg(group)); }));
        // The rule goes first and the held answers after it, so requests that Boris makes
        // meanwhile are not caught by it.
        answers.remove();
        answers.release();
        echoes.remove();
        echoes.release();
        busy.remove();
        const auto seen = [&] {
            QStringList seen;
            for (const qint64 id : {m_chat, group}) {
                const ChatPtr chat = chats.list().getChat(id);
                const QString count = chat ? QString::number(chat->unreadCount) : "no";
                seen << m_client->texts(id).join(' ') + QString(" (%1 unread)").arg(count) + (chats.list().isChatPinned(id) ? " pinned" : "");
            }
            return seen;
        };
        // Boris sees "frist" and "never mind", since Anna's edit and withdrawal must not be
        // carried out under his account. Each chat has 1 unread, her text, and his own pin is on
        // the personal chat while her pin of the group is gone. The space before "welcome" comes
        // from joining an empty first text.
        const QStringList held{"hello frist (1 unread) pinned", " welcome never mind (1 unread)"};
        QTRY_COMPARE(seen(), held);
        // The state must also hold after the log and a fresh load of both chats: a message applied
        // twice would show up as a repeated text or a higher count.
        resultOf(m_client->engine->sync.applier.tick());    // the log has her texts, too
        rest();
        resultOf(chats.loader().refreshMessages(m_chat));
        resultOf(chats.loader().refreshMessages(group));
        QCOMPARE(seen(), held);
    }

    // Reading needs both an open chat and a focused window. The unread count stays 1 while one of
    // them is lacking and drops to 0 at once when focus arrives, before the service has been told.
    void lookingAtAChatReadsIt()
    {
        ChatProvider &chats = m_client->chats();
        const QString read = QString("/chats/%1/read").arg(m_chat), focus = QString("/chats/%1/focus").arg(m_chat);
        chats.setAppFocused(false);
        chats.setActiveChat(m_chat);                        // nobody sees it: what comes now must not count as read
        QCOMPARE(chats.list().getChat(m_chat)->unreadCount, 1);
        chats.setAppFocused(true);
        chats.setAppFocused(true);                          // only a change counts
        QCOMPARE(chats.list().getChat(m_chat)->unreadCount, 0);
        QVERIFY(waitUntil([&] { return count("POST", read) == 1 && count("POST", focus) == 1; }));
        rest();                                             // what is still on its way would be told again
        chats.setActiveChat({});
        chats.setActiveChat({});
        QVERIFY(waitUntil([&] { return count("POST", "/chats/unfocus") == 1; }));
        // Checked at the very end, so that a second request caused by the repeated focus or by
        // closing the chat would be counted too.
        QCOMPARE(count("POST", read), 1);
        QCOMPARE(count("POST", focus), 1);
    }

    // Five steps with an open or closing chat give four titles. Opening the same chat again is
    // silent, while a new nickname for the other person changes the title without any switch. A
    // null title means that no chat is open and is noted as "-".
    void theTitleNamesTheOpenChat()
    {
        ChatProvider &chats = m_client->chats();
        QStringList titles;
        connect(&chats.notices(), &ChatNotices::titleChanged, this,
                [&](const QString &title) { titles.append(title.isNull() ? "-" : title); });
        const auto group = m_service.group("Hikers", m_boris, {m_anna});
        resultOf(chats.list().loadChats());
        chats.setActiveChat(m_chat);
        resultOf(m_client->engine->nicknames.setNickname(m_boris, "Borya"));
        chats.setActiveChat(m_chat);
        chats.setActiveChat(group);
        chats.setActiveChat({});
        QCOMPARE(titles, (QStringList{"Boris", "Borya", "Hikers", "-"}));
    }

    // The announcement carries the connection id of the socket, so it has to wait for one.
    // Refusing sockets until the capabilities are probed makes the service answer first; exactly
    // one announcement must follow, not an early one and a second with the id.
    void theDeviceIsAnnouncedOnceAfterTheSignIn()
    {
        m_client->close();
        rest();                                             // its own announcement may still be on its way
        m_service.forgetRequests();
        m_service.refuseSockets();                          // it opens a little later than the service answers
        m_client->show();
        QVERIFY(waitUntil([&] { return m_client->engine->sync.capabilities.isProbed(); }));
        m_service.refuseSockets(false);
        QVERIFY(waitUntil([&] { return m_client->isOnline() && m_client->engine->sync.sessions.isConnected(); }));
        const auto announcements = m_service.requests("POST", "/v2/sessions/connect");
        QCOMPARE(announcements.size(), 1);
        QVERIFY(announcements.first().json().contains("ws_connection_id"));
    }

    // While the service is silent no event tells of the message, so onAppResumed() itself must
    // fetch it. The count becomes 2: "hello" from init() and this one.
    void returningFetchesWhatWasMissed()
    {
        ChatProvider &chats = m_client->chats();
        m_service.silence();
        m_service.write(m_boris, m_chat, "unheard");
        resultOf(chats.onAppResumed());
        m_service.silence(false);
        QCOMPARE(chats.list().getChat(m_chat)->lastMessage->text, "unheard");
        QCOMPARE(chats.list().getChat(m_chat)->unreadCount, 2);
    }
};

QTEST_GUILESS_MAIN(ChatSessionTest)
#include "chat_session_test.moc"
