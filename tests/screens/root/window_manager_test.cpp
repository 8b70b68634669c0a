#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"

#include <QDropEvent>
#include <QMimeData>
#include <QProcess>
#include <QRasterWindow>

#include <xcb/xcb.h>

// A window of somebody else's: the tested program hears nothing of what is pressed and typed there.
class OtherProgram
{
public:
    explicit OtherProgram(QRect place)
    {
        // The root of the first screen, the only one used here.
        const quint32 root = xcb_setup_roots_iterator(xcb_get_setup(m_connection)).data->root;
        xcb_create_window(m_connection, XCB_COPY_FROM_PARENT, window, root, qint16(place.x()), qint16(place.y()), quint16(place.width()),
                          quint16(place.height()), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        // Only the first value, the flags, is set: position and size are asked for. Without these
        // hints, given before the window is mapped, a manager may put it elsewhere, and the tests
        // click at places they have worked out.
        const std::array<quint32, 18> whereItAsksToBe{3};
        xcb_change_property(m_connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, 32,
                            whereItAsksToBe.size(), whereItAsksToBe.data());
        xcb_map_window(m_connection, window);
        // Requests wait in a buffer until they are flushed; without this the window would never
        // appear.
        xcb_flush(m_connection);
    }
    // The server removes the window together with its connection.
    ~OtherProgram() { xcb_disconnect(m_connection); }

private:
    // Has to stand before window: members are built in this order, and the id is made from the
    // connection.
    xcb_connection_t *m_connection = xcb_connect(nullptr, nullptr);

public:
    const quint32 window = xcb_generate_id(m_connection);
};

static QString xdotool(const QStringList &arguments)
{
    // A tool that can't be started gives an empty text, which inFront() turns into 0 and placeOf()
    // into 0, 0.
    QProcess tool;
    tool.start(QStringLiteral("xdotool"), arguments);
    tool.waitForFinished();
    pass(30);                                                   // the window hears of it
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

// So that it is lit up in the task bar.
static bool callsForALook(const QWindow &window)
{
    // A connection of its own for each question, closed on every way out.
    const std::unique_ptr<xcb_connection_t, void (*)(xcb_connection_t *)> screen(xcb_connect(nullptr, nullptr), xcb_disconnect);
    const auto atom = [&](const QByteArray &name) {
        const auto cookie = xcb_intern_atom(screen.get(), false, quint16(name.size()), name.data());
        // Replies are allocated by xcb and have to be freed by the caller; the atom is copied out
        // before that happens.
        return std::unique_ptr<xcb_intern_atom_reply_t, void (*)(void *)>(xcb_intern_atom_reply(screen.get(), cookie, nullptr), std::free)->atom;
    };
    const auto cookie = xcb_get_property(screen.get(), false, quint32(window.winId()), atom("_NET_WM_STATE"), XCB_ATOM_ATOM, 0, 32);
    const std::unique_ptr<xcb_get_property_reply_t, void (*)(void *)> states(xcb_get_property_reply(screen.get(), cookie, nullptr), std::free);
    // value_len counts the atoms. A window without the property gives 0, an empty range, and so
    // false.
    const auto *first = static_cast<const xcb_atom_t *>(xcb_get_property_value(states.get())), *end = first + states->value_len;
    return std::find(first, end, atom("_NET_WM_STATE_DEMANDS_ATTENTION")) != end;
}

static quint32 inFront() { return xdotool({"getactivewindow"}).toUInt(); }

// Anna's program, and around it another one, in which she types.
struct TwoPrograms
{
    TwoPrograms()
    {
        // Runs after all members are built, with the program already signed in. The message puts
        // the chat in the list, the user channel has to be joined before a call can arrive live,
        // and the other window has to be in front before a test begins.
        service.makeContacts(anna, boris);
        service.write(boris, chat, "привет");
        kolta.driver.item(QString("chat%1").arg(chat));
        waitUntil([this] { return !service.channels(anna).filter("user").isEmpty(); });
        waitUntil([this] { return inFront() == other.window; });
    }

    QQuickWindow &window() { return kolta.program.window(); }
    ScriptedNotifier &notifier() { return kolta.machine.notifier; }
    void typeElsewhere()
    {
        // The other window reaches 100 pixels further to the left, so 50 beside the program's edge
        // the click hits only that one.
        pointAt({place.left() - 50, place.center().y()});
        xdotool({"click", "1"});
        // A failure here leaves only this helper, so the test goes on but is marked as failed.
        QTRY_COMPARE(inFront(), other.window);
        // Makes it the window the user is busy with, which is what a strict manager goes by when
        // another wants to come forward.
        xdotool({"type", "abc"});
    }
    qint64 ring(const QString &type)
    {
        // Boris calls Anna. The id is needed to cancel the call later; an answer without one gives
        // 0.
        const QJsonObject answer = service.call(boris, "POST", "/calls", {{"callee_id", anna}, {"type", type}}).object();
        return answer["call"].toObject()["id"].toInteger();
    }
    bool isCallTold()
    {
        const auto &shown = notifier().onScreen;
        return std::ranges::find(shown, NotificationCategory::calls, &DesktopNotification::category) != shown.end();
    }

    standin::Service service;
    // Started here, in the middle of the members, because the users and the program below need a
    // running service. The order goes on like that: users, program, its place on the screen, and
    // last the other window, laid around that place with 100 pixels at the sides and 60 above and
    // below.
    const QString origin = service.start();
    const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис"), chat = service.personalChat(anna, boris);
    ProgramWindow kolta{origin, signedInMachine(service, {anna})};
    const QRect place{placeOf(window()), window().size()};
    const OtherProgram other{place.adjusted(-100, -60, 100, 60)};
};

// The program on a desktop with a window manager, under the real pointer. Some let any window come to the front that asks
// for it, others only what the user wants.
class WindowManagerTest : public QObject
{
    Q_OBJECT

    QProcess m_manager;

private slots:
    void initTestCase_data()
    {
        // Global data: every test function runs once for each row.
        QTest::addColumn<QString>("manager");
        QTest::newRow("openbox") << "openbox";
        QTest::newRow("metacity") << "metacity";
    }
    void initTestCase() { qputenv("GSETTINGS_BACKEND", "memory"); }     // not as the user of this machine likes it
    void init()
    {
        QFETCH_GLOBAL(QString, manager);
        m_manager.start(manager, {QStringLiteral("--sm-disable")});
        QVERIFY(m_manager.waitForStarted());
        // A started process may not manage yet. Each try asks again to activate this small window,
        // since an earlier request may have come too soon, and only a working manager brings it to
        // the front.
        const OtherProgram first({0, 0, 100, 100});
        QTRY_COMPARE((xdotool({"windowactivate", QString::number(first.window)}), inFront()), first.window);       // it manages
    }
    void cleanup()
    {
        m_manager.terminate();
        // A screen takes one manager at a time, so the next one can start only when this one is
        // gone.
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
        // Before the program has joined the chat's channel, a new message wouldn't reach it live.
        QVERIFY(waitUntil([&] { return service.channels(anna).contains(QString("private-chat.%1").arg(chat)); }));
        // Counted by the service, so it tells whether the program really reported the messages as
        // read.
        const auto unread = [&] { return service.with([&](standin::World &world) { return standin::unreadCount(world.chat(chat), anna); }); };
        QTRY_COMPARE(unread(), 0);

        QRasterWindow other;
        // 300 x 300, starting 100 inside the program's window: it takes the focus but leaves part
        // of the chat in sight.
        other.setPosition(placeOf(kolta.program.window()) + QPoint(100, 100));
        other.resize(300, 300);
        other.show();
        QVERIFY(QTest::qWaitForWindowActive(&other, patienceMs));
        // Longer than the 600 ms after which a lost focus is judged.
        pass(800);
        service.write(boris, chat, "видишь?");
        pass(500);
        QCOMPARE(unread(), 0);
        QVERIFY(told.isEmpty());

        other.showMaximized();                              // the program loses nothing by that
        QTRY_VERIFY(other.width() > 1000);
        pass(1000);
        service.write(boris, chat, "а так?");
        QTRY_COMPARE(told.size(), 1);
        // One message, one notification: a second one would have come by now.
        pass(500);
        QCOMPARE(told.size(), 1);
        service.write(boris, chat, "ау");
        // The later message takes the place of the first. value(0) gives an empty entry where [0]
        // would fail, should the list be empty for a moment.
        QTRY_COMPARE(told.value(0).body, "ау");
        QCOMPARE(unread(), 2);
        QVERIFY(service.requests("POST", "/v2/sessions/visibility").isEmpty());         // she is still online

        other.hide();
        kolta.program.window().requestActivate();
        // Coming to the front is enough: the chat is read and its notification goes without a
        // click.
        QTRY_COMPARE(unread(), 0);
        QTRY_VERIFY(told.isEmpty());
    }

    void itComesToTheFrontWhenTheUserWantsIt()
    {
        TwoPrograms desk;
        QQuickWindow &window = desk.window();
        ScriptedNotifier &notifier = desk.notifier();
        desk.typeElsewhere();
        desk.service.write(desk.boris, desk.chat, "смотри");
        QTRY_COMPARE(notifier.onScreen.size(), 1);
        // A message's notification goes by the id of its chat.
        notifier.click(desk.chat);
        QTRY_COMPARE(inFront(), window.winId());
        QTRY_VERIFY(window.isActive());

        desk.typeElsewhere();
        desk.ring("audio");
        QTRY_COMPARE(notifier.onScreen.size(), 1);
        QCOMPARE(notifier.onScreen[0].title + ": " + notifier.onScreen[0].body, "Борис: Входящий аудиозвонок");
        // Typed while it rings: a window that came forward would take these keys.
        xdotool({"type", "abc"});
        QCOMPARE(inFront(), desk.other.window);                 // who types there goes on
        QTRY_VERIFY(callsForALook(window));
        notifier.click(notifier.onScreen[0].id);
        QTRY_COMPARE(inFront(), window.winId());
        // Ends the call, so that the next part starts without its screen and notification.
        desk.kolta.driver.click("declineCallButton");

        desk.typeElsewhere();
        QMimeData files;
        files.setUrls({QUrl::fromLocalFile("/etc/hostname")});
        // Sent straight to the window, without the pointer; only the answer to a drop is tested,
        // and the program has to ask for the front by itself.
        QDropEvent drop({400, 300}, Qt::CopyAction, &files, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&window, &drop);            // a caption is written next
        QTRY_COMPARE(inFront(), window.winId());

        window.close();                                         // to the tray
        QTRY_VERIFY(!window.isVisible());
        desk.typeElsewhere();
        desk.service.write(desk.boris, desk.chat, "ты тут?");
        QTRY_COMPARE(notifier.onScreen.size(), 1);
        // Here the click has to show a hidden window, not just raise one.
        notifier.click(desk.chat);
        QTRY_COMPARE(inFront(), window.winId());
    }

    // It makes a notification of such a window, which takes the place of the call's, and comes also to who wants none.
    void theWindowCallsForNoLookInGnome()
    {
        TwoPrograms desk;
        // Set when the program already runs, so the desktop's name has to be looked up later than
        // at its start. The guard takes it away again even if a check leaves the test early, or
        // the next tests would run as in GNOME.
        qputenv("XDG_CURRENT_DESKTOP", "GNOME");
        const auto end = qScopeGuard([] { qunsetenv("XDG_CURRENT_DESKTOP"); });
        desk.service.call(desk.anna, "POST", QString("/chats/%1/mute").arg(desk.chat));         // it rings all the same
        // First with a notification that works, then with one that fails: even when nothing else
        // tells of the call, the window must not ask for attention.
        for (const bool isTold : {true, false}) {
            desk.notifier().failing = !isTold;
            desk.typeElsewhere();
            const qint64 call = desk.ring("video");
            desk.kolta.driver.item("incomingCallScreen");
            // Time for a request for attention to reach the X server, if one were made.
            pass(2000);
            QCOMPARE(desk.isCallTold(), isTold);
            QVERIFY(!callsForALook(desk.window()));
            // The second round needs a call of its own, so this one has to be gone first.
            desk.service.call(desk.boris, "POST", QString("/calls/%1/cancel").arg(call));
            QTRY_VERIFY(!desk.kolta.driver.find("incomingCallScreen"));
        }
    }

    void aMinimisedWindowComesForACallThatNothingElseTellsOf()
    {
        TwoPrograms desk;
        QQuickWindow &window = desk.window();
        const auto minimise = [&] {
            window.showMinimized();
            QTRY_COMPARE(window.visibility(), QWindow::Minimized);
            desk.typeElsewhere();
        };
        minimise();
        desk.ring("audio");
        QTRY_VERIFY(desk.isCallTold());
        // While the notification tells of the call, the window has to stay minimised, and not only
        // for the first moment.
        pass(2000);
        QVERIFY(desk.isCallTold());
        QCOMPARE(window.visibility(), QWindow::Minimized);
        QCOMPARE(inFront(), desk.other.window);
        desk.notifier().click(desk.notifier().onScreen[0].id);
        QTRY_COMPARE(inFront(), window.winId());
        desk.kolta.driver.click("declineCallButton");

        minimise();
        // Now nothing is shown for the call, so the window itself has to come back, or it would be
        // missed.
        desk.notifier().failing = true;
        desk.ring("audio");
        QTRY_COMPARE(window.visibility(), QWindow::Windowed);
    }

    // The window may get the keyboard with it.
    void whoFillsInAFormElsewhereAcceptsNoCall()
    {
        TwoPrograms desk;
        desk.window().close();
        QTRY_VERIFY(!desk.window().isVisible());
        desk.typeElsewhere();
        desk.ring("audio");
        QTRY_VERIFY(desk.window().isVisible());
        desk.kolta.driver.item("incomingCallScreen");
        // Goes through the buttons and presses one, five times over. Had the window taken the
        // keyboard as it appeared, this could accept the call.
        for (int count = 0; count < 5; ++count)
            xdotool({"key", "Tab", "Tab", "Return"});
        QVERIFY(desk.kolta.driver.find("incomingCallScreen"));
        QVERIFY(!desk.kolta.driver.find("callScreen"));
    }

    void theTitleBarMovesTheWindow()
    {
        ProgramWindow kolta;
        QQuickWindow &window = kolta.program.window();
        // The grip is a point in the title bar, 400 to the right and 16 down from the window's
        // corner.
        const QPoint start = placeOf(window), grip = start + QPoint(400, 16);
        pointAt(grip);
        xdotool({"mousedown", "1"});
        // Ten small moves, 100 to the right and 50 down in all, as a drag is known by its way and
        // not by one leap.
        for (int step = 1; step <= 10; ++step)
            pointAt(grip + QPoint(10, 5) * step);
        xdotool({"mouseup", "1"});
        QPoint end = start;
        const auto rests = [&] {
            const QPoint before = std::exchange(end, placeOf(window));
            // At rest when two readings in a row agree. 80 and 40 are enough of the 100 and 50,
            // since the first bit of a drag may be spent on starting it.
            return end == before && (end - start).x() >= 80 && (end - start).y() >= 40;
        };
        QTRY_VERIFY(rests());
        pointAt(grip);
        // The button is up by now, so the window must not follow.
        pointAt(grip + QPoint(-100, 100));
        QCOMPARE(placeOf(window), end);                         // it doesn't stick to the pointer

        pointAt(end + QPoint(400, 16));
        xdotool({"click", "--repeat", "2", "--delay", "50", "1"});
        QTRY_COMPARE(window.visibility(), QWindow::Maximized);
    }

    void aMaximisedWindowComesBackFromTheTrayAsOne()
    {
        ProgramWindow kolta;
        QQuickWindow &window = kolta.program.window();
        const QSize size = window.size();
        window.showMaximized();
        QTRY_VERIFY(window.width() > size.width());
        window.close();
        QTRY_VERIFY(!window.isVisible());
        kolta.program.showWindow();
        QTRY_COMPARE(inFront(), window.winId());
        // A manager may still change the window after it has appeared, so the state is checked a
        // little later.
        pass(500);
        QCOMPARE(window.visibility(), QWindow::Maximized);
        window.showNormal();
        // The size from before it was maximised has to outlast the stay in the tray.
        QTRY_COMPARE(window.size(), size);
    }
};

QTEST_MAIN(WindowManagerTest)
#include "window_manager_test.moc"
