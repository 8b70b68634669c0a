#include "kit/window/composing_hand.h"
#include "kit/window/gallery.h"
#include "kit/window/slow_hand.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home.h"
#include "screens/home/home_window.h"
#include "service/samples/picture.h"
#include "widgets/text/text_selection_area.h"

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
    // All shown messages follow each other in the chat, too.
    static bool isWithoutGap(HomeWindow &home, const QList<standin::Id> &messages)
    {
        qsizetype last = -1;
        for (const MessagePtr &message : screenOf(home).list()->displayed().messages()) {
            const qsizetype place = messages.indexOf(message->id);
            if (last >= 0 && place >= 0 && place != last + 1)
                return false;
            last = place;
        }
        return true;
    }
    static void write(HomeWindow &home, const QString &text)
    {
        home.driver().click("composerInput");
        home.driver().type(text);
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
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "Привет!"; }));

        write(home, "Как дела?");
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return lastText(home) == "Как дела?"; }));
        QVERIFY(waitUntil([&] { return screenOf(home).list()->displayed().messages().last()->id > 0; }));
        QCOMPARE(home.driver().item("composerInput").property("text").toString(), "");

        m_service->write(m_boris, m_chat, QStringLiteral("Хорошо"));
        QVERIFY(waitUntil([&] { return lastText(home) == "Хорошо"; }));
    }

    // What was there stays in the first frame, then all of it goes up together, by the new message's height.
    void newMessagesGlideIn_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<int>("repeats");
        QTest::newRow("one line") << 1100 << 1;
        QTest::newRow("several lines") << 1100 << 4;
        QTest::newRow("many lines, narrow") << 900 << 7;
    }
    void newMessagesGlideIn()
    {
        QFETCH(int, width);
        QFETCH(int, repeats);
        for (int i = 0; i < 30; ++i)
            m_service->write(m_boris, m_chat, QStringLiteral("message %1").arg(i));
        HomeWindow home(*m_service, m_anna);
        home.stage.window->resize(width, 800);
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "message 29"; }));
        pass(500);                                          // the place to write has found its height
        const EndlessList &view = *screenOf(home).list()->view();
        const qreal empty = view.bottomLine();
        write(home, QStringLiteral("A text of several words. ").repeated(repeats).trimmed());
        pass(600);
        const qint64 before = screenOf(home).list()->displayed().messages().last()->id;
        const qreal start = view.rowRect(before).top();
        QList<qreal> way;
        const auto watch = connect(home.stage.window.get(), &QQuickWindow::afterAnimating, this, [&] { way.append(start - view.rowRect(before).top()); });
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return lastText(home) != "message 29" && !view.isMoving() && view.bottomLine() == empty; }));
        pass(400);
        disconnect(watch);
        const QRectF sent = view.rowRect(screenOf(home).list()->displayed().messages().last()->id);
        QCOMPARE(sent.bottom(), empty);
        for (int i = 1; i < way.size(); ++i)
            QVERIFY2(way[i] >= way[i - 1], qPrintable(QStringLiteral("back from %1 to %2").arg(way[i - 1]).arg(way[i])));
        QVERIFY(way.last() > 20);
    }

    void aChatIsFoundAsItWasLeft()
    {
        const standin::Id other = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, QStringLiteral("message %1").arg(i));
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "message 59"; }));
        write(home, "half a thought");
        home.driver().press(Qt::Key_PageUp);
        home.driver().press(Qt::Key_PageUp);
        pass(400);
        const qreal offset = screenOf(home).list()->view()->offset();
        QVERIFY(offset > 400);

        home.openChat(other);
        QCOMPARE(home.account.chats().session().activeChatId, other);
        QCOMPARE(screenOf(home).composer()->text(), "");
        m_service->write(m_boris, m_chat, QStringLiteral("meanwhile"));
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "meanwhile"; }));
        QCOMPARE(screenOf(home).composer()->text(), "half a thought");
        pass(400);
        QVERIFY(screenOf(home).list()->view()->offset() > offset);      // the new one lies below what was read
        QCOMPARE(home.account.chats().session().activeChatId, m_chat);
    }

    // A jump within the open chat makes a new screen of it: nothing that was written may be lost on the way.
    void opensAtAMessage()
    {
        QList<standin::Id> messages;
        m_service->setClock([] { return QDateTime::currentDateTime().addDays(-1); });
        for (int i = 0; i < 120; ++i)
            messages.append(m_service->write(m_boris, m_chat, QStringLiteral("message %1").arg(i)));
        m_service->setClock([] { return QDateTime::currentDateTime(); });
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        write(home, "half a thought");
        const auto *state = home.screen().property("item").value<QObject *>()->findChild<Home *>();
        state->openChat()->open(home.list().getChat(m_chat), messages[10]);
        QVERIFY(!screenOf(home).list()->isRevealed());
        QVERIFY(waitUntil([&] { return screenOf(home).list()->isRevealed(); }));
        const QRectF row = screenOf(home).list()->view()->rowRect(messages[10]);
        QVERIFY(row.top() > 0 && row.bottom() < screenOf(home).list()->view()->bottomLine());
        QVERIFY(isWithoutGap(home, messages));
        QCOMPARE(screenOf(home).composer()->text(), "half a thought");
        pass(50);                                           // the old screen is gone
        QCOMPARE(home.account.chats().session().activeChatId, m_chat);

        home.driver().click("composerInput");
        home.driver().press(Qt::Key_End);
        home.driver().type("!");
        home.driver().press(Qt::Key_Return);                // leads back to the newest ones
        QCOMPARE(lastText(home), "half a thought!");
        QVERIFY(waitUntil([&] { return screenOf(home).list()->view()->offset() == 0; }));
        QVERIFY(isWithoutGap(home, messages));
    }

    void aVeryLongTextIsReadOn()
    {
        const QString text = QStringLiteral("Again and again. ").repeated(2500) + "The end";
        const standin::Id message = m_service->write(m_boris, m_chat, text);
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        EndlessList &list = *screenOf(home).list()->view();
        for (int part = 1; part <= 2; ++part) {
            home.driver().item("readOnButton");
            const QRectF before = list.rowRect(message);
            home.driver().click("readOnButton");
            pass(50);
            QCOMPARE(list.rowRect(message).top(), before.top());        // the next lines stand where the button was
            QVERIFY(list.rowRect(message).height() > before.height() + 500);
            home.driver().picture(QString("long_text_%1").arg(part));
            list.jumpTo(0);
            pass(50);
        }
        QVERIFY(!home.driver().find("readOnButton"));
        TextSelectionArea &area = *TextSelectionArea::around(*list.rowItem(message));
        area.selectAll();
        QVERIFY(area.selectedText().contains(text));                    // without breaks between its parts
    }

    // Back from a message that was never stored, through all that the service has, to where the stored ones begin.
    void scrollsHomeFromLongAgo()
    {
        QList<standin::Id> messages;
        const standin::Id other = m_service->personalChat(m_anna, m_service->addUser(QStringLiteral("Clara")));
        for (int i = 0; i < 220; ++i) {
            messages.append(m_service->write(m_boris, m_chat, QStringLiteral("message %1").arg(i)));
            for (int busy = 0; i > 100 && busy < i % 9; ++busy)         // ids lie differently far apart
                m_service->write(m_anna, other, QStringLiteral("x"));
        }
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        resultOf(screenOf(home).list()->scrollToMessage(messages[50]));
        QVERIFY(isWithoutGap(home, messages));
        EndlessList &view = *screenOf(home).list()->view();
        const DisplayedMessages &displayed = screenOf(home).list()->displayed();
        for (int i = 0; i < 500 && displayed.anchorMessageId(); ++i) {
            view.jumpTo(view.offset() - 500);
            pass(16);
        }
        pass(100);
        QCOMPARE(lastText(home), "message 219");
        QCOMPARE(view.offset(), 0.0);
        QVERIFY(isWithoutGap(home, messages));
    }

    // The name, the box to write in and what stands in its place lie over links, which must not open.
    void messagesBelowSomethingElseAreLeftAlone()
    {
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        for (int i = 0; i < 40; ++i)
            m_service->write(m_boris, group, QStringLiteral("https://example.org/%1/").arg(i) + QStringLiteral("a-long-address-").repeated(9));
        HomeWindow home(*m_service, m_anna);
        home.openChat(group);
        const auto clickOn = [&](const QQuickItem &item, QPointF place) {
            for (int offset = 300; offset < 400; offset += 12) {    // some link is there
                screenOf(home).list()->view()->jumpTo(offset);
                home.stage.window->grabWindow();
                home.driver().clickAt(item.mapToScene(place));
                if (auto &pages = *engineObject<Navigator>(&home.stage.engine); pages.topIndex() >= 0) {
                    pages.pop();                                    // the group's own
                    pass(700);
                }
            }
            home.driver().clickAt(item.mapToScene(place), Qt::RightButton);
            return home.account.machine.opener.opened.size();
        };
        write(home, "half a ");
        const QQuickItem &title = home.driver().item("chatTitle");
        QCOMPARE(clickOn(title, {title.width() / 2, title.height() / 2}), 0);
        home.driver().type("thought");
        QCOMPARE(screenOf(home).composer()->text(), "half a thought");

        const QQuickItem &input = home.driver().item("composerInput");
        for (const QPointF &place : {QPointF(2, 2), QPointF(input.width() - 2, input.height() - 2), QPointF(200, input.height() + 4)}) {
            screenOf(home).list()->view()->forceActiveFocus();
            home.driver().clickAt(input.mapToScene(place));
            QVERIFY(input.hasActiveFocus());
        }
        m_service->call(m_boris, "POST", QStringLiteral("/chats/%1/members/%2/mute").arg(group).arg(m_anna));
        QCOMPARE(clickOn(home.driver().item("plateText"), {5, 5}), 0);
        QVERIFY(!home.driver().find("copyItem"));
    }

    void aSlowClickBesideTheMessagesTakesTheKeyboard()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        write(home, "half a thought");
        const QQuickItem &view = *screenOf(home).list()->view();
        const SlowHand hand;
        home.driver().clickAt(view.mapToScene({view.width() / 2, view.height() / 2}));
        QVERIFY(!home.driver().item("composerInput").hasActiveFocus());
    }

    // Else Enter would change a reaction that nobody sees.
    void tabBringsAReactionIntoView()
    {
        for (int i = 0; i < 40; ++i) {
            const standin::Id message = m_service->write(m_boris, m_chat, QString::number(i));
            if (i < 35)
                m_service->call(m_boris, "POST", QStringLiteral("/v2/messages/%1/reactions").arg(message), {{"emoji", "😂"}, {"action", "add"}});
        }
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "39"; }));
        const EndlessList &view = *screenOf(home).list()->view();
        home.driver().click("composerInput");
        const auto focused = [&] { return home.stage.window->activeFocusItem(); };
        for (int i = 0; i < 30; ++i) {
            home.driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
            if (!focused()->objectName().startsWith("reaction"))
                continue;
            const QRectF place = focused()->mapRectToItem(&view, focused()->boundingRect());
            QVERIFY(place.top() >= view.topLine() && place.bottom() <= view.bottomLine());
        }
        QVERIFY(view.offset() > 0);
    }

    // Nobody clicks into the text first.
    void whatIsTypedIsWritten()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        home.driver().click("sidebarSearch");
        home.openChat(m_chat);
        const auto text = [&] { return screenOf(home).composer()->text(); };
        QVERIFY(!home.driver().item("composerInput").hasActiveFocus());
        home.driver().press(Qt::Key_B, Qt::ControlModifier);
        home.driver().type("Привет, ");
        QCOMPARE(text(), "Привет, ");
        const qint64 message = screenOf(home).list()->displayed().messages().first()->id;
        const QPoint words = home.driver().placeOf(QStringLiteral("bubble%1").arg(message)).toPoint();
        QTest::mouseDClick(home.stage.window.get(), Qt::LeftButton, {}, words - QPoint(10, 4));
        QVERIFY(!home.driver().item("composerInput").hasActiveFocus());
        home.driver().type(" Борис");
        QCOMPARE(text(), "Привет,  Борис");
        home.stage.look.navigator.push("AccountTransitionScreen");
        pass(600);
        home.driver().type("x");                            // into nothing below the page
        home.stage.look.navigator.pop();
        pass(600);
        home.driver().click("sidebarSearch");
        home.driver().type("Борис");
        QVERIFY(waitUntil([&] {
            home.driver().press(Qt::Key_Down);
            return home.driver().item("searchResults").hasActiveFocus();
        }));
        home.driver().type("x");
        QCOMPARE(text(), "Привет,  Борис");
    }

    void theWordThatIsBeingComposedGoesWithItsText()
    {
        const standin::Id other = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        ComposingHand hand;
        HomeWindow home(*m_service, m_anna);
        home.settings.setSendOnEnter(false);
        home.openChat(m_chat);
        write(home, "Это ");
        hand.compose("слово");
        home.driver().click("sendButton");
        QVERIFY(waitUntil([&] { return lastText(home) == "Это слово"; }));

        write(home, "Половина ");
        hand.compose("мысли");
        emit home.account.chats().openChatRequested(*home.list().getChat(other), 0);
        QCOMPARE(screenOf(home).composer()->text(), "");
        home.openChat(m_chat);
        QCOMPARE(screenOf(home).composer()->text(), "Половина мысли");
    }

    void escapeEndsAnAnswer()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "Привет!"; }));
        Composer &composer = *screenOf(home).composer();
        write(home, "Как дела?");
        composer.setReplyTo(screenOf(home).list()->displayed().messages().last());
        home.driver().press(Qt::Key_Escape);
        QVERIFY(!composer.replyTo());
        QCOMPARE(composer.text(), "Как дела?");
    }

    void whatChangesATextReachesItToo()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        home.stage.clipboard.setText("copied");
        const auto text = [&] { return screenOf(home).composer()->text(); };
        const auto pressElsewhere = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
            home.driver().item("composerInput").setFocus(false);
            home.driver().press(key, modifiers);
        };
        pressElsewhere(Qt::Key_V, Qt::ControlModifier);
        QVERIFY(waitUntil([&] { return text() == "copied"; }));
        pressElsewhere(Qt::Key_Backspace);
        QCOMPARE(text(), "copie");
        pressElsewhere(Qt::Key_A, Qt::ControlModifier);
        home.driver().type("typed words");
        QCOMPARE(text(), "typed words");
        pressElsewhere(Qt::Key_Backspace, Qt::ControlModifier);
        QCOMPARE(text(), "typed ");
        pressElsewhere(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text(), "typed words");
    }

    void nothingIsTypedWhileSendingIsBlocked()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        write(home, "seen");
        while (screenOf(home).composer()->takeSend()) { }
        home.driver().click("gotItButton");
        home.driver().item("blockedPlate");
        home.driver().type(", unseen");
        QCOMPARE(screenOf(home).composer()->text(), "seen");
    }

    void aRefusedEditComesBack()
    {
        const standin::Id message = m_service->write(m_anna, m_chat, QStringLiteral("old"));
        m_service->on("PATCH", "/v2/messages/*").answer(422);
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return lastText(home) == "old"; }));
        Composer &composer = *screenOf(home).composer();
        composer.setEditMessage(screenOf(home).list()->displayed().messages().last());
        composer.setText("new");
        composer.send();
        QCOMPARE(composer.text(), "");
        QVERIFY(waitUntil([&] { return composer.banner().isEdit; }));
        QCOMPARE(composer.text(), "new");
        QCOMPARE(home.stage.look.toast.toasts()->last()->value("message").toString(), "Не удалось изменить сообщение");
        QVERIFY(waitUntil([&] { return lastText(home) == "old"; }));
        composer.setText("");
        composer.cancelEdit();
        composer.setEditMessage(screenOf(home).list()->displayed().messages().last());
        QCOMPARE(composer.text(), "old");
        QCOMPARE(screenOf(home).list()->displayed().messages().last()->id, message);
    }

    void anAlbumDraggedOntoAChatArrivesWhole()
    {
        const standin::Id other = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        QJsonArray album;
        for (const char *name : {"1.png", "2.png"})
            album.append(m_service->sendFile(m_boris, m_chat, name, standin::picture(1, 300, 200), {{"media_group_id", "77"}}));
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        const QQuickItem &bubble = home.driver().item(QStringLiteral("bubble%1").arg(album[0].toInteger()));
        pass(700);                                          // the list has come
        const QPoint start = bubble.mapToScene({20, 20}).toPoint(), end = home.rowOf(other)->mapToScene({40, 30}).toPoint();
        QQuickWindow &window = *home.stage.window;
        QTest::mousePress(&window, Qt::LeftButton, {}, start);
        pass(250);
        QTest::mouseMove(&window, (start + end) / 2);
        QTest::mouseMove(&window, end);
        QTest::mouseRelease(&window, Qt::LeftButton, {}, end);
        home.driver().click("confirmButton");
        QTRY_COMPARE(m_service->requests("POST", "/messages/forward").size(), 1);
        QCOMPARE(m_service->requests("POST", "/messages/forward")[0].json()["message_ids"].toArray(), album);
    }

    void readMeansSeen()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        const auto unread = [&] { return home.list().getChat(m_chat)->unreadCount; };
        resultOf(home.security.setPin("1111"));
        resultOf(home.security.setChatPin(m_chat, "2222"));
        home.security.lockChatSession(m_chat);
        QCOMPARE(unread(), 1);
        home.driver().click(QStringLiteral("chat%1").arg(m_chat));
        QVERIFY(waitUntil([&] { return screenOf(home).list()->isRevealed(); }));
        pass(300);
        QCOMPARE(unread(), 1);
        QVERIFY(resultOf(home.security.verifyChatPin(m_chat, "2222")));
        QVERIFY(waitUntil([&] { return unread() == 0; }));

        resultOf(home.security.removeChatPin(m_chat));
        home.security.lock();
        m_service->write(m_boris, m_chat, QStringLiteral("behind the lock"));
        QVERIFY(waitUntil([&] { return lastText(home) == "behind the lock"; }));
        QCOMPARE(unread(), 1);
        QVERIFY(resultOf(home.security.verifyPin("1111")));
        QVERIFY(waitUntil([&] { return unread() == 0; }));
    }

    void thePageOverALockedChatKeepsTheKeyboard()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        resultOf(home.security.setPin("1111"));
        resultOf(home.security.setChatPin(m_chat, "2222"));
        home.stage.look.navigator.push("AccountTransitionScreen");
        QVERIFY(waitUntil([&] { return home.stage.look.navigator.coveringIndex() == 0; }));
        const QPointer<QQuickItem> before = home.stage.window->activeFocusItem();
        home.stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/AccountTransitionScreen.qml"));
        home.security.lock();
        home.security.unlock();
        home.stage.window->setProperty("cover", QUrl());
        QVERIFY(home.security.isChatLocked(m_chat));
        QCOMPARE(home.stage.window->activeFocusItem(), before.data());
        QVERIFY(resultOf(home.security.verifyChatPin(m_chat, "2222")));         // as a fingerprint opens it there
        QCOMPARE(home.stage.window->activeFocusItem(), before.data());
    }

    void thePinIsTypedIntoNothingBelowTheLock()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        resultOf(home.security.setPin("1111"));
        resultOf(home.security.setChatPin(m_chat, "2222"));
        home.driver().click("composerInput");
        home.stage.look.navigator.showPopup("SearchPeopleDialog");
        home.stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/AccountTransitionScreen.qml"));
        home.security.lock();
        home.security.unlock();
        home.stage.window->setProperty("cover", QUrl());
        QVERIFY(home.driver().item("peopleSearchField").hasActiveFocus());
        home.driver().press(Qt::Key_Escape);                // the text had the keyboard before the dialog
        const QQuickItem *lock = home.stage.window->activeFocusItem();
        home.driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        QVERIFY(home.stage.window->activeFocusItem() != lock);      // past all that lies below it, to the list of chats
        home.driver().press(Qt::Key_Tab);
        home.driver().type("2222");
        QTRY_VERIFY(!home.security.isChatLocked(m_chat));
        QCOMPARE(screenOf(home).composer()->text(), "");
    }

    // A chat may be open below and above another one.
    void theChatInFrontIsTheActiveOne()
    {
        const standin::Id one = m_service->group(QStringLiteral("One"), m_boris, {m_anna});
        const standin::Id two = m_service->group(QStringLiteral("Two"), m_boris, {m_anna});
        HomeWindow home(*m_service, m_anna);
        home.openChat(one);
        const auto isActive = [&](standin::Id chat) {
            return waitUntil([&] { return screenOf(home).chatId() == chat && home.account.chats().session().activeChatId == chat; });
        };
        Navigator &navigator = home.stage.look.navigator;
        const auto openOnTop = [&](standin::Id chat, int place) {
            screenOf(home).messages()->openChat(chat);
            return waitUntil([&] { return navigator.coveringIndex() == place; }) && isActive(chat);
        };
        QVERIFY(openOnTop(two, 0));
        QVERIFY(openOnTop(one, 1));
        navigator.pop();
        QVERIFY(isActive(two));
        m_service->call(m_boris, "DELETE", QStringLiteral("/chats/%1/members/%2").arg(two).arg(m_anna));
        QVERIFY(isActive(one));
    }

    void aChatThatIsOpenTwiceHasOneDraft()
    {
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        write(home, "half");
        const auto text = [&] { return screenOf(home).composer()->text(); };
        home.stage.look.navigator.push("ChatPage", {{"record", QVariant::fromValue(home.list().getChat(m_chat))}});
        QVERIFY(waitUntil([&] { return home.stage.look.navigator.coveringIndex() == 0; }));
        QCOMPARE(text(), "half");
        home.driver().type(" a thought");
        home.stage.look.navigator.pop();
        home.driver().type(" more");                        // while the page still goes
        QVERIFY(waitUntil([&] { return !home.stage.look.navigator.pages()->rowCount(); }));
        QCOMPARE(text(), "half a thought more");
    }

    // A personal chat without a message isn't listed.
    void anEmptyChatTellsWhatBecomesOfIt_data()
    {
        QTest::addColumn<QString>("deed");
        QTest::addColumn<bool>("isPage");                   // over another chat
        for (const char *deed : {"deleted here", "deleted by the other side", "its person is blocked"})
            QTest::newRow(deed) << deed << false;
        QTest::newRow("deleted here, over another chat") << "deleted here" << true;
    }
    void anEmptyChatTellsWhatBecomesOfIt()
    {
        QFETCH(QString, deed);
        QFETCH(bool, isPage);
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        m_service->write(m_boris, group, QStringLiteral("Write to me alone"));
        HomeWindow home(*m_service, m_anna);
        home.openChat(isPage ? group : m_chat);
        if (isPage) {
            home.driver().click("senderName");
            QVERIFY(waitUntil([&] { return screenOf(home).chatId() == m_chat && home.stage.look.navigator.coveringIndex() == 0; }));
        }
        home.list().clearChat(m_chat, false);
        QVERIFY(waitUntil([&] { return !m_service->requests("POST", "/v2/chats/*/clear").isEmpty(); }));
        resultOf(home.list().loadChats());
        QVERIFY(waitUntil([&] { return !home.list().getChat(m_chat); }));
        pass(600);
        QCOMPARE(home.account.chats().session().activeChatId, m_chat);
        if (deed == "deleted here")
            resultOf(home.list().deleteChat(m_chat));
        else if (deed == "deleted by the other side")
            m_service->call(m_boris, "DELETE", QStringLiteral("/chats/%1?for_all=1").arg(m_chat));
        else
            m_service->call(m_anna, "POST", QStringLiteral("/contacts/%1/block").arg(m_boris));
        QVERIFY(waitUntil([&] {
            const bool isOpen = home.account.chats().session().activeChatId == m_chat;
            return deed == "its person is blocked" ? isOpen && screenOf(home).plate() == QStringLiteral("Вы заблокировали контакт") : !isOpen;
        }));
    }

    void aMembersChatOpensOverTheGroup()
    {
        const standin::Id clara = m_service->addUser(QStringLiteral("Clara"));
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna, clara});
        const standin::Id message = m_service->write(clara, group, QStringLiteral("Hello, I am new here"));
        HomeWindow home(*m_service, m_anna);
        home.openChat(group);
        home.driver().item(QStringLiteral("bubble%1").arg(message));
        home.driver().click("senderName");
        QVERIFY(waitUntil([&] { return screenOf(home).chatId() != group && home.stage.look.navigator.coveringIndex() == 0; }));
        const qint64 chat = screenOf(home).chatId();
        QVERIFY(chat > 0);
        QCOMPARE(home.account.chats().session().activeChatId, chat);
        write(home, "Welcome!");
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return screenOf(home).list()->displayed().messages().last()->id > 0; }));
        m_service->call(clara, "DELETE", QStringLiteral("/chats/%1?for_all=1").arg(chat));      // so it closes
        QVERIFY(waitUntil([&] { return home.account.chats().session().activeChatId == group; }));
        QCOMPARE(home.stage.look.navigator.topIndex(), -1);
    }

    void aDeletedChatOpensAnewFromALink()
    {
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        HomeWindow home(*m_service, m_anna);
        home.openChat(group);
        QVERIFY(resultOf(home.list().deleteChat(m_chat)));
        screenOf(home).messages()->openChat(m_chat);
        QVERIFY(waitUntil([&] { return screenOf(home).chatId() == m_chat; }));
        pass(500);
        QCOMPARE(home.account.chats().session().activeChatId, m_chat);
    }

    void whoIsRemovedFromAGroupLeavesIt()
    {
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        HomeWindow home(*m_service, m_anna);
        home.openChat(group);
        home.driver().item("composerInput");
        m_service->call(m_boris, "DELETE", QStringLiteral("/chats/%1/members/%2").arg(group).arg(m_anna));
        QVERIFY(waitUntil([&] { return !home.driver().find("chatScreen"); }));
        QVERIFY(home.stage.look.toast.toasts()->last());
        QCOMPARE(home.stage.look.toast.toasts()->last()->value("message").toString(), "Вас исключили из этой группы");
    }

    void aMessageIsDraggedToAnotherChat()
    {
        const standin::Id group = m_service->group(QStringLiteral("Group"), m_boris, {m_anna});
        const standin::Id message = m_service->write(m_boris, m_chat, QStringLiteral("Take me along"));
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        const auto middle = [&](const QString &name) {
            const QQuickItem &item = home.driver().item(name);
            return item.mapToScene(item.boundingRect().center()).toPoint();
        };
        QQuickWindow *window = home.stage.window.get();
        pass(1000);                                         // everything has taken its place
        const QPoint from = middle(QStringLiteral("bubble%1").arg(message)), to = middle(QStringLiteral("chat%1").arg(group));
        QTest::mousePress(window, Qt::LeftButton, {}, from);
        QVERIFY(waitUntil([&] { return home.driver().item(QStringLiteral("bubble%1").arg(message)).property("isHeld").toBool(); }));
        for (int i = 1; i <= 10; ++i)
            QTest::mouseMove(window, from + (to - from) * i / 10, 16);
        home.driver().picture("chat-dragged-message");
        QTest::mouseRelease(window, Qt::LeftButton, {}, to);
        home.driver().item("confirmButton");
        pass(300);
        keepEveryLook(home.stage, "forward-dragged");
        home.driver().click("confirmButton");
        QVERIFY(waitUntil([&] { return home.list().getChat(group)->lastMessage->text == "Take me along"; }));
    }
};

QTEST_MAIN(ChatScreenTest)
#include "chat_screen_test.moc"
