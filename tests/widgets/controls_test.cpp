#include "kit/window/slow_hand.h"
#include "kit/window/stage.h"

#include <QKeyEvent>

class ControlsTest : public QObject
{
    Q_OBJECT

private slots:
    void busyButtonTakesNoClick()
    {
        Stage stage(QStringLiteral("Button { objectName: 'button'; x: 40; y: 60; text: 'Go'; property int count; onClicked: ++count }"),
                    {500, 500});
        QQuickItem &button = stage.driver.item("button");
        const auto clickAndPress = [&] {
            stage.driver.click("button");
            stage.driver.press(Qt::Key_Tab);
            stage.driver.press(Qt::Key_Space);
            return button.property("count").toInt();
        };
        QCOMPARE(clickAndPress(), 2);
        button.setProperty("isBusy", true);
        QCOMPARE(clickAndPress(), 2);
    }

    void aLongPressIsAClickWhereNothingElseIsMeantByIt()
    {
        Stage stage(QStringLiteral("Row { y: 60; spacing: 10\n"
            "Button { objectName: 'plain'; text: 'Go'; property int clicks; onClicked: ++clicks }\n"
            "Button { objectName: 'holding'; text: 'Go'; property int clicks; onClicked: ++clicks; canBeHeld: true; onHeld: clicks += 10 } }"),
                    {500, 500});
        const SlowHand hand;
        for (const auto &[name, clicks] : {std::pair("plain", 1), {"holding", 10}}) {
            const QPoint place = stage.driver.placeOf(name).toPoint();
            QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, place);
            pass(100);
            QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, place);
            QCOMPARE(stage.driver.item(name).property("clicks").toInt(), clicks);
        }
    }

    // It would lie over the message that has just been sent.
    void aButtonThatComesUnderARestingPointerShowsNoTip()
    {
        Stage stage(QStringLiteral("Item { id: place; x: 100; y: 100; property bool isSent\n"
            "ComposerButton { objectName: 'send'; visible: !place.isSent; label: 'Send'; onTapped: place.isSent = true }\n"
            "ComposerButton { objectName: 'record'; visible: place.isSent; label: 'Record' } }"), {500, 500});
        const auto tips = [&] {
            pass(700);
            return stage.window->property("popupLayer").value<QQuickItem *>()->childItems().size();
        };
        const qsizetype none = tips();
        stage.driver.click("send");
        const QPoint button = stage.driver.placeOf("record").toPoint();
        QCOMPARE(tips(), none);
        QTest::mouseMove(stage.window.get(), {400, 400});
        QTest::mouseMove(stage.window.get(), button + QPoint(6, 6));
        QCOMPARE(tips(), none + 1);
    }

    void aHeldEnterIsTheButtonsOwn()
    {
        Stage stage(QStringLiteral("Item { objectName: 'around'; y: 60; width: 200; height: 60; property int answers\n"
            "Keys.onReturnPressed: ++answers\n"
            "Button { objectName: 'cancel'; text: 'Cancel'; property int clicks; onClicked: ++clicks } }"), {500, 500});
        stage.driver.press(Qt::Key_Tab);
        for (const auto &[type, isRepeated] : {std::pair(QEvent::KeyPress, false), {QEvent::KeyPress, true}, {QEvent::KeyRelease, false}}) {
            QKeyEvent enter(type, Qt::Key_Return, Qt::NoModifier, QStringLiteral("\r"), isRepeated);
            QCoreApplication::sendEvent(stage.window.get(), &enter);
        }
        QCOMPARE(stage.driver.item("cancel").property("clicks").toInt(), 1);
        QCOMPARE(stage.driver.item("around").property("answers").toInt(), 0);
    }

    // They ask for a change and show what became of it, however often.
    void boxesShowWhatTheyAreTold()
    {
        Stage stage(QStringLiteral("Column { objectName: 'owner'; y: 60; property bool value\n"
            "CheckBox { objectName: 'box'; checked: parent.value; onToggled: parent.value = !parent.value }\n"
            "Switch { objectName: 'switch'; checked: parent.value; onToggled: parent.value = !parent.value }\n"
            "Switch { objectName: 'refused' } }"), {500, 500});
        QQuickItem &owner = stage.driver.item("owner");
        const auto areOn = [&] {
            const bool isOn = owner.property("value").toBool();
            return stage.driver.item("box").property("checked") == isOn && stage.driver.item("switch").property("checked") == isOn;
        };
        for (const char *name : {"box", "switch", "switch", "box"}) {
            const bool before = owner.property("value").toBool();
            stage.driver.click(name);
            QCOMPARE(owner.property("value").toBool(), !before);
            QVERIFY(areOn());
        }
        stage.driver.click("refused");
        QVERIFY(!stage.driver.item("refused").property("checked").toBool());
    }

    void onlyTheUserEdits()
    {
        Stage stage(QStringLiteral("Column { y: 60\n"
            "TextField { objectName: 'line'; property int count; onTextEdited: ++count }\n"
            "TextArea { objectName: 'lines'; property int count; onTextEdited: ++count } }"), {500, 500});
        for (const char *name : {"line", "lines"}) {
            QQuickItem &field = stage.driver.item(name);
            stage.driver.click(name);
            stage.driver.type("ab");
            QCOMPARE(field.property("count").toInt(), 2);
            field.setProperty("text", "");
            stage.driver.type("c");
            QCOMPARE(field.property("text").toString(), "c");
            QCOMPARE(field.property("count").toInt(), 3);
        }
    }

    void aFieldShowsWhereItsTextBegins()
    {
        Stage stage(QStringLiteral("Column { x: 20; y: 60; spacing: 10\n"
            "TextField { objectName: 'short'; width: 200; text: 'anna.annenkova' }\n"
            "TextField { objectName: 'long'; width: 200 }\n"
            "TextField { objectName: 'code'; width: 200; hint: '_ _ _ _ _ _'; font.pixelSize: 24; hintSize: 24; horizontalAlignment: TextInput.AlignHCenter } }"),
                    {300, 300});
        stage.driver.click("long");
        stage.driver.type("anna.annenkova-zarechnaya@mail.example.org");
        stage.driver.click("code");
        const QImage picture = stage.driver.picture("fields");
        const auto beginning = [&](const char *name) {
            return picture.copy(QRect(stage.driver.item(name).mapToScene({12, 4}).toPoint(), QSize(80, 32)));
        };
        QCOMPARE(beginning("long"), beginning("short"));

        const auto caret = [&](const char *name) { return stage.driver.item("caret").mapToItem(&stage.driver.item(name), QPointF()).x(); };
        QVERIFY(caret("code") < 60);                        // before the dashes
        stage.driver.type("1");
        QVERIFY(caret("code") > 100);
        stage.driver.press(Qt::Key_Backtab, Qt::ShiftModifier);
        settle();
        QVERIFY(caret("long") < 200);                       // who comes back sees where they write

        const QQuickItem &line = *stage.driver.item("long").property("input").value<QQuickItem *>();
        const QVariant end = line.property("cursorRectangle");
        stage.driver.click("long", Qt::RightButton);        // its menu is about what is seen there
        settle();
        QCOMPARE(line.property("cursorRectangle"), end);
    }

    // Each of them hands the keyboard on to what turns inside it.
    void tabLeavesAWheelInBothDirections()
    {
        Stage stage(QStringLiteral("Row { y: 60\n"
            "NumberWheel { objectName: 'hours'; count: 24 }\n"
            "NumberWheel { objectName: 'minutes'; count: 60 } }"), {500, 500});
        for (const auto &[key, name] : {std::pair(Qt::Key_Tab, "hours"), {Qt::Key_Tab, "minutes"}, {Qt::Key_Backtab, "hours"}}) {
            stage.driver.press(key, key == Qt::Key_Backtab ? Qt::ShiftModifier : Qt::NoModifier);
            QVERIFY2(stage.driver.item(name).hasActiveFocus(), name);
        }
    }

    void tabGoesThroughAGridAsItStands()
    {
        Stage stage(QStringLiteral("GridView { objectName: 'grid'; y: 40; width: 300; height: 300; cellWidth: 100; cellHeight: 100\n"
            "model: 60; cacheBuffer: 0; delegate: Button { objectName: 'cell' + index; width: 90; height: 90; text: 'x' } }"), {500, 500});
        QQuickItem &grid = stage.driver.item("grid");
        for (const int top : {200, 400, 200, 0})            // on the way back the cells above are made anew
            grid.setProperty("contentY", top);
        pass(100);
        for (int i = 0; i < 4; ++i) {
            stage.driver.press(Qt::Key_Tab);
            QCOMPARE(stage.window->activeFocusItem()->objectName(), QStringLiteral("cell%1").arg(i));
        }
    }

    void aWheelGoesNoFurtherThanATouchPadTurnsIt()
    {
        Stage stage(QStringLiteral("NumberWheel { objectName: 'hours'; y: 60; count: 24 }"), {500, 500});
        const QPointF place = stage.driver.placeOf("hours");
        for (const int part : {-40, -40, -40, -100, -20, 0}) {
            QWheelEvent event(place, stage.window->mapToGlobal(place), {}, {0, part}, {}, {}, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(stage.window.get(), &event);
        }
        QCOMPARE(stage.driver.item("hours").property("value").toInt(), 2);
    }

    void scrollBarReachesBothEnds()
    {
        Stage stage(QStringLiteral("ListView { id: list; objectName: 'list'; y: 40; width: 490; height: 400; model: 100\n"
            "delegate: Text { height: 40; text: index }\n"
            "ScrollBar { objectName: 'bar'; target: list } }"), {500, 500});
        QQuickItem &list = stage.driver.item("list");
        const QPoint top(486, 45);
        QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, top);
        QTest::mouseMove(stage.window.get(), top + QPoint(0, 420));
        QTRY_VERIFY(list.property("atYEnd").toBool());
        stage.driver.picture("scroll-bar");
        QTest::mouseMove(stage.window.get(), top);
        QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, top);
        QTRY_VERIFY(list.property("atYBeginning").toBool());
    }
};

QTEST_MAIN(ControlsTest)
#include "controls_test.moc"
