#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/clipboard.h"
#include "platform/desktop_tray.h"
#include "platform/desktop_window.h"
#include "platform/file_dialogs.h"
#include "platform/share_target.h"
#include "platform/sound_player.h"
#include "platform/startup_notice.h"

#include <QAbstractNativeEventFilter>
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QFileDialog>
#include <QImage>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QThread>
#include <QWindow>

#include <xcb/xcb.h>

class FakeFileManager : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.FileManager1")

public:
    QStringList shown;

public slots:
    void ShowItems(const QStringList &files, const QString &) { shown = files; }
};

// The part of a desktop's panel that shows tray icons.
class FakePanel : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.StatusNotifierWatcher")
    Q_PROPERTY(bool IsStatusNotifierHostRegistered READ hasHost)
    Q_PROPERTY(int ProtocolVersion READ version)

public:
    bool hasHost() const { return true; }
    int version() const { return 0; }

public slots:
    void RegisterStatusNotifierItem(const QString &service) { emit registered(service); }

signals:
    void registered(const QString &service);
};

class FakeRequest : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Request")

public:
    bool isOpen = false;

public slots:
    void Close() { isOpen = false; }
};

// The desktop's portal with its file dialog: the user takes what the test laid ready.
class FakePortal : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.FileChooser")

public:
    QStringList picked;
    QVariantMap options;
    bool isUserAway = false;
    FakeRequest request;

public slots:
    QDBusObjectPath OpenFile(const QString &, const QString &, const QVariantMap &newOptions, const QDBusMessage &call)
    {
        options = newOptions;
        const QString path = "/org/freedesktop/portal/desktop/request/" + call.service().mid(1).replace('.', '_') + "/"
            + options["handle_token"].toString();
        if (isUserAway) {
            request.isOpen = QDBusConnection("portal").registerObject(path, &request, QDBusConnection::ExportAllSlots);
            return QDBusObjectPath(path);
        }
        auto response = QDBusMessage::createSignal(path, "org.freedesktop.portal.Request", "Response");
        response << uint(picked.isEmpty()) << QVariantMap{{"uris", picked}};
        QDBusConnection("portal").send(response);
        return QDBusObjectPath(path);
    }
};

// What programs tell all others by the root window, in parts.
class Broadcast : public QAbstractNativeEventFilter
{
public:
    QByteArray text;

    bool nativeEventFilter(const QByteArray &, void *message, qintptr *) override
    {
        const auto *event = static_cast<const xcb_client_message_event_t *>(message);
        if ((event->response_type & 0x7F) == XCB_CLIENT_MESSAGE && event->format == 8)
            text.append(reinterpret_cast<const char *>(event->data.data8), sizeof event->data.data8);
        return false;
    }
};

class DesktopTest : public QObject
{
    Q_OBJECT

    static QFileDialog *openDialog()
    {
        for (QWidget *widget : QApplication::topLevelWidgets())
            if (auto *dialog = qobject_cast<QFileDialog *>(widget); dialog && dialog->isVisible())
                return dialog;
        return nullptr;
    }

    static xcb_connection_t *x11() { return qApp->nativeInterface<QNativeInterface::QX11Application>()->connection(); }
    static quint32 root() { return xcb_setup_roots_iterator(xcb_get_setup(x11())).data->root; }
    // As a window manager does; nothing = as if there were none.
    static void tell(quint32 window, const char *name, const QList<quint32> &values)
    {
        const auto cookie = xcb_intern_atom(x11(), false, quint16(qstrlen(name)), name);
        const std::unique_ptr<xcb_intern_atom_reply_t, void (*)(void *)> atom(xcb_intern_atom_reply(x11(), cookie, nullptr), std::free);
        if (values.isEmpty())
            xcb_delete_property(x11(), window, atom->atom);
        else
            xcb_change_property(x11(), XCB_PROP_MODE_REPLACE, window, atom->atom, XCB_ATOM_CARDINAL, 32, quint32(values.size()), values.data());
        xcb_flush(x11());
    }

private slots:
    void theTrayShowsPictureAndMenu()
    {
        FakePanel panel;                   // on its own thread: Qt waits for the panel's answers
        QThread thread;
        panel.moveToThread(&thread);
        thread.start();
        const auto end = qScopeGuard([&] { thread.quit(), thread.wait(); });
        auto bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), "panel");
        QVERIFY(bus.registerObject("/StatusNotifierWatcher", &panel,
                                   QDBusConnection::ExportAllSlots | QDBusConnection::ExportAllProperties));
        QVERIFY(bus.registerService("org.kde.StatusNotifierWatcher"));
        DesktopTray tray;
        int presses = 0;
        QStringList chosen;
        tray.onPress = [&] { ++presses; };
        tray.onMenuItem = [&](const QString &label) { chosen << label; };
        tray.setMenu({"Открыть Kolta", "", "Закрыть Kolta"});
        tray.setToolTip("Kolta (3)");
        tray.setPicture(TrayPicture::unread);
        QSignalSpy registered(&panel, &FakePanel::registered);
        tray.show();
        QTRY_COMPARE(registered.size(), 1);

        const QString service = registered[0][0].toString();
        auto press = QDBusMessage::createMethodCall(service, "/StatusNotifierItem", "org.kde.StatusNotifierItem",
                                                    "Activate");
        bus.send(press << 0 << 0);
        QTRY_COMPARE(presses, 1);
    }

    void theWindowTellsWhatHappensToIt()
    {
        QWindow window;
        QtDesktopWindow desktop(window);
        QSignalSpy focused(&desktop, &DesktopWindow::focused), minimized(&desktop, &DesktopWindow::minimized);
        QSignalSpy restored(&desktop, &DesktopWindow::restored), closing(&desktop, &DesktopWindow::closeRequested);
        desktop.bringUp(WantedBy::user);
        QTRY_COMPARE(focused.size(), 1);
        window.showMinimized();
        QTRY_COMPARE(minimized.size(), 1);
        desktop.bringUp(WantedBy::user);
        QTRY_COMPARE(restored.size(), 1);
        QVERIFY(!desktop.isMinimized());
        window.close();
        QCOMPARE(closing.size(), 1);
        QVERIFY(desktop.isVisible());
        desktop.hide();
        QVERIFY(!desktop.isVisible());
    }

    // Qt takes its wish for the focus for the focus.
    void theFocusIsWhereTheDesktopSaysItIs()
    {
        const auto end = qScopeGuard([] { tell(root(), "_NET_ACTIVE_WINDOW", {}); });
        QWindow window;
        QtDesktopWindow desktop(window);
        QSignalSpy focused(&desktop, &DesktopWindow::focused), blurred(&desktop, &DesktopWindow::blurred);
        const quint32 own = quint32(window.winId()), other = own + 1;
        tell(root(), "_NET_ACTIVE_WINDOW", {other});
        desktop.bringUp(WantedBy::program);
        QTRY_VERIFY(window.isActive());
        rest();
        QVERIFY(focused.isEmpty());
        tell(root(), "_NET_ACTIVE_WINDOW", {own});
        QTRY_COMPARE(focused.size(), 1);
        tell(root(), "_NET_ACTIVE_WINDOW", {other});
        QTRY_COMPARE(blurred.size(), 1);
    }

    void aStartWithoutAWindowIsReportedAsOver()
    {
        Broadcast broadcast;
        qApp->installNativeEventFilter(&broadcast);
        useStartupId("files-1234-machine-\"/opt/my-0_TIME678901");        // of a program in "/opt/my programs"
        QTRY_COMPARE(QByteArray(broadcast.text.constData()), R"(remove: ID="files-1234-machine-\"/opt/my-0_TIME678901")");
    }

    void onAnotherWorkspaceNothingIsSeen_data()
    {
        QTest::addColumn<QByteArray>("manager");
        QTest::addColumn<bool>("showsSeveral");
        QTest::newRow("one workspace at a time") << QByteArray("KWin") << false;
        QTest::newRow("one on each monitor") << QByteArray("i3") << true;
    }

    // Many managers leave the windows there mapped, and in their places among the others.
    void onAnotherWorkspaceNothingIsSeen()
    {
        QFETCH(QByteArray, manager);
        QFETCH(bool, showsSeveral);
        QWindow window, other, ofManager;
        QtDesktopWindow desktop(window);
        for (QWindow *shown : {&window, &other}) {
            shown->setGeometry(100, 100, 300, 300);
            shown->show();
            QVERIFY(QTest::qWaitForWindowExposed(shown, patienceMs));
        }
        const auto end = qScopeGuard([] { tell(root(), "_NET_SUPPORTING_WM_CHECK", {}); });
        const quint32 id = quint32(window.winId()), otherId = quint32(other.winId());
        ofManager.setTitle(manager);
        tell(root(), "_NET_SUPPORTING_WM_CHECK", {quint32(ofManager.winId())});
        tell(root(), "_NET_CLIENT_LIST_STACKING", {id, otherId});
        tell(root(), "_NET_CURRENT_DESKTOP", {0});
        tell(id, "_NET_WM_DESKTOP", {0});
        tell(otherId, "_NET_WM_DESKTOP", {0});
        QVERIFY(desktop.isCovered());
        tell(otherId, "_NET_WM_DESKTOP", {1});
        QCOMPARE(desktop.isCovered(), showsSeveral);

        tell(root(), "_NET_CLIENT_LIST_STACKING", {id});
        QVERIFY(!desktop.isCovered());
        QSignalSpy changed(&desktop, &DesktopWindow::surroundingsChanged);
        tell(root(), "_NET_CURRENT_DESKTOP", {1});
        QCOMPARE(desktop.isCovered(), !showsSeveral);
        QTRY_VERIFY(!changed.isEmpty());
        tell(id, "_NET_WM_DESKTOP", {0xFFFFFFFF});                                          // on all of them
        QVERIFY(!desktop.isCovered());
    }

    void theWindowKnowsOfTheDesktopsLock()
    {
        QWindow window;
        QtDesktopWindow desktop(window);
        QDBusConnection::sessionBus().interface()->isServiceRegistered("org.gnome.ScreenSaver");        // answered once it listens
        auto bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), "lock");
        const auto tell = [&](bool isUp) {
            auto change = QDBusMessage::createSignal("/org/gnome/ScreenSaver", "org.gnome.ScreenSaver", "ActiveChanged");
            bus.send(change << isUp);
        };
        tell(true);
        QTRY_VERIFY(desktop.isBehindLock());
        tell(false);
        QTRY_VERIFY(!desktop.isBehindLock());
        tell(true);
        QTRY_VERIFY(desktop.isBehindLock());
        QKeyEvent key(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &key);
        QVERIFY(!desktop.isBehindLock());
    }

    void theClipboardGivesBackWhatItWasGiven()
    {
        DesktopClipboard clipboard;
        clipboard.setText("привет");
        QCOMPARE(clipboard.text(), "привет");
        QVERIFY(clipboard.html().isNull());
        QVERIFY(resultOf(clipboard.image()).isEmpty());

        QImage picture(3, 2, QImage::Format_RGB32);
        picture.fill(Qt::red);
        const QTemporaryDir folder;
        const QString path = folder.filePath("picture.png");
        picture.save(path);
        QVERIFY(resultOf(clipboard.setImage(path)));
        const QByteArray png = resultOf(clipboard.image());
        QVERIFY(png.startsWith("\x89PNG"));
        QCOMPARE(QImage::fromData(png).pixelColor(1, 1), QColor(Qt::red));
        QVERIFY(!resultOf(clipboard.setImage(__FILE__)));

        QBuffer bitmap;
        QVERIFY(picture.save(&bitmap, "bmp"));
        const auto content = new QMimeData;                 // of a program that offers nothing else
        content->setData("image/bmp", bitmap.data());
        QGuiApplication::clipboard()->setMimeData(content);
        QVERIFY(resultOf(clipboard.image()).startsWith("\x89PNG"));
    }

    void sharedFilesAreShownInTheirFolder()
    {
        FakeFileManager manager;
        QDBusConnection bus = QDBusConnection::sessionBus();
        bus.registerObject("/org/freedesktop/FileManager1", &manager, QDBusConnection::ExportAllSlots);
        QVERIFY(bus.registerService("org.freedesktop.FileManager1"));
        FileManagerShare share;
        resultOf(share.share({"/tmp/a b.jpg", "/tmp/c.jpg"}));
        QCOMPARE(manager.shown, (QStringList{"file:///tmp/a%20b.jpg", "file:///tmp/c.jpg"}));
        bus.unregisterService("org.freedesktop.FileManager1");
    }

    void aDialogAnswersWithPathsOrNothing()
    {
        QTemporaryDir folder;
        QFile(folder.filePath("a.txt")).open(QIODevice::WriteOnly);
        DesktopFileDialogs dialogs;

        auto opened = dialogs.openFile("Файл", {});
        QTRY_VERIFY(openDialog());
        openDialog()->findChild<QLineEdit *>()->setText(folder.filePath("a.txt"));
        static_cast<QDialog *>(openDialog())->accept();
        QCOMPARE(resultOf(std::move(opened)), folder.filePath("a.txt"));

        auto saved = dialogs.saveFile("Сохранить", "отчёт.pdf");
        QTRY_VERIFY(openDialog());
        QVERIFY(openDialog()->selectedFiles().value(0).endsWith("/отчёт.pdf"));
        openDialog()->close();
        QVERIFY(!resultOf(std::move(saved)));

        auto others = dialogs.openFiles("Файлы", {});
        QTRY_VERIFY(openDialog());
        QCOMPARE(openDialog()->directory().path(), folder.path());             // where the last one was
        openDialog()->close();
        QVERIFY(resultOf(std::move(others)).isEmpty());
    }

    void aLockedProgramShowsNoFiles()
    {
        DesktopFileDialogs dialogs;
        auto opened = dialogs.openFile("Файл", {});
        QTRY_VERIFY(openDialog());
        dialogs.setLocked(true);
        QVERIFY(!resultOf(std::move(opened)));
        QVERIFY(!openDialog());
        QVERIFY(!resultOf(dialogs.saveFile("Сохранить", "отчёт.pdf")));        // its download took a while
    }

    void theDesktopsOwnDialogComesFirst()
    {
        FakePortal portal;
        auto bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), "portal");
        QVERIFY(bus.registerObject("/org/freedesktop/portal/desktop", &portal, QDBusConnection::ExportAllSlots));
        QVERIFY(bus.registerService("org.freedesktop.portal.Desktop"));
        DesktopFileDialogs dialogs;
        portal.picked = {"file:///tmp/a%20b.png", "file:///tmp/%D1%84.png"};
        QCOMPARE(resultOf(dialogs.openFiles("Файлы", "Картинки (*.png *.jpg)")), (QStringList{"/tmp/a b.png", "/tmp/ф.png"}));
        QCOMPARE(portal.options["multiple"].toBool(), true);
        QCOMPARE(portal.options["filters"].value<QDBusArgument>().currentSignature(), "a(sa(us))");
        portal.picked.clear();
        QVERIFY(!resultOf(dialogs.openFile("Файл", {})));
        QVERIFY(!openDialog());

        portal.isUserAway = true;
        auto opened = dialogs.openFile("Файл", {});
        QTRY_VERIFY(portal.request.isOpen);
        dialogs.setLocked(true);
        QVERIFY(!resultOf(std::move(opened)));
        QTRY_VERIFY(!portal.request.isOpen);

        dialogs.setLocked(false);
        auto orphaned = dialogs.openFile("Файл", {});
        QTRY_VERIFY(portal.request.isOpen);
        bus.unregisterService("org.freedesktop.portal.Desktop");               // it has crashed
        QVERIFY(!resultOf(std::move(orphaned)));
    }

    void soundsDontDisturbAMachineWithoutThem()
    {
        DesktopSounds sounds;
        sounds.play("msg");
        sounds.repeat("tuktuk", 0.7);
        QTest::qWait(50);
        sounds.stop("tuktuk");
        sounds.stop("never heard");
    }
};

int main(int argc, char *argv[])
{
    const PrivateBus bus;              // before the application, which asks it for the tray
    QApplication application(argc, argv);
    DesktopTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "desktop_test.moc"
