#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"
#include "service/samples/sample_world.h"
#include "service/world/world.h"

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
        standin::addSampleWorld(m_service);
        m_anna = m_service.with([](standin::World &world) {
            const auto isAnna = [](const auto &user) { return user.second.email == "anna@example.org"; };
            return std::find_if(world.users.begin(), world.users.end(), isAnna)->first;
        });
    }

    void sampleChats_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<QString>("locale");
        QTest::newRow("narrow-dark-ru") << QSize(380, 500) << true << "ru";
        QTest::newRow("narrow-light-en") << QSize(380, 500) << false << "en";
        QTest::newRow("usual-dark-en") << QSize(900, 640) << true << "en";
        QTest::newRow("usual-light-ru") << QSize(900, 640) << false << "ru";
        QTest::newRow("wide-dark-ru") << QSize(1600, 1000) << true << "ru";
        QTest::newRow("wide-light-en") << QSize(1600, 1000) << false << "en";
    }

    void sampleChats()
    {
        QFETCH(QSize, size);
        QFETCH(bool, isDark);
        QFETCH(QString, locale);
        HomeWindow home(m_service, m_anna, size);
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.stage.look.localeProvider.setLocale(locale);
        home.openAndLoad();
        QList<ChatPtr> chats = home.list().chats();
        chats.removeOne(home.list().selfChat());
        for (int i = 0; i < qMin(4, chats.size()); ++i) {
            home.driver().click(QStringLiteral("chat%1").arg(chats[i]->id));
            QTest::qWait(1200);                             // messages come and go where they belong
            home.driver().picture(QStringLiteral("chat-%1-%2").arg(QLatin1String(QTest::currentDataTag())).arg(i));
            if (size.width() < 600)
                QMetaObject::invokeMethod(&home.driver().item("chatScreen"), "back");
        }
    }
};

QTEST_MAIN(ChatPicturesTest)
#include "chat_pictures_test.moc"
