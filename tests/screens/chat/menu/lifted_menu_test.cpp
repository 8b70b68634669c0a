#include "kit/emoji_host.h"
#include "screens/chat/selection/group_stage.h"
#include "service/samples/picture.h"

// The menu of a message that is pressed and held.
class LiftedMenuTest : public QObject, GroupStage
{
    Q_OBJECT

    EmojiHost m_emojis{"👍❤️🔥😂😮😢👎🎉"};
    QPoint m_pointer;

    void press(standin::Id message)
    {
        const QQuickItem &target = driver().item(bubble(message));
        m_pointer = target.mapToScene({20, target.height() - 12}).toPoint();
        QTest::mousePress(m_home->stage.window.get(), Qt::LeftButton, {}, m_pointer);
    }
    void release() { QTest::mouseRelease(m_home->stage.window.get(), Qt::LeftButton, {}, m_pointer); }
    void hold(standin::Id message)
    {
        press(message);
        driver().item(u"liftedMenu"_s);
        release();
    }
    void close()
    {
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"liftedMenu"_s));
    }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void looks_data()
    {
        WindowLook::addRows({1000, 700});
    }

    void looks()
    {
        const auto send = [this](standin::Id author, int look, QSize picture, const QJsonObject &more = {}) {
            m_messages += m_service->sendFile(author, m_group, u"photo%1.png"_s.arg(look), standin::picture(look, picture.width(), picture.height()), more);
        };
        write(2);
        send(m_anna, 3, {300, 400}, {{"text", "Вид с перевала"}});
        write(2);
        for (int i = 0; i < 3; ++i)
            send(m_boris, i, {400, 300}, {{"media_group_id", "77"}});
        write(1);
        m_service->call(m_boris, u"POST"_s, u"/chats/%1/read"_s.arg(m_group));
        open(WindowLook::ofRow());
        const auto look = [&](standin::Id message, const QString &name) {
            if (!driver().find(bubble(message)))
                return;                                     // out of sight in a small window
            hold(message);
            pass(900);
            driver().picture(u"lifted-menu-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
            close();
        };
        look(m_messages[3], u"own"_s);
        look(m_messages[4], u"other"_s);
        look(m_messages[2], u"picture"_s);
        look(m_messages[5], u"album"_s);
        hold(m_messages.last());
        pass(300);                                          // the emoji grow
        driver().click(u"moreQuickReactions"_s);
        driver().item(u"liftedEmoji"_s);
        pass(600);
        driver().picture(u"lifted-menu-emoji-%1"_s.arg(QLatin1StringView(QTest::currentDataTag())));
    }

    // The bubble is out of the conversation meanwhile; a reaction counts once it is back.
    void reacts()
    {
        write(6);
        open();
        const QQuickItem &held = driver().item(bubble(m_messages.last()));
        hold(m_messages.last());
        QCOMPARE(held.opacity(), 0.0);
        pass(300);                                          // the emoji grow
        driver().click(u"quickReaction0"_s);
        pass(100);
        QVERIFY(!driver().find(u"reaction👍"_s));
        QCOMPARE(held.opacity(), 0.0);
        driver().item(u"reaction👍"_s);
        QCOMPARE(held.opacity(), 1.0);
        QVERIFY(!driver().find(u"liftedMenu"_s));
    }

    void reactsWithAnyEmoji()
    {
        write(6);
        open();
        hold(m_messages.last());
        pass(300);                                          // the emoji grow
        driver().click(u"moreQuickReactions"_s);
        const QQuickItem &all = driver().item(u"liftedEmoji"_s);
        driver().clickAt(all.mapToScene({4, all.height() - 4}));    // beside the search: nothing closes
        driver().clickAt(all.mapToScene({all.width() / 2, all.height() / 2}), Qt::RightButton);
        QVERIFY(all.isEnabled());
        driver().type(u"thumbs up"_s);
        driver().press(Qt::Key_Return);
        driver().item(u"reaction👍"_s);
        QTRY_VERIFY(!driver().find(u"liftedEmoji"_s));
    }

    void followsTheKeyboard()
    {
        write(6);
        open({.size = {380, 500}});
        hold(m_messages[3]);
        driver().press(Qt::Key_Up);
        const QQuickItem &last = driver().item(u"selectItem"_s);
        QVERIFY(last.hasActiveFocus());
        QVERIFY(last.mapToScene({0, last.height()}).y() <= 488);
        driver().press(Qt::Key_Return);
        QVERIFY(!selected().isActive());                    // not before the bubble is back
        QTRY_VERIFY(selected().isActive());
    }

    // A service that says nothing of the readers keeps no menu back.
    void opensWithoutAnAnswer()
    {
        write(4);
        m_service->on(u"GET"_s, u"/chats/*/messages/*/reads"_s).hold();
        open();
        hold(m_messages[3]);
        QVERIFY(driver().find(u"readersItem"_s));
    }

    // Its author deletes it at that moment.
    void keepsThePictureOfTheMessage()
    {
        write(6);
        open();
        hold(m_messages.last());
        pass(900);
        const QQuickItem &lifted = driver().item(u"liftedBubble"_s);
        const QRect inside = lifted.mapRectToScene(lifted.boundingRect()).toRect().adjusted(18, 4, -18, -4);
        const auto shown = [&] { return m_home->stage.window->grabWindow().copy(inside); };
        const QImage before = shown();
        m_service->call(m_boris, u"DELETE"_s, u"/messages/%1?for_all=1"_s.arg(m_messages.last()));
        QTRY_VERIFY(!isShown(m_messages.last()));
        pass(900);                                          // its row folds
        QVERIFY(!driver().find(bubble(m_messages.last())));
        driver().picture(u"lifted-menu-deleted"_s);
        QCOMPARE(shown(), before);
        close();
    }

    void givesWayToADrag()
    {
        write(6);
        open();
        const QQuickItem &held = driver().item(bubble(m_messages.last()));
        press(m_messages.last());
        driver().item(u"liftedMenu"_s);
        for (int i = 0; i < 3; ++i)
            QTest::mouseMove(m_home->stage.window.get(), m_pointer -= QPoint(30, 20));
        QVERIFY(held.property("isDragging").toBool());
        QTRY_VERIFY(!driver().find(u"liftedMenu"_s));
        QCOMPARE(held.opacity(), 0.4);
        release();
        QCOMPARE(held.opacity(), 1.0);
    }
};

QTEST_MAIN(LiftedMenuTest)
#include "lifted_menu_test.moc"
