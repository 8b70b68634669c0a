/*
 * Checks the figures on frames and the rows of the log by themselves, and then the log button, the
 * frame monitor and the push report in the whole program. The log is one for the process, so
 * init() empties it before each test and starts a new service with one user. Tests that need the
 * window call open(), which can set preferences before the program reads them.
 */
#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "l10n/locale_provider.h"
#include "screens/shell/diagnostics/debug_log_rows.h"
#include "screens/shell/diagnostics/diagnostic_tools.h"
#include "screens/shell/diagnostics/frame_figures.h"
#include "theme/motion.h"
#include "theme/theme_provider.h"
#include "utils/debug_log_service.h"

// What a developer switches on over the window, and the report on pushes.
class DiagnosticsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;
    std::unique_ptr<ProgramWindow> m_kolta;

    WindowDriver &driver() { return m_kolta->driver; }
    QQmlEngine *engine() { return qmlEngine(&m_kolta->program.window()); }
    void open(const std::function<void(Preferences &)> &prepare = {})
    {
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), signedInMachine(*m_service, {m_anna}, prepare));
        driver().item("sidebar");
    }
    // Takes one picture wide, dark and in Russian, and one narrow, light and in English. The
    // window is left in the second state, so a test that goes on has to resize it.
    void pictures(const QString &name)
    {
        for (const bool isDark : {true, false}) {
            engineObject<ThemeProvider>(engine())->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
            engineObject<LocaleProvider>(engine())->setLocale(isDark ? "ru" : "en");
            m_kolta->program.window().resize(isDark ? QSize(1100, 720) : QSize(380, 640));
            pass(700);
            driver().picture(name + (isDark ? "-dark" : "-light-narrow"));
        }
    }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        DebugLogService::instance().clear();
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна Каренина");
    }
    void cleanup()
    {
        m_kolta.reset();
        m_service.reset();
    }

    void framesAreSummedUp()
    {
        QList<FrameSample> samples;
        // Ten frames 100 ms apart, with times in microseconds from 0 to 900000, so the rate is 10
        // frames in 0.9 s. At a refresh rate of 50 a frame has 20 ms, which only the first one
        // with its 40.0 exceeds.
        for (int i = 0; i < 10; ++i)
            samples.append({i * 100'000, 2, i == 0 ? 40.0 : 4.0});
        const FrameFigures figures = FrameFigures::of(samples, 50);
        QCOMPARE(figures.rate, 10 / 0.9);
        QCOMPARE(figures.late, 1);
        QCOMPARE(figures.longestRaster, 40.0);
        // Three frames in 200 ms would make a rate of 15, but so short a span gives 1.0. A refresh
        // rate of 0, when none is known, is replaced by 60.
        QCOMPARE(FrameFigures::of(samples.first(3), 0).rate, 1.0);          // of 200 ms
        QCOMPARE(FrameFigures::of(samples.first(3), 0).refreshRate, 60.0);
        QCOMPARE(FrameFigures::of(samples.first(2), 60).lines().size(), 1);
        QCOMPARE(figures.lines()[3].text, "jank 1/10");
    }

    void theListFollowsTheLog()
    {
        DebugLogService &log = DebugLogService::instance();
        // As many entries as the log keeps, so the next one pushes out the oldest. Odd numbers are
        // errors and even ones belong to the api.
        for (int i = 0; i < 5000; ++i)
            log.log(i % 2 ? LogCategory::error : LogCategory::api, QString("Failure %1").arg(i));
        DebugLogRows rows;
        QSignalSpy resets(&rows, &DebugLogRows::modelReset), removals(&rows, &DebugLogRows::rowsRemoved);
        QCOMPARE(rows.count(), 5000);
        log.log(LogCategory::api, "Failure 5000");          // the first one goes
        rows.refresh();
        QCOMPARE(rows.count(), 5000);
        QCOMPARE(removals.size(), 1);
        QCOMPARE(resets.size(), 0);                         // whoever reads stays where they are
        // Leaves only the errors, and so only odd numbers: 499, 4991, 4993, 4995, 4997 and 4999.
        // The query ignores upper and lower case.
        rows.toggle(int(LogCategory::error));
        rows.setQuery("FAILURE 499");
        QCOMPARE(rows.count(), 6);                          // 499, 4991, 4993, …
        QVERIFY(rows.lineOf(0).endsWith("[ERROR  ] Failure 499"));
        rows.setQuery("nothing");
        QCOMPARE(rows.count(), 0);

        // "north" finds the first, second and fourth text, and "east" the first, third and fourth.
        // Count, first row and last row stay the same and only the middle one differs, so
        // comparing those would miss the change.
        for (const char *text : {"north-east", "north", "east", "north-east"})
            DebugLogService::error(text);
        rows.setQuery("north");
        rows.setQuery("east");                              // as many rows, with the same ends
        QVERIFY(rows.lineOf(1).endsWith("] east"));
    }

    void theLogOpensFromAnywhere()
    {
        open();
        DiagnosticTools &tools = *engineObject<DiagnosticTools>(engine());
        QVERIFY(!driver().find("debugButton"));
        QVERIFY(tools.toggleLogButton());
        DebugLogService::ws("socket opened");
        DebugLogService::error("a failure that takes more than one line to be told, at least in a window that is as narrow as it can be");
        DebugLogService::push("🔔 a push has come");
        QQuickItem &button = driver().item("debugButton");
        // The button is taken by a point inside it, moved, and then pulled beyond the left edge of
        // the window.
        const QPoint start = button.mapToScene(QPointF(21, 21)).toPoint();
        QQuickWindow &window = m_kolta->program.window();
        QTest::mousePress(&window, Qt::LeftButton, {}, start);
        QTest::mouseMove(&window, start + QPoint(60, 100));
        QTest::mouseMove(&window, QPoint(-50, 400));
        QTest::mouseRelease(&window, Qt::LeftButton, {}, QPoint(-50, 400));
        QCOMPARE(button.x(), 0.0);                          // it stops at the edge
        // Letting go after a drag must not count as a click, which would open the log.
        QVERIFY(!driver().find("debugLogScreen"));
        driver().item("debugCount");
        driver().click("debugButton");
        driver().item("debugLogScreen");
        pictures("debug-log");
        m_kolta->program.window().resize(1100, 720);
        pass(300);

        driver().click("logChipPUSH");
        driver().click("logCopy");
        // The chip has narrowed the list, and the copy holds the rows that are left. The category
        // is padded to seven characters.
        QVERIFY(m_kolta->machine.clipboard.text().contains("[PUSH   ] 🔔 a push has come"));
        driver().click("logOutboxSwitch");
        QVERIFY(!tools.writesThroughOutbox());
        driver().click("logExport");
        QTRY_COMPARE(m_kolta->machine.share.shared.size(), 1);
        driver().click("logClear");
        QTRY_VERIFY(!driver().find("debugCount"));
    }

    void theFrameMonitorIsRemembered()
    {
        // Stored before the start, so the monitor has to appear without anybody switching it on.
        open([](Preferences &preferences) { preferences.setBool("perf_monitor_visible", true); });
        driver().item("frameMonitor");
        pass(1200);
        driver().picture("frame-monitor");
        driver().click("frameMonitor");
        driver().item("tickerNames");
        // The toggle returns the new state, which is off here.
        QVERIFY(!engineObject<DiagnosticTools>(engine())->toggleFrameMonitor());
        QTRY_VERIFY(!driver().find("frameMonitor"));
    }

    void theReportOnPushes()
    {
        open();
        m_kolta->machine.push.currentToken = "token-of-this-installation";
        engineObject<Navigator>(engine())->push("PushDebugScreen");
        driver().item("resendToken");
        driver().click("copyReport");
        const QStringList before = m_kolta->machine.clipboard.text().split('\n');
        // The report shows just the last eight characters of the token, "allation".
        QVERIFY(before.contains("FCM токен: …allation"));
        QVERIFY(before.contains(QString("Учётки на устройстве: %1 (активна)").arg(m_anna)));
        driver().click("resendToken");
        QTRY_VERIFY(driver().find("resendToken"));
        // The report is copied anew on each round, since a copy holds the state at the moment of
        // the click and the registration takes a while.
        QVERIFY(waitUntil([&] {
            driver().click("copyReport");
            return m_kolta->machine.clipboard.text().contains("Регистрация на сервере: успех ✅");
        }));
        // The program outlives this, as the pictures are taken of it afterwards.
        driver().click("testCrash");
        pictures("push-report");
    }
};

QTEST_MAIN(DiagnosticsTest)
#include "diagnostics_test.moc"
