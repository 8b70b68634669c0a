/*
 * Drives a whole window to check how one's own notes are cleared, how a new contact is announced
 * and how a contact request is answered. Each row starts from a fresh service with two people,
 * made in init(). A test first puts chats, messages and requests into that service and then opens
 * the window on it, so the window finds them when it signs in. Later changes are made on the
 * service behind the window's back, and results are read both from the screen and from the
 * requests the service has received.
 */
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"

using namespace Qt::StringLiterals;

// The head of one's own notes, and the word that somebody has become a contact.
class NotesChatTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    // Both ids belong to the service of the current row and are given anew in init().
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;

    // The cast isn't checked at run time, so the name "chatScreen" must belong to a
    // ChatScreenItem. Callers look it up each time instead of keeping a reference across a change
    // of chat.
    static ChatScreenItem &screenOf(HomeWindow &home) { return static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)); }
    // Opens a chat from the list, where the notes go by a name of their own and other chats by
    // their id. The click only begins it, so this waits until the screen has the new chat and its
    // messages are revealed.
    static void show(HomeWindow &home, standin::Id chat)
    {
        home.driver().click(home.list().selfChat()->id == chat ? u"selfChat"_s : u"chat%1"_s.arg(chat));
        QVERIFY(waitUntil([&] { return screenOf(home).chatId() == chat && screenOf(home).list()->isRevealed(); }));
    }

private slots:
    void init()
    {
        // Replaces the service of the row before, so the requests counted in a test are its own.
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        m_boris = m_service->addUser(u"Борис"_s);
    }

    void clearsTheNotes_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<bool>("clears");
        QTest::addColumn<bool>("forEveryone");
        QTest::newRow("for me") << u"clearForMeButton"_s << true << false;
        QTest::newRow("for everyone") << u"clearForEveryoneButton"_s << true << true;
        // Nothing is sent after cancelling, so the last value of this row is never compared.
        QTest::newRow("not at all") << u"cancelButton"_s << false << false;
    }

    void clearsTheNotes()
    {
        QFETCH(QString, answer);
        QFETCH(bool, clears);
        QFETCH(bool, forEveryone);
        // A personal chat of somebody with themselves is their notes.
        const standin::Id notes = m_service->personalChat(m_anna, m_anna);
        m_service->write(m_anna, notes, u"Купить хлеб"_s);
        HomeWindow home(*m_service, m_anna);
        home.openChat(notes);
        const auto count = [&] { return screenOf(home).list()->displayed().messages().size(); };
        QTRY_COMPARE(count(), 1);
        home.driver().click(u"chatTitle"_s);
        // In the notes a click on the title opens no menu; the button of their own does.
        QVERIFY(!home.driver().find(u"clearNotesItem"_s));
        home.driver().click(u"notesButton"_s);
        home.driver().item(u"clearNotesItem"_s);
        // The entry is chosen by keyboard alone, down to it and Return.
        home.driver().press(Qt::Key_Down);
        home.driver().press(Qt::Key_Return);
        home.driver().item(u"clearChatDialog"_s);
        // Choosing the entry only raises the question: the note stays until it is answered.
        QCOMPARE(count(), 1);
        pass(300);
        home.driver().click(answer);
        QTRY_COMPARE(count(), clears ? 0 : 1);
        const auto requests = [&] { return m_service->requests(u"POST"_s, u"/v2/chats/*/clear"_s); };
        QTRY_COMPARE(requests().size(), clears ? 1 : 0);
        // The first half guards first(), since there is no request to look at after cancelling.
        QVERIFY(!clears || requests().first().json()["for_all"_L1] == forEveryone);
    }

    void saysThatSomebodyIsAContact_data()
    {
        QTest::addColumn<bool>("isOpen");
        QTest::newRow("in the open chat") << true;
        QTest::newRow("before it is opened") << false;
    }

    void saysThatSomebodyIsAContact()
    {
        QFETCH(bool, isOpen);
        const standin::Id chat = m_service->personalChat(m_anna, m_boris), notes = m_service->personalChat(m_anna, m_anna);
        m_service->write(m_boris, chat, u"Привет"_s);
        m_service->write(m_anna, notes, u"Купить хлеб"_s);
        // Anna asks before the window exists. Boris asking her in turn, further down, makes the
        // two contacts while she is looking.
        m_service->call(m_anna, u"POST"_s, u"/contacts"_s, {{u"user_id"_s, m_boris}});
        HomeWindow home(*m_service, m_anna);
        home.openChat(isOpen ? chat : notes);
        QVERIFY(!home.driver().find(u"contactNotice"_s));
        m_service->call(m_boris, u"POST"_s, u"/contacts"_s, {{u"user_id"_s, m_anna}});
        QVERIFY(waitUntil([&] { return home.list().getChat(chat)->contactStatus == u"accepted"; }));
        // With the notes open the news must not show there; it has to wait until Boris's chat is
        // opened.
        if (!isOpen) {
            QVERIFY(!home.driver().find(u"contactNotice"_s));
            show(home, chat);
        }
        QVERIFY(home.driver().item(u"contactNotice"_s).isVisible());
        // The notice leaves by itself, and it is shown once: opening the notes and coming back
        // must not bring it up again.
        QVERIFY(waitUntil([&] { return !home.driver().find(u"contactNotice"_s); }));
        show(home, notes);
        show(home, chat);
        // Leaves a repeated notice the time to appear before its absence is checked.
        pass(100);
        QVERIFY(!home.driver().find(u"contactNotice"_s));
    }

    void answersAContactRequest_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<QString>("request");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<bool>("isRefused");
        QTest::newRow("accept") << u"acceptContact"_s << u"/contact-requests/*/accept"_s << true << false;
        QTest::newRow("reject") << u"rejectContact"_s << u"/contact-requests/*/reject"_s << false << false;
        QTest::newRow("block") << u"blockContact"_s << u"/contacts/*/block"_s << false << false;
        // Here the service answers 500, yet the chat is expected to close as in the row above;
        // only the toast differs.
        QTest::newRow("block in vain") << u"blockContact"_s << u"/contacts/*/block"_s << true << true;
    }

    void answersAContactRequest()
    {
        QFETCH(QString, answer);
        QFETCH(QString, request);
        QFETCH(bool, isDark);
        QFETCH(bool, isRefused);
        if (isRefused)
            m_service->on(u"POST"_s, request).answer(500);
        const standin::Id chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, chat, u"Привет"_s);
        m_service->call(m_boris, u"POST"_s, u"/contacts"_s, {{u"user_id"_s, m_anna}});
        HomeWindow home(*m_service, m_anna);
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.openChat(chat);
        QVERIFY(home.driver().item(u"contactRequest"_s).isVisible());
        home.driver().picture(u"contact-request-"_s + QLatin1String(QTest::currentDataTag()));
        home.driver().click(answer);
        // Blocking asks for confirmation, while accepting and rejecting are sent at once. Nothing
        // may reach the service before the confirmation, and afterwards the chat closes.
        if (answer == u"blockContact") {
            home.driver().item(u"confirmButton"_s);
            pass(300);
            QVERIFY(m_service->requests(u"POST"_s, request).isEmpty());
            home.driver().click(u"confirmButton"_s);
            QVERIFY(waitUntil([&] { return !home.driver().find(u"chatScreen"_s); }));
        }
        QVERIFY(waitUntil([&] { return !home.driver().find(u"contactRequest"_s); }));
        QCOMPARE(m_service->requests(u"POST"_s, request).size(), 1);
        // A toast is expected only in the row that is refused; in the others there must be none at
        // all.
        QCOMPARE(home.stage.look.toast.toasts()->last() != nullptr, isRefused);
        // Accepting brings up the same notice as when the other side accepts.
        if (answer == u"acceptContact")
            QVERIFY(home.driver().item(u"contactNotice"_s).isVisible());
    }

    void pictures_data()
    {
        WindowLook::addRows({1100, 720});
    }

    void pictures()
    {
        const standin::Id chat = m_service->personalChat(m_anna, m_boris), notes = m_service->personalChat(m_anna, m_anna);
        m_service->write(m_boris, chat, u"Привет! Это мой новый номер"_s);
        m_service->write(m_anna, notes, u"Купить хлеб"_s);
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        const auto picture = [&](const QString &name) {
            // The pause lets the window come to rest, so pictures of the same row can be compared.
            pass(500);
            home.driver().picture(u"notes-%1-%2"_s.arg(name, QLatin1String(QTest::currentDataTag())));
        };
        home.openChat(notes);
        home.driver().click(u"notesButton"_s);
        picture(u"menu"_s);
        home.driver().click(u"clearNotesItem"_s);
        picture(u"question"_s);
        home.driver().press(Qt::Key_Escape);
        screenOf(home).messages()->openChat(chat);
        pass(700);
        m_service->makeContacts(m_anna, m_boris);
        // makeContacts() changes the two people on the service; this event is sent by hand to tell
        // the open window about it.
        m_service->sendToUser(m_anna, u"contact.accepted"_s, {{u"user_id"_s, m_boris}});
        home.driver().item(u"contactNotice"_s);
        picture(u"contact"_s);
        home.stage.look.navigator.pop();
        // The row ends only when the chat has really left the navigator.
        QVERIFY(waitUntil([&] { return home.stage.look.navigator.pages()->rowCount() == 0; }));
    }
};

QTEST_MAIN(NotesChatTest)
#include "notes_chat_test.moc"
