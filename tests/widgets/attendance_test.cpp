#include "kit/manual_clock.h"
#include "kit/window/stage.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

class AttendanceTest : public QObject
{
    Q_OBJECT

private slots:
    void endsHalfAMinuteAfterTheLastHand()
    {
        ManualClock clock;
        Stage stage(QStringLiteral("Item {}"), {400, 500});
        Attendance &attendance = stage.look.attendance;
        QTRY_VERIFY(stage.window->isActive() && attendance.isHere());
        clock.advance(20s);
        QTest::mouseMove(stage.window.get(), {50, 60});
        QCoreApplication::processEvents();
        clock.advance(29s);
        QVERIFY(attendance.isHere());
        clock.advance(1s);
        QVERIFY(!attendance.isHere());
        QTest::keyClick(stage.window.get(), Qt::Key_A);
        QVERIFY(attendance.isHere());
    }

    // Behind Wayland's X11 server a window never hears that it is out of sight.
    void whatIsNotSeenIsOutOfViewThere()
    {
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto end = qScopeGuard([] { qunsetenv("WAYLAND_DISPLAY"); });
        Stage stage(QStringLiteral("Item {}"), {400, 500});
        Attendance &attendance = stage.look.attendance;
        attendance.setSeen(true);
        QVERIFY(attendance.isInView());
        attendance.setSeen(false);
        QVERIFY(!attendance.isInView());
    }
};

QTEST_MAIN(AttendanceTest)
#include "attendance_test.moc"
