#include "kit/window/stage.h"
#include "theme/motion.h"
#include "widgets/pages/swipe.h"

using namespace Qt::StringLiterals;

class SwipeToPopTest : public QObject
{
    Q_OBJECT

    static constexpr int width = 600;
    static constexpr auto page =
        "SwipeToPop { objectName: 'swipe'; anchors.fill: parent; property int pops: 0; onPopped: ++pops\n"
        "  Rectangle { anchors.fill: parent; color: 'steelblue'\n"
        "    Pressable { objectName: 'button'; property int clicks: 0; x: 40; y: 60; width: 80; height: 40; onClicked: ++clicks } } }";

    static void drag(Stage &stage, int from, int to, int stepTime = 40)
    {
        constexpr int steps = 12;
        QWindow *window = stage.window.get();
        QTest::mousePress(window, Qt::LeftButton, {}, {from, 200});
        for (int i = 1; i <= steps; ++i)
            QTest::mouseMove(window, {from + (to - from) * i / steps, 200}, stepTime);
    }
    static void release(Stage &stage, int at) { QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, {at, 200}); }

private slots:
    void decidesByWayAndSpeed()
    {
        QVERIFY(!Swipe::closes(0.35, 800));
        QVERIFY(Swipe::closes(0.36, 0));
        QVERIFY(Swipe::closes(0.1, 801));
        QVERIFY(!Swipe::closes(0.1, -2000));
        QCOMPARE(Swipe::returnTime(0.5), 190);
        QCOMPARE(Swipe::returnTime(0.1), 140);
        QCOMPARE(Swipe::closingTime(0.5, 400), 200);
        QCOMPARE(Swipe::closingTime(0.05, 330), 314);
        QCOMPARE(Swipe::closingTime(0.9, 400), 140);
    }

    void followsTheDrag()
    {
        Stage stage(QString::fromLatin1(page), {width, 400});
        QQuickItem &swipe = stage.driver.item("swipe");
        const auto offset = [&] { return swipe.property("offset").toReal(); };

        drag(stage, 500, 590);                              // from the right half
        QCOMPARE(offset(), 0.0);
        release(stage, 590);

        drag(stage, 100, 220);
        QVERIFY(offset() > 60);
        stage.driver.picture(u"swipe-to-pop"_s);
        release(stage, 220);
        QTRY_COMPARE(offset(), 0.0);
        QCOMPARE(swipe.property("pops").toInt(), 0);

        drag(stage, 100, 400);
        release(stage, 400);
        QCOMPARE(swipe.property("pops").toInt(), 0);        // not before it is out of sight
        QTRY_COMPARE(swipe.property("pops").toInt(), 1);
        QCOMPARE(offset(), qreal(width));
    }

    void aFlingThatComesToRestIsNone()
    {
        Stage stage(QString::fromLatin1(page), {width, 400});
        const auto pops = [&] { return stage.driver.item("swipe").property("pops").toInt(); };
        drag(stage, 100, 220, 4);
        pass(200);
        release(stage, 220);
        pass(1000);
        QCOMPARE(pops(), 0);
        drag(stage, 100, 220, 4);
        release(stage, 220);
        pass(1000);
        QCOMPARE(pops(), 1);
    }

    void uncoversThePageBelow()
    {
        Stage stage(u"Rectangle { objectName: 'first'; anchors.fill: parent; color: 'orange' }"_s, {width, 400});
        stage.look.navigator.pages()->add({{u"source"_s, Stage::file(u"widgets/SwipePage.qml"_s)}, {u"properties"_s, QVariantMap()}});
        QTRY_VERIFY(!stage.driver.find("first"));
        drag(stage, 100, 400);
        QVERIFY(stage.driver.find("first"));
        stage.driver.picture(u"swipe-over-a-page"_s);
        release(stage, 400);
        QTRY_VERIFY(!stage.driver.find("page"));
        QCOMPARE(stage.look.navigator.pages()->rowCount(), 0);
    }

    void leavesClicksAndAnswersEscape()
    {
        Stage stage(QString::fromLatin1(page), {width, 400});
        stage.driver.click("button");
        QCOMPARE(stage.driver.item("button").property("clicks").toInt(), 1);
        stage.driver.press(Qt::Key_Escape);
        QCOMPARE(stage.driver.item("swipe").property("pops").toInt(), 1);
        QCOMPARE(stage.driver.item("swipe").property("offset").toReal(), 0.0);
    }
};

QTEST_MAIN(SwipeToPopTest)
#include "swipe_to_pop_test.moc"
