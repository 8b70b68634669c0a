#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"

#include <QBuffer>

using namespace Qt::StringLiterals;

// The bar of pinned messages in an open chat, its sheet, and the question before each change.
class PinnedBarTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QList<standin::Id> m_messages;

    void pin(standin::Id message) { m_service->call(m_boris, u"POST"_s, u"/chats/%1/pin"_s.arg(m_chat), {{u"message_id"_s, message}}); }
    static QString text(HomeWindow &home, const QString &item) { return home.driver().item(item).property("text").toString(); }
    PinnedMessagesProvider &pins(HomeWindow &home) { return home.providers.all.pinnedMessages; }
    void open(HomeWindow &home)
    {
        home.openChat(m_chat);
        home.driver().item(u"bubble%1"_s.arg(m_messages.last()));
    }
    void openSheet(HomeWindow &home)
    {
        home.driver().click(u"pinnedAction"_s);
        home.driver().item(u"pinnedSheet"_s);
        QTRY_COMPARE(home.driver().item(u"pinnedSheet"_s).property("shown").toReal(), 1.0);
    }
    bool canBeSeen(HomeWindow &home, standin::Id message)
    {
        const EndlessList &view = *static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)).list()->view();
        const QRectF row = view.rowRect(message);
        return row.isValid() && row.top() > 0 && row.bottom() < view.bottomLine();
    }

private slots:
    void init()
    {
        begin();
        m_messages.clear();
        for (int i = 0; i < 60; ++i)
            m_messages.append(m_service->write(m_boris, m_chat, u"Сообщение %1"_s.arg(i)));
    }

    void stepsThroughThePins()
    {
        for (const int place : {2, 20, 58})
            pin(m_messages[place]);
        HomeWindow home(*m_service, m_anna);
        open(home);
        QCOMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #3"_s);
        QTRY_COMPARE(text(home, u"pinnedText"_s), u"Сообщение 58"_s);
        for (const int number : {2, 1, 3}) {
            const standin::Id shown = m_messages[number == 2 ? 58 : number == 1 ? 20 : 2];
            home.driver().click(u"pinnedTitle"_s);
            QCOMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #%1"_s.arg(number));
            QVERIFY(waitUntil([&] { return canBeSeen(home, shown); }));
        }
        QTRY_COMPARE(text(home, u"pinnedText"_s), u"Сообщение 58"_s);

        home.driver().click(u"pinnedTitle"_s, Qt::RightButton);         // a message lies below it
        QVERIFY(!home.driver().find(u"copyItem"_s));

        // Others unpin what is shown
        const QPointF title = home.driver().placeOf(u"pinnedTitle"_s);
        home.driver().clickAt(title);
        QVERIFY(waitUntil([&] { return canBeSeen(home, m_messages[58]) && !home.driver().find(u"scrollDownButton"_s); }));
        home.driver().clickAgainAt(title);
        QCOMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #1"_s);
        m_service->call(m_boris, u"DELETE"_s, u"/chats/%1/pin/%2"_s.arg(m_chat).arg(m_messages[2]));
        QTRY_COMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #2"_s);
        QCOMPARE(text(home, u"pinnedText"_s), u"Сообщение 58"_s);
    }

    void pinsAndUnpins()
    {
        HomeWindow home(*m_service, m_anna);
        open(home);
        QVERIFY(!home.driver().find(u"pinnedCapsule"_s));
        const standin::Id message = m_messages.last();
        const auto toggle = [&](const QString &item) {
            home.driver().click(u"bubble%1"_s.arg(message), Qt::RightButton);
            home.driver().click(item);
        };
        toggle(u"pinItem"_s);
        QCOMPARE(text(home, u"pinQuestion"_s), u"Закрепить сообщение?"_s);
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinDialog"_s); }));
        QVERIFY(!pins(home).isPinned(m_chat, message));
        toggle(u"pinItem"_s);
        home.driver().item(u"pinQuestion"_s);
        home.driver().press(Qt::Key_Return);
        QCOMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение"_s);
        QVERIFY(waitUntil([&] { return !m_service->requests(u"POST"_s, u"/chats/*/pin"_s).isEmpty(); }));

        m_service->on(u"DELETE"_s, u"/chats/*/pin/*"_s).once().answer(500);
        home.driver().click(u"pinnedAction"_s);
        QCOMPARE(text(home, u"pinQuestion"_s), u"Открепить сообщение?"_s);
        home.driver().click(u"confirmButton"_s);
        QVERIFY(waitUntil([&] { return home.stage.toast() == "Не удалось открепить"; }));
        QVERIFY(home.driver().find(u"pinnedCapsule"_s));
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinDialog"_s); }));
        toggle(u"unpinItem"_s);
        home.driver().click(u"confirmButton"_s);
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinnedCapsule"_s); }));
    }

    void showsNoMessageThatWasDeletedHere()
    {
        pin(m_messages.last());
        HomeWindow home(*m_service, m_anna);
        open(home);
        home.driver().item(u"pinnedCapsule"_s);
        standin::Rule &refusal = m_service->on(u"*"_s, u"/v2/messages/**"_s).answer(403).hold();
        home.account.chats().actions().deleteMessage(m_chat, m_messages.last(), false);
        QTRY_VERIFY(!home.driver().find(u"pinnedCapsule"_s));
        QTRY_COMPARE(refusal.waiting(), 1);
        refusal.release();
        QTRY_VERIFY(home.driver().find(u"pinnedCapsule"_s));
    }

    void theSheetClosesWithItsLastPin()
    {
        for (const int place : {56, 57, 58})
            pin(m_messages[place]);
        HomeWindow home(*m_service, m_anna);
        open(home);
        openSheet(home);
        QCOMPARE(text(home, u"pinnedSheetTitle"_s), u"Закреплённые сообщения · 3"_s);
        for (const int place : {57, 58}) {
            home.driver().click(u"unpin%1"_s.arg(m_messages[place]));
            home.driver().click(u"confirmButton"_s);
            QVERIFY(waitUntil([&] { return !home.driver().find(u"pinDialog"_s); }));
            QVERIFY(!home.driver().find(u"unpin%1"_s.arg(m_messages[place])));
        }
        home.driver().press(Qt::Key_Escape);                // the sheet still has the keyboard
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinnedSheet"_s); }));

        pin(m_messages[2]);
        QTRY_COMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #2"_s);
        openSheet(home);
        home.driver().item(u"pinned%1"_s.arg(m_messages[56]));
        home.driver().press(Qt::Key_Tab);
        home.driver().press(Qt::Key_Return);                // the newest pin, long ago
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinnedSheet"_s) && canBeSeen(home, m_messages[2]); }));

        openSheet(home);
        for (const int place : {2, 56}) {
            home.driver().click(u"unpin%1"_s.arg(m_messages[place]));
            home.driver().click(u"confirmButton"_s);
            QVERIFY(waitUntil([&] { return !home.driver().find(u"pinDialog"_s); }));
        }
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinnedSheet"_s) && !home.driver().find(u"pinnedCapsule"_s); }));
    }

    void nothingIsReadOverTheChatsLock()
    {
        for (const int place : {57, 58})
            pin(m_messages[place]);
        HomeWindow home(*m_service, m_anna);
        open(home);
        openSheet(home);
        resultOf(home.security.setChatPin(m_chat, u"1234"_s));
        QVERIFY(home.driver().find(u"pinnedSheet"_s));
        home.security.lockChatSession(m_chat);
        QVERIFY(waitUntil([&] { return !home.driver().find(u"pinnedSheet"_s); }));
    }

    void theArrowKeysGoOnFromTheRowOfTheKeyboard()
    {
        for (const int place : {56, 57, 58})
            pin(m_messages[place]);
        HomeWindow home(*m_service, m_anna);
        open(home);
        openSheet(home);
        QStringList names;
        for (const int place : {56, 57, 58}) {
            names.append(u"pinned%1"_s.arg(m_messages[place]));
            home.driver().item(names.last());
        }
        const auto top = [&](const QString &name) { return home.driver().item(name).y(); };
        std::sort(names.begin(), names.end(), [&](const QString &one, const QString &other) { return top(one) < top(other); });
        const auto focused = [&] { return home.stage.window->activeFocusItem()->objectName(); };
        home.driver().press(Qt::Key_Down);
        QCOMPARE(focused(), names[0]);
        home.driver().press(Qt::Key_Tab);                   // to the button that unpins it
        home.driver().press(Qt::Key_Tab);
        QCOMPARE(focused(), names[1]);
        home.driver().press(Qt::Key_Down);
        QCOMPARE(focused(), names[2]);
    }

    // What the bar knows from the list alone must not be lost when the list shows another part of the chat.
    void remembersWhatTheListHas()
    {
        for (int i = 0; i < 200; ++i)
            m_messages.append(m_service->write(m_boris, m_chat, u"Сообщение %1"_s.arg(60 + i)));
        pin(m_messages[20]);
        HomeWindow home(*m_service, m_anna);
        open(home);
        home.driver().click(u"pinnedTitle"_s);
        QVERIFY(waitUntil([&] { return canBeSeen(home, m_messages[20]); }));
        pin(m_messages[21]);
        QTRY_COMPARE(text(home, u"pinnedText"_s), u"Сообщение 21"_s);
        static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)).list()->scrollToBottom();
        QVERIFY(waitUntil([&] { return canBeSeen(home, m_messages.last()); }));
        QTRY_COMPARE(text(home, u"pinnedText"_s), u"Сообщение 21"_s);
    }

    void theSheetStaysWhereItIs()
    {
        for (int i = 0; i < 20; ++i)
            pin(m_messages[i]);
        m_messages.append(m_service->write(m_boris, m_chat, u"Ещё одно"_s));
        HomeWindow home(*m_service, m_anna, {1100, 500});
        open(home);
        openSheet(home);
        QQuickItem &list = home.driver().item(u"pinnedList"_s);
        list.setProperty("contentY", 600);
        m_service->call(m_boris, u"DELETE"_s, u"/chats/%1/pin/%2"_s.arg(m_chat).arg(m_messages[0]));
        QTRY_COMPARE(text(home, u"pinnedSheetTitle"_s), u"Закреплённые сообщения · 19"_s);
        QCOMPARE(list.property("contentY").toReal(), 600);
    }

    void aChatHoldsTwentyPins()
    {
        for (int i = 0; i < 20; ++i)
            pin(m_messages[i]);
        m_messages.append(m_service->write(m_boris, m_chat, u"Ещё одно"_s));
        HomeWindow home(*m_service, m_anna);
        open(home);
        home.driver().click(u"bubble%1"_s.arg(m_messages.last()), Qt::RightButton);
        home.driver().click(u"pinItem"_s);
        home.driver().click(u"confirmButton"_s);
        QVERIFY(waitUntil([&] { return home.stage.toast() == "Не больше 20 закреплённых в одном чате"; }));
        QCOMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #20"_s);
        QCOMPARE(text(home, u"pinnedText"_s), u"Сообщение 19"_s);
    }

    void pictures_data()
    {
        WindowLook::addRows({1100, 720});
    }

    void pictures()
    {
        QImage photo(400, 300, QImage::Format_RGB32);
        photo.fill(QColor(70, 130, 180));
        QByteArray bytes;
        QBuffer buffer(&bytes);
        photo.save(&buffer, "PNG");
        QList<standin::Id> pinned{m_messages[50], m_messages[55]};
        pinned.append(m_service->write(m_anna, m_chat, u"Номер домофона 🔑 245, подъезд второй, этаж седьмой, а дверь справа от лифта\nЗвоните за десять минут"_s));
        pinned.append(m_service->sendFile(m_boris, m_chat, u"photo.png"_s, bytes));
        m_messages.append(m_service->write(m_boris, m_chat, u"Хорошо, до вечера!"_s));
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        open(home);
        const auto picture = [&](const QString &name) {
            pass(600);
            home.driver().picture(u"pins-%1-%2"_s.arg(QLatin1String(QTest::currentDataTag()), name));
        };
        pin(pinned[2]);
        picture(u"1-one"_s);
        home.driver().click(u"pinnedAction"_s);
        picture(u"2-question"_s);
        home.driver().press(Qt::Key_Escape);
        for (const int place : {0, 1, 3})
            pin(pinned[place]);
        QTRY_COMPARE(text(home, u"pinnedTitle"_s), u"Закреплённое сообщение #4"_s);
        picture(u"3-several"_s);
        home.driver().click(u"pinnedAction"_s);
        picture(u"4-sheet"_s);
        home.driver().click(u"unpin%1"_s.arg(pinned[3]));
        picture(u"5-question-on-sheet"_s);
    }
};

QTEST_MAIN(PinnedBarTest)
#include "pinned_bar_test.moc"
