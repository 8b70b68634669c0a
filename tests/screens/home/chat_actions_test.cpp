#include "home_window.h"
#include "providers/chat/people/nickname_provider.h"
#include "screens/home/list/chat_menu_item.h"
#include "service/domains/channels.h"

using namespace Qt::StringLiterals;

// What the user does to chats from the list.
class ChatActionsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;

    void choose(HomeWindow &home, standin::Id chat, const QString &item)
    {
        home.driver().click(u"chat%1"_s.arg(chat), Qt::RightButton);
        home.driver().click(item + u"ChatItem"_s);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        m_boris = m_service->addUser(u"Борис с очень длинным именем и фамилией"_s);
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, u"привет"_s);
    }
    void cleanup() { m_service.reset(); }

    void menus_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<QStringList>("names");
        QTest::newRow("personal") << u"personal"_s << QStringList{"pin", "rename", "mute", "hide", "clear", "delete"};
        QTest::newRow("group") << u"group"_s << QStringList{"pin", "mute", "hide", "clear", "delete"};
    }
    void menus()
    {
        QFETCH(QString, type);
        Chat chat;
        chat.type = type;
        chat.members = {User(), User()};
        chat.members[1].id = 5;
        QStringList names;
        for (const ChatMenuItem &item : chatMenu(chat, 0, false, false, Language::Russian))
            names << item.name;
        QTEST(names, "names");
    }

    void deletesForBoth_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }
    void deletesForBoth()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        QFETCH(bool, isDark);
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.openAndLoad();
        home.driver().click(u"chat%1"_s.arg(m_chat));
        home.driver().item("chatScreen");
        home.driver().click(u"chat%1"_s.arg(m_chat), Qt::RightButton);
        home.driver().item("deleteChatItem");
        pass(300);
        home.driver().picture(u"chat-menu-%1"_s.arg(QTest::currentDataTag()));
        home.driver().click("deleteChatItem");
        home.driver().item("deleteChatForBoth");
        pass(300);
        home.driver().picture(u"delete-chat-%1"_s.arg(QTest::currentDataTag()));

        m_service->on("DELETE", "/chats/*").once().answer(500);
        home.driver().click("deleteChatForBoth");
        QTRY_COMPARE(home.stage.toast(), u"Не удалось удалить у обоих"_s);
        QVERIFY(home.driver().find("chatScreen"));          // it stays as it is
        m_service->on("DELETE", "/chats/*").once().answer(403);
        choose(home, m_chat, u"delete"_s);
        home.driver().click("deleteChatForMe");
        QTRY_COMPARE(home.stage.toast(), u"Не удалось удалить чат"_s);
        QVERIFY(home.driver().find("chatScreen") && home.list().getChat(m_chat));
        choose(home, m_chat, u"delete"_s);
        home.driver().click("deleteChatForBoth");
        QVERIFY(waitUntil([&] { return !home.list().getChat(m_chat) && !home.driver().find("chatScreen"); }));
    }

    void renames()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        choose(home, m_chat, u"rename"_s);
        home.driver().item("contactNameField");
        pass(300);
        home.driver().type(u"Боря"_s);
        home.driver().picture("rename-contact");
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return !home.driver().find("contactNameField") && home.providers.all.chat.titleOf(*home.list().getChat(m_chat)) == u"Боря"_s; }));
        choose(home, m_chat, u"rename"_s);
        home.driver().item("resetContactName");
        pass(300);
        home.driver().picture("rename-contact-again");
        m_service->on("DELETE", "/contacts/*/nickname").once().answer(500);
        home.driver().click("clearContactName");
        home.driver().click("saveContactName");
        home.driver().item("toastText");
        home.driver().click("saveContactName");
        QVERIFY(waitUntil([&] { return !home.driver().find("contactNameField"); }));
        QVERIFY(!home.providers.all.nicknames.hasNickname(m_boris));
        for (const QString &name : {u"борис с очень длинным именем и фамилией"_s, u" Борис с очень длинным именем и фамилией "_s}) {
            choose(home, m_chat, u"rename"_s);
            home.driver().item("contactNameField");
            pass(300);
            home.driver().press(Qt::Key_A, Qt::ControlModifier);
            home.driver().type(name);
            home.driver().press(Qt::Key_Return);
            QVERIFY(waitUntil([&] { return !home.driver().find("contactNameField"); }));
            QCOMPARE(home.providers.all.nicknames.hasNickname(m_boris), !name.startsWith(u' '));        // their own name is none
        }
    }

    // Else the keys that renamed a chat would hide it the next time.
    void theMenuBeginsAtItsTopAgain()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        for (int i = 0; i < 2; ++i) {
            home.driver().click(u"chat%1"_s.arg(m_chat), Qt::RightButton);
            home.driver().item("renameChatItem");
            home.driver().press(Qt::Key_Down);
            home.driver().press(Qt::Key_Down);
            home.driver().press(Qt::Key_Return);
            home.driver().item("contactNameField");
            home.driver().press(Qt::Key_Escape);
            QVERIFY(waitUntil([&] { return !home.driver().find("contactNameField"); }));
        }
    }

    void aChatMayGoBelowItsMenu()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        QVERIFY(waitUntil([&] { return m_service->channels(m_anna).contains(u"private-chat.%1"_s.arg(m_chat)); }));
        home.driver().click(u"chat%1"_s.arg(m_chat), Qt::RightButton);
        home.driver().item("deleteChatItem");
        m_service->call(m_boris, "DELETE", u"/chats/%1?for_all=1"_s.arg(m_chat));
        QVERIFY(waitUntil([&] { return !home.list().getChat(m_chat); }));
        home.driver().click("deleteChatItem");
        pass(300);
        QVERIFY(!home.driver().find("deleteChatDialog"));
    }

    // Another channel has the same name.
    void leavesTheChannelOfTheChat()
    {
        const auto [channel, chat] = m_service->with([&](standin::World &world) {
            std::pair<standin::Id, standin::Id> last;
            for (int i = 0; i < 2; ++i) {
                last.first = world.channels->add(u"Новости"_s, "news", {}, "");
                last.second = world.chats.rbegin()->first;
                world.channels->subscribe(last.first, m_anna);
                world.channels->post(last.first, u"Дождь"_s, {}, {});
            }
            return last;
        });
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        choose(home, chat, u"delete"_s);
        home.driver().click("leaveChannel");
        QVERIFY(waitUntil([&] { return !home.list().getChat(chat); }));
        const auto left = m_service->requests("DELETE", "/news/channels/*/subscribe");
        QCOMPARE(left.size(), 1);
        QCOMPARE(left[0].path, u"/news/channels/%1/subscribe"_s.arg(channel));
    }

    void clears()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        choose(home, m_chat, u"clear"_s);
        home.driver().click("clearForMeButton");
        QVERIFY(waitUntil([&] { return !home.list().getChat(m_chat)->lastMessage; }));
        choose(home, m_chat, u"pin"_s);
        QVERIFY(waitUntil([&] { return home.list().isChatPinned(m_chat); }));
        choose(home, m_chat, u"hide"_s);
        QVERIFY(waitUntil([&] { return !home.rowOf(m_chat); }));
        home.driver().click("sidebarSearch");
        home.driver().type(u"борис"_s);
        home.driver().click(u"foundChat%1"_s.arg(m_chat), Qt::RightButton);
        home.driver().item("unhideChatItem");
        pass(250);
        home.driver().picture("hidden-chat-menu");
        home.driver().click("unhideChatItem");
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return home.rowOf(m_chat); }));
    }
};

QTEST_MAIN(ChatActionsTest)
#include "chat_actions_test.moc"
