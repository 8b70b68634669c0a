#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"

#include <QProcess>
#include <QRasterWindow>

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
        QTest::qWait(30);                                       // the window hears of it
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

    // Behind a smaller window the open chat is still seen.
    void aMessageBehindAnotherWindowIsTold()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис"), chat = service.personalChat(anna, boris);
        service.write(boris, chat, "привет");
        ProgramWindow kolta(service.origin(), signedInMachine(service, {anna}));
        const auto &told = kolta.machine.notifier.onScreen;
        kolta.driver.click(QString("chat%1").arg(chat));
        kolta.driver.item("chatScreen");
        QVERIFY(waitUntil([&] { return service.channels(anna).contains(QString("private-chat.%1").arg(chat)); }));
        const auto unread = [&] { return service.with([&](standin::World &world) { return standin::unreadCount(world.chat(chat), anna); }); };
        QTRY_COMPARE(unread(), 0);

        QRasterWindow other;
        other.setPosition(placeOf(kolta.program.window()) + QPoint(100, 100));
        other.resize(300, 300);
        other.show();
        QVERIFY(QTest::qWaitForWindowActive(&other));
        QTest::qWait(800);
        service.write(boris, chat, "видишь?");
        QTest::qWait(500);
        QCOMPARE(unread(), 0);
        QVERIFY(told.isEmpty());

        other.showMaximized();                              // the program loses nothing by that
        QTRY_VERIFY(other.width() > 1000);
        QTest::qWait(1000);
        service.write(boris, chat, "а так?");
        QTRY_COMPARE(told.size(), 1);
        QTest::qWait(500);
        QCOMPARE(told.size(), 1);
        service.write(boris, chat, "ау");
        QTRY_COMPARE(told.value(0).body, "ау");
        QCOMPARE(unread(), 2);
        QVERIFY(service.requests("POST", "/v2/sessions/visibility").isEmpty());         // she is still online

        other.hide();
        kolta.program.window().requestActivate();
        QTRY_COMPARE(unread(), 0);
        QTRY_VERIFY(told.isEmpty());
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
