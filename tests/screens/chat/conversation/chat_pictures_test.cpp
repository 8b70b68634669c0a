#include "providers/chat/list/chat_list.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"
#include "screens/home/sample_chats.h"

// Keeps pictures of open chats, to be looked at.
class ChatPicturesTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0;                                 // of the sample world

private slots:
    void initTestCase()
    {
        m_service.start();
        m_anna = addSampleChats(m_service);
    }

    void sampleChats_data()
    {
        WindowLook::addRows();
        QTest::newRow("wide-dark-ru") << WindowLook{{1600, 1000}};
    }

    void sampleChats()
    {
        HomeWindow home(m_service, m_anna, WindowLook::ofRow());
        home.openAndLoad();
        QList<ChatPtr> chats = home.list().chats();
        chats.removeOne(home.list().selfChat());
        const bool isNarrow = home.stage.window->width() < 600;
        for (int i = 0; i < (isNarrow ? 3 : 4); ++i) {      // there the fourth lies below the buttons
            home.openChat(chats[i]->id);
            pass(500);                                      // messages come and go where they belong
            home.driver().picture(QStringLiteral("chat-%1-%2").arg(QLatin1String(QTest::currentDataTag())).arg(i));
            if (isNarrow)
                QMetaObject::invokeMethod(&home.driver().item("chatScreen"), "back");
        }
    }

    void placesToWrite_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }

    void placesToWrite()
    {
        QFETCH(bool, isDark);
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис"), clara = service.addUser("Clara");
        const standin::Id group = service.group("Соседи", boris, {anna, clara});
        const standin::Id hello = service.write(clara, group, "Кто-нибудь видел моего кота? Рыжий, отзывается на Персика");
        const standin::Id chat = service.personalChat(anna, boris);
        service.write(boris, chat, "Привет");
        HomeWindow home(service, anna, {900, 560});
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.openAndLoad();
        const auto picture = [&](const char *name) {
            pass(700);
            home.driver().picture(QStringLiteral("write-%1-%2").arg(QLatin1String(QTest::currentDataTag()), QLatin1String(name)));
        };
        home.driver().click(QStringLiteral("chat%1").arg(group));
        home.driver().item(QStringLiteral("bubble%1").arg(hello));
        pass(700);                                          // the list has come
        home.driver().click(QStringLiteral("bubble%1").arg(hello), Qt::RightButton);
        picture("menu");
        home.driver().click("answerItem");
        home.driver().type("Кажется, он сидел вчера у третьего подъезда и очень внимательно смотрел на голубей. Если увижу ещё раз, сразу "
                           "позвоню, а пока спрошу у соседей сверху");
        picture("answer");
        home.driver().press(Qt::Key_Return);
        picture("answered");
        service.call(boris, "POST", QStringLiteral("/chats/%1/members/%2/mute").arg(group).arg(anna));
        home.driver().item("plateText");
        picture("muted");
        home.driver().click("senderName");
        pass(700);
        picture("over-group");
        home.stage.look.navigator.pop();
        QVERIFY(waitUntil([&] { return home.stage.look.navigator.pages()->rowCount() == 0; }));
        home.driver().click(QStringLiteral("chat%1").arg(chat));
        resultOf(home.security.setChatPin(chat, "1234"));
        home.security.lockChatSession(chat);
        picture("locked");
    }
};

QTEST_MAIN(ChatPicturesTest)
#include "chat_pictures_test.moc"
