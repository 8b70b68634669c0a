#include "database/database_service.h"
#include "home_window.h"
#include "l10n/texts.h"
#include "sample_chats.h"
#include "screens/home/list/chat_row_item.h"
#include "screens/home/search/found_row.h"
#include "screens/home/sidebar/sidebar_width.h"
#include "service/domains/channels.h"
#include "theme/motion.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace Qt::StringLiterals;

// What the sidebar's search shows, and where a result leads.
class SidebarSearchTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    // Each of these members is built from the one above it, so their order has to stay.
    Preferences m_preferences{m_folder.filePath("preferences.json")};
    LocaleProvider m_locale{m_preferences};
    Texts m_texts{m_locale};

    static User person(qint64 id, const QString &name, const QString &zid = {})
    {
        User user;
        user.id = id;
        user.name = name;
        user.zid = zid;
        return user;
    }
    static ChatPtr chat(qint64 id, const QString &type, const QString &name, const QList<User> &members)
    {
        Chat chat;
        chat.id = id;
        chat.type = type;
        chat.name = name;
        chat.members = members;
        return std::make_shared<const Chat>(chat);
    }
    // Written by user 2, who is Борис in world().
    static Message message(qint64 id, qint64 chatId, const QString &text)
    {
        Message message;
        message.id = id;
        message.chatId = chatId;
        message.userId = 2;
        message.text = text;
        message.createdAt = QDateTime::currentDateTime();
        return message;
    }
    // Headers get a "# " in front, so one comparison of lists checks the headings, the order of
    // the rows and that nothing else is there.
    QStringList shown(const Searched &searched)
    {
        QStringList rows;
        for (const FoundRow &row : foundRows(searched, m_texts))
            rows << (row.kind == FoundRow::Header ? u"# "_s : QString()) + row.title;
        return rows;
    }
    // The ground for the tests of rows: user 1 is oneself, the personal chat has no name of its
    // own, and Борис is both a contact and a member of a chat. Tests add messages, people,
    // nicknames or locks as they need them.
    Searched world(const QString &query)
    {
        const User me = person(1, u"Анна"_s), boris = person(2, u"Борис"_s, u"4711"_s), vera = person(3, u"Вера"_s);
        Searched searched;
        searched.query = query;
        searched.myUserId = 1;
        searched.chats = {chat(10, u"personal"_s, {}, {me, boris}), chat(11, u"group"_s, u"Борщ и пироги"_s, {me, vera}),
                          chat(12, u"channel"_s, u"Новости"_s, {me})};
        searched.contacts = {boris, vera, me};
        return searched;
    }

private slots:
    // The expected headings below are the Russian ones.
    void initTestCase() { m_locale.setLocale(u"ru"_s); }

    void everythingIsListedOnce()
    {
        // Борис matches as a chat and as a contact but is listed only under the chats. The
        // personal chat has no name, so it is found and shown by that of its other member.
        QCOMPARE(shown(world(u"бо"_s)), QStringList({"# Чаты", "Борис", "Борщ и пироги"}));
        Searched searched = world(u"ве"_s);
        // Вера is a contact and among the people too, and stays with the contacts. Вениамин is
        // known only from the people and so comes under the global search.
        searched.people = {person(3, u"Вера"_s), person(4, u"Вениамин"_s), person(1, u"Анна"_s)};
        QCOMPARE(shown(searched), QStringList({"# Контакты", "Вера", "# Глобальный поиск", "Вениамин"}));
        // Found by the beginning of the zid 4711.
        QCOMPARE(shown(world(u"47"_s)), QStringList({"# Чаты", "Борис"}));
        searched = world(u"шеф"_s);
        // A nickname is searched like a name and takes its place in the row. Whoever has none gets
        // an empty string here.
        searched.nickname = [](qint64 id) { return id == 2 ? u"Шеф"_s : QString(); };
        QCOMPARE(shown(searched), QStringList({"# Чаты", "Шеф"}));
    }

    void lockedChatsAndChannelsKeepTheirMessages()
    {
        Searched searched = world(u"привет"_s);
        // One message for each case: chat 10 is locked, 11 is an ordinary group, 12 is a channel,
        // and 99 isn't among the chats at all. Only the one in the group may be listed, under the
        // name of its chat.
        searched.messages = {message(1, 10, u"Привет"_s), message(2, 11, u"привет всем"_s), message(3, 12, u"привет"_s), message(4, 99, u"привет"_s)};
        searched.isLocked = [](qint64 id) { return id == 10; };
        QCOMPARE(shown(searched), QStringList({"# Сообщения", "Борщ и пироги"}));
    }

    void snippets_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("query");
        QTest::addColumn<QString>("shown");
        // Spaces around the query and the case of its letters don't count, while the snippet keeps
        // the letters as they are in the text.
        QTest::newRow("near the start") << u"Утром привет"_s << u" ПРИВЕТ "_s << u"Утром [привет]"_s;
        // The match stands after 40 letters, of which 28 are kept; the dots stand for the 12
        // before them.
        QTest::newRow("far") << QString(40, u'a') + u"xyz!"_s << u"xyz"_s << u"…"_s + QString(28, u'a') + u"[xyz]!"_s;
        // The edge of that rule: with exactly 28 letters before the match nothing is cut and there
        // are no dots.
        QTest::newRow("as far as is shown") << QString(28, u'a') + u"xyz"_s << u"xyz"_s << QString(28, u'a') + u"[xyz]"_s;
        // A text without the query still gives a snippet. The mark then covers as many letters
        // from the start as the query has, here 2.
        QTest::newRow("gone from the text") << u"abc"_s << u"xy"_s << u"[ab]c"_s;
    }
    void snippets()
    {
        QFETCH(QString, text);
        QFETCH(QString, query);
        QString shown;
        // Brackets stand for the mark, so a single string checks both the text and where the mark
        // begins and ends.
        for (const TextRun &run : snippetOf(text, query))
            shown += run.mark == TextRun::StandingOut ? u'[' + run.text + u']' : run.text;
        QTEST(shown, "shown");
    }

    void ofAnEndlessTextOnlyThePartWithTheMatchIsRead()
    {
        // 8 characters repeated 50,000 times are 400,000 on either side of the match. At most
        // 20,000 of them all may come back, with the match inside.
        const QString filling = u"**a** b "_s.repeated(50'000);
        const QString part = partAround(filling + u"привет"_s + filling, u" ПРИВЕТ "_s);
        QVERIFY(part.contains(u"привет") && part.size() <= 20'000);
        // 10,006 characters are few enough to come back unchanged.
        const QString ordinary = u"a "_s.repeated(5000) + u"привет"_s;
        QCOMPARE(partAround(ordinary, u"привет"_s), ordinary);
    }

    void aChannelsDescriptionTakesOneLine()
    {
        NewsChannel channel;
        channel.description = u"Новости\n\nКаждое утро"_s;
        // The line breaks, an empty line among them, become a single space.
        QCOMPARE(FoundRow::of(channel, false).subtitle, u"Новости Каждое утро"_s);
    }

    void leadsToWhatIsFound_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }
    // One long way through the window: a search with results of several kinds, a subscription, a
    // message followed into its chat, a person chosen by keyboard, and a search without any
    // result. Each part starts from the state the one before it left.
    void leadsToWhatIsFound()
    {
        // Made before the window and so destroyed after it, as in the tests below: the window has
        // its service to the end.
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), vera = service.addUser(u"Вера Прокофьева"_s);
        const standin::Id chat = service.personalChat(anna, boris), group = service.group(u"Прогулки по холмам"_s, boris, {anna});
        service.makeContacts(anna, vera);
        const standin::Id sought = service.write(boris, chat, u"Давай в субботу прогуляемся вдоль реки, если погода не подведёт"_s);
        // 30 newer messages come after the one sought, so it isn't among the last of its chat and
        // the result has to lead back to it.
        for (int i = 0; i < 30; ++i)
            service.write(boris, chat, u"Сообщение %1"_s.arg(i));
        service.write(boris, group, u"Всем привет!"_s);
        const standin::Id channel = service.with([](standin::World &world) {
            const standin::Id id = world.channels->add(u"Прогнозы погоды"_s, "weather", u"Каждое утро в семь"_s, "");
            world.channels->post(id, u"Дождь"_s, {}, {});
            return id;
        });
        HomeWindow home(service, anna, {900, 860});
        QFETCH(bool, isDark);
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.openAndLoad();
        home.driver().click(u"chat%1"_s.arg(chat));                     // its messages are stored then
        home.driver().item("chatScreen");
        pass(400);
        home.driver().click("sidebarSearch");
        // These three letters begin a word in the message, the group, the contact and the channel,
        // so the picture shows a result of each kind.
        home.driver().type(u"про"_s);
        home.driver().item(u"foundChannel%1"_s.arg(channel));
        home.driver().item(u"foundMessage%1"_s.arg(sought));
        pass(400);
        home.driver().picture(u"search-%1"_s.arg(QTest::currentDataTag()));

        home.driver().click(u"subscribe%1"_s.arg(channel));
        // To the service, a subscription is a PUT to the mute path of the channel.
        QVERIFY(waitUntil([&] { return service.requests("PUT", "/news/channels/*/mute").size() == 1; }));
        home.driver().click(u"foundMessage%1"_s.arg(sought));
        QVERIFY(waitUntil([&] { return home.driver().find(u"bubble%1"_s.arg(sought)) != nullptr; }));
        QVERIFY(home.driver().find("chats"));                           // the list is back
        // Keys go to whatever has the focus, so the field must have given it up before the next
        // word is typed.
        QVERIFY(!home.driver().item("sidebarSearch").hasActiveFocus());
        home.driver().type(u"Хорошо"_s);
        home.driver().picture(u"search-followed-%1"_s.arg(QTest::currentDataTag()));

        home.driver().click("sidebarSearch");
        home.driver().type(u"вера"_s);
        home.driver().item(u"foundPerson%1"_s.arg(vera));
        // Down leads from the field into the results and Return opens the one it stands on.
        home.driver().press(Qt::Key_Down);
        home.driver().press(Qt::Key_Return);
        // There is no chat with her yet, so opening the result has to ask the service for one. The
        // request is known by the digits of her id in its body.
        const auto isAsked = [&](const standin::Request &request) { return request.body.contains(QByteArray::number(vera)); };
        QVERIFY(waitUntil([&] {
            const auto asked = service.requests("POST", "/chats");
            return std::any_of(asked.begin(), asked.end(), isAsked);
        }));
        QVERIFY(waitUntil([&] { return home.driver().item("composerInput").hasActiveFocus(); }));
        home.driver().click("sidebarSearch");
        home.driver().type(u"qqqq"_s);
        home.driver().item("nothingFound");
        // Escape ends the search and brings the list of chats back.
        home.driver().press(Qt::Key_Escape);
        home.driver().item("chats");
    }

    void whatIsDeletedOrChangedIsFoundNoMore()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        const standin::Id deleted = service.write(boris, chat, u"Ключ под ковриком"_s), edited = service.write(boris, chat, u"Ключ у соседа"_s);
        service.write(boris, chat, u"Привет"_s);
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        // Opening the chat brings its messages into the window, and so within reach of the search.
        home.driver().click(u"chat%1"_s.arg(chat));
        home.driver().item(u"bubble%1"_s.arg(edited));
        home.driver().click("sidebarSearch");
        home.driver().type(u"ключ"_s);
        home.driver().item(u"foundMessage%1"_s.arg(deleted));
        home.driver().press(Qt::Key_Down);                              // the keyboard is among the results
        // From here to the end of this test a warning that mentions activeFocusOnTab makes it
        // fail. It is set just before the row with the focus is taken away.
        QTest::failOnWarning(QRegularExpression(u"activeFocusOnTab"_s));
        service.call(boris, "DELETE", u"/messages/%1?for_all=true"_s.arg(deleted));
        QVERIFY(waitUntil([&] { return !home.driver().find(u"foundMessage%1"_s.arg(deleted)); }));
        // Only the deleted message may go; the other one still has the word and has to stay.
        QVERIFY(home.driver().find(u"foundMessage%1"_s.arg(edited)));
        // The new text lacks the word, so the last result goes as well and the keyboard has no row
        // left to stand on.
        service.call(boris, "PUT", u"/chats/%1/messages/%2"_s.arg(chat).arg(edited), {{"text", u"Уже неважно"_s}});
        home.driver().item("nothingFound");
        QTRY_VERIFY(home.driver().item("sidebarSearch").hasActiveFocus());      // what is typed now isn't lost
    }

    void aLockedChatLeavesRoomForOthers()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), vera = service.addUser(u"Вера"_s);
        const standin::Id locked = service.personalChat(anna, boris), open = service.personalChat(anna, vera);
        HomeWindow home(service, anna, {900, 700});
        resultOf(home.security.setChatPin(locked, u"1234"_s));
        // The messages of a chat locked in this way must neither be shown nor use up the places of
        // others.
        home.security.lockChatSession(locked);
        QList<Message> messages{message(1, open, u"Ключ под ковриком"_s)};
        // Messages 2 to 39 make 38 matches in the locked chat against a single one in the open
        // chat. Were they sorted out only after the number of results is cut, message 1 would have
        // no place left.
        for (int i = 2; i < 40; ++i)                                    // more than are shown, and newer
            messages << message(i, locked, u"Ключ %1"_s.arg(i));
        service.write(vera, open, u"Привет"_s);
        service.write(boris, locked, u"Привет"_s);
        home.openAndLoad();
        pass(1000);                                                     // what the service has of both chats is stored first
        // Written straight into the window's database, as the service knows nothing of these
        // messages.
        resultOf(home.account.engine->database.upsertMessages(messages));
        home.driver().click("sidebarSearch");
        home.driver().type(u"ключ"_s);
        home.driver().item("foundMessage1");
        // Looked at after message 1 has shown up, when the results are there. Message 39 is the
        // last one made for the locked chat.
        QVERIFY(!home.driver().find("foundMessage39"));
    }

    void aGroupThatWasLeftLeavesRoomForOthers()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s);
        const standin::Id open = service.personalChat(anna, boris), left = service.group(u"Соседи"_s, boris, {anna});
        service.write(boris, open, u"Привет"_s);
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        service.call(boris, "DELETE", u"/chats/%1/members/%2"_s.arg(left).arg(anna));
        // The list has to have dropped the group first. Its messages are stored only after that,
        // so leaving the group can't have cleared them away.
        QVERIFY(waitUntil([&] { return !home.list().getChat(left); }));
        pass(1000);                                                     // what the service has of the other chat is stored first
        QList<Message> messages{message(1, open, u"Ключ под ковриком"_s)};
        // 38 matches again, this time from a chat that is no longer in the list.
        for (int i = 2; i < 40; ++i)
            messages << message(i, left, u"Ключ %1"_s.arg(i));
        resultOf(home.account.engine->database.upsertMessages(messages));
        home.driver().click("sidebarSearch");
        home.driver().type(u"ключ"_s);
        home.driver().item("foundMessage1");
    }

    void whatTheListLeavesOutIsFound()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Личман"_s), hidden = service.personalChat(anna, boris);
        service.write(boris, hidden, u"Привет"_s);
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        // Hidden from the list, the chat has to remain within reach of the search.
        resultOf(home.list().hideChat(hidden));
        home.driver().click("sidebarSearch");
        // The chat with oneself is found by this word.
        home.driver().type(u"личное"_s);
        const standin::Id notes = home.list().selfChat()->id;
        home.driver().item(u"foundChat%1"_s.arg(notes));
        // Three letters fewer turn "личное" into "лич", the beginning of Личман, so the results
        // have to follow a query that gets shorter.
        for (int i = 0; i < 3; ++i)
            home.driver().press(Qt::Key_Backspace);
        home.driver().click(u"foundChat%1"_s.arg(hidden));
        QVERIFY(waitUntil([&] { return home.account.chats().session().activeChatId == hidden; }));
    }

    void foundChatsCanBeActedOn()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"Привет"_s);
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        home.driver().click("sidebarSearch");
        // Fades last a hundred times longer, so the row can be caught while it comes in. The usual
        // pace is set again as soon as the row exists.
        Motion::setSlowness(100);                                       // each row comes in by itself
        home.driver().type(u"бор"_s);
        qreal clearness = 1;
        QQuickItem *item = &home.driver().item(u"foundChat%1"_s.arg(chat));
        Motion::setSlowness(1);
        pass(300);                                                      // the pane is there by now
        // An item is seen as clearly as its own opacity times that of all its parents. The pane is
        // fully there by now, so a product under 0.9 shows that the row itself is still fading.
        for (; item; item = item->parentItem())
            clearness *= item->opacity();
        QVERIFY(clearness < 0.9);
        home.driver().click(u"foundChat%1"_s.arg(chat), Qt::RightButton);
        home.driver().click("pinChatItem");
        QVERIFY(waitUntil([&] { return home.list().isChatPinned(chat); }));
        // The signal stands for a chat opened from another place than the results.
        emit home.account.chats().openChatRequested(*home.list().getChat(chat), 0);
        home.driver().item("chats");                                    // who opens a chat elsewhere has done with the search
    }

    void foundChatsKeepUpWhenTheSidebarIsCollapsed()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"Привет"_s);
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        home.driver().click("sidebarSearch");
        home.driver().type(u"бор"_s);
        home.driver().item(u"foundChat%1"_s.arg(chat));
        // The object with the width is reached through the properties of the sidebar item.
        SidebarWidth &sidebar = *home.driver().item("sidebar").property("home").value<QObject *>()->property("sidebar").value<SidebarWidth *>();
        sidebar.drag(280, -280);
        // -1 while there is no such row, so the comparisons below go on trying instead of reading
        // from a null pointer.
        const auto unread = [&] {
            auto *row = qobject_cast<ChatRowItem *>(home.driver().find(u"foundChat%1"_s.arg(chat)));
            return row ? row->chat()->unreadCount : -1;
        };
        // The first message has to be counted before the second is written. Only then does the
        // step from 1 to 2 show that a row already found follows its chat.
        QTRY_COMPARE(unread(), 1);
        service.write(boris, chat, u"Ты где?"_s);
        QTRY_COMPARE(unread(), 2);
    }

    // After its first click the list lies under the pointer.
    void aDoubleClickOpensWhatWasFound()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"Привет"_s);
        // Four more chats fill the list, so that a row of another chat can lie where the second
        // click lands.
        for (const QString &name : {u"Вера"_s, u"Глеб"_s, u"Дина"_s, u"Егор"_s}) {
            const standin::Id friendId = service.addUser(name);
            service.write(friendId, service.personalChat(anna, friendId), u"Привет"_s);
        }
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        home.driver().click("sidebarSearch");
        home.driver().type(u"бор"_s);
        // The place is taken beforehand, because the row is gone after the first click and
        // couldn't be asked for it any more.
        const QPointF found = home.driver().placeOf(u"foundChat%1"_s.arg(chat));
        home.driver().press(Qt::Key_Down);                              // the keyboard is among the results, which go
        QTest::mouseDClick(home.stage.window.get(), Qt::LeftButton, {}, found.toPoint());
        pass(500);
        QCOMPARE(home.driver().item("chatScreen").property("chatId").toLongLong(), chat);
        // The keyboard must have moved into the chat, although the row it stood on went away with
        // the results.
        QVERIFY(home.driver().item("chatPane").isAncestorOf(home.stage.window->activeFocusItem()));
    }

    // The chat with a new person takes its time. Meanwhile another one is still open.
    void whatIsTypedTooSoonReachesNobodyElse()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), vera = service.addUser(u"Вера"_s),
                          gleb = service.addUser(u"Глеб"_s);
        const standin::Id chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"Привет"_s);
        service.makeContacts(anna, vera);
        service.makeContacts(anna, gleb);
        HomeWindow home(service, anna, {900, 700});
        home.openChat(chat);
        home.driver().click("composerInput");
        // The service keeps back its answer to the request for a new chat until release() is
        // called; waiting() counts the requests held.
        standin::Rule &making = service.on("POST", "/chats").hold();
        const auto choose = [&](const QString &name, standin::Id person) {
            home.driver().click("sidebarSearch");
            // Selects what is left of an earlier search, so the new name replaces it.
            home.driver().press(Qt::Key_A, Qt::ControlModifier);
            home.driver().type(name);
            home.driver().item(u"foundPerson%1"_s.arg(person));
            home.driver().press(Qt::Key_Down);
            home.driver().press(Qt::Key_Return);
            // Returns only when the request has reached the service, so what the test does next
            // falls into the time of waiting. QVERIFY returns without a value, so this lambda
            // can't return one either.
            QVERIFY(waitUntil([&] { return making.waiting() > 0; }));
        };
        const auto openId = [&] { return home.account.chats().session().activeChatId; };
        choose(u"вера"_s, vera);
        home.driver().type(u"Это тебе"_s);
        const QObject *composer = home.driver().item("chatScreen").property("composer").value<QObject *>();
        // The chat with Борис is still the open one, and its composer must not get the words meant
        // for Вера.
        QCOMPARE(composer->property("text").toString(), QString());
        making.release();
        // An id other than 0 and other than the old chat's shows that the new chat is open. Only
        // now does the composer have the focus.
        QVERIFY(waitUntil([&] { return openId() && openId() != chat && home.driver().item("composerInput").hasActiveFocus(); }));

        // The same once more, but with a dialog opened during the wait. The rule still holds
        // requests back after its first release.
        choose(u"глеб"_s, gleb);
        home.stage.look.navigator.showPopup("SearchPeopleDialog");
        const auto before = openId();
        making.release();
        QVERIFY(waitUntil([&] { return openId() && openId() != before; }));
        // The new chat opens behind the dialog and must not take the keyboard from its field.
        QVERIFY(home.driver().item("peopleSearchField").hasActiveFocus());
    }

    void aPastedLineCanBeClearedAgain()
    {
        standin::Service service;
        service.start();
        HomeWindow home(service, service.addUser(u"Анна"_s), {900, 700});
        home.openAndLoad();
        const auto text = [&] { return home.driver().item("sidebarSearch").property("text").toString(); };
        home.driver().click("sidebarSearch");
        // The clipboard text ends in a line break, which must not stay in a field of one line.
        QGuiApplication::clipboard()->setText(u"Борис\n"_s);
        home.driver().press(Qt::Key_V, Qt::ControlModifier);
        QTRY_COMPARE(text(), u"Борис"_s);
        home.driver().click("clearSidebarSearch");
        QTRY_COMPARE(text(), QString());
    }

    // What has to be fetched before it can be opened
    void opensWhatIsNotInTheList()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s), vera = service.addUser(u"Вера"_s);
        const standin::Id chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"Привет"_s);
        service.makeContacts(anna, vera);
        const standin::Id channel = service.with([](standin::World &world) { return world.channels->add(u"Погода"_s, "weather", {}, ""); });
        HomeWindow home(service, anna, {900, 700});
        home.openAndLoad();
        const auto openId = [&] { return home.account.chats().session().activeChatId; };
        home.driver().click("sidebarSearch");
        home.driver().type(u"погода"_s);
        home.driver().click(u"foundChannel%1"_s.arg(channel));
        home.driver().item("newsChannelScreen");                        // its chat is for followers
        pass(300);
        home.driver().picture("search-channel-opened");
        home.driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!home.driver().find("newsChannelScreen"));

        // Requests made so far are dropped, so the wait below can only be ended by the new one.
        service.forgetRequests();
        auto &slow = service.on("POST", "/chats").hold();
        home.driver().click("sidebarSearch");
        home.driver().type(u"вера"_s);
        home.driver().click(u"foundPerson%1"_s.arg(vera));
        // The request has to be on its way before the other chat is clicked, or there would be no
        // late answer to ignore.
        QVERIFY(waitUntil([&] { return service.requests("POST", "/chats").size() > 0; }));
        home.driver().click(u"chat%1"_s.arg(chat));
        QVERIFY(waitUntil([&] { return openId() == chat; }));
        slow.release();
        // Time for the late answer to arrive and do its worst before the open chat is looked at.
        pass(500);
        QCOMPARE(openId(), chat);                                       // what was chosen last

        // Only the next request fails. The person's chat can't be opened then, and the window says
        // so in a toast.
        service.on("POST", "/chats").once().answer(500);
        home.driver().click("sidebarSearch");
        home.driver().type(u"вера"_s);
        home.driver().click(u"foundPerson%1"_s.arg(vera));
        QTRY_COMPARE(home.stage.toast(), home.stage.look.texts.get<"couldNotOpenChat">());
    }
};

// Windows, keys and the clipboard need an application with a GUI, unlike a test that runs by the
// clock alone.
QTEST_MAIN(SidebarSearchTest)
#include "sidebar_search_test.moc"
