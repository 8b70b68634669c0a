#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"

// An open chat in the program's signed-in screen, used like a person would.
class ChatScreenTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;
    standin::Id m_chat = 0;

    static ChatScreenItem &screenOf(HomeWindow &home) { return static_cast<ChatScreenItem &>(home.driver().item("chatScreen")); }
    static QString lastText(HomeWindow &home)
    {
        const MessageList &messages = screenOf(home).list()->displayed().messages();
        return messages.isEmpty() ? QString() : messages.last()->text;
    }
    void openChat(HomeWindow &home, standin::Id chat)
    {
        home.driver().click(QStringLiteral("chat%1").arg(chat));
        QVERIFY(waitUntil([&] { return screenOf(home).list()->isRevealed(); }));
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(QStringLiteral("Анна"));
        m_boris = m_service->addUser(QStringLiteral("Борис"));
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, QStringLiteral("Привет!"));
    }

    void peopleWriteToEachOther()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        openChat(home, m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "Привет!"; }));

        home.driver().click("composerInput");
        home.driver().type("Как дела?");
        home.driver().press(Qt::Key_Return);
        QCOMPARE(lastText(home), "Как дела?");              // at once
        QVERIFY(waitUntil([&] { return screenOf(home).list()->displayed().messages().last()->id > 0; }));
        QCOMPARE(home.driver().item("composerInput").property("text").toString(), "");

        m_service->write(m_boris, m_chat, QStringLiteral("Хорошо"));
        QVERIFY(waitUntil([&] { return lastText(home) == "Хорошо"; }));
        QTest::qWait(800);
        home.driver().picture("chat-screen");
    }
};

QTEST_MAIN(ChatScreenTest)
#include "chat_screen_test.moc"
