#include "home_window.h"

#include "kit/manual_clock.h"
#include "providers/chat/list/chat_list.h"
#include "screens/home/sidebar/sidebar_width.h"
#include "service/world/world.h"

using namespace std::chrono_literals;

// The signed-in screen, used like a person would.
class HomeTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;

    QList<standin::Id> addGroups(int count)                 // the last one stands first
    {
        QList<standin::Id> groups;
        for (int i = 0; i < count; ++i) {
            groups.append(m_service->group(QStringLiteral("Group %1").arg(i), m_boris, {m_anna}));
            m_service->write(m_anna, groups.last(), QStringLiteral("hello"));
        }
        return groups;
    }

    static void resize(HomeWindow &home, int width)
    {
        home.stage.window->resize(width, 640);
        QVERIFY(waitUntil([&] { return qRound(home.screen().width()) == width; }));
    }
    static qint64 shownChat(const QQuickItem &conversation) { return conversation.property("record").value<ChatPtr>()->id; }
    static void giveConversation(HomeWindow &home)
    {
        QFile file(home.stage.folder.filePath("Conversation.qml"));
        QVERIFY(file.open(QFile::WriteOnly));
        file.write("import QtQuick\n"
                   "Item { objectName: 'conversation'; property var record; property var targetMessageId; property var isFromNotification; property var textScale\n"
                   "property bool canGoBack; signal back(); property int clicks: 0\n"
                   "MouseArea { anchors.fill: parent; onClicked: ++parent.clicks } }");
        file.close();
        QObject *screen = home.screen().property("item").value<QObject *>();
        screen->setProperty("conversation", QUrl::fromLocalFile(file.fileName()));
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(QStringLiteral("Анна"));
        m_boris = m_service->addUser(QStringLiteral("Борис"));
    }

    void chatsTravelWhileTheListIsScrolled()
    {
        const QList<standin::Id> groups = addGroups(30);
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        QQuickItem &list = home.driver().item("chatList");
        QVERIFY(waitUntil([&] { return home.rowOf(groups[29]) && home.rowOf(groups[25]); }));
        const qreal pitch = home.rowOf(groups[28])->y() - home.rowOf(groups[29])->y();
        const qreal before = home.rowOf(groups[26])->y();

        m_service->write(m_boris, groups[26], QStringLiteral("news"));        // from the fourth place to the first
        qreal highest = before;
        QVERIFY(waitUntil([&] {
            highest = home.rowOf(groups[26])->y();
            return highest < before;
        }));
        QVERIFY(highest > home.rowOf(groups[29])->y() - 2 * pitch && highest > 5);      // on its way
        for (int y = 0; y < 900; y += 30) {
            if (y % 300 == 0)
                m_service->write(m_boris, groups[y / 300], QStringLiteral("from far below"));
            list.setProperty("contentY", y);
            pass(16);
        }
        pass(600);                                          // all have arrived

        QList<ChatPtr> chats = home.list().chats();
        chats.removeOne(home.list().selfChat());
        QCOMPARE(chats.first()->id, groups[2]);
        int seen = 0;
        for (int i = 0; i < chats.size(); ++i) {
            const qreal top = 4 + i * 78.5 - list.property("contentY").toDouble();
            if (top <= -78 || top >= list.height())
                continue;
            const QQuickItem *row = home.rowOf(chats[i]->id);
            QVERIFY(row && qAbs(row->mapToItem(&list, QPointF()).y() - top) <= 0.5);
            ++seen;
        }
        QVERIFY(seen > 5);
    }

    void storedChatsShowWithoutTheService()
    {
        const standin::Id group = addGroups(1).first();
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        home.close();
        m_service->stop();
        resultOf(home.account.engine->chats.reset(false));
        home.open();
        pass(1000);
        QVERIFY(home.rowOf(group));
    }

    void saysWhenThereIsNoChat()
    {
        standin::Rule &answer = m_service->on("GET", "/chats").hold();
        HomeWindow home(*m_service, m_anna);
        home.open();
        bool wasSaidTooSoon = false;
        QVERIFY(waitUntil([&] {
            wasSaidTooSoon |= home.driver().find("noChats") != nullptr;
            return home.driver().find("chatsLoading");
        }));
        QVERIFY(!wasSaidTooSoon);
        QVERIFY(waitUntil([&] { return answer.waiting() > 0; }));
        answer.remove();
        answer.release();
        home.driver().item("noChats");
        QVERIFY(!home.driver().find("chatsLoading"));
    }

    void onlyANotificationLeadsAwayFromWhereOneWasReading()
    {
        const standin::Id group = addGroups(1).first();
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        giveConversation(home);
        ChatProvider &chats = home.account.chats();
        const auto isFromNotification = [&] { return home.driver().item("conversation").property("isFromNotification").toBool(); };
        emit chats.openChatRequested(*home.list().getChat(group), 0);
        QVERIFY(!isFromNotification());
        emit chats.openChatRequested(*home.list().getChat(group), 1, true);
        QVERIFY(isFromNotification());
    }

    void aNarrowWindowShowsOneOfTheTwo()
    {
        const standin::Id group = addGroups(1).first();
        HomeWindow home(*m_service, m_anna, {600, 640});
        home.openAndLoad();
        giveConversation(home);
        home.driver().click(QStringLiteral("chat%1").arg(group));
        const QQuickItem &wide = home.driver().item("conversation");
        QCOMPARE(shownChat(wide), group);
        QCOMPARE(wide.property("canGoBack").toBool(), false);
        QVERIFY(home.driver().find("sidebar"));
        home.driver().click("sidebarSearch");
        const QQuickItem &search = home.driver().item("sidebarSearch");

        resize(home, 599);
        QVERIFY(!search.hasActiveFocus());
        QQuickItem &narrow = home.driver().item("conversation");
        QCOMPARE(narrow.width(), 599.0);
        QCOMPARE(narrow.property("canGoBack").toBool(), true);
        QVERIFY(!home.driver().find("sidebar"));
        QMetaObject::invokeMethod(&narrow, "back");
        QCOMPARE(home.driver().item("sidebar").width(), 599.0);
        QVERIFY(!home.driver().find("conversation"));

        const QPointF row = home.driver().placeOf(QStringLiteral("chat%1").arg(group));
        home.driver().clickAt(row);
        home.driver().clickAgainAt(row);
        const QQuickItem &opened = home.driver().item("conversation");
        QCOMPARE(opened.property("clicks").toInt(), 0);
        pass(1000);
        home.driver().clickAt(row);
        QCOMPARE(opened.property("clicks").toInt(), 1);
    }

    void anOpenChatThatIsDeletedCloses()
    {
        const QList<standin::Id> groups = addGroups(2);
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        giveConversation(home);
        home.driver().click(QStringLiteral("chat%1").arg(groups[0]));
        home.driver().item("conversation");
        resultOf(home.list().deleteChat(groups[1]));
        pass(50);
        QVERIFY(home.driver().find("conversation"));
        resultOf(home.list().deleteChat(groups[0]));
        QVERIFY(waitUntil([&] { return !home.driver().find("conversation"); }));

        home.driver().click("selfChat");                    // isn't listed, and stays
        pass(50);
        QCOMPARE(shownChat(home.driver().item("conversation")), home.list().selfChat()->id);
    }

    void hiddenChatsShowUntilTheWindowGoes_data()
    {
        QTest::addColumn<QString>("held");
        QTest::newRow("the own name is held") << "ownName";
        QTest::newRow("the state of the connection is held") << "connectionStatus";
    }
    void hiddenChatsShowUntilTheWindowGoes()
    {
        QFETCH(QString, held);
        const standin::Id group = addGroups(1).first();
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        resultOf(home.list().hideChat(group));
        QVERIFY(waitUntil([&] { return !home.rowOf(group); }));
        const QQuickItem &name = home.driver().item(held);
        const auto hold = [&] {
            const QPoint place = name.mapToScene({20, name.height() / 2}).toPoint();      // left of the status button
            QTest::mousePress(home.stage.window.get(), Qt::LeftButton, {}, place);
            QTest::qWait(1000);                             // Qt counts this by the machine's clock
            QCoreApplication::processEvents();
            QTest::mouseRelease(home.stage.window.get(), Qt::LeftButton, {}, place);
        };
        hold();
        QVERIFY(waitUntil([&] { return home.rowOf(group); }));
        home.stage.window->hide();
        home.stage.window->show();
        QVERIFY(waitUntil([&] { return !home.rowOf(group); }));
        home.settings.setHiddenChatsRevealMode("shake");
        hold();
        QVERIFY(!home.rowOf(group));
    }

    void aClickOnTheOwnNameCopiesTheLink()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        home.driver().clickAt(home.driver().item("ownName").mapToScene({20, 22}));      // left of the status button
        const QVariantMap *toast = nullptr;
        QTRY_VERIFY((toast = home.stage.look.toast.toasts()->last()));
        QVERIFY(!home.stage.clipboard.text().isEmpty());
        QCOMPARE(toast->value("message").toString(), home.stage.clipboard.text());
    }

    void theProgramLocksWhenItHasAPin()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        QVERIFY(!home.driver().find("lockButton"));
        resultOf(home.security.setPin("1234"));
        home.driver().click("lockButton");
        QVERIFY(home.security.isLocked());
    }

    void theOwnNameKeepsItsRoom_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<bool>("hasAllButtons");
        QTest::newRow("narrowest") << 220 << false;
        QTest::newRow("narrowest-full") << 220 << true;
        QTest::newRow("usual-full") << 280 << true;
    }

    void theOwnNameKeepsItsRoom()
    {
        QFETCH(int, width);
        QFETCH(bool, hasAllButtons);
        m_service->with([&](standin::World &world) { world.user(m_anna).isSearchable = !hasAllButtons; });
        HomeWindow home(*m_service, m_anna);
        if (hasAllButtons)
            resultOf(home.security.setPin("1234"));
        home.openAndLoad();
        SidebarWidth &sidebar = *home.driver().item("sidebar").property("home").value<QObject *>()->property("sidebar").value<SidebarWidth *>();
        sidebar.drag(width, 0);
        QTRY_VERIFY(home.driver().item("ownName").width() >= 76);
        home.driver().picture(QString("header-") + QTest::currentDataTag());
        home.driver().click("storiesButton");
        home.driver().item("ownStoryRing");
        sidebar.drag(width, -width);
        QTRY_VERIFY(!home.driver().find("storyStrip") && !home.driver().find("storiesButton"));
        home.driver().picture("header-collapsed");
    }

    void theKeyboardAloneOpensAChatAndWrites()
    {
        const QList<standin::Id> groups = addGroups(3);
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        QVERIFY(waitUntil([&] { return home.rowOf(groups[0]); }));
        for (int tabs = 0; !home.driver().item("chats").hasActiveFocus(); ++tabs) {
            QVERIFY(tabs < 10);
            home.driver().press(Qt::Key_Tab);
        }
        home.driver().press(Qt::Key_Down);
        home.driver().press(Qt::Key_Menu);                              // and back to the same chat
        home.driver().item("pinChatItem");
        home.driver().press(Qt::Key_Escape);
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return home.driver().item("composerInput").hasActiveFocus(); }));
        QCOMPARE(home.driver().item("chatScreen").property("record").value<ChatPtr>()->id, groups[1]);
    }

    void theSidebarFollowsTheHandle()
    {
        HomeWindow home(*m_service, m_anna, {1000, 640});
        home.openAndLoad();
        const QQuickItem &sidebar = home.driver().item("sidebar");
        const auto drag = [&](int distance) {                           // as slowly as a hand does
            const QPointF grip = home.driver().item("sidebarHandle").mapToScene({4, 300});
            QTest::mousePress(home.stage.window.get(), Qt::LeftButton, {}, grip.toPoint());
            for (int way = 0; way != distance; way += distance > 0 ? 5 : -5)
                QTest::mouseMove(home.stage.window.get(), (grip + QPointF(way, 0)).toPoint());
            QTest::mouseRelease(home.stage.window.get(), Qt::LeftButton, {}, (grip + QPointF(distance, 0)).toPoint());
        };
        drag(-100);
        QCOMPARE(sidebar.width(), 72.0);
        drag(400);
        QVERIFY(sidebar.width() > 450);
        resize(home, 700);
        QVERIFY(home.driver().item("chatPane").width() >= home.stage.window->minimumWidth());
        drag(-20);
        QVERIFY(sidebar.width() < 310);                                 // from where it was seen
    }

    void theSidebarKeepsItsWidth_data()
    {
        QTest::addColumn<double>("stored");                 // 0 = nothing
        QTest::addColumn<double>("read");
        QTest::addColumn<double>("dragged");
        QTest::addColumn<double>("width");
        QTest::newRow("at first") << 0.0 << 280.0 << 20.0 << 300.0;
        QTest::newRow("too wide") << 800.0 << 600.0 << 10.0 << 600.0;
        QTest::newRow("too narrow") << 150.0 << 220.0 << -1.0 << 220.0;
        QTest::newRow("a little narrower") << 230.0 << 230.0 << -25.0 << 220.0;
        QTest::newRow("collapsing") << 230.0 << 230.0 << -40.0 << 72.0;
        QTest::newRow("collapsed") << 50.0 << 72.0 << -30.0 << 72.0;
        QTest::newRow("opening") << 72.0 << 72.0 << 1.0 << 220.0;
    }

    void theSidebarKeepsItsWidth()
    {
        QFETCH(double, stored);
        QFETCH(double, dragged);
        const QString key = QStringLiteral("desktop_sidebar_width_v1");
        QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        if (stored > 0)
            preferences.setDouble(key, stored);
        ManualClock clock;
        SidebarWidth sidebar(preferences);
        QTEST(sidebar.value(), "read");
        sidebar.drag(sidebar.value(), dragged);
        QTEST(sidebar.value(), "width");
        clock.advance(399ms);
        QCOMPARE(preferences.getDouble(key).value_or(0), stored);
        clock.advance(1ms);
        QTEST(preferences.getDouble(key).value_or(0), "width");
    }
};

QTEST_MAIN(HomeTest)
#include "home_test.moc"
