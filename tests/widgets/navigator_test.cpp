#include "kit/window/stage.h"
#include "theme/motion.h"

class NavigatorTest : public QObject
{
    Q_OBJECT

private slots:
    void cleanup() { Motion::setSlowness(1); }

    void pagesKeepTheirStateAndAnswer()
    {
        Stage stage(QStringLiteral(
            "FocusScope { objectName: 'first'; anchors.fill: parent; focus: true; property string answer\n"
            "  function open() { Navigator.push('AccountTransitionScreen', { objectName: 'page' }, result => answer = result) }\n"
            "  TextField { objectName: 'field'; x: 40; y: 60; focus: true } }"), {500, 500});
        QQuickItem &first = stage.driver.item("first");
        stage.driver.click("field");
        QMetaObject::invokeMethod(&first, "open");
        pass(120);
        stage.driver.picture("page-on-its-way");
        QVERIFY(stage.driver.find("first"));
        QTRY_VERIFY(!stage.driver.find("first"));               // nothing is drawn below a page at rest
        QVERIFY(stage.driver.find("page"));
        stage.driver.type("lost");

        stage.look.navigator.pop(QStringLiteral("done"));
        QCOMPARE(first.property("answer").toString(), "done");
        stage.driver.type("kept");
        QCOMPARE(stage.driver.item("field").property("text").toString(), "kept");
        QTRY_VERIFY(!stage.driver.find("page"));
        QCOMPARE(stage.look.navigator.pages()->rowCount(), 0);
    }

    void nothingIsSeenBelowAPageThatIsReplaced()
    {
        Stage stage(QStringLiteral("Item { objectName: 'first'; width: 10; height: 10 }"), {500, 500});
        Navigator &navigator = stage.look.navigator;
        navigator.push("AccountTransitionScreen", {{"objectName", "a"}});
        QTRY_VERIFY(!stage.driver.find("first"));
        for (const bool staysOpen : {true, false}) {
            navigator.replace("AccountTransitionScreen", {{"objectName", "b"}});
            pass(60);
            QVERIFY(stage.driver.find("b") && !stage.driver.find("first"));
            if (!staysOpen)
                navigator.pop();
            QTRY_COMPARE(navigator.pages()->rowCount(), int(staysOpen));
        }
        QVERIFY(stage.driver.find("first"));
    }

    void goesBackToTheFirstScreenAtOnce()
    {
        Motion::setSlowness(0);
        Stage stage(QStringLiteral("Item { objectName: 'first'; width: 10; height: 10 }"), {500, 500});
        for (const char *name : {"a", "b", "c"})
            stage.look.navigator.push("AccountTransitionScreen", {{"objectName", name}});
        QTRY_VERIFY(!stage.driver.find("b"));
        stage.look.navigator.popToFirst();
        QVERIFY(stage.driver.find("first"));
        QVERIFY(!stage.driver.find("a"));
        QTRY_VERIFY(!stage.driver.find("c"));
    }

    void aDoubleClickOpensAPageOnce()
    {
        Stage stage(QStringLiteral("Pressable { objectName: 'row'; y: 60; width: 500; height: 50\n"
                                   "  onClicked: Navigator.push('AccountTransitionScreen') }"), {500, 500});
        const QPointF row = stage.driver.placeOf("row");
        stage.driver.clickAt(row);
        stage.driver.clickAt(row);
        QCOMPARE(stage.look.navigator.pages()->rowCount(), 1);
    }

    void aDoubleClickOnAPageMeansNothingBelowIt()
    {
        Motion::setSlowness(0);
        Stage stage(QStringLiteral("Pressable { objectName: 'row'; width: 500; height: 500; property int clicks; onClicked: clicks++ }"), {500, 500});
        QQuickItem &row = stage.driver.item("row");
        stage.look.navigator.push("AccountTransitionScreen");
        QTRY_VERIFY(!row.isVisible());
        stage.driver.clickAt({250, 250});
        stage.look.navigator.pop();
        QTRY_COMPARE(stage.look.navigator.pages()->rowCount(), 0);
        QTest::lastMouseTimestamp -= 400;
        stage.driver.clickAt({250, 250});
        QCOMPARE(row.property("clicks").toInt(), 0);
        pass(600);
        stage.driver.clickAt({250, 250});
        QCOMPARE(row.property("clicks").toInt(), 1);
    }

    // An answer may come in the same moment.
    void leavesTheProgramToWhatLiesInAPageThatGoes()
    {
        Motion::setSlowness(0);
        Stage stage(QStringLiteral("Item { objectName: 'first'; width: 10; height: 10 }"), {500, 500});
        stage.look.navigator.push("AccountTransitionScreen", {{"objectName", "page"}});
        const QPointer<QQuickItem> page = &stage.driver.item("page");
        stage.look.navigator.pages()->gone(1);
        QVERIFY(page && !qmlEngine(page));
        QCOMPARE(engineObject<AppToast>(qmlEngine(page)), &stage.look.toast);
    }
};

QTEST_MAIN(NavigatorTest)
#include "navigator_test.moc"
