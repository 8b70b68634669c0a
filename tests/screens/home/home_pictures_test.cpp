#include "home_window.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/presence_tracker.h"
#include "sample_chats.h"
#include "service/domains/files.h"
#include "service/domains/stickers.h"
#include "service/samples/picture.h"

// Keeps pictures of the signed-in screen, to be looked at.
class HomePicturesTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0;                                 // of the sample world

    static void picture(HomeWindow &home, const QString &name)
    {
        pass(700);                                          // pictures come, colours and rows arrive
        QVERIFY(!home.driver().picture(QStringLiteral("home-") + name).isNull());
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        m_anna = addSampleChats(m_service);
    }

    void sampleChats_data()
    {
        WindowLook::addRows();
        QTest::newRow("wide-light-en") << WindowLook{{1600, 1000}, false, false};
    }

    void sampleChats()
    {
        HomeWindow home(m_service, m_anna, WindowLook::ofRow());
        home.openAndLoad();
        picture(home, QLatin1String(QTest::currentDataTag()));
    }

    void everyMark_data()
    {
        WindowLook::addTwoRows({1000, 980});
    }

    void everyMark()
    {
        const standin::Id me = m_service.addUser("Анна");
        const auto person = [&](const QString &name, const QString &text, bool isMine = false) {
            const standin::Id other = m_service.addUser(name), chat = m_service.personalChat(me, other);
            m_service.makeContacts(me, other);
            m_service.setOnline(other, name.size() % 3 == 0);
            m_service.write(isMine ? me : other, chat, text);
            m_service.call(me, "POST", QString("/chats/%1/read").arg(chat));
            return chat;
        };
        const standin::Id failed = person("Failed", "this one did not arrive", true);
        const standin::Id sending = person("Sending", "on its way", true);
        const standin::Id sent = person("Sent", "hello", true);
        const QString sticker = m_service.with([](standin::World &world) {
            return world.stickers->path(world.stickers->addPack("Знаки", "marks", "static", 1), 0);
        });
        m_service.write(me, sent, {}, {{"type", "sticker"}, {"sticker_path", sticker}});
        const standin::Id reactions = person("Reactions", "look what I found");
        const standin::Id deleted = person("Deleted", "bye");
        const standin::Id blocked = person("Blocked", "let me in");
        const standin::Id locked = person("Locked", "secret");
        const standin::Id unlocked = person("Unlocked", "no secret");
        const standin::Id birthday = person("Birthday of somebody with quite a long name", "thank you all so much! 🎉🎂");
        const standin::Id pinned = person("Pinned", "важное");

        HomeWindow home(m_service, me, WindowLook::ofRow());
        home.openAndLoad();
        for (const standin::Id chat : {locked, unlocked})
            resultOf(home.security.setChatPin(chat, "1234"));
        home.security.lockChatSession(locked);
        resultOf(home.security.verifyChatPin(unlocked, "1234"));
        resultOf(home.list().togglePinChat(pinned));
        const auto change = [&](standin::Id chat, auto field) {
            home.list().patchChat(chat, [&](Chat chat) {
                field(chat);
                return chat;
            });
        };
        const auto partner = [&](Chat &chat) -> User & { return chat.members[chat.members[0].id == me]; };
        change(failed, [](Chat &chat) { chat.lastMessage->status = MessageStatus::failed; });
        change(sending, [](Chat &chat) { chat.lastMessage->status = MessageStatus::sending; });
        change(sent, [](Chat &chat) { chat.isMuted = true; });
        change(reactions, [](Chat &chat) { chat.unseenReactionsCount = 1, chat.unreadCount = 12; });
        change(deleted, [&](Chat &chat) { partner(chat).isDeleted = true; });
        change(blocked, [](Chat &chat) { chat.isBlocked = true; });
        change(birthday, [&](Chat &chat) { partner(chat).birthDate = QDate::currentDate().addYears(-30), chat.isMuted = true; });
        home.account.chats().notify();
        home.account.chats().presence().setSmart(2, true);
        home.driver().click(QStringLiteral("chat%1").arg(unlocked));
        picture(home, QStringLiteral("marks-") + QLatin1String(QTest::currentDataTag()));
        home.account.preferences.setDouble("desktop_sidebar_width_v1", 72);
        home.close();
        home.openAndLoad();
        pass(100);
        QTest::mouseMove(home.stage.window.get(), {30, 250});           // the name of the chat there shows
        picture(home, QStringLiteral("collapsed-") + QLatin1String(QTest::currentDataTag()));
    }

    void manyChats_data()
    {
        WindowLook::addTwoRows({380, 500}, QSize(900, 640));
    }

    void manyChats()
    {
        const standin::Id me = m_service.addUser("Анна");
        for (int i = 0; i < 300; ++i) {
            const standin::Id person = m_service.addUser(QString("%1 Александра Константинопольская-Задунайская").arg(i));
            m_service.with([&](standin::World &world) {
                world.user(person).avatar = world.files->add({"avatar.png", "image/png", standin::badge(i, 160)}, "avatars").path;
            });
            m_service.write(person, m_service.personalChat(me, person),
                            "Длинное сообщение, которое не помещается ни в одну строку, ни в две, и кончается многоточием");
        }
        HomeWindow home(m_service, me, WindowLook::ofRow());
        home.openAndLoad();
        QQuickItem &list = home.driver().item("chatList");
        const auto hasPictures = [&] {
            const auto items = home.screen().findChildren<QQuickItem *>();
            return std::none_of(items.begin(), items.end(), [](const QQuickItem *item) {
                return item->inherits("QQuickImage") && item->isVisible() && item->property("status").toInt() == 2;          // loading
            });
        };
        const auto scrollTo = [&](qreal y) {
            list.setProperty("contentY", y);
            home.stage.window->grabWindow();
        };
        const qreal end = list.property("contentHeight").toDouble() - list.height();
        for (qreal y = 0; y < end; y += 300) {
            scrollTo(y);
            QVERIFY(waitUntil(hasPictures));
        }
        for (qreal y = end; y > 0; y -= 300) {              // what was seen once is there in the same frame
            scrollTo(y);
            QVERIFY(hasPictures());
        }
        scrollTo(5000);
        picture(home, QLatin1String("many-") + QLatin1String(QTest::currentDataTag()));
        m_service.stop();
        scrollTo(end);
        picture(home, QLatin1String("offline-") + QLatin1String(QTest::currentDataTag()));
        m_service.start();
    }

    void noChats()
    {
        HomeWindow home(m_service, m_service.addUser({}), WindowLook());
        home.openAndLoad();
        picture(home, "empty");
    }
};

QTEST_MAIN(HomePicturesTest)
#include "home_pictures_test.moc"
