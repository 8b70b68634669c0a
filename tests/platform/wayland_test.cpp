#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "kit/window/window_time.h"
#include "platform/desktop_window.h"
#include "platform/opener.h"
#include "widgets/window/attendance.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QGuiApplication>
#include <QLibraryInfo>
#include <QProcess>
#include <QRasterWindow>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTemporaryDir>

// Plasma's desktop or GNOME's in a window of this screen, where one of them is installed. The application that is made after
// it runs there.
class NestedDesktop
{
public:
    NestedDesktop()
    {
        const QString socket = "kolta-test";
        const bool isClient = !QDir(QLibraryInfo::path(QLibraryInfo::PluginsPath) + "/platforms").entryList({"libqwayland*"}).isEmpty();
        const QStringList plasma{"--x11-display", qEnvironmentVariable("DISPLAY"), "--no-lockscreen", "--socket", socket};
        const QStringList gnome{"--wayland", "--nested", "--no-x11", "--wayland-display", socket};
        const bool isPlasma = !QStandardPaths::findExecutable("kwin_wayland").isEmpty();
        if (!isClient || (!isPlasma && QStandardPaths::findExecutable("mutter").isEmpty()))
            return;
        qputenv("XDG_RUNTIME_DIR", m_folder.path().toUtf8());
        m_desktop.start(isPlasma ? "kwin_wayland" : "mutter", isPlasma ? plasma : gnome);
        const QDeadlineTimer limit(20'000);
        while (m_desktop.state() != QProcess::NotRunning && !QFile::exists(m_folder.filePath(socket)) && !limit.hasExpired())
            m_desktop.waitForFinished(50);
        if (m_desktop.state() == QProcess::NotRunning || !QFile::exists(m_folder.filePath(socket)))
            return;
        qputenv("WAYLAND_DISPLAY", socket.toUtf8());
        qputenv("QT_QPA_PLATFORM", "wayland");
        qputenv("XDG_CURRENT_DESKTOP", isPlasma ? "KDE" : "GNOME");
    }
    ~NestedDesktop()
    {
        m_desktop.terminate();
        m_desktop.waitForFinished();
    }

private:
    QTemporaryDir m_folder;
    QProcess m_desktop;
};

class WaylandTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!QGuiApplication::platformName().startsWith("wayland"))
            QSKIP("neither kwin_wayland nor mutter is installed, or Qt's plug-in for Wayland isn't");
        followTests();
    }

    // A start from a terminal, or a click on Plasma's tray.
    void theUserGetsTheWindowWithoutAToken()
    {
        if (qgetenv("XDG_CURRENT_DESKTOP") != "KDE")
            QSKIP("others give the keyboard to nobody without a token");
        QRasterWindow window;
        window.resize(500, 400);
        QtDesktopWindow desktop(window);
        desktop.bringUp(WantedBy::user);
        QTRY_VERIFY(desktop.isFocused());
        QProcess other;
        other.start(QCoreApplication::applicationFilePath(), {"other"});
        QTRY_VERIFY(!desktop.isFocused());
        QSignalSpy changed(&window, &QWindow::visibilityChanged);
        desktop.bringUp(WantedBy::user);
        QTRY_VERIFY(desktop.isFocused());
        QVERIFY(changed.isEmpty());
        other.kill();
        other.waitForFinished();
    }

    void whatIsOpenedMayComeToTheFront()
    {
        const QTemporaryDir folder;
        QFile command(folder.filePath("xdg-open")), opened(folder.filePath("opened"));
        QVERIFY(command.open(QIODevice::WriteOnly));
        command.write("#!/bin/sh\necho \"$1${XDG_ACTIVATION_TOKEN:+ with a token}\" >> '" + opened.fileName().toUtf8() + "'\n");
        command.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
        command.close();
        const QByteArray path = qgetenv("PATH");
        const auto end = qScopeGuard([&] { qputenv("PATH", path); });
        qputenv("PATH", folder.path().toUtf8() + ":" + path);

        QRasterWindow window;
        window.resize(500, 400);
        window.show();
        QTRY_VERIFY(window.isActive());
        DesktopOpener opener;
        auto first = opener.openFile("/first"), second = opener.openFile("/second");
        resultOf(std::move(first));
        resultOf(std::move(second));
        auto third = opener.openFile("/third");
        window.destroy();                                       // the desktop's answer finds nobody
        resultOf(std::move(third));
        QVERIFY(opened.open(QIODevice::ReadOnly));
        QStringList all = QString::fromUtf8(opened.readAll()).split('\n', Qt::SkipEmptyParts);
        all.sort();
        QCOMPARE(all, (QStringList{"/first with a token", "/second with a token", "/third"}));
    }

    // Nobody tells there whether others cover it.
    void aWindowIsInViewWithoutTheFocus()
    {
        QQuickWindow window;
        Attendance attendance(nullptr);
        attendance.watch(window);
        window.show();
        QTRY_VERIFY(window.isExposed());
        attendance.setSeen(false);
        QTRY_VERIFY(attendance.isInView());
        window.hide();
        QTRY_VERIFY(!attendance.isInView());
    }

    void aMaximisedWindowKeepsItsOwnSizeInTheTray()
    {
        QRasterWindow window;
        window.setFlags(Qt::FramelessWindowHint);
        window.resize(500, 400);
        QtDesktopWindow desktop(window);
        desktop.bringUp(WantedBy::user);
        QTRY_VERIFY(desktop.isFocused());
        window.showMaximized();
        QTRY_VERIFY(window.width() > 500);
        desktop.hide();
        desktop.bringUp(WantedBy::user);
        desktop.hide();                                         // before it is large again
        desktop.bringUp(WantedBy::user);
        QTRY_COMPARE(window.visibility(), QWindow::Maximized);
        QTRY_VERIFY(window.width() > 500);
        window.showNormal();
        QTRY_COMPARE(window.size(), QSize(500, 400));
    }
};

int main(int argc, char *argv[])
{
    if (argc == 2 && QByteArrayView(argv[1]) == "other") {
        const QGuiApplication application(argc, argv);
        QRasterWindow window;
        window.resize(800, 600);
        window.show();
        return QGuiApplication::exec();
    }
    const PrivateBus bus;
    const NestedDesktop desktop;
    QGuiApplication application(argc, argv);
    WaylandTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "wayland_test.moc"
