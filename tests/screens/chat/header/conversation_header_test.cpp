/*
 * Checks what the head of a conversation says and does, on two levels. Two tests feed hand-made
 * records straight to presenceLine() and headerLook(), sharing the fixture's locale and texts. The
 * others each start a service of their own, put people and messages into it, and then build a
 * HomeWindow on it. In those, openFrame() signs in, loads ChatFrame.qml and hands it a chat
 * record, after which the test acts through the driver. Changes made on the service reach the
 * window with a delay, so their effects are awaited rather than read at once.
 */
#include "../../home/home_window.h"
#include "kit/manual_clock.h"
#include "providers/chat/list/chat_list.h"
#include "screens/chat/header/header_look.h"
#include "screens/home/list/chat_row_look.h"
#include "service/domains/channels.h"

#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace {

// The user's id in the hand-made records. chat() and status() both give the other person the id 2,
// which ties a status to the partner in the chat.
constexpr qint64 me = 1;

User user(qint64 id, const QString &name)
{
    User user;
    user.id = id;
    user.name = name;
    return user;
}

// The user comes first and the partner second. Tests count on this order: they mark members[1] as
// the partner and drop the last member to get a chat with oneself.
Chat chat(const QString &type)
{
    Chat chat;
    chat.id = 10;
    chat.type = type;
    chat.members = {user(me, u"Анна"_s), user(2, u"Борис"_s)};
    return chat;
}

// Describes user 2, the partner from chat(). lastSeenAt is left unset, so a test about the time of
// the last visit has to fill it in itself.
UserStatus status(bool isOnline, const QString &device = {}, bool isSmart = false)
{
    UserStatus status;
    status.userId = 2;
    status.online = isOnline;
    status.device = device;
    status.isSmart = isSmart;
    return status;
}

} // namespace

class ConversationHeaderTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;
    // The order of declaration matters: preferences need the directory's path, the locale needs
    // the preferences and the texts need the locale. Being destroyed in reverse, none outlives
    // what it was built from.
    Preferences m_preferences{m_home.filePath(u"preferences.json"_s)};
    LocaleProvider m_locale{m_preferences};
    Texts m_texts{m_locale};

private slots:
    // Runs before each row too, which matters because tellsWhoIsThere() leaves the locale at
    // Russian and the next row begins with the English text.
    void init() { m_locale.setLocale(u"en"_s); }

    void tellsWhoIsThere_data()
    {
        QTest::addColumn<Chat>("chat");
        QTest::addColumn<ChatPresence>("presence");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("russian");
        QTest::addColumn<QString>("color");

        // Grey is the default colour, so a row names a colour only where the line should stand
        // out.
        const auto row = [](const char *name, const Chat &chat, const ChatPresence &presence, const QString &text,
                            const QString &russian, const QString &color = u"grey"_s) {
            QTest::newRow(name) << chat << presence << text << russian << color;
        };
        const QString green = u"green"_s, blue = u"blue"_s;
        const Chat personal = chat(u"personal"_s);
        Chat group = chat(u"group"_s);
        // Differs on purpose from the two entries in members: the rows expect "12", so the line
        // has to be counted from membersCount and not from the list.
        group.membersCount = 12;
        Chat notes = personal;
        // With the partner gone only the user is left, and that is what makes a personal chat
        // one's own notes.
        notes.members.removeLast();
        Chat asked = personal, deleted = personal;
        asked.contactStatus = u"pending_in"_s;
        deleted.members[1].isDeleted = true;
        UserStatus seen = status(false);
        // Twenty-five minutes before 12:00, the time the clock has to show for the row "seen
        // lately" to read "25 min ago". Moving either of them changes that text.
        seen.lastSeenAt = QDateTime(QDate(2026, 1, 15), QTime(11, 35));

        // A typist is given here and for the channel, yet both lines must stay empty: the kind of
        // chat is decided before anybody's typing is.
        row("self chat", notes, {.typist = u"Анна"_s}, {}, {});
        row("channel", chat(u"channel"_s), {.typist = u"Борис"_s}, {}, {});
        row("typing", personal, {.typist = u"Борис"_s}, u"typing..."_s, u"печатает..."_s, green);
        row("smart and typing", personal, {.typist = u"Борис"_s, .isTypistSmart = true}, u"typing..."_s, u"печатает..."_s, blue);
        row("typing in a group", group, {.typist = u"Борис"_s}, u"Борис typing..."_s, u"Борис печатает..."_s, green);
        row("nobody of a group", group, {}, u"12 участников"_s, u"12 участников"_s);
        row("some of a group", group, {.membersOnline = 3}, u"12 members, 3 online"_s, u"12 участников, 3 в сети"_s);
        // Somebody whose request is still unanswered is online here, but the line must not tell
        // the user so.
        row("not a contact yet", asked, {.status = status(true)}, {}, {});
        // Deletion outweighs the status, which still says online.
        row("deleted", deleted, {.status = status(true)}, u"Account deleted"_s, u"Аккаунт удалён"_s);
        row("unknown", personal, {}, u"offline"_s, u"не в сети"_s);
        row("online", personal, {.status = status(true)}, u"online"_s, u"в сети"_s, green);
        row("at a computer", personal, {.status = status(true, u"desktop"_s)}, u"online с компьютера"_s, u"в сети с компьютера"_s, green);
        // Being smart outweighs the device: "desktop" is given, but no computer is mentioned.
        row("smart", personal, {.status = status(true, u"desktop"_s, true)}, u"Smart"_s, u"Smart"_s, blue);
        // Viewing the chat outweighs the status. This one is offline and has a last visit, and
        // still the line is green and speaks of the chat.
        row("in the chat", personal, {.status = seen, .isViewing = true}, u"в чате"_s, u"в чате"_s, green);
        row("smart in the chat", personal, {.status = status(true, {}, true), .isViewing = true}, u"в чате"_s, u"в чате"_s, blue);
        // Smart counts only together with online; alone it gives the plain grey "offline".
        row("smart, but away", personal, {.status = status(false, {}, true)}, u"offline"_s, u"не в сети"_s);
        row("seen lately", personal, {.status = seen}, u"last seen 25 min ago"_s, u"был(а) 25 мин. назад"_s);
    }

    void tellsWhoIsThere()
    {
        QFETCH(Chat, chat);
        QFETCH(ChatPresence, presence);
        // presenceLine() is not handed a clock, so this one works by being in scope. It has to
        // live until the last call of line() for the minutes to stay fixed.
        const ManualClock clock;
        // Builds the line anew at each call, so the last check sees the text in the language set
        // just before it.
        const auto line = [&] { return presenceLine(chat, chat.contactStatus, me, presence, m_texts); };
        QTEST(line().text, "text");
        // Smart is asked first because a line may be both smart and lively, and blue wins then.
        QTEST(line().isSmart ? u"blue"_s : line().isLively ? u"green"_s : u"grey"_s, "color");
        m_locale.setLocale(u"ru"_s);
        QTEST(line().text, "russian");
    }

    void showsWhomOneTalksTo()
    {
        // Every look is given the same picture address. That makes the empty avatarUrl of groups
        // and notes below meaningful: they drop an address they were offered.
        const auto look = [this](const Chat &chat, const ChatSurroundings &around = {.myUserId = me}) {
            return headerLook(chat, chat, around, u"https://pictures.example/own.png"_s, {}, m_texts);
        };
        Chat personal = chat(u"personal"_s);
        QCOMPARE(look(personal).title, u"Борис"_s);
        // Without a status the partner counts as away, so the head isn't bright; the next check
        // adds an online status and nothing else.
        QVERIFY(!look(personal).isBright && !look(personal).isVerified);
        QVERIFY(look(personal, {.myUserId = me, .status = status(true)}).isBright);
        QCOMPARE(look(personal, {.myUserId = me, .nickname = u"Боря"_s}).title, u"Боря"_s);
        QCOMPARE(look(personal).avatarUrl, u"https://pictures.example/own.png"_s);

        personal.members[0].isOfficial = true;              // the user's own mark is not the other's
        QVERIFY(!look(personal).isVerified);
        // This zid alone earns the partner the mark: isOfficial is still set on the user's own
        // record only.
        personal.members[1].zid = u"0000"_s;
        QVERIFY(look(personal).isVerified);

        // The copy keeps both members with their marks, so the missing mark below is due to the
        // type and not to the people.
        Chat group = personal;
        group.type = u"group"_s;
        group.name = u"Поход"_s;
        QCOMPARE(look(group).title, u"Поход"_s);
        QVERIFY(look(group).isBright && !look(group).isVerified);
        QCOMPARE(look(group).avatarIcon, u"group"_s);
        QCOMPARE(look(group).avatarUrl, QString());
        group.type = u"channel"_s;
        QVERIFY(look(group).peerId() == 0 && !look(group).isVerified);      // its readers are no partners

        // Leaves the user alone in the chat, with isOfficial still set on them. Notes take a fixed
        // title and icon, and no mark even so.
        personal.members.removeLast();
        QCOMPARE(look(personal).title, u"Saved Messages"_s);
        QVERIFY(look(personal).isBright && !look(personal).isVerified);
        QCOMPARE(look(personal).avatarIcon, u"bookmark"_s);
        QCOMPARE(look(personal).avatarUrl, QString());
    }

    void followsThePeople()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s);
        const standin::Id chat = service.personalChat(anna, boris);
        service.makeContacts(anna, boris);
        service.write(boris, chat, u"привет"_s);
        HomeWindow home(service, anna, {500, 400});
        home.stage.look.localeProvider.setLocale(u"en"_s);
        openFrame(home, chat);
        // The words are held by the object in the item's "front" property, not by the item itself.
        // It is fetched at every call, since another object may be in front after a change.
        const auto presence = [&] { return home.driver().item("presenceText").property("front").value<QObject *>()->property("text").toString(); };
        QCOMPARE(presence(), u"offline"_s);
        service.setOnline(boris);
        QTRY_COMPARE(presence(), u"online"_s);
        // Boris reports his typing through the service, so the window can learn of it only from
        // there.
        service.call(boris, u"POST"_s, u"/chats/%1/typing"_s.arg(chat));
        QTRY_COMPARE(presence(), u"typing..."_s);
        home.driver().picture(u"header-typing"_s);
    }

    void locksTheChat()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s), boris = service.addUser(u"Борис"_s);
        const standin::Id chat = service.personalChat(anna, boris);
        service.write(boris, chat, u"тайна"_s);
        HomeWindow home(service, anna, {500, 400});
        openFrame(home, chat);
        // Without a PIN there is nothing to lock, so neither the button nor the cover exists yet.
        QVERIFY(!home.driver().find("lockToggle"));
        QVERIFY(!home.driver().find("lockCover"));
        resultOf(home.security.setChatPin(chat, u"1234"_s));
        // Verifying right after setting leaves the chat open with its lock button shown; the click
        // on that button further down is what locks it.
        resultOf(home.security.verifyChatPin(chat, u"1234"_s));
        pass(400);
        home.driver().picture(u"header-lock"_s);
        // Scene coordinates make the items comparable whatever their parents are.
        const auto left = [&](const char *name) { return home.driver().item(name).mapToScene({}).x(); };
        const qreal lock = left("lockToggle");
        QVERIFY(left("searchInChat") > lock);
        // Without a way back the search button must stand at x = 10, while the lock keeps the very
        // place measured before.
        home.driver().item("frame").setProperty("canGoBack", false);        // as beside the list of chats
        QCOMPARE(left("searchInChat"), 10.0);
        QCOMPARE(left("lockToggle"), lock);
        home.driver().picture(u"header-lock-at-edge"_s);
        home.driver().item("frame").setProperty("canGoBack", true);
        home.driver().click("lockToggle");
        QVERIFY(home.security.isChatLocked(chat));
        QVERIFY(home.driver().find("lockCover"));
        home.driver().click("lockedBackButton");            // nobody is kept in a chat whose PIN they don't know
        // Going back is only counted here and nothing closes the frame, which is why the PIN can
        // still be typed below.
        QCOMPARE(home.driver().item("frame").property("timesBack").toInt(), 1);
        home.driver().picture(u"header-locked"_s);
        // Neither a click on the cover nor moving the focus to and fro may take the digits away
        // from the keyboard.
        home.driver().clickAt({250, 300});
        home.driver().press(Qt::Key_Tab);                   // to the way back, and to the digits again
        home.driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        home.driver().type(u"1234"_s);
        // Nothing is pressed after the fourth digit: a complete and correct PIN opens the chat by
        // itself.
        QTRY_VERIFY(!home.driver().find("lockCover"));
        QVERIFY(!home.security.isChatLocked(chat));
    }

    void joinsAndMutesAChannel()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s);
        const auto add = [&](const QString &handle) {
            return service.with([&](standin::World &world) { return world.channels->add(u"Новости"_s, handle, {}); });
        };
        add(u"first"_s);
        const standin::Id channel = add(u"second"_s);       // of the same name
        const QByteArray channels = service.call(anna, u"GET"_s, u"/news/channels"_s).body;
        // A channel and its chat have different ids: the subscribe addresses take the first, the
        // list of chats the second. Index 1 is the channel added last, so this relies on the
        // service listing them in the order of adding.
        const standin::Id chat = QJsonDocument::fromJson(channels)[1]["chat_id"].toInteger();
        HomeWindow home(service, anna, {500, 400});
        // The user has not subscribed, so the list holds no record of this chat and openFrame()
        // has to be given one.
        Chat record;
        record.id = chat;
        record.type = u"channel"_s;
        record.name = u"Новости"_s;
        openFrame(home, chat, record);
        home.driver().item("frame").setProperty("isChannel", true);
        home.driver().picture(u"channel-unsubscribed"_s);
        // Only the first attempt is refused; the next click gets the service's ordinary answer.
        service.on(u"POST"_s, u"/news/channels/*/subscribe"_s).once().answer(403);
        home.driver().click("channelButton");
        QTRY_COMPARE(home.stage.toast(), u"Не удалось подписаться"_s);
        // The point is kept because the button means something else after subscribing, and the
        // second half of a double click lands on the same spot.
        const QPointF button = home.driver().placeOf("channelButton");
        home.driver().clickAt(button);
        QTRY_VERIFY(home.list().getChat(chat));
        home.driver().clickAgainAt(button);                 // it would switch the notifications on by now
        settle();
        // A new subscription starts out muted, and the second half of the double click must not
        // change that.
        QVERIFY(home.list().getChat(chat)->isMuted);
        // One refused request and one accepted. A third would mean that the double click had
        // subscribed twice.
        QCOMPARE(service.requests(u"POST"_s, u"/news/channels/%1/subscribe"_s.arg(channel)).size(), 2);
        home.driver().picture(u"channel-muted"_s);
        home.driver().click("channelButton");
        QTRY_VERIFY(!home.list().getChat(chat)->isMuted);
        home.driver().picture(u"channel-subscribed"_s);

        // Unsubscribes past the window, which learns of it from reloading the list.
        service.call(anna, u"DELETE"_s, u"/news/channels/%1/subscribe"_s.arg(channel));
        resultOf(home.list().loadChats());
        QVERIFY(!home.list().getChat(chat));
        // Keeps the answer back until release(), so the frame can be closed while the request is
        // under way.
        standin::Rule &slow = service.on(u"POST"_s, u"/news/channels/*/subscribe"_s).once().hold();
        home.driver().click("channelButton");
        QTRY_COMPARE(slow.waiting(), 1);
        home.screen().setProperty("source", QUrl());        // the chat is closed
        slow.release();
        // The subscription has to arrive in the list though the frame that asked for it is gone.
        QTRY_VERIFY(home.list().getChat(chat));
    }

    // Whole names stand in a pill of at most 250; in a narrow window it leaves the buttons free.
    void fitsItsWindow_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<QString>("name");
        QTest::addColumn<qreal>("textScale");
        QTest::addColumn<bool>("isDark");
        QTest::newRow("short") << 700 << u"Борис"_s << 1.0 << true;
        QTest::newRow("long") << 700 << u"Константин Константинопольский-Заречный"_s << 1.0 << false;
        QTest::newRow("narrow") << 340 << u"Константин Константинопольский-Заречный"_s << 1.0 << true;
        QTest::newRow("large") << 700 << u"Константин Константинопольский-Заречный"_s << 1.5 << true;
    }

    void fitsItsWindow()
    {
        QFETCH(int, width);
        QFETCH(QString, name);
        QFETCH(qreal, textScale);
        QFETCH(bool, isDark);
        standin::Service service;
        service.start();
        // An official account is needed for the verified mark, whose place beside the name is
        // checked below.
        const standin::Id anna = service.addUser(u"Анна"_s), official = service.addOfficial(name);
        const standin::Id chat = service.personalChat(anna, official);
        service.write(official, chat, u"привет"_s);
        HomeWindow home(service, anna, {width, 240});
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        // One flag picks both theme and language: the row "long" is light and English, the others
        // are dark and Russian.
        home.stage.look.localeProvider.setLocale(isDark ? u"ru"_s : u"en"_s);
        openFrame(home, chat);
        home.driver().item("frame").setProperty("textScale", textScale);
        resultOf(home.security.setChatPin(chat, u"1234"_s));
        resultOf(home.security.verifyChatPin(chat, u"1234"_s));
        pass(400);                                          // the list of chats has come, and says nothing of the mute
        // Muting waits for the list, which could otherwise arrive later and overwrite it.
        resultOf(home.list().toggleMute(chat));
        QVERIFY(waitUntil([&] { return home.driver().find(u"mutedMark"_s); }));
        home.driver().picture(u"header-"_s + QLatin1String(QTest::currentDataTag()));

        const QQuickItem &pill = home.driver().item("chatTitle");
        const auto place = [&](const char *name) {
            const QQuickItem &item = home.driver().item(name);
            return item.mapRectToScene(item.boundingRect());
        };
        // From left to right come the lock, the pill and the muted mark, none touching the next.
        // Within the pill the name ends before the verified mark.
        QVERIFY(place("lockToggle").right() < place("chatTitle").left());
        QVERIFY(place("chatTitle").right() < place("mutedMark").left());
        QVERIFY(place("chatTitleText").right() <= place("verifiedMark").left());
        // The height does not grow in proportion: 1.5 times 56 would be 84, but 71 is expected.
        QCOMPARE(pill.height(), textScale > 1 ? 71.0 : 56.0);
        QVERIFY(pill.width() <= (textScale > 1 ? 290 : 250));
    }

private:
    // Signs in and loads the frame only when the account is online and the list has come, because
    // the record is taken from that list. A chat the user isn't in has no record there; "unlisted"
    // supplies it instead.
    static void openFrame(HomeWindow &home, standin::Id chat, const std::optional<Chat> &unlisted = {})
    {
        resultOf(home.account.engine->open(home.account.user));
        waitUntil([&] { return home.account.isOnline() && !home.list().isLoadingChats() && home.list().selfChat(); });
        home.screen().setProperty("source", Stage::file(u"screens/chat/header/ChatFrame.qml"_s));
        const ChatPtr record = unlisted ? std::make_shared<const Chat>(*unlisted) : home.list().getChat(chat);
        home.driver().item("frame").setProperty("record", QVariant::fromValue(record));
    }
};

QTEST_MAIN(ConversationHeaderTest)
#include "conversation_header_test.moc"
