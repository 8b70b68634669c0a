#include "home_window.h"
#include "kit/window/gallery.h"
#include "sample_chats.h"
#include "service/domains/channels.h"

using namespace Qt::StringLiterals;

// Keeps pictures of what opens from the list of chats, to be looked at.
class HomeGalleryTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0, m_chat = 0, m_feed = 0;
    std::unique_ptr<HomeWindow> m_home;

    void keep(const QString &name) { keepEveryLook(m_home->stage, name); }
    void showPopup(const QString &popup, const QVariantMap &properties = {})
    {
        m_home->stage.look.navigator.showPopup(popup, properties);
        pass(300);
    }
    // From the menu of a chat
    void ask(standin::Id chat, const QString &item, const QString &name)
    {
        m_home->driver().click(u"chat%1"_s.arg(chat), Qt::RightButton);
        m_home->driver().click(item);
        pass(300);
        keep(name);
        m_home->driver().press(Qt::Key_Escape);
        pass(300);
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        m_anna = m_service.addUser(u"Анна"_s);
        const standin::Id boris = m_service.addUser(u"Вартан Константинопольский-Задунайский"_s), vera = m_service.addUser(u"Варвара"_s);
        m_chat = m_service.personalChat(m_anna, boris);
        m_service.write(boris, m_chat, u"Купи, пожалуйста, варенье: вишнёвое или малиновое, какое будет"_s);
        m_service.makeContacts(m_anna, vera);
        m_service.write(boris, m_service.group(u"Варенье и пироги"_s, boris, {m_anna}), u"Кто что печёт?"_s);
        m_service.with([&](standin::World &world) {
            const standin::Id channel = world.channels->add(u"Вареники"_s, "food", u"Рецепты на каждый день недели, и ещё немного о том, что растёт в саду"_s, "");
            m_feed = world.chats.rbegin()->first;
            world.channels->subscribe(channel, m_anna);
            world.channels->post(channel, u"С вишней"_s, {}, {});
            world.channels->add(u"Варшава"_s, "warsaw", {}, "");
        });
    }
    void init()
    {
        m_home = std::make_unique<HomeWindow>(m_service, m_anna);
        m_home->openAndLoad();
    }
    void cleanup() { m_home.reset(); }

    void questions()
    {
        m_home->driver().item(u"chat%1"_s.arg(m_chat));
        ask(m_chat, u"renameChatItem"_s, u"rename"_s);
        ask(m_chat, u"clearChatItem"_s, u"clear-chat"_s);
        ask(m_chat, u"deleteChatItem"_s, u"delete-chat"_s);
        ask(m_feed, u"deleteChatItem"_s, u"delete-channel"_s);
        keepEveryLook(m_home->stage, u"chat-menu"_s, [this] {
            m_home->driver().click(u"chat%1"_s.arg(m_chat), Qt::RightButton);
            m_home->driver().item("renameChatItem");
        });
    }

    void search()
    {
        m_home->driver().click(u"chat%1"_s.arg(m_chat));                    // its messages are stored then
        m_home->driver().item("chatScreen");
        pass(300);
        QMetaObject::invokeMethod(&m_home->driver().item("chatScreen"), "back");
        m_home->driver().click("sidebarSearch");
        m_home->driver().type(u"вар"_s);
        QVERIFY(waitUntil([&] { return m_home->driver().item("foundRows").property("count").toInt() > 8; }));
        pass(400);
        keep(u"search"_s);
    }

    void directories()
    {
        showPopup(u"SearchPeopleDialog"_s);
        keep(u"people-search-empty"_s);
        m_home->driver().click("peopleSearchField");
        m_home->driver().type(u"вар"_s);
        pass(1200);
        keep(u"people-search"_s);
        m_home->driver().press(Qt::Key_Escape);
        pass(300);
        showPopup(u"ChannelsBrowserDialog"_s);
        keep(u"channels"_s);
    }

    void phones_data()
    {
        QTest::addColumn<QString>("popup");
        for (const char *popup : {"PhoneNumberDialog", "PhoneVerifyDialog", "PhoneCodeDialog", "PhoneBoundDialog"})
            QTest::newRow(popup) << popup;
    }
    void phones()
    {
        QFETCH(QString, popup);
        showPopup(popup, popup == u"PhoneNumberDialog"_s ? QVariantMap() : QVariantMap{{u"phone"_s, u"+79123456789"_s}});
        keep(popup);
    }
};

QTEST_MAIN(HomeGalleryTest)
#include "home_gallery_test.moc"
