#include "home_window.h"
#include "screens/home/directory/followed_channels.h"
#include "service/domains/channels.h"
#include "services/news/news_service.h"
#include "services/transport/api_service.h"

using namespace Qt::StringLiterals;

// People and channels beyond the user's own.
class DirectoryTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_channel = 0;

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        m_boris = m_service->addUser(u"Варвара Ильинична"_s);
        m_vera = m_service->addUser(u"Вартан"_s);
        m_service->makeContacts(m_anna, m_boris);
        m_channel = m_service->with([](standin::World &world) {
            const standin::Id id = world.channels->add(u"Варенье и пироги"_s, "jam", u"Рецепты на каждый день недели, и ещё немного о том, что растёт в саду"_s, "");
            world.channels->add(u"Прогнозы"_s, "weather", {}, "");
            return id;
        });
    }
    void cleanup() { m_service.reset(); }

    void findsPeople_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }
    void findsPeople()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        QFETCH(bool, isDark);
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.openAndLoad();
        pass(200);
        home.driver().picture(u"sidebar-foot-%1"_s.arg(QTest::currentDataTag()));
        home.driver().click("plusButton");
        home.driver().click("searchPeopleItem");
        home.driver().item("peopleSearchField");
        home.driver().type(u"вар"_s);
        home.driver().item(u"person%1"_s.arg(m_boris));
        QVERIFY(!home.driver().find(u"person%1"_s.arg(m_vera)));            // nobody was asked yet
        home.driver().item(u"person%1"_s.arg(m_vera));
        home.driver().item(u"channel_row_%1"_s.arg(m_channel));
        pass(200);
        home.driver().picture(u"people-search-%1"_s.arg(QTest::currentDataTag()));
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        QVERIFY(waitUntil([&] { return home.driver().item(u"subscribe%1"_s.arg(m_channel)).property("isSubscribed").toBool(); }));
        home.driver().click(u"channel_row_%1"_s.arg(m_channel));
        home.driver().item("chatScreen");
        QVERIFY(waitUntil([&] { return !home.driver().find("searchPeopleDialog"); }));

        home.driver().click("sidebarSearch");
        home.driver().type(u"qq"_s);
        home.driver().item("nothingFound");
        home.driver().click("plusButton");
        home.driver().click("searchPeopleItem");
        home.driver().item("peopleSearchField");
        home.driver().type(u"вар"_s);
        home.driver().item(u"writeTo%1"_s.arg(m_vera));
        QVERIFY(!home.driver().find(u"foundPerson%1"_s.arg(m_vera)));       // the sidebar looks for somebody else
        home.driver().click(u"writeTo%1"_s.arg(m_vera));
        const standin::Id chat = m_service->personalChat(m_anna, m_vera);
        QVERIFY(waitUntil([&] { return home.account.chats().session().activeChatId == chat; }));
        QVERIFY(waitUntil([&] { return !home.driver().find("searchPeopleDialog"); }));
    }

    void aChatThatCantBeOpenedIsTold()
    {
        m_service->with([&](standin::World &world) { world.user(m_vera).zid = "000000"; });
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        m_service->on("POST", "/chats").answer(500);
        home.driver().click("channelsButton");
        home.driver().click("channelWishes");
        QTRY_COMPARE(home.stage.toast(), home.stage.look.texts.get<"couldNotOpenChat">());
    }

    void anIllServiceHasNotFoundNobody()
    {
        m_service->on("GET", "/users/search").answer(503);
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        home.driver().click("plusButton");
        home.driver().click("searchPeopleItem");
        home.driver().item("peopleSearchField");
        home.driver().type(u"qq"_s);
        QTRY_COMPARE(home.driver().item("peopleSearchHint").property("text").toString(), home.stage.look.texts.get<"searchDoesNotAnswer">());
        pass(200);
        home.driver().picture("people-search-ill");
    }

    void tabBringsChannelsIntoSight()
    {
        m_service->with([](standin::World &world) {
            for (int i = 0; i < 14; ++i)
                world.channels->add(u"Канал %1"_s.arg(i), u"channel%1"_s.arg(i), {});
        });
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        home.driver().click("channelsButton");
        home.driver().item(u"subscribe%1"_s.arg(m_channel));
        const auto area = [](const QQuickItem *item) { return item->mapRectToScene(item->boundingRect()); };
        for (int i = 0; i < 12; ++i) {
            home.driver().press(Qt::Key_Tab);
            pass(50);                                       // the next rows are made
            const QQuickItem *button = home.stage.window->activeFocusItem(), *list = button;
            QVERIFY(button->objectName().startsWith("subscribe"));
            while (!list->inherits("QQuickListView"))
                list = list->parentItem();
            QVERIFY(area(list).adjusted(-1, -1, 1, 1).contains(area(button)));
        }
    }

    // From the chat list, or on another device.
    void whatWasLeftElsewhereIsFollowedNoMore()
    {
        FollowedChannels followed;
        NewsChannel channel;
        channel.id = m_channel;
        for (const bool isSubscribed : {true, false}) {
            channel.isSubscribed = isSubscribed;
            followed.learn({channel}, followed.moment());
            QCOMPARE(followed.ids().contains(m_channel), isSubscribed);
        }
    }

    // The answer was given before the user left the channel.
    void aLateAnswerFollowsNoChannel()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        m_service->with([&](standin::World &world) { world.channels->subscribe(m_channel, m_anna); });
        home.openAndLoad();
        home.driver().click("channelsButton");
        const auto isFollowed = [&] { return home.driver().item(u"subscribe%1"_s.arg(m_channel)).property("isSubscribed").toBool(); };
        QVERIFY(isFollowed());
        standin::Rule &late = m_service->on("GET", "/news/channels/search").once().afterActing().hold();
        home.driver().click("channelSearchField");
        home.driver().type(u"в"_s);
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        late.release();
        pass(300);
        QVERIFY(!isFollowed());
    }

    // Whatever takes longer on its way
    void theLastChoiceOfAChannelCounts()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        home.driver().click("channelsButton");
        standin::Rule &slow = m_service->on("POST", "/news/channels/*/subscribe").once().hold();
        const QPointF sign = home.driver().placeOf(u"subscribe%1"_s.arg(m_channel));
        home.driver().clickAt(sign);
        home.driver().clickAgainAt(sign);                   // a double click is one choice
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        pass(200);
        slow.release();
        QVERIFY(waitUntil([&] { return m_service->requests("DELETE", "/news/channels/*/subscribe").size() == 1; }));
        QVERIFY(waitUntil([&] {
            return m_service->with([&](standin::World &world) {
                return std::none_of(world.chats.begin(), world.chats.end(), [&](const auto &chat) { return chat.second.type == u"channel"_s && chat.second.member(m_anna); });
            });
        }));
        QVERIFY(!home.driver().item(u"subscribe%1"_s.arg(m_channel)).property("isSubscribed").toBool());
    }

    void aChoiceIsMadeForOneAccount()
    {
        TestAccount anna(*m_service, m_anna);
        NewsService news(anna.engine->api);
        FollowedChannels followed;
        standin::Rule &slow = m_service->on("POST", "/news/channels/*/subscribe").once().hold();
        auto choice = followed.toggle(news, m_channel);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        anna.engine->api.accountChanged();
        slow.release();
        QVERIFY(!resultOf(std::move(choice)));
        QCOMPARE(m_service->requests("POST", "/news/channels/*/subscribe").size(), 1);
    }

    void aLostAnswerIsNoRefusal()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        home.driver().click("channelsButton");
        m_service->on("POST", "/news/channels/*/subscribe").once().dropAnswer();
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        QVERIFY(waitUntil([&] { return m_service->requests("PUT", "/news/channels/*/mute").size() == 1; }));
        pass(300);
        QVERIFY(home.driver().item(u"subscribe%1"_s.arg(m_channel)).property("isSubscribed").toBool());
        QCOMPARE(home.stage.toast(), QString());
    }

    void followsChannels()
    {
        HomeWindow home(*m_service, m_anna, {900, 640});
        home.openAndLoad();
        home.driver().click("channelsButton");
        home.driver().item(u"channel_row_%1"_s.arg(m_channel));
        pass(300);
        home.driver().picture("channels");
        m_service->on("POST", "/news/channels/*/subscribe").once().answer(500);
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        home.driver().item("toastText");
        m_service->on("PUT", "/news/channels/*/mute").times(2).answer(500);
        home.driver().click(u"subscribe%1"_s.arg(m_channel));
        QVERIFY(waitUntil([&] { return m_service->requests("PUT", "/news/channels/*/mute").size() == 3; }));
        QVERIFY(waitUntil([&] { return std::any_of(home.list().table().rows().begin(), home.list().table().rows().end(), [](const ChatPtr &chat) { return chat->isChannel(); }); }));
        home.driver().click("channelSearchField");
        home.driver().type(u"qq"_s);
        home.driver().item("noChannels");
        home.driver().click("channelWishes");
        QVERIFY(waitUntil([&] { return home.stage.clipboard.text() == u"000000"_s; }));
    }
};

QTEST_MAIN(DirectoryTest)
#include "directory_test.moc"
