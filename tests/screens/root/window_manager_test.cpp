#include "kit/window/program_window.h"

#include <QProcess>

// The program on a desktop with a window manager, under the real pointer.
class WindowManagerTest : public QObject
{
    Q_OBJECT

    QProcess m_manager;

    static QString xdotool(const QStringList &arguments)
    {
        QProcess tool;
        tool.start(QStringLiteral("xdotool"), arguments);
        tool.waitForFinished();
        pass(30);                                               // the window hears of it
        return QString::fromUtf8(tool.readAllStandardOutput());
    }
    static void pointAt(QPoint place)
    {
        xdotool({"mousemove", QString::number(place.x()), QString::number(place.y())});
    }
    // As the screen has it: the window itself hears of a move when that is over.
    static QPoint placeOf(const QWindow &window)
    {
        const QRegularExpression position("Position: (\\d+),(\\d+)");
        const auto found = position.match(xdotool({"getwindowgeometry", QString::number(window.winId())}));
        return {found.captured(1).toInt(), found.captured(2).toInt()};
    }

private slots:
    void initTestCase()
    {
        m_manager.start(QStringLiteral("openbox"), {QStringLiteral("--sm-disable")});
        QVERIFY(m_manager.waitForStarted());
        QTRY_VERIFY(!xdotool({"get_desktop"}).isEmpty());       // it answers once it manages
    }
    void cleanupTestCase()
    {
        m_manager.terminate();
        m_manager.waitForFinished();
    }

    void theTitleBarMovesTheWindow()
    {
        ProgramWindow kolta;
        QQuickWindow &window = kolta.program.window();
        const QPoint start = placeOf(window), grip = start + QPoint(400, 16);
        pointAt(grip);
        xdotool({"mousedown", "1"});
        for (int step = 1; step <= 10; ++step)
            pointAt(grip + QPoint(10, 5) * step);
        xdotool({"mouseup", "1"});
        const QPoint end = placeOf(window);
        QVERIFY((end - start).x() > 50 && (end - start).y() > 20);
        pointAt(grip);
        pointAt(grip + QPoint(-100, 100));
        QCOMPARE(placeOf(window), end);                         // it doesn't stick to the pointer

        pointAt(end + QPoint(400, 16));
        xdotool({"click", "--repeat", "2", "--delay", "50", "1"});
        QTRY_COMPARE(window.visibility(), QWindow::Maximized);
    }
};

QTEST_MAIN(WindowManagerTest)
#include "window_manager_test.moc"
