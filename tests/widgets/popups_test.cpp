#include "kit/window/stage.h"
#include "theme/motion.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>

class PopupsTest : public QObject
{
    Q_OBJECT

private slots:
    void textMenuCutsAndPastes()
    {
        Stage stage(QStringLiteral("TextField { objectName: 'field'; x: 40; y: 60; text: 'hello' }"), {500, 500});
        QQuickItem &field = stage.driver.item("field");
        stage.driver.click("field");
        stage.driver.press(Qt::Key_A, Qt::ControlModifier);
        stage.driver.click("field", Qt::RightButton);
        pass(300);
        stage.driver.picture("text-menu");
        stage.driver.click("cutItem");
        QCOMPARE(field.property("text").toString(), "");
        QCOMPARE(QGuiApplication::clipboard()->text(), "hello");
        QTRY_VERIFY(!stage.driver.find("cutItem"));
        stage.driver.press(Qt::Key_Menu);
        stage.driver.click("pasteItem");
        stage.driver.type("!");
        QCOMPARE(field.property("text").toString(), "hello!");
    }

    void passwordsAreNotCopied()
    {
        Stage stage(QStringLiteral("TextField { objectName: 'field'; x: 40; y: 60; text: 'hello'; isPassword: true }"), {500, 500});
        stage.driver.click("field");
        stage.driver.press(Qt::Key_A, Qt::ControlModifier);
        stage.driver.click("field", Qt::RightButton);
        QVERIFY(!stage.driver.item("copyItem").isEnabled());
        stage.driver.press(Qt::Key_Escape);
        stage.driver.click("revealButton");
        stage.driver.click("field", Qt::RightButton);
        QTRY_VERIFY(stage.driver.item("copyItem").isEnabled());
    }

    // Who repeats a new password types on without looking.
    void tabLeadsFromAPasswordToTheNextField()
    {
        Stage stage(QStringLiteral("Column { TextField { objectName: 'first'; isPassword: true } TextField { objectName: 'second' } }"), {500, 500});
        stage.driver.click("first");
        stage.driver.press(Qt::Key_Tab);
        stage.driver.type("secret");
        QCOMPARE(stage.driver.item("second").property("text").toString(), "secret");
        stage.driver.press(Qt::Key_Backtab);
        stage.driver.press(Qt::Key_Space);
        QVERIFY(stage.driver.item("first").property("isRevealed").toBool());
    }

    void aPastedPasswordLosesItsLinesEnd()
    {
        Stage stage(QStringLiteral("TextField { objectName: 'field'; x: 40; y: 60; isPassword: true }"), {500, 500});
        stage.driver.click("field");
        QGuiApplication::clipboard()->setText(" my secret \r\n");
        stage.driver.press(Qt::Key_V, Qt::ControlModifier);
        QTRY_COMPARE(stage.driver.item("field").property("text").toString(), " my secret ");
    }

    void aPastedTextBecomesOneLineAndLeavesTheBinding()
    {
        Stage stage(QStringLiteral("Item { anchors.fill: parent; property string given: 'so'\n"
                                   "  TextField { objectName: 'field'; x: 40; y: 60; text: parent.given } }"), {500, 500});
        QQuickItem &field = stage.driver.item("field");
        stage.driver.click("field");
        QGuiApplication::clipboard()->setText("\none\r\ntwo\n");
        stage.driver.press(Qt::Key_V, Qt::ControlModifier);
        QTRY_COMPARE(field.property("text").toString(), "so one two");
        field.parentItem()->setProperty("given", "new");
        QCOMPARE(field.property("text").toString(), "new");
    }

    void dialogKeepsTheKeyboard()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; property int answers; anchors.fill: parent\n"
            "  Button { objectName: 'ask'; x: 40; y: 60; text: 'Ask'; onClicked: dialog.open() }\n"
            "  Button { objectName: 'other'; x: 40; y: 160; text: 'Other' }\n"
            "  ConfirmDialog { id: dialog; objectName: 'dialog'; title: Texts.deleteChat; message: Texts.deleteAllMessagesQuestion\n"
            "    confirmText: Texts.delete; isDanger: true; onAccepted: page.answers++ } }"), {500, 500});
        QQuickItem *page = stage.driver.item("ask").parentItem();
        const auto focus = [&] { return stage.window->activeFocusItem()->objectName(); };

        stage.driver.press(Qt::Key_Tab);
        QCOMPARE(focus(), "ask");
        stage.driver.press(Qt::Key_Return);
        pass(300);
        QStringList visited;
        for (int i = 0; i < 4; ++i) {
            stage.driver.press(Qt::Key_Tab);
            visited.append(focus());
        }
        QCOMPARE(visited, QStringList({"cancelButton", "confirmButton", "cancelButton", "confirmButton"}));
        stage.driver.picture("confirm-dialog");
        stage.driver.press(Qt::Key_Space);
        QCOMPARE(page->property("answers").toInt(), 1);
        QCOMPARE(focus(), "ask");                           // back where it was

        QTRY_VERIFY(!stage.driver.find("cancelButton"));
        stage.driver.press(Qt::Key_Return);
        stage.driver.press(Qt::Key_Escape);
        QTRY_VERIFY(!stage.driver.find("cancelButton"));
        QCOMPARE(page->property("answers").toInt(), 1);
    }

    // Only a press beside it closes a dialog, with whichever button.
    void dialogStaysUnderThePointer()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent; Button { objectName: 'ask'; x: 40; y: 60; text: 'Ask'; onClicked: dialog.open() }\n"
            "  ConfirmDialog { id: dialog; title: Texts.deleteChat; message: Texts.deleteAllMessagesQuestion; confirmText: Texts.delete } }"),
            {500, 500});
        stage.driver.click("ask");
        stage.driver.item("cancelButton");
        stage.driver.clickAt({250, 250}, Qt::RightButton);
        stage.driver.click("cancelButton", Qt::RightButton);
        QVERIFY(stage.driver.item("cancelButton").isEnabled());
        for (int time = 0; time < 2; ++time) {
            stage.driver.clickAt({450, 60});
            QVERIFY(!stage.driver.item("cancelButton").isEnabled());
            stage.driver.click("ask");                      // again, before it has gone
        }
        stage.driver.clickAt({250, 20}, Qt::RightButton);
        QTRY_VERIFY(!stage.driver.find("cancelButton"));
    }

    void aDoubleClickAsksOnce()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; objectName: 'page'; property int questions; anchors.fill: parent\n"
            "  Button { objectName: 'ask'; x: 40; y: 60; text: 'Ask'; onClicked: { page.questions++; dialog.open() } }\n"
            "  ConfirmDialog { id: dialog; title: Texts.deleteChat } }"), {500, 500});
        const QPointF place = stage.driver.placeOf("ask");
        int questions = 0;
        for (const int pause : {0, 200}) {                  // before the dialog's first frame, and while it comes
            stage.driver.clickAt(place);
            if (pause > 0)
                pass(pause);
            stage.driver.clickAgainAt(place);
            QCOMPARE(stage.driver.item("page").property("questions").toInt(), ++questions);
            QVERIFY(stage.driver.item("cancelButton").isEnabled());     // nor has it closed the dialog
            stage.driver.click("cancelButton");
            QTRY_VERIFY(!stage.driver.find("cancelButton"));
        }
    }

    // Where something has opened or closed, only a new press counts, whatever else comes with the second half of a double click.
    void aDoubleClickMeansWhatWasThere()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; objectName: 'page'; property string deeds; anchors.fill: parent\n"
            "  function open() { deeds += 'open '; popup.open() }\n"
            "  Pressable { anchors.fill: parent; acceptedButtons: Qt.AllButtons; onClicked: page.open(); onRightClicked: page.open() }\n"
            "  Popup { id: popup\n"
            "    Pressable { anchors.fill: parent; onClicked: { page.deeds += 'choose '; popup.close() } }\n"
            "    DragHandler { target: null; onActiveChanged: if (active) page.deeds += 'drag ' } } }"), {500, 500});
        QQuickItem &page = stage.driver.item("page");
        const QPoint place(250, 250);
        const auto deeds = [&] {
            const QString all = page.property("deeds").toString().trimmed();
            page.setProperty("deeds", QString());
            pass(600);                                      // the next press is a new one
            return all;
        };
        const auto click = [&](Qt::MouseButton button = Qt::LeftButton) { stage.driver.clickAt(place, button); };
        const auto hurry = [] { QTest::lastMouseTimestamp -= 400; };        // else there is a pause after each click
        const auto again = [&] { hurry(), click(); };

        click(), again(), again();
        QCOMPARE(deeds(), "open");
        click();
        QCOMPARE(deeds(), "choose");

        click();
        for (int i = 0; i < 2; ++i) {                       // a slow triple click
            QTest::lastMouseTimestamp -= 285;
            click();
        }
        QCOMPARE(deeds(), "open");
        click(), again(), again();
        QCOMPARE(deeds(), "choose");

        click();
        for (int i = 0; i < 12; ++i)                        // who goes on clicking means it
            again();
        QCOMPARE(deeds(), "open choose");

        click(), hurry();
        QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, place);
        for (int step = 1; step <= 5; ++step)
            QTest::mouseMove(stage.window.get(), place + QPoint(0, 20 * step));
        QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, place + QPoint(0, 100));
        QCOMPARE(deeds(), "open");
        click();
        QCOMPARE(deeds(), "choose");

        click();
        hurry();
        pass(600);                                          // so long it was busy: the second half is heard of late
        click();
        QCOMPARE(deeds(), "open");
        click();
        QCOMPARE(deeds(), "choose");

        click(Qt::RightButton), click();                    // a menu, and at once its first row
        QCOMPARE(deeds(), "open choose");

        static QPointingDevice *screen = QTest::createTouchDevice();
        for (int tap = 0; tap < 2; ++tap) {                 // without a frame in between: touches bear the machine's time
            QTest::touchEvent(stage.window.get(), screen, false).press(0, place).commit(false);
            QTest::touchEvent(stage.window.get(), screen, false).release(0, place).commit(tap == 1);
        }
        QCOMPARE(deeds(), "open");
    }

    // Once something else lies there, or the same thing would do something else: who clicks steadily sees that, and means it.
    void aDoubleClickDoesOneThing()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; property bool isOn; anchors.fill: parent; ListModel { id: model }\n"
            "  Component.onCompleted: { for (let i = 0; i < 20; ++i) model.append({}) }\n"
            "  Column { y: 40; Repeater { objectName: 'rows'; model: model\n"
            "    Pressable { required property int index; width: 200; height: 20; onClicked: model.remove(index) } } }\n"
            "  IconButton { objectName: 'switch'; x: 300; y: 40; label: page.isOn ? 'Mute' : 'Speak'; onClicked: page.isOn = !page.isOn\n"
            "    Text { anchors.fill: parent; text: parent.label } }\n"
            "  IconButton { objectName: 'next'; x: 300; y: 100; icon: 'chevron_right'; property int steps; onClicked: ++steps } }"), {500, 500});
        const auto clicks = [&](const QPointF &place, std::initializer_list<int> pauses) {
            stage.driver.clickAt(place);
            for (const int pause : pauses) {
                QTest::lastMouseTimestamp -= 502 - pause;   // which it leaves after each click
                stage.driver.clickAt(place);
            }
        };
        const auto rows = [&] { return stage.driver.item("rows").property("count").toInt(); };
        clicks({100, 50}, {150});
        QCOMPARE(rows(), 19);
        clicks({100, 50}, {150, 350, 150});                 // two double clicks
        QCOMPARE(rows(), 17);
        clicks({100, 50}, {300, 300, 300, 300, 300});
        QCOMPARE(rows(), 12);

        clicks(stage.driver.placeOf("switch"), {150});
        QVERIFY(stage.driver.item("switch").parentItem()->property("isOn").toBool());
        clicks(stage.driver.placeOf("next"), {150, 150});
        QCOMPARE(stage.driver.item("next").property("steps").toInt(), 3);
    }

    void sheetIsPulledDown()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; property int answers; anchors.fill: parent\n"
            "  Button { objectName: 'ask'; x: 40; y: 60; text: 'Ask'; onClicked: sheet.open() }\n"
            "  Sheet { id: sheet; MenuItem { objectName: 'first'; text: 'One'; onClicked: page.answers++ }\n"
            "    MenuItem { text: 'Two' } MenuItem { text: 'Three' } } }"), {500, 500});
        QQuickItem *page = stage.driver.item("ask").parentItem();
        const auto pull = [&](int distance) {
            const QQuickItem &row = stage.driver.item("first");
            const QPoint from = row.mapToScene({100, 20}).toPoint();
            QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, from);
            for (int step = 1; step <= 5; ++step)
                QTest::mouseMove(stage.window.get(), from + QPoint(0, distance * step / 5), 50);
            QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, from + QPoint(0, distance));
        };
        stage.driver.click("ask");
        pass(400);
        const qreal place = stage.driver.item("first").mapToScene({}).y();
        pull(30);
        QTRY_COMPARE(stage.driver.item("first").mapToScene({}).y(), place);
        pull(130);
        QTRY_VERIFY(!stage.driver.find("first"));
        QCOMPARE(page->property("answers").toInt(), 0);
        stage.driver.click("ask");
        pass(400);
        QCOMPARE(stage.driver.item("first").mapToScene({}).y(), place);
    }

    void aDialogWaitsForTheEndOfACall()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  Button { objectName: 'other'; text: 'Other' }\n"
            "  ConfirmDialog { objectName: 'dialog'; confirmText: 'Ja' } }"), {500, 500});
        const auto isFocusIn = [&](const char *name) {
            const QQuickItem *item = stage.driver.find(name);
            return item && stage.window->activeFocusItem() && item->isAncestorOf(stage.window->activeFocusItem());
        };
        stage.driver.press(Qt::Key_Tab);
        stage.look.navigator.setOverlay(true, false);
        QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>("dialog"), "open");
        pass(300);
        QVERIFY(!stage.driver.find("dialog"));
        QCOMPARE(stage.window->activeFocusItem()->objectName(), "other");
        stage.look.navigator.setOverlay(false, false);
        stage.driver.item("dialog");
        QVERIFY(isFocusIn("dialog") || stage.driver.item("dialog").hasActiveFocus());

        QMetaObject::invokeMethod(&stage.driver.item("dialog"), "close");
        QTRY_VERIFY(!stage.driver.find("dialog"));
        stage.look.navigator.push("AccountTransitionScreen");
        stage.look.navigator.pop();                         // it still slides away when the dialog opens
        stage.look.navigator.setOverlay(true, false);
        QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>("dialog"), "open");
        pass(300);
        QVERIFY(!stage.driver.find("dialog"));
    }

    // Its chat has ended, say; the call would lie below the dialog.
    void aDialogMakesWayWhenThePageBelowItHasClosed()
    {
        Stage stage(QStringLiteral("Item { anchors.fill: parent; ConfirmDialog { objectName: 'dialog'; confirmText: 'Ja' } }"), {500, 500});
        stage.look.navigator.push("AccountTransitionScreen");
        pass(600);
        QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>("dialog"), "open");
        stage.driver.item("dialog");
        stage.look.navigator.pop();
        pass(600);
        stage.driver.item("dialog");
        stage.look.navigator.setOverlay(true, false);
        pass(300);
        QVERIFY(!stage.driver.find("dialog"));
    }

    // A dialog that opens while the window is locked gets neither keys nor clicks.
    void coverKeepsEverythingOut()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent; function ask() { dialog.open() }\n"
            "  TextField { objectName: 'field'; x: 40; y: 60 }\n"
            "  Dialog { id: dialog; TextField { objectName: 'inDialog'; focus: true } } }"), {500, 500});
        stage.driver.click("field");
        stage.driver.type("a");
        stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/AccountTransitionScreen.qml"));
        stage.driver.type("b");
        QMetaObject::invokeMethod(stage.driver.item("field").parentItem(), "ask");
        stage.driver.press(Qt::Key_Tab);
        stage.driver.type("c");
        stage.driver.click("inDialog");
        stage.driver.type("d");
        QCOMPARE(stage.driver.item("inDialog").property("text").toString(), "");
        stage.window->setProperty("cover", QUrl());
        stage.driver.type("e");
        QCOMPARE(stage.driver.item("inDialog").property("text").toString(), "e");
        stage.driver.press(Qt::Key_Escape);
        stage.driver.type("f");                             // and not to the cover, which had the keyboard then
        QCOMPARE(stage.driver.item("field").property("text").toString(), "af");
    }

    // What a dialog tells of may be gone elsewhere while another one lies over it.
    void aDialogThatClosesBelowAnotherLeavesItTheKeyboard()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  TextField { objectName: 'field'; x: 40; y: 60 }\n"
            "  Dialog { objectName: 'lower'; Button { text: 'Go'; focus: true } }\n"
            "  Dialog { objectName: 'upper'; TextField { objectName: 'inUpper'; focus: true } } }"), {500, 500});
        const auto tell = [&](const QString &dialog, const char *what) {
            QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>(dialog), what);
        };
        stage.driver.click("field");
        stage.driver.type("a");
        tell("lower", "open");
        tell("upper", "open");
        tell("lower", "close");
        stage.driver.type("b");
        QCOMPARE(stage.driver.item("inUpper").property("text").toString(), "b");
        stage.driver.press(Qt::Key_Escape);
        stage.driver.type("c");
        QCOMPARE(stage.driver.item("field").property("text").toString(), "ac");
    }

    // One that has the keyboard as it is deleted hands it on first: others hear of that while it is half gone.
    void aDialogBearsTheEndOfOneBelow()
    {
        Stage stage(QStringLiteral(
            "Item { id: page; objectName: 'page'; anchors.fill: parent; property var lower\n"
            "  Component { id: made; Dialog {} }\n"
            "  Dialog { id: upper; objectName: 'upper' }\n"
            "  function open() { lower = made.createObject(page); lower.open(); upper.open(); lower.forceActiveFocus() }\n"
            "  function end() { ending.enabled = true; lower.destroy() }\n"
            "  Connections { id: ending; target: page.Window.window; enabled: false\n"
            "    function onActiveFocusItemChanged() { enabled = false; upper.pageBelow = -2; upper.pageBelow = -1 } } }"), {500, 500});
        QMetaObject::invokeMethod(&stage.driver.item("page"), "open");
        stage.driver.item("upper");
        QMetaObject::invokeMethod(&stage.driver.item("page"), "end");
        pass(300);
        stage.driver.item("upper");
    }

    void aDialogThatCameInTheBackgroundGivesTheKeyboardBack()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  TextField { objectName: 'field'; x: 40; y: 60 }\n"
            "  Dialog { objectName: 'dialog'; title: 'Full' } }"), {500, 500});
        stage.driver.click("field");
        stage.driver.type("a");
        QFocusEvent away(QEvent::FocusOut), back(QEvent::FocusIn);
        QCoreApplication::sendEvent(stage.window.get(), &away);
        QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>("dialog"), "open");
        QCoreApplication::sendEvent(stage.window.get(), &back);
        stage.driver.press(Qt::Key_Escape);
        stage.driver.type("b");
        QCOMPARE(stage.driver.item("field").property("text").toString(), "ab");
    }

    // In the light theme a dialog darkens the window's buttons, but not those over a film or a photo.
    void theWindowsButtonsStayLegible()
    {
        Stage stage(QStringLiteral(
            "Item { anchors.fill: parent\n"
            "  Popup { objectName: 'viewer'; fillsWindow: true; dimColor: 'black' }\n"
            "  Dialog { objectName: 'dialog' } }"), {500, 500});
        stage.look.themeProvider.setMode(ThemeProvider::Light);
        const auto tell = [&](const QString &popup, const char *what) {
            QMetaObject::invokeMethod(stage.window->findChild<QQuickItem *>(popup), what);
        };
        const auto lightness = [&] {
            pass(400);
            const QQuickItem *button = stage.window->findChild<QQuickItem *>("dialog")->findChild<QQuickItem *>("minimizeButton");
            return button->property("iconColor").value<QColor>().lightnessF();
        };
        tell("dialog", "open");
        QVERIFY(lightness() < 0.2);
        tell("dialog", "close");
        tell("viewer", "open");
        tell("dialog", "open");                             // again, before it has gone
        QVERIFY(lightness() > 0.8);
        tell("viewer", "close");                            // what it shows was deleted elsewhere
        QVERIFY(lightness() < 0.2);
        tell("viewer", "open");                             // now over the dialog
        QVERIFY(lightness() < 0.2);
    }

    void aHeldEscapeClosesOneDialog()
    {
        Stage stage(QStringLiteral(
            "Item { objectName: 'page'; property int escapes; anchors.fill: parent; Keys.onEscapePressed: ++escapes\n"
            "  Dialog { objectName: 'lower'; title: 'Why?' }\n"
            "  Dialog { objectName: 'upper'; title: 'Really?' } }"), {500, 500});
        QQuickItem &page = stage.driver.item("page");
        QObject *lower = stage.window->findChild<QQuickItem *>("lower"), *upper = stage.window->findChild<QQuickItem *>("upper");
        const auto hold = [&] {
            for (const bool isRepeated : {false, true, true}) {
                QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier, QString(), isRepeated);
                QCoreApplication::sendEvent(stage.window.get(), &escape);
            }
        };
        page.forceActiveFocus();
        hold();
        QCOMPARE(page.property("escapes").toInt(), 3);      // pages go one after the other
        QMetaObject::invokeMethod(lower, "open");
        QMetaObject::invokeMethod(upper, "open");
        hold();
        QVERIFY(!upper->property("isOpen").toBool());
        QVERIFY(lower->property("isOpen").toBool());
        hold();
        QVERIFY(!lower->property("isOpen").toBool());
        QCOMPARE(page.property("escapes").toInt(), 3);
    }

    void menuStaysWithinTheWindow()
    {
        Stage stage(QStringLiteral(
            "MouseArea { anchors.fill: parent; acceptedButtons: Qt.RightButton; onClicked: mouse => menu.openAt(this, mouse.x, mouse.y)\n"
            "  Menu { id: menu\n"
            "    MenuItem { objectName: 'first'; icon: 'reply'; text: Texts.reply }\n"
            "    MenuItem { icon: 'content_copy'; text: Texts.copy }\n"
            "    MenuItem { objectName: 'last'; icon: 'delete'; text: Texts.delete; isDanger: true } } }"), {500, 500});
        for (const QPointF corner : {QPointF(10, 40), QPointF(490, 40), QPointF(490, 490), QPointF(10, 490)}) {
            stage.driver.clickAt(corner, Qt::RightButton);
            stage.driver.item("first");
            pass(300);
            for (const char *name : {"first", "last"}) {
                const QQuickItem &item = stage.driver.item(name);
                QVERIFY(QRectF(0, 0, 500, 500).contains(item.mapRectToScene(item.boundingRect())));
            }
            stage.driver.picture("menu");
            stage.driver.press(Qt::Key_Escape);
            QTRY_VERIFY(!stage.driver.find("first"));
        }
    }

    // What it was asked for lies elsewhere then. An on-screen keyboard that goes for the menu changes the size, too.
    void aMenuGoesWhenTheWindowChangesItsSize()
    {
        Stage stage(QStringLiteral(
            "MouseArea { anchors.fill: parent; onClicked: menu.openAt(this, 200, 200); Menu { id: menu; MenuItem { objectName: 'only'; text: 'One' } } }"),
                    {500, 500});
        const auto resize = [&](int height) {
            stage.window->resize(500, height);
            return waitUntil([&] { return stage.window->contentItem()->height() == height; });
        };
        stage.driver.clickAt({250, 250});
        pass(300);
        QVERIFY(resize(620));
        QVERIFY(stage.driver.item("only").isEnabled());
        pass(1000);
        QVERIFY(resize(560));
        QTRY_VERIFY(!stage.driver.find("only"));
    }

    // There a dialog is gone as soon as it closes, and it closes before it tells.
    void anAnswerIsHeardWithoutMovements()
    {
        Motion::setSlowness(0);
        const auto usual = qScopeGuard([] { Motion::setSlowness(1); });
        Stage stage(QStringLiteral(
            "Item { id: page; objectName: 'page'; property int answers; anchors.fill: parent\n"
            "  Button { objectName: 'ask'; x: 40; y: 60; text: 'Ask'; onClicked: question.open() }\n"
            "  PopupLoader { id: question; sourceComponent: ConfirmDialog { onAccepted: page.answers++ } } }"), {500, 500});
        for (int answers = 1; answers <= 2; ++answers) {
            stage.driver.click("ask");
            stage.driver.click("confirmButton");
            QCOMPARE(stage.driver.item("page").property("answers").toInt(), answers);
            QTRY_VERIFY(!stage.driver.find("confirmButton"));
        }
    }

    void aQuestionTakesNoPlaceInItsMenu()
    {
        Stage stage(QStringLiteral(
            "MouseArea { anchors.fill: parent; onClicked: menu.openAt(this, 40, 40)\n"
            "  Menu { id: menu\n"
            "    MenuItem { objectName: 'ask'; text: 'Ask'; onClicked: question.open() }\n"
            "    PopupLoader { id: question; sourceComponent: Dialog { Label { objectName: 'question'; text: 'Why?' } } } } }"), {500, 500});
        for (int times = 0; times < 2; ++times) {
            stage.driver.clickAt({250, 250});
            const QQuickItem &item = stage.driver.item("ask");
            pass(300);
            QCOMPARE(item.width(), 180.0);
            stage.driver.click("ask");
            stage.driver.item("question");
            pass(300);
            stage.driver.press(Qt::Key_Escape);
            QTRY_VERIFY(!stage.driver.find("question"));
        }
    }
};

QTEST_MAIN(PopupsTest)
#include "popups_test.moc"
