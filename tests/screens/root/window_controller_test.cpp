/*
 * Checks when the window controller takes the user to be looking, when it takes the window to be
 * visible, and what closing, tray clicks and calls do to the window. Each test builds a desk of
 * scripted parts, sets the window's state, emits the signal a desktop would send, and moves a
 * manual clock up to or past a delay. Two results are read: the last attention the controller
 * announced, and the presence that would be reported. The state is set before its signal, since
 * the controller may read it as soon as that arrives.
 */
#include "kit/manual_clock.h"
#include "platform/desktop_window.h"
#include "platform/tray_icon.h"
#include "screens/root/window_controller.h"
#include "services/shell/desktop_presence_service.h"
#include "services/shell/tray_service.h"

#include <QTest>

using namespace std::chrono_literals;

class WindowControllerTest : public QObject
{
    Q_OBJECT

    struct Desk
    {
        // Only changes are announced, so isLooking starts as true, the state a new controller is
        // expected to be in. The lambda holds this, so a Desk has to stay where it was built.
        Desk() { QObject::connect(&controller, &WindowController::attentionChanged, [this](bool is) { isLooking = is; }); }

        // Members are built from top to bottom: window, tray and presence have to stand before the
        // controller that takes them.
        ManualClock clock;
        ScriptedWindow window;
        ScriptedTray icon;
        TrayService tray{icon};
        // Every report in its order, so that a needless second one shows up as well.
        QList<bool> reports;
        DesktopPresenceService presence{[this](bool isVisible) { reports << isVisible; }};
        WindowController controller{window, tray, presence};
        bool isLooking = true;
    };

private slots:
    void behindAnotherWindowItIsStillLookedAt_data()
    {
        QTest::addColumn<bool>("isShown");
        QTest::addColumn<bool>("isIcon");
        QTest::addColumn<bool>("isBehind");
        QTest::addColumn<bool>("isLooking");
        QTest::addColumn<bool>("isHere");
        // isBehind means wholly covered, which is why it is false in this row. Being covered ends
        // only the looking; presence ends when the window is hidden or minimised.
        QTest::newRow("behind another window") << true << false << false << true << true;
        QTest::newRow("wholly behind it") << true << false << true << false << true;
        QTest::newRow("hidden") << false << false << false << false << false;
        QTest::newRow("minimised") << true << true << false << false << false;
    }

    void behindAnotherWindowItIsStillLookedAt()
    {
        QFETCH(bool, isShown);
        QFETCH(bool, isIcon);
        QFETCH(bool, isBehind);
        Desk desk;
        desk.window.hasFocus = false;
        emit desk.window.blurred();
        // One millisecond short of the 600 after which a lost focus is judged. The state changes
        // only now, without a signal, so the result shows that it is read at the end of the delay
        // and not at the blur.
        desk.clock.advance(599ms);
        desk.window.isShown = isShown;
        desk.window.isIcon = isIcon;
        desk.window.isBehind = isBehind;
        QVERIFY(desk.isLooking);
        desk.clock.advance(1ms);
        QTEST(desk.isLooking, "isLooking");
        QTEST(desk.presence.isWindowVisible(), "isHere");
        desk.window.isBehind = !isBehind;                       // nobody says so
        desk.controller.lookAround();
        // isBehind still holds the old value, and the window now has the opposite. So the row that
        // was covered is looked at again, the one in sight no longer is, and a hidden or minimised
        // window stays unseen either way.
        QCOMPARE(desk.isLooking, desk.presence.isWindowVisible() && isBehind);
    }

    // The desktop may leave it behind the others, or even where it was.
    void aWindowThatComesBackIsSeenWithTheFocusOrInSight()
    {
        Desk desk;
        // Focus and cover are settled before restored() is emitted, and focused() follows only
        // where the window really got the focus.
        const auto comeBack = [&](bool hasFocus, bool isBehind) {
            emit desk.window.minimized();
            desk.window.hasFocus = hasFocus;
            desk.window.isBehind = isBehind;
            emit desk.window.restored();
            if (hasFocus)
                emit desk.window.focused();
        };
        comeBack(true, false);
        QVERIFY(desk.isLooking);
        // Back, but covered and without the focus: nobody looks, neither at once nor after the
        // delay.
        comeBack(false, true);
        QVERIFY(!desk.isLooking);
        desk.clock.advance(600ms);
        QVERIFY(!desk.isLooking);
        // Without the focus but in sight, it counts as looked at by the time the delay is over.
        comeBack(false, false);
        desk.clock.advance(600ms);
        QVERIFY(desk.isLooking);
        QVERIFY(desk.presence.isWindowVisible());
    }

    void behindTheDesktopsLockNobodyLooks()
    {
        Desk desk;
        const auto lock = [&](bool isLocked) {
            desk.window.isDesktopLocked = isLocked;
            emit desk.window.lockChanged();
        };
        lock(true);
        QVERIFY(!desk.isLooking);
        // Three things that could bring the attention back, and then plenty of time: none may
        // count while the lock is on.
        desk.controller.lookAround();                           // a message comes
        emit desk.window.focused();
        desk.controller.show(WantedBy::program);                // a call
        desk.clock.advance(7s);
        QVERIFY(!desk.isLooking);
        lock(false);
        QVERIFY(desk.isLooking);
        // One report for the lock and one for its end; nothing in between added another.
        QCOMPARE(desk.reports, (QList{false, true}));

        lock(true);
        // Changed behind the lock without a signal: unlocking has to look at the window afresh and
        // not restore what was true before.
        desk.window.hasFocus = false;
        desk.window.isBehind = true;
        lock(false);
        QVERIFY(!desk.isLooking);
    }

    void aTrayClickHidesOnlyTheWindowInFront_data()
    {
        QTest::addColumn<bool>("hasFocus");
        QTest::addColumn<int>("msSinceBlur");           // -1 = never
        QTest::addColumn<bool>("isIcon");
        QTest::addColumn<bool>("hides");
        // A click on the tray takes the focus away by itself, so a blur less than 700 ms old still
        // counts as having been in front: 699 hides, 700 doesn't. A minimised window is brought
        // back however fresh its blur is.
        QTest::newRow("in front") << true << -1 << false << true;
        QTest::newRow("the click took the focus") << false << 699 << false << true;
        QTest::newRow("behind others") << false << 700 << false << false;
        QTest::newRow("minimised just now") << false << 100 << true << false;
        QTest::newRow("never in front") << false << -1 << false << false;
    }

    void aTrayClickHidesOnlyTheWindowInFront()
    {
        QFETCH(bool, hasFocus);
        QFETCH(int, msSinceBlur);
        QFETCH(bool, isIcon);
        Desk desk;
        if (msSinceBlur >= 0) {
            emit desk.window.blurred();
            desk.clock.advance(milliseconds(msSinceBlur));
        }
        desk.window.hasFocus = hasFocus;
        desk.window.isIcon = isIcon;
        desk.icon.onPress();
        // Time enough for the window to go or come.
        desk.clock.advance(200ms);
        QTEST(!desk.window.isShown, "hides");
        QTEST(!desk.isLooking, "hides");
        // A window that stays comes with the focus and not as an icon; one that went keeps no
        // focus.
        QCOMPARE(desk.window.hasFocus, desk.window.isShown);
        QVERIFY(!desk.window.isIcon || !desk.window.isShown);
    }

    void aDoubleClickOnTheTrayShowsIt()
    {
        Desk desk;
        desk.window.hide();
        desk.icon.onPress();
        desk.clock.advance(200ms);
        // The second press of a double click, 200 ms after the first, must not hide what the first
        // one showed. The next press comes 300 ms later and counts as a new click, so it hides the
        // window.
        desk.icon.onPress();
        desk.clock.advance(300ms);
        QVERIFY(desk.window.isShown);
        desk.icon.onPress();
        desk.clock.advance(200ms);
        QVERIFY(!desk.window.isShown);
    }

    // Nobody looks at the chat behind another program because a call comes.
    void aCallLeavesTheUserWhereTheyAre()
    {
        Desk desk;
        desk.window.hasFocus = false;
        desk.window.isBehind = true;
        emit desk.window.blurred();
        // The lost focus has been judged by now, so the call meets a window that nobody looks at.
        desk.clock.advance(600ms);
        desk.controller.show(WantedBy::program);
        desk.clock.advance(200ms);
        QVERIFY(!desk.window.hasFocus && !desk.isLooking);
    }

    void closingHidesAndTheMenuBringsBack()
    {
        Desk desk;
        emit desk.window.closeRequested();
        // Long enough for any late second report to turn up in the list below.
        desk.clock.advance(7s);
        QVERIFY(!desk.window.isShown);
        QVERIFY(!desk.isLooking);
        // The item is chosen by its label, so this text has to follow the one in the menu.
        desk.icon.onMenuItem("Открыть Kolta");
        desk.clock.advance(200ms);
        QVERIFY(desk.window.isShown);
        QVERIFY(desk.isLooking);
        QCOMPARE(desk.reports, (QList{false, true}));
    }

    void nobodyLooksWhileItGoes()
    {
        Desk desk;
        desk.window.hasFocus = false;                           // it is closed from the desktop's panel
        emit desk.window.closeRequested();
        // The window is on its way out but still shown. Attention has to end at the request, and
        // the look around in between must not bring it back.
        desk.clock.advance(50ms);
        desk.controller.lookAround();                           // a message comes
        QVERIFY(desk.window.isShown);
        QVERIFY(!desk.isLooking);
        desk.clock.advance(200ms);
        QVERIFY(!desk.window.isShown);
        QVERIFY(!desk.isLooking);
    }

    void whoHidesItAsItComesIsGone()
    {
        Desk desk;
        emit desk.window.closeRequested();
        desk.clock.advance(200ms);
        desk.icon.onMenuItem("Открыть Kolta");
        desk.clock.advance(50ms);
        // Only 50 ms after it was called back: the later wish wins, and the showing under way must
        // not finish over it.
        emit desk.window.closeRequested();
        desk.clock.advance(200ms);
        QVERIFY(!desk.window.isShown);
        QVERIFY(!desk.isLooking);
    }
};

QTEST_MAIN(WindowControllerTest)
#include "window_controller_test.moc"
