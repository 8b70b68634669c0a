/*
 * Drives the tray, the window fade, the window title and the presence reports without a desktop.
 * Scripted icons and windows record what the services set on them, and ManualClock moves time only
 * when a case advances it, so fades and delays are checked to the millisecond. Each case builds
 * its own objects, makes calls in a fixed order and compares the recorded trail.
 */
#include "kit/manual_clock.h"
#include "platform/desktop_window.h"
#include "platform/tray_icon.h"
#include "services/shell/desktop_presence_service.h"
#include "services/shell/desktop_window_fx.h"
#include "services/shell/tray_service.h"
#include "services/shell/window_title_service.h"

#include <QSignalSpy>
#include <QTest>

using namespace std::chrono_literals;

class DesktopServicesTest : public QObject
{
    Q_OBJECT

private slots:
    void theTrayTellsOfUnreadMessages()
    {
        ScriptedTray icon;
        TrayService tray(icon);
        tray.updateUnreadBadge(7);                      // before there is an icon: forgotten
        tray.init();
        QVERIFY(icon.isShown);
        // The list starts with the state right after init, so its first entry proves that the 7
        // left no trace.
        QStringList tips{icon.toolTip};
        QList<TrayPicture> pictures{icon.picture};
        for (const int count : {3, 5, 0}) {
            tray.updateUnreadBadge(count);
            tips << icon.toolTip;
            pictures << icon.picture;
        }
        QCOMPARE(tips, (QStringList{"Kolta", "Kolta (3)", "Kolta (5)", "Kolta"}));
        QCOMPARE(pictures, (QList{TrayPicture::plain, TrayPicture::unread, TrayPicture::unread, TrayPicture::plain}));
    }

    void theTrayComesBackAsItWas()
    {
        ScriptedTray icon;
        TrayService tray(icon);
        tray.init();
        tray.updateUnreadBadge(3);
        tray.setVisible(false);
        QVERIFY(!icon.isShown);
        // A count that arrives while the icon is hidden is dropped, so 3 returns below, not 9. The
        // PIN setting made while hidden is kept and adds the lock entry to the menu.
        tray.updateUnreadBadge(9);
        tray.setPinEnabled(true);
        // Wiped so that the check below passes only if showing the icon writes the tooltip again.
        icon.toolTip.clear();
        tray.setVisible(true);
        QVERIFY(icon.isShown);
        QCOMPARE(icon.toolTip, "Kolta (3)");
        QCOMPARE(icon.picture, TrayPicture::unread);
        QCOMPARE(icon.menu, (QStringList{"Открыть Kolta", "", "Заблокировать", "", "Закрыть Kolta"}));
        tray.setPinEnabled(false);
        QCOMPARE(icon.menu, (QStringList{"Открыть Kolta", "", "Закрыть Kolta"}));
    }

    void theTraysClicksAreTold()
    {
        ScriptedTray icon;
        TrayService tray(icon);
        QStringList calls;
        connect(&tray, &TrayService::windowWanted, this, [&] { calls << "show"; });
        connect(&tray, &TrayService::clicked, this, [&] { calls << "click"; });
        connect(&tray, &TrayService::lockWanted, this, [&] { calls << "lock"; });
        connect(&tray, &TrayService::quitWanted, this, [&] { calls << "quit"; });
        icon.onPress();
        // The signals are chosen by the label's text. The unknown "?" raises none, so five labels
        // and signals end in four calls in all, the press included.
        for (const char *label : {"Открыть Kolta", "Заблокировать", "Закрыть Kolta", "?"})
            icon.onMenuItem(label);
        QCOMPARE(calls, (QStringList{"click", "show", "lock", "quit"}));
    }

    void theWindowFadesAwayAndComesBack()
    {
        ManualClock clock;
        ScriptedWindow window;
        DesktopWindowFx fx(window);
        // Gives the opacities set since the last call and empties the record, so each check sees
        // its own fade only. Two decimals hide the rounding errors of the double sums.
        const auto rounded = [&] {
            QStringList steps;
            for (const double opacity : std::exchange(window.opacities, {}))
                steps << QString::number(opacity, 'f', 2);
            return steps.join(' ');
        };
        fx.hideSmooth();
        // The fade lasts five intervals of 24 ms, 120 ms in all: at 119 ms the window is still
        // shown, one later it is gone.
        clock.advance(5 * 24ms - 1ms);
        QVERIFY(window.isShown);
        clock.advance(1ms);
        QVERIFY(!window.isShown);
        // Each step takes 0.16 off. The final 1.00 restores full opacity once the window is
        // hidden, so it isn't left nearly transparent.
        QCOMPARE(rounded(), "0.85 0.69 0.53 0.37 0.21 1.00");
        fx.showSmooth(WantedBy::user);
        QVERIFY(window.isShown);
        clock.advance(5 * 24ms);
        QCOMPARE(rounded(), "0.00 0.20 0.36 0.52 0.68 0.84 1.00");
        fx.showSmooth(WantedBy::user);                                // it is there already
        QCOMPARE(rounded(), "");
    }

    // A second hide 30 ms into the fade doesn't wait for the remaining steps.
    void aWishDuringAFadeIsMetAtOnce()
    {
        ManualClock clock;
        ScriptedWindow window;
        DesktopWindowFx fx(window);
        fx.hideSmooth();
        clock.advance(30ms);
        fx.hideSmooth();
        QVERIFY(!window.isShown);

        fx.showSmooth(WantedBy::user);
        clock.advance(1s);
        fx.hideSmooth();
        clock.advance(30ms);
        // This breaks off a running hide. The full second afterwards would let leftover steps of
        // that hide show up, as a hidden window or a last opacity below 1.
        fx.showSmooth(WantedBy::user);
        clock.advance(1s);
        QVERIFY(window.isShown);
        QCOMPARE(window.opacities.last(), 1.0);
    }

    void theTitleNamesTheChatAndTheUser()
    {
        WindowTitleService title;
        QSignalSpy changes(&title, &WindowTitleService::changed);
        QCOMPARE(title.title(), "KOLTA");
        title.setMyName(" Анна ");
        QCOMPARE(title.title(), "Анна");
        title.setActiveChatTitle("Дача");
        title.setActiveChatTitle(" Дача ");
        QCOMPARE(title.title(), "Дача @ Анна");
        // Three setters but two signals: the chat title is trimmed first, and " Дача " then
        // changes nothing.
        QCOMPARE(changes.size(), 2);
        title.setActiveChatTitle({});
        QCOMPARE(title.title(), "Анна");
        title.reset();
        QCOMPARE(title.title(), "KOLTA");
    }

    // Time away is reported after seven seconds, while isWindowVisible turns false at once.
    void onlyALongAbsenceIsReported()
    {
        ManualClock clock;
        QList<bool> reports;
        DesktopPresenceService presence([&](bool isVisible) { reports << isVisible; });
        presence.hidden();
        QVERIFY(!presence.isWindowVisible());
        clock.advance(6s);
        presence.hidden();                              // the seven seconds begin anew
        clock.advance(6s);
        presence.visible();
        // Long enough for a timer that visible() had failed to stop to fire.
        clock.advance(20s);
        QCOMPARE(reports, QList<bool>());

        presence.hidden();
        clock.advance(7s);
        presence.hidden();
        clock.advance(7s);
        presence.visible();
        presence.visible();
        // Repeated calls in the same state add nothing: one false after the first seven seconds,
        // one true on return.
        QCOMPARE(reports, (QList{false, true}));
    }
};

QTEST_GUILESS_MAIN(DesktopServicesTest)
#include "desktop_services_test.moc"
