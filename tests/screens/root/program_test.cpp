#include "kit/full_disk.h"
#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "platform/exit_request.h"
#include "providers/account/account_switcher.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_settings_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "service/domains/focus.h"
#include "service/service.h"
#include "theme/motion.h"

// A keyring that asks the user for its password first.
class ClosedKeyring : public SecureStore
{
public:
    ClosedKeyring(std::unique_ptr<SecureStore> secrets, Deferred<> opened) : m_secrets(std::move(secrets)), m_opened(opened) {}

    QCoro::Task<std::optional<QString>> read(QString key) override
    {
        co_await m_opened;
        co_return co_await m_secrets->read(key);
    }
    QCoro::Task<> write(QString key, QString value) override { return m_secrets->write(key, value); }
    QCoro::Task<> remove(QString key) override { return m_secrets->remove(key); }

private:
    std::unique_ptr<SecureStore> m_secrets;
    Deferred<> m_opened;
};

// Boris has written to Anna.
struct Greeting
{
    Greeting() { service.write(boris, chat, "привет"); }

    standin::Service service;
    const QString origin = service.start();
    const standin::Id anna = service.addUser("Анна", "anna@example.org"), boris = service.addUser("Борис");
    const standin::Id chat = service.personalChat(anna, boris);
};

class ProgramTest : public QObject
{
    Q_OBJECT

    static void signIn(ProgramWindow &kolta, const QString &email)
    {
        kolta.driver.item("loginField");                        // has the keyboard from the start
        kolta.driver.type(email);
        kolta.driver.press(Qt::Key_Return);
        kolta.driver.type("password");
        kolta.driver.press(Qt::Key_Return);
    }

    static ScriptedMachine close(std::unique_ptr<ProgramWindow> kolta) { return ProgramWindow::close(std::move(kolta)); }

private slots:
    void initTestCase() { Motion::setSlowness(0); }

    void aKeyringThatRefusesKeepsNobodyOut_data()
    {
        QTest::addColumn<bool>("atTheStart");
        QTest::newRow("from the start") << true;
        QTest::newRow("at the sign-in") << false;
    }

    void aKeyringThatRefusesKeepsNobodyOut()
    {
        QFETCH(bool, atTheStart);
        standin::Service service;
        service.start();
        service.addUser("Анна", "anna@example.org");
        service.addUser("Борис", "boris@example.org");
        auto kolta = std::make_unique<ProgramWindow>(service.origin());
        signIn(*kolta, "anna@example.org");
        kolta->driver.item("sidebar");
        ScriptedMachine machine = close(std::move(kolta));
        if (!atTheStart)
            resultOf(machine.secrets.remove(AccountScope(0).tokenKey()));
        machine.secrets.failing = atTheStart;
        kolta = std::make_unique<ProgramWindow>(service.origin(), std::move(machine));
        kolta->driver.item("loginField");
        QCOMPARE(kolta->driver.find("toastText") != nullptr, atTheStart);
        kolta->machine.secrets.failing = true;
        signIn(*kolta, "boris@example.org");
        kolta->driver.item("toastText");                        // it is said, and Boris is in
        kolta->driver.item("sidebar");

        ScriptedMachine opened = close(std::move(kolta));       // Anna's token is still there, Boris' is not
        opened.secrets.failing = false;
        ProgramWindow again(service.origin(), std::move(opened));
        again.driver.item("loginField");
    }

    void showsThatTheKeyringIsAwaited()
    {
        standin::Service service;
        service.start();
        ScriptedMachine machine = signedInMachine(service, {service.addUser("Анна")});
        Deferred<> opened;
        machine.machine.secrets = std::make_unique<ClosedKeyring>(std::move(machine.machine.secrets), opened);
        ProgramWindow kolta(service.origin(), std::move(machine));
        kolta.driver.item("splash");
        pass(1000);
        engineObject<Attendance>(&kolta.program.qml())->setSeen(false);         // the user writes the password elsewhere
        const QImage before = kolta.driver.picture("start-keyring");
        QVERIFY(waitUntil([&] { return kolta.driver.picture("start-keyring") != before; }));
        opened.resolve();
        kolta.driver.item("sidebar");
        QVERIFY(waitUntil([&] { return !kolta.driver.find("splash"); }));       // it doesn't go on below
    }

    void saysThatNothingIsStored()
    {
        standin::Service service;
        service.start();
        const auto anna = service.addUser("Анна", "anna@example.org"), boris = service.addUser("Борис");
        const auto chat = service.personalChat(anna, boris);
        ProgramWindow kolta(service.origin());
        signIn(kolta, "anna@example.org");
        kolta.driver.item("sidebar");
        QTRY_VERIFY(!service.channels(anna).isEmpty());
        const FullDisk disk;
        service.write(boris, chat, "hello");
        QVERIFY(kolta.driver.item("toastText").property("text").toString().contains("на диске"));
    }

    void severalRunSideBySide()
    {
        ScriptedMachine night;
        Preferences(night.machine.folders.support + "/preferences.json").setString("app_theme_mode", "dark");
        ProgramWindow first, second({}, std::move(night));
        for (ProgramWindow *kolta : {&first, &second}) {
            const QQuickWindow &window = kolta->program.window();
            QCOMPARE(window.title(), "KOLTA");
            QCOMPARE(window.minimumSize(), QSize(380, 500));
            QVERIFY(window.flags() & Qt::FramelessWindowHint);
            kolta->driver.item("loginField");                   // signed out: without any network
        }
        QVERIFY(first.driver.picture("start-light").pixelColor(50, 600).lightness() > 200);
        QVERIFY(second.driver.picture("start-dark").pixelColor(50, 600).lightness() < 50);
    }

    void theWindowGoesToTheTrayAndComesBack()
    {
        ProgramWindow kolta;
        QQuickWindow &window = kolta.program.window();
        kolta.driver.click("maximizeButton");
        QTRY_COMPARE(window.visibility(), QWindow::Maximized);
        kolta.driver.click("closeButton");
        QTRY_VERIFY(!window.isVisible());
        QVERIFY(kolta.machine.tray.isShown);
        kolta.machine.tray.onMenuItem("Открыть Kolta");
        QTRY_VERIFY(window.isVisible());
        QTRY_COMPARE(window.opacity(), 1.0);
        kolta.program.showWindow();                             // a second start, when it is there already
        QVERIFY(window.isVisible());
    }

    void whoWantsNoIconInTheTrayNeverSeesOne()
    {
        ScriptedMachine machine;
        Preferences(machine.machine.folders.support + "/preferences.json").setBool("show_in_menu_bar", false);
        ProgramWindow kolta({}, std::move(machine));
        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        QVERIFY(!kolta.machine.tray.isShown);
    }

    // The key also from behind the lock, and where no tray offers it.
    void isEndedByItsUser_data()
    {
        QTest::addColumn<bool>("isByKey");
        QTest::newRow("with the key") << true;
        QTest::newRow("from the tray") << false;
    }
    void isEndedByItsUser()
    {
        QFETCH(bool, isByKey);
        ProgramWindow kolta;
        const ExitRequest request([&] { kolta.program.quit(); });
        QQuickWindow &window = kolta.program.window();
        window.setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/PinScreen.qml"));
        kolta.driver.item("pinTitle");
        settle();                                               // it has the keyboard: else no key is a shortcut
        QTimer::singleShot(0, &window, [&] {
            if (isByKey)
                kolta.driver.press(Qt::Key_Q, Qt::ControlModifier);
            else
                kolta.machine.tray.onMenuItem("Закрыть Kolta");
        });
        QTimer::singleShot(5000, &window, [] { QCoreApplication::exit(1); });
        QCOMPARE(QCoreApplication::exec(), 0);
    }

    // The end of its connection doesn't say so where the service heard of the look by an earlier one.
    void nobodyLooksAtAChatAfterTheEnd()
    {
        Greeting greeting;
        auto &[service, origin, anna, boris, chat] = greeting;
        ProgramWindow kolta(origin);
        signIn(kolta, "anna@example.org");
        kolta.driver.click(QStringLiteral("chat%1").arg(chat));
        QVERIFY(waitUntil([&] { return service.requests("POST", "/chats/*/focus").size() > 0; }));
        const QString device = service.requests("POST", "/chats/*/focus").first().header("X-Kolta-Device-Id");
        service.with([&](standin::World &world) { world.focus->look(anna, device, chat, "earlier"); });
        QTimer::singleShot(0, &kolta.program.window(), [&] { kolta.program.quit(); });
        QCOMPARE(QCoreApplication::exec(), 0);
        QVERIFY(!service.with([&](standin::World &world) { return world.focus->looksAt(anna, chat); }));
    }

    void aMessageForAHiddenWindowIsTold()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна", "anna@example.org"), boris = service.addUser("Борис"), clara = service.addUser("Клара");
        const standin::Id chat = service.personalChat(anna, boris), other = service.personalChat(anna, clara);
        service.write(boris, chat, "привет");
        service.write(clara, other, "привет");
        ProgramWindow kolta(origin);
        const auto &told = kolta.machine.notifier.onScreen;
        signIn(kolta, "anna@example.org");
        kolta.driver.click(QStringLiteral("chat%1").arg(chat));
        kolta.driver.item("chatScreen");
        QVERIFY(waitUntil([&] { return service.socketCount(anna) == 1 && service.channels(anna).contains(QStringLiteral("private-chat.%1").arg(chat)); }));
        service.write(boris, chat, "видишь?");
        QVERIFY(waitUntil([&] { return service.requests("POST", "/chats/*/read").size() > 0; }));
        QVERIFY(told.isEmpty());

        kolta.driver.picture("before-tray");
        kolta.driver.click("closeButton");                      // the chat stays open in it
        QTRY_VERIFY(!kolta.program.window().isVisible());
        const standin::Id own = service.write(anna, chat, "тут");
        const auto react = [&] { service.call(boris, "POST", QStringLiteral("/messages/%1/react").arg(own), {{"emoji", "👍"}}); };
        react();
        QTRY_COMPARE(told.size(), 1);
        ChatList &list = engineObject<SessionProviders>(qmlEngine(&kolta.program.window()))->chat.list();
        service.call(anna, "POST", QStringLiteral("/chats/%1/read").arg(other));                // on another device
        QTRY_COMPARE(list.totalUnreadCount(), 0);
        resultOf(list.loadChats());
        QCOMPARE(told.size(), 1);                               // nobody has seen it yet
        react();                                                // takes it back
        QTRY_VERIFY(told.isEmpty());
        react();
        QTRY_COMPARE(told.size(), 1);
        service.call(anna, "POST", QStringLiteral("/chats/%1/reactions/seen").arg(chat), {{"message_id", own}});
        QTRY_VERIFY(told.isEmpty());
        service.write(boris, chat, "ты где?");
        QTRY_COMPARE(told.size(), 1);
        QCOMPARE(told[0].title, "Борис");
        QCOMPARE(told[0].body, "ты где?");
        const standin::Id last = service.write(boris, chat, "ау");          // takes its place
        QTRY_COMPARE(told[0].body, "ау");
        QCOMPARE(told.size(), 1);
        service.call(boris, "PUT", QStringLiteral("/chats/%1/messages/%2").arg(chat).arg(last), {{"text", "ау, Анна"}});
        QTRY_COMPARE(told[0].body, "ау, Анна");
        service.call(boris, "DELETE", QStringLiteral("/messages/%1?for_all=true").arg(last));
        QTRY_VERIFY(told.isEmpty());                            // what was taken back can't be read on the desktop either
        service.write(boris, chat, "я здесь");
        QTRY_COMPARE(told.size(), 1);
        kolta.machine.notifier.click(chat);
        QTRY_VERIFY(kolta.program.window().isVisible());
        kolta.driver.item("chatScreen");
        QTRY_COMPARE(kolta.program.window().opacity(), 1.0);

        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        service.write(boris, chat, "пока");
        QTRY_COMPARE(told.size(), 1);
        service.call(boris, "POST", QStringLiteral("/chats/%1/clear?for_all=1").arg(chat));
        QTRY_VERIFY(told.isEmpty());
        service.write(boris, chat, "прощай");
        QTRY_COMPARE(told.size(), 1);
        service.call(boris, "DELETE", QStringLiteral("/chats/%1?for_all=1").arg(chat));
        QTRY_VERIFY(told.isEmpty());                            // a click would lead nowhere
    }

    void theTitleFollowsTheOpenChat()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна", "anna@example.org"), clara = service.addUser("Clara");
        const standin::Id group = service.group("Group", clara, {anna});
        service.write(clara, group, "привет");
        ProgramWindow kolta(origin);
        signIn(kolta, "anna@example.org");
        kolta.driver.click(QString("chat%1").arg(group));
        QTRY_COMPARE(kolta.program.window().title(), "Group @ Анна");
        QVERIFY(waitUntil([&] { return service.channels(anna).contains(QString("private-chat.%1").arg(group)); }));
        service.call(clara, "PUT", QString("/chats/%1/group").arg(group), {{"name", "Garden"}});
        QTRY_COMPARE(kolta.program.window().title(), "Garden @ Анна");
    }

    void theChatsAreThereAgainWithoutTheService()
    {
        Greeting greeting;
        auto &[service, origin, anna, boris, chat] = greeting;
        const QString row = QString("chat%1").arg(chat);
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        kolta->driver.item(row);
        QTRY_COMPARE(kolta->program.window().title(), "Анна");
        QTRY_COMPARE(kolta->machine.badge.count, 1);
        QCOMPARE(kolta->machine.tray.toolTip, "Kolta (1)");
        service.stop();
        ProgramWindow again(origin, close(std::move(kolta)));
        again.driver.item(row);
        QTRY_COMPARE(again.machine.tray.toolTip, "Kolta (1)");  // however late its icon comes
    }

    void theConnectionBringsWhatTheStartMissed()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна");
        ScriptedMachine machine = signedInMachine(service, {anna});
        service.call(anna, "PUT", "/call-settings", {{"incoming_calls_disabled", true}});
        service.with([&](standin::World &world) { world.user(anna).phone = "+79123456789"; });       // on another device
        service.on("GET", "/call-settings").once().answer(503);
        ProgramWindow kolta(origin, std::move(machine));
        SessionProviders &all = *engineObject<SessionProviders>(qmlEngine(&kolta.program.window()));
        QTRY_VERIFY(all.calls.settings.settings().incomingCallsDisabled);
        QTRY_COMPARE(all.auth.user()->phone, "+79123456789");
    }

    void theTrayComesBackWithWhatIsUnreadNow()
    {
        Greeting greeting;
        auto &[service, origin, anna, boris, chat] = greeting;
        ProgramWindow kolta(origin);
        signIn(kolta, "anna@example.org");
        QTRY_COMPARE(kolta.machine.tray.toolTip, "Kolta (1)");
        ChatSettingsProvider &settings = engineObject<SessionProviders>(qmlEngine(&kolta.program.window()))->chatSettings;
        settings.setShowInMenuBar(false);
        kolta.driver.click(QString("chat%1").arg(chat));
        QTRY_COMPARE(kolta.machine.badge.count, 0);
        settings.setShowInMenuBar(true);
        QCOMPARE(kolta.machine.tray.toolTip, "Kolta");
    }

    void anotherNetworkMeansNewConnections()
    {
        standin::Service service;
        ProgramWindow kolta(service.start());
        const standin::Id anna = service.addUser("Анна", "anna@example.org");
        signIn(kolta, "anna@example.org");
        const auto hears = [&] { return !service.channels(anna).isEmpty(); };
        QVERIFY(waitUntil(hears));
        service.silence();                                      // the old network is out of reach
        kolta.machine.connectivity.setOnline(false);
        service.silence(false);
        kolta.machine.connectivity.setOnline(true);
        QTRY_COMPARE(service.requests("GET", "/app/*").size(), 2);
    }

    void damagedChatsAreSetAsideAndTheUserIsTold()
    {
        Greeting greeting;
        auto &[service, origin, anna, boris, chat] = greeting;
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        kolta->driver.item(QString("chat%1").arg(chat));
        ScriptedMachine machine = close(std::move(kolta));
        QFile stored(machine.machine.folders.support + "/kolta.db");
        QVERIFY(stored.open(QFile::ReadWrite));
        stored.write(QByteArray(stored.size(), 0));
        stored.close();
        ProgramWindow again(origin, std::move(machine));
        again.driver.item(QString("chat%1").arg(chat));
        AppToast *toast = engineObject<AppToast>(qmlEngine(&again.program.window()));
        QVERIFY(toast->toasts()->last());
        QVERIFY(toast->toasts()->last()->value("message").toString().startsWith("Сохранённые чаты не удалось прочитать"));
        again.driver.picture("damaged-chats");
    }

    void aTokenAloneSignsIn()
    {
        standin::Service service;
        const QString origin = service.start();
        service.addUser("Анна", "anna@example.org");
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        kolta->driver.item("sidebar");
        ScriptedMachine machine = close(std::move(kolta));
        QVERIFY(QFile::remove(machine.machine.folders.support + "/preferences.json"));
        Motion::setSlowness(20);                                // it counts only while the splash screen fades
        ProgramWindow again(origin, std::move(machine));
        again.driver.item("sidebar");
        Motion::setSlowness(0);
    }

    void theLockCoversEverythingUntilThePinIsEntered()
    {
        Greeting greeting;
        auto &[service, origin, anna, boris, chat] = greeting;
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        kolta->driver.item("sidebar");
        ScriptedMachine machine = close(std::move(kolta));
        {
            Preferences preferences(machine.machine.folders.support + "/preferences.json");
            const AccountRegistry accounts(preferences);
            Biometrics biometrics;
            resultOf(SecurityProvider(machine.secrets, accounts, preferences, biometrics).setPin("1234"));
        }
        ProgramWindow locked(origin, std::move(machine));
        locked.driver.item("pinTitle");
        locked.driver.type("1234");
        QTRY_VERIFY(!locked.driver.find("pinTitle"));
        locked.driver.click(QString("chat%1").arg(chat));
        locked.driver.item("chatScreen");
        QVERIFY(!locked.machine.dialogs.isLocked());
        locked.machine.tray.onMenuItem("Заблокировать");
        locked.driver.item("pinTitle");
        QVERIFY(locked.machine.dialogs.isLocked());             // theirs would open above it
        QVERIFY(waitUntil([&] { return service.channels(anna).contains(QString("private-chat.%1").arg(chat)); }));
        service.write(boris, chat, "это только тебе");          // the chat is open below the lock
        const auto &told = locked.machine.notifier.onScreen;
        QTRY_COMPARE(told.size(), 1);
        QCOMPARE(told[0].title + ": " + told[0].body, "KOLTA: Новое сообщение");
    }

    void whoLogsOutStaysOut_data()
    {
        QTest::addColumn<bool>("isKilled");
        QTest::newRow("the service is silent and the keyring refuses") << false;
        QTest::newRow("the program was killed meanwhile") << true;
    }
    void whoLogsOutStaysOut()
    {
        QFETCH(bool, isKilled);
        standin::Service service;
        const QString origin = service.start();
        service.addUser("Анна", "anna@example.org");
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        kolta->driver.item("sidebar");
        if (!isKilled) {
            service.on("POST", "**").hold();
            kolta->machine.secrets.failing = true;
            engineObject<SessionProviders>(qmlEngine(&kolta->program.window()))->logout.performFullLogout();
            kolta->driver.item("loginField");
        }
        ScriptedMachine machine = close(std::move(kolta));
        machine.secrets.failing = false;
        if (isKilled)
            Preferences(machine.machine.folders.support + "/preferences.json").setBool("accounts.ending", true);
        ProgramWindow again(origin, std::move(machine));
        again.driver.item("loginField");
        QTRY_VERIFY(engineObject<RootScreen>(qmlEngine(&again.program.window()))->isReady());
        pass(500);                                              // it asks the service, too
        QVERIFY(!again.driver.find("sidebar"));
    }

    void theNextStartGoesOnWithAnotherAccount()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис");
        ProgramWindow kolta(origin, signedInMachine(service, {anna, boris}, [](Preferences &preferences) {
            preferences.setBool("accounts.ending", true);
        }));
        QTRY_COMPARE(kolta.program.window().title(), "Борис");
        QVERIFY(!resultOf(kolta.machine.secrets.read(AccountScope(0).tokenKey())));
    }

    void anEndedSessionLeadsBackToTheSignIn()
    {
        standin::Service service;
        const QString origin = service.start();
        service.addUser("Анна", "anna@example.org");
        auto kolta = std::make_unique<ProgramWindow>(origin);
        signIn(*kolta, "anna@example.org");
        QTRY_COMPARE(kolta->program.window().title(), "Анна");
        service.endToken(*resultOf(kolta->machine.secrets.read(AccountScope(0).tokenKey())));
        ProgramWindow again(origin, close(std::move(kolta)));
        again.driver.item("loginField");
        QCOMPARE(again.program.window().title(), "KOLTA");
        QTRY_VERIFY(again.driver.find("errorBox"));
        again.driver.picture("session-expired");
    }

    void anEndedSessionIsToldInTheTray()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис"), vera = service.addUser("Вера");
        service.write(vera, service.personalChat(boris, vera), "привет");
        ProgramWindow kolta(origin, signedInMachine(service, {anna, boris}));
        SessionProviders &all = *engineObject<SessionProviders>(qmlEngine(&kolta.program.window()));
        const auto &told = kolta.machine.notifier.onScreen;
        QTRY_COMPARE(all.unread.count(1), 1);
        QVERIFY(told.isEmpty());
        service.write(vera, service.personalChat(boris, vera), "ты тут?");
        resultOf(all.unread.refresh(true));
        QTRY_COMPARE(told.size(), 1);
        QCOMPARE(told[0].title + ": " + told[0].body, "KOLTA → Борис: Непрочитанных сообщений: 2");

        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        service.endToken(*resultOf(kolta.machine.secrets.read(AccountScope(0).tokenKey())));
        service.cutSockets();                                   // its next request is refused
        QTRY_COMPARE(kolta.program.window().title(), "Борис");
        QTRY_COMPARE(told.size(), 1);
        QCOMPARE(told[0].title + ": " + told[0].body, "KOLTA → Анна: Сессия истекла, войдите заново");
        QTRY_VERIFY(engineObject<AppToast>(qmlEngine(&kolta.program.window()))->toasts()->last());
        kolta.machine.notifier.click(told[0].id);
        QTRY_VERIFY(kolta.program.window().isVisible());
    }

    void aSessionThatEndedElsewhereIsToldOnItsForm()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна"), boris = service.addUser("Борис");
        ProgramWindow kolta(origin, signedInMachine(service, {anna, boris}));
        SessionProviders &all = *engineObject<SessionProviders>(qmlEngine(&kolta.program.window()));
        QTRY_COMPARE(kolta.program.window().title(), "Анна");
        resultOf(kolta.machine.secrets.remove(AccountScope(1).tokenKey()));     // during a switch, say
        resultOf(all.switcher.switchTo(1));
        QTRY_VERIFY(kolta.driver.find("errorBox"));
    }

    void anEndedSessionClosesItsPages()
    {
        standin::Service service;
        const QString origin = service.start();
        const standin::Id anna = service.addUser("Анна", "anna@example.org"), clara = service.addUser("Clara");
        const standin::Id group = service.group("Group", clara, {anna});
        service.write(clara, group, "привет");
        ProgramWindow kolta(origin);
        signIn(kolta, "anna@example.org");
        kolta.driver.click(QString("chat%1").arg(group));
        kolta.driver.click("senderName");
        kolta.driver.item("chatBackButton");                    // Clara's chat lies over the group
        service.endToken(*resultOf(kolta.machine.secrets.read(AccountScope(0).tokenKey())));
        service.cutSockets();                                   // its next request is refused
        QVERIFY(waitUntil([&] { return kolta.driver.find("loginField"); }));       // not just after a sign-in
        QTRY_VERIFY(!kolta.driver.find("chatScreen"));
    }
};

QTEST_MAIN(ProgramTest)
#include "program_test.moc"
