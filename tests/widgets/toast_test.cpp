#include "kit/manual_clock.h"
#include "kit/window/slow_hand.h"
#include "kit/window/stage.h"

using namespace std::chrono_literals;

class ToastTest : public QObject
{
    Q_OBJECT

private slots:
    void hidesAfterItsTime_data()
    {
        QTest::addColumn<ToastOptions>("options");
        QTest::addColumn<int>("time");
        QTest::newRow("plain") << ToastOptions{} << 2200;
        QTest::newRow("with an action") << ToastOptions{.action = "Undo"} << 3500;
        QTest::newRow("as asked") << ToastOptions{.action = "Undo", .duration = 5s} << 5000;
    }

    void hidesAfterItsTime()
    {
        QFETCH(ToastOptions, options);
        QFETCH(int, time);
        ManualClock clock;
        AppToast toast(nullptr);
        toast.show("first", options);
        clock.advance(1s);
        toast.show("second", options);
        QCOMPARE(toast.toasts()->rowCount(), 1);            // the first is gone at once
        clock.advance(milliseconds(time - 1));
        QVERIFY(toast.toasts()->last());
        clock.advance(1ms);
        QVERIFY(!toast.toasts()->last());
    }

    void whatComesLateTakesNoWayBackAway()
    {
        ManualClock clock;
        AppToast toast(nullptr);
        toast.show("deleted", {.action = "Undo"});
        toast.tell("saved");
        QCOMPARE(toast.toasts()->last()->value("message"), "deleted");
        QCOMPARE(toast.revealed()->last()->value("message"), "saved");
        toast.dismiss();
        toast.tell("refused", true);
        QCOMPARE(toast.toasts()->last()->value("message"), "refused");
    }

    void anErrorWaitsUntilSomebodyLooks()
    {
        ManualClock clock;
        AppToast toast(nullptr);
        const auto isShown = [&toast] { return toast.toasts()->last() != nullptr; };
        toast.show("refused", {.isError = true});
        clock.advance(2s);
        toast.setSeen(false);
        clock.advance(60s);
        toast.setSeen(true);
        clock.advance(199ms);
        QVERIFY(isShown());
        clock.advance(1ms);
        QVERIFY(!isShown());

        toast.setSeen(false);
        toast.show("refused, too", {.isError = true});
        clock.advance(60s);
        QVERIFY(isShown());
        toast.show("done");                                 // which nobody can see, either
        clock.advance(60s);
        toast.setSeen(true);
        QVERIFY(isShown());
        QCOMPARE(toast.toasts()->last()->value("message"), "refused, too");
        toast.show("done");
        clock.advance(2200ms);
        QVERIFY(!isShown());

        toast.setSeen(true);
        toast.setCovered(true);                             // the program is locked
        toast.show("refused below the lock", {.isError = true});
        clock.advance(60s);
        QVERIFY(isShown());
        toast.setCovered(false);
        clock.advance(2200ms);
        QVERIFY(!isShown());
    }

    void actionRunsOnceAndHides()
    {
        Stage stage(QStringLiteral("Item {}"), {500, 500});
        int undone = 0;
        stage.look.toast.show("Сообщение удалено", {.action = "Отменить", .onAction = [&] { ++undone; }});
        pass(350);
        stage.driver.picture("toast-action");
        stage.driver.click("toastAction");
        QCOMPARE(undone, 1);
        QTRY_COMPARE(stage.look.toast.toasts()->rowCount(), 0);
        stage.look.toast.act();
        QCOMPARE(undone, 1);
    }

    void anActionMayBringAToastOfItsOwn()
    {
        AppToast toast(nullptr);
        toast.show("deleted", {.action = "Undo", .onAction = [&] { toast.show("back again"); }});
        toast.act();
        QVERIFY(toast.toasts()->last());
    }

    void isThrownDownwards_data()
    {
        QTest::addColumn<int>("distance");
        QTest::addColumn<bool>("goes");
        QTest::newRow("down") << 60 << true;
        QTest::newRow("up") << -60 << false;
    }

    void isThrownDownwards()
    {
        QFETCH(int, distance);
        QFETCH(bool, goes);
        Stage stage(QStringLiteral("Item {}"), {500, 500});
        stage.look.toast.show("Сообщение", {.duration = 60s});
        pass(300);
        QTest::mousePress(stage.window.get(), Qt::LeftButton, {}, {250, 415});
        for (int step = 1; step <= 6; ++step)
            QTest::mouseMove(stage.window.get(), {250, 415 + distance * step / 6}, 15);
        QTest::mouseRelease(stage.window.get(), Qt::LeftButton, {}, {250, 415 + distance}, 1);
        QCOMPARE(stage.look.toast.toasts()->last() == nullptr, goes);
    }

    void aSlowClickTakesItAway()
    {
        Stage stage(QStringLiteral("Item {}"), {500, 500});
        stage.look.toast.show("Сообщение", {.duration = 60s});
        pass(300);
        const SlowHand hand;
        stage.driver.clickAt({250, 415});
        QVERIFY(!stage.look.toast.toasts()->last());
    }

    void aRefusalBesideAWayBackIsReadWhole()
    {
        Stage stage(QStringLiteral("Item {}"), {380, 500});
        stage.look.toast.show("Сообщение удалено", {.action = "Отменить", .duration = 60s});
        stage.look.toast.tell("Кино по пятницам: не удалось закрепить сообщение", true);
        pass(2500);
        stage.driver.picture("toast-beside-action");
        QVERIFY(!stage.driver.item("revealedText").property("truncated").toBool());
    }

    void errorWithALongTextWraps()
    {
        Stage stage(QStringLiteral("Item {}"), {380, 500});
        stage.look.toast.show(QString("Не удалось отправить сообщение, проверьте подключение. ").repeated(4), {.isError = true});
        pass(350);
        stage.driver.picture("toast-error");
        stage.driver.clickAt({190, 400});
        QTRY_COMPARE(stage.look.toast.toasts()->rowCount(), 0);
    }
};

QTEST_MAIN(ToastTest)
#include "toast_test.moc"
