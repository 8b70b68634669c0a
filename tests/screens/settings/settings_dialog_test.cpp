/*
 * Runs the whole program against a service in the same process and checks the settings dialog with
 * the screens that open from it: password, blocked people, devices and the about dialog. Each test
 * gets a new service from init(), usually arranges its people and sessions first, and then calls
 * start(), so that the program finds them when it loads. Results are read on both sides: from the
 * window by object name, and from the service through m_service. Rules on the service refuse or
 * hold a request, which lets a test act while an answer is still under way.
 */
#include "settings_window.h"

#include "providers/account/security_provider.h"
#include "providers/chat/chat_settings_provider.h"
#include "providers/shell/cache_settings_provider.h"
#include "screens/settings/about_program.h"
#include "screens/settings/device_look.h"
#include "service/domains/accounts.h"
#include "service/domains/contacts.h"
#include "service/domains/emoji.h"
#include "services/media/media_file_cache.h"
#include "services/transport/web_socket_service.h"
#include "theme/motion.h"

#include <QQmlExpression>
#include <QSignalSpy>

using namespace std::chrono_literals;

// The settings dialog, and what opens from it but the own profile.
class SettingsDialogTest : public QObject, SettingsWindow
{
    Q_OBJECT

    QString stateOf(const QString &setting)                 // its value, or how its switch stands
    {
        // A row is found by the setting's name with "Setting" appended. A row with a value answers
        // with that; an empty value is taken to mean a switch, whose checked property gives "on"
        // or "off".
        const QString value = textOf(setting + "Setting", "value");
        return !value.isEmpty() ? value : isOn(setting + "Setting") ? "on" : "off";
    }
    // Opens a further session for Anna directly at the service, without a second program. The
    // session's id names its button in the list, endSession followed by the id, and its token is
    // what isSignedIn() looks up.
    standin::Session signInElsewhere(const QJsonObject &device)
    {
        return m_service->with([&](standin::World &world) { return world.accounts->open(m_anna, device); });
    }
    // Asks the service and not the window. A token that belongs to nobody any more gives user 0,
    // which counts as signed out.
    bool isSignedIn(const standin::Session &session)
    {
        return m_service->with([&](standin::World &world) { return world.accounts->userOf(session.token) != 0; });
    }
    void block(standin::Id person) { m_service->call(m_anna, "POST", QString("/contacts/%1/block").arg(person)); }
    // Goes through the first step of the password dialog, which has the service send a letter. The
    // passwordCode field is looked up before the last letter is read, so that the dialog has
    // reached its second step by then. The dialog is left open for savePassword().
    QString askForPasswordCode()
    {
        openSetting("password");
        driver().click("confirmButton");
        driver().item("passwordCode");
        return m_service->letters().last().code;
    }
    // Fills in the second step and confirms it. It returns when the button is gone, as after a
    // success, or no longer busy, so that the caller can read passwordError at once. find() is
    // asked first because the button may vanish during the wait.
    void savePassword(const QString &code, const QString &password, const QString &repeated)
    {
        fill("passwordCode", code);
        fill("newPassword", password);
        fill("repeatedPassword", repeated);
        driver().click("confirmButton");
        waitUntil([&] { return !driver().find("confirmButton") || !driver().item("confirmButton").property("isBusy").toBool(); });
    }
    // Six presses are what opens the tools, see onlySixQuickTapsOpenTheTools(). The focus is moved
    // once, before the loop, so that nothing comes between the presses.
    void tapVersion()
    {
        tabTo("aboutVersion");
        for (int tap = 0; tap < 6; ++tap)
            driver().press(Qt::Key_Space);
    }

private slots:
    void init()
    {
        // The slowness belongs to the process and not to the program under test. It is set again
        // before each test because the slow motion tool and the keyboard test change it.
        Motion::setSlowness(0);
        begin();
    }
    void cleanup() { end(); }

    // The rows

    void everySettingChangesAndOutlivesARestart()
    {
        // The name of a setting, what it shows on a new machine and what one click makes of it.
        // Where a setting has more than two values, only the first step is taken here;
        // choicesGoRound() goes the whole way.
        const struct
        {
            QString name, before, after;
        } settings[] = {{"hideFromSearch", "off", "on"}, {"hidePhone", "off", "on"}, {"hiddenChats", "Потянуть вниз", "Тряска"},
                        {"blockCalls", "off", "on"}, {"theme", "Авто", "Тёмная"}, {"sendOnEnter", "on", "off"},
                        {"notifications", "Все", "Только от контактов"}, {"soundEnabled", "on", "off"}, {"notifyReactions", "on", "off"},
                        {"notifyStories", "on", "off"}, {"smartConnect", "Авто", "Выкл"}, {"performance", "Авто", "Вкл"},
                        {"showInMenuBar", "on", "off"}, {"autoTranscribe", "on", "off"}, {"fullscreenImages", "on", "off"},
                        {"cacheLimit", "1 GB", "3 GB"}};
        // The machine is passed by hand to get the start() that sets no look. The other one
        // chooses a light or dark theme itself, and "theme" would then not begin at "Авто".
        start(signedInMachine(*m_service, {m_anna}));
        driver().click("settingsButton");
        for (const auto &[name, before, after] : settings) {
            // The name is joined to both sides, so that a failed comparison tells which row it
            // was, such as "themeАвто" against "themeТёмная".
            QCOMPARE(name + stateOf(name), name + before);
            click(name + "Setting");
            QCOMPARE(name + stateOf(name), name + after);
        }
        // The rows could show new values with nothing behind them, so the effects are checked too:
        // the theme, the tray and what the service has stored. The service is asked with QTRY
        // because the requests may still be on their way.
        QVERIFY(shown<Theme>().isDark() && shown<Theme>().isLite());
        QVERIFY(!m_kolta->machine.tray.isShown);
        QTRY_VERIFY(!annaAtService().isSearchable && annaAtService().isPhoneHidden);
        QTRY_VERIFY(m_service->call(m_anna, "GET", "/call-settings").body.contains("\"incoming_calls_disabled\":true"));
        QTRY_VERIFY(m_service->call(m_anna, "GET", "/stories/push").body.contains("false"));

        // The second run starts on the same machine, so what the first run stored there is found
        // again. QTRY gives the values that come from the service time to arrive.
        restart();
        driver().click("settingsButton");
        for (const auto &[name, before, after] : settings)
            QTRY_COMPARE(name + stateOf(name), name + after);

        // The language comes last, since the values compared above are Russian texts and would no
        // longer match after it.
        click("languageSetting");
        QCOMPARE(textOf("settingsDialog", "title"), "Settings");
        restart();
        driver().click("settingsButton");
        QCOMPARE(stateOf("language"), "EN");
    }

    void choicesGoRound()
    {
        start(signedInMachine(*m_service, {m_anna}));
        driver().click("settingsButton");
        // Each list begins with the value after the initial one and ends with the initial one.
        // Three presses thus check both the order and the return to the start: "Авто", "Тёмная",
        // "Светлая", "Авто".
        const std::pair<QString, QStringList> rounds[] = {{"theme", {"Тёмная", "Светлая", "Авто"}},
                                                          {"notifications", {"Только от контактов", "Выкл", "Все"}},
                                                          {"performance", {"Вкл", "Выкл", "Авто"}}};
        for (const auto &[name, values] : rounds) {
            tabTo(name + "Setting");
            for (const QString &value : values) {
                driver().press(Qt::Key_Space);              // the row keeps the keyboard
                QCOMPARE(stateOf(name), value);
            }
        }
    }

    void aRefusedSwitchGoesBackAndSaysWhy_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("method");
        QTest::addColumn<QString>("path");
        // Each row names a switch and the request that its click sends. The three go to different
        // addresses, so each way of saving is refused once.
        QTest::newRow("search") << "hideFromSearch" << "PUT" << "/profile";
        QTest::newRow("calls") << "blockCalls" << "PUT" << "/call-settings";
        QTest::newRow("stories") << "notifyStories" << "PATCH" << "/stories/push";
    }
    void aRefusedSwitchGoesBackAndSaysWhy()
    {
        QFETCH(QString, name);
        QFETCH(QString, method);
        QFETCH(QString, path);
        start();
        // The request is held and not refused at once, so that the test can look at the switch and
        // close the dialog while the answer is still out.
        standin::Rule &refusal = refuse(method, path).hold();
        driver().click("settingsButton");
        const QString before = stateOf(name);
        click(name + "Setting");
        // The switch moves before the service has answered. Only the refusal takes it back.
        QVERIFY(stateOf(name) != before);
        QVERIFY(holds(refusal));
        driver().press(Qt::Key_Escape);                     // also for somebody who has left
        QVERIFY(isGone("settingsDialog"));
        refusal.release();
        // The part after the colon is the message that refuse() puts into the answer; the part
        // before it is the program's own.
        QTRY_COMPARE(toast(), "Не удалось обновить: Не сейчас");
        driver().click("settingsButton");
        QCOMPARE(stateOf(name), before);
    }

    void hiddenChatsComeBackByTheKeyboardAfterShakingWasChosen()
    {
        const standin::Id chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, chat, "привет");
        start();
        const auto listed = [&] { return driver().find(QString("chat%1").arg(chat)) != nullptr; };
        QTRY_VERIFY(listed());
        // The chat is hidden through the provider and not through the window, since the test is
        // about the way back.
        resultOf(all().chat.list().hideChat(chat));
        QTRY_VERIFY(!listed());
        // The first Return on the row turns "Потянуть вниз" into "Тряска", and Shift+Return on the
        // own name then leaves the chat hidden. The second Return goes back to "Потянуть вниз",
        // and the same keys bring the chat into the list.
        for (const bool isShown : {false, true}) {          // shaking, and back again
            enter("settingsButton");
            enter("hiddenChatsSetting");
            driver().press(Qt::Key_Escape);
            QVERIFY(isGone("settingsDialog"));
            tabTo("ownName");
            driver().press(Qt::Key_Return, Qt::ShiftModifier);
            // With isShown false the comparison below would pass at once. Settling first gives a
            // chat that comes back by mistake the time to appear.
            settle();
            QTRY_COMPARE(listed(), isShown);
        }
        QCOMPARE(toast(), "");                              // no link was copied on the way
    }

    void theStatusIsChosenOverTheDialog()
    {
        m_service->with([&](standin::World &world) { world.emoji->addPack("Знаки", {"😀", "😎"}, standin::Emoji::Kind::Lines); });
        start();
        enter("settingsButton");
        enter("settingsStatusButton");
        driver().item("statusCell1");
        pass(600);
        driver().picture("settings-status");
        driver().click("statusCell1");
        QVERIFY(isGone("statusCell1"));
        QTRY_VERIFY(me().activeEmojiStatus());
        // The focus returns to the button that opened the choice, so that somebody at the keyboard
        // can go on from there.
        QVERIFY(driver().item("settingsStatusButton").hasActiveFocus());
        pass(600);
        driver().picture("settings-status-worn");
    }

    void storyNotificationsFollowAnotherDevice()
    {
        // Switched off at the service before the program starts. A new machine has this setting
        // on, so the change can only have come from the service.
        m_service->call(m_anna, "PATCH", "/stories/push", {{"enabled", false}});
        start();
        QTRY_VERIFY(!all().chatSettings.notifyStories());
    }

    void withoutAPhoneThereIsNothingToHide()
    {
        m_service->with([&](standin::World &world) { world.user(m_anna).phone.clear(); });
        start();
        driver().click("settingsButton");
        // The focus goes to another row to bring this part of the dialog into view, and the mouse
        // does the rest. The helper click() would not do here, as it requires the row itself to
        // take the focus.
        tabTo("hiddenChatsSetting");
        driver().click("hidePhoneSetting");
        // Gives a request that should not be sent the time to reach the service, before the list
        // of requests is found empty.
        settle();
        QCOMPARE(stateOf("hidePhone"), "off");
        QVERIFY(m_service->requests("PUT", "/profile").isEmpty());
    }

    void thePinIsSetChangedAndRemoved()
    {
        ScriptedMachine machine = signedInMachine(*m_service, {m_anna});
        // Has to happen before start(), which takes the machine over.
        machine.addBiometrics();
        start(std::move(machine));
        // The settings dialog makes way while PINs are typed and is back after the last one.
        // Setting a PIN takes it twice, changing takes the old one and then the new one twice, and
        // removing takes the current one once.
        const auto typePins = [&](const QStringList &pins) {
            QVERIFY(isGone("settingsDialog"));
            for (const QString &pin : pins) {
                pass(500);
                driver().type(pin);
            }
            driver().item("settingsDialog");
        };
        driver().click("settingsButton");
        // These two rows exist only while there is a PIN. They are looked for before it is set,
        // and the first of them again after it is removed.
        QVERIFY(!driver().find("changePinSetting") && !driver().find("biometricsSetting"));
        click("pinSetting");
        typePins({"1234", "1234"});
        QCOMPARE(stateOf("pin"), "on");
        QVERIFY(m_kolta->machine.tray.menu.contains("Заблокировать"));
        click("biometricsSwitch");
        QVERIFY(all().security.biometricsEnabled());
        driver().picture("settings-pin");

        click("changePinSetting");
        typePins({"1234", "9876", "9876"});
        click("pinSetting");
        typePins({"9876"});
        QCOMPARE(stateOf("pin"), "off");
        QVERIFY(!driver().find("changePinSetting"));
    }

    void theCacheIsMeasuredAndCleared()
    {
        start();
        QFile file(m_kolta->machine.home.filePath("film"));
        // 3 << 20 is 3145728 bytes, which the row shows as "3.0 MB". resize() gives the file its
        // length without any content being written.
        QVERIFY(file.open(QIODevice::WriteOnly) && file.resize(3 << 20));
        resultOf(all().media.putFile("https://example.org/film", file.fileName(), "film", "mp4"));
        driver().click("settingsButton");
        QTRY_COMPARE(textOf("cacheLimitSetting", "subtitle"), "Использовано: 3.0 MB");
        click("clearCacheSetting");
        QTRY_COMPARE(textOf("cacheLimitSetting", "subtitle"), "Использовано: 0 B");
    }

    // The password

    void thePasswordChangesWithACode()
    {
        start();
        const QString code = askForPasswordCode();
        // The tries follow the order of the checks, and each gets one step further. The first is
        // wrong in all fields and hears only of the code; with the code right, "short" with its 5
        // characters is too short; then the two passwords differ. Six spaces meet the minimum of 6
        // in the Russian message and are refused by another one, in English, that asks for 8. The
        // last try fails by the code alone.
        const struct
        {
            QString code, password, repeated, error;
        } tries[] = {{" ", "short", "other", "Введите код из письма"},
                     {code, "short", "other", "Пароль минимум 6 символов"},
                     {code, "long enough", "Long enough", "Пароли не совпадают"},
                     {code, "      ", "      ", "The password must be at least 8 characters."},
                     {"1" + code, "long enough", "long enough", "Неверный или просроченный код"}};
        for (const auto &attempt : tries) {
            savePassword(attempt.code, attempt.password, attempt.repeated);
            QCOMPARE(textOf("passwordError"), attempt.error);
        }
        // A refusal leaves the typed password in its field, so that only the code needs
        // correcting.
        QCOMPARE(textOf("newPassword"), "long enough");
        // A space before the code, as copying from a letter may bring along, does no harm.
        savePassword(' ' + code, "long enough", "long enough");
        QVERIFY(isGone("changePasswordDialog"));
        QCOMPARE(toast(), "Пароль изменён");
        QCOMPARE(annaAtService().password, "long enough");

        const QString next = askForPasswordCode();
        // Two codes in a row may happen to be equal. The old one would then be valid again, so the
        // check is made only when they differ.
        if (next != code) {
            savePassword(code, "yet another", "yet another");               // used already
            QCOMPARE(textOf("passwordError"), "Неверный или просроченный код");
        }
        // The code is right this time and has merely grown too old: sixteen minutes on the
        // service's clock are enough for that.
        m_service->passTime(16min);
        savePassword(next, "yet another", "yet another");
        QCOMPARE(textOf("passwordError"), "Неверный или просроченный код");
        QCOMPARE(annaAtService().password, "long enough");
    }

    void withoutAnAddressTheCodeIsAskedForByZid()
    {
        m_service->with([&](standin::World &world) { world.user(m_anna).email.clear(); });
        start();
        askForPasswordCode();
        // The whole body is compared, so this also checks that no empty address is sent along with
        // the zid.
        QCOMPARE(m_service->requests("POST", "/forgot-password").last().json(), QJsonObject({{"zid", annaAtService().zid}}));
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("changePasswordDialog"));

        m_service->with([&](standin::World &world) { world.user(m_anna).zid.clear(); });
        // The record was changed behind the program's back, so the program has to fetch its user
        // again before it can know that the zid is gone too.
        resultOf(all().auth.refreshUser());
        openSetting("password");
        driver().click("confirmButton");
        QCOMPARE(textOf("passwordError"), "Не удалось определить аккаунт");
        // Still the one request from the first half: with neither address nor zid the dialog gives
        // its error without asking the service.
        QCOMPARE(m_service->requests("POST", "/forgot-password").size(), 1);
    }

    // Blocked people

    void peopleAreUnblocked()
    {
        const standin::Id vera = m_service->addUser("Вера");
        const standin::Id chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, chat, "привет");
        block(m_boris);
        block(vera);
        start();
        QTRY_VERIFY(all().chat.list().getChat(chat) && all().chat.list().getChat(chat)->isBlocked);
        openSetting("blockedUsers");
        // Only the first attempt is refused. The person stays in the list after it, and the same
        // button works the second time.
        refuse("POST", "/contacts/*/unblock").once();
        driver().click(QString("unblock%1").arg(vera));
        QTRY_COMPARE(toast(), "Не удалось разблокировать");
        driver().click(QString("unblock%1").arg(vera));
        QVERIFY(isGone(QString("unblock%1").arg(vera)));
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("blockedUsersDialog"));

        // Holds the list while the dialog already shows the people known from its first opening.
        // Boris is unblocked in the meantime, and the late list must not bring him back.
        standin::Rule &slow = m_service->on("GET", "/contacts/blocked").hold();
        openSetting("blockedUsers");
        QVERIFY(holds(slow));
        driver().click(QString("unblock%1").arg(m_boris));  // of the list that was known
        QTRY_VERIFY(!all().chat.list().getChat(chat)->isBlocked);
        // The list is empty now but its answer is still out, so nothing is said yet. The text for
        // an empty list appears only after the answer.
        QCOMPARE(textOf("blockedList", "emptyText"), "");
        slow.release();                                     // it still has him
        // Time for the late list to be taken in. Without it the count would be read before the
        // answer could do any harm.
        pass(100);
        QCOMPARE(textOf("blockedList", "count"), "0");
        QCOMPARE(textOf("blockedList", "emptyText"), "Нет заблокированных");
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone("blockedUsersDialog"));
        // Refused without once(), so a repeated request would fail as well.
        refuse("GET", "/contacts/blocked");
        openSetting("blockedUsers");
        QTRY_COMPARE(textOf("blockedList", "emptyText"), "Не удалось загрузить список");
    }

    // Devices

    void aDeviceIsDescribed_data()
    {
        // A fixed moment in local time, the same one that aDeviceIsDescribed() passes as now. The
        // records carry UTC and the details show local time, so the expected texts don't depend on
        // the time zone.
        const QDateTime now(QDate(2026, 3, 5), QTime(9, 7));
        const auto ago = [&](int seconds) { return now.addSecs(-seconds).toUTC().toString(Qt::ISODate); };
        QTest::addColumn<QJsonObject>("record");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("details");
        // 119 seconds ago still counts as now, while the next row with 120 seconds shows the time:
        // 09:07 less two minutes is 09:05. The system version comes as a number here and as a
        // string below; both are accepted.
        QTest::newRow("all") << QJsonObject{{"device_name", "Pixel"}, {"os_version", 15}, {"app_version", "2.1"}, {"city", "Тверь"},
                                            {"ip", "10.0.0.1"}, {"last_active_at", ago(119)}}
                             << "Pixel · 15" << "KOLTA 2.1 · Тверь · 10.0.0.1 · сейчас";
        QTest::newRow("by its platform") << QJsonObject{{"platform", "ios"}, {"os_version", "18"}, {"last_used_at", ago(120)}}
                                         << "iPhone · 18" << "05.03, 09:05";
        // Without any last activity the time of creation is used: 86400 seconds earlier is the
        // same time on the day before.
        QTest::newRow("never active") << QJsonObject{{"platform", "Web"}, {"ip", "::1"}, {"created_at", ago(86400)}} << "Web" << "::1 · 04.03, 09:07";
        // A system version alone does not describe a device, so it is left out of the title.
        QTest::newRow("unknown") << QJsonObject{{"os_version", "18"}} << "Неизвестное устройство" << "";
    }
    void aDeviceIsDescribed()
    {
        QFETCH(QJsonObject, record);
        // The id plays no part in the look, so the rows leave it out and it is added here for all
        // of them.
        record["id"] = 1;
        const DeviceLook look = DeviceLook::of(DeviceSession::fromJson(record), QDateTime(QDate(2026, 3, 5), QTime(9, 7)));
        QTEST(look.title, "title");
        QTEST(look.details, "details");
    }

    void sessionsAreEnded()
    {
        const standin::Session phone = signInElsewhere({{"platform", "android"}}), tablet = signInElsewhere({{"platform", "ios"}}),
                               browser = signInElsewhere({{"platform", "web"}});
        const QString endPhone = QString("endSession%1").arg(phone.id);
        start();
        openSetting("devices");
        // Cancelling must leave the session in the list, or the next click on the same button
        // would find nothing.
        click(endPhone);
        driver().click("cancelButton");
        refuse("DELETE", "/sessions/*").once();
        click(endPhone);
        driver().click("confirmButton");
        QTRY_COMPARE(toast(), "Не удалось завершить");
        QVERIFY(isSignedIn(phone));

        // The list is fetched again and held, and the phone is signed out while it is under way.
        // The answer still contains the phone, which must not come back into view.
        standin::Rule &slow = m_service->on("GET", "/sessions").hold();
        driver().press(Qt::Key_F5);
        QVERIFY(holds(slow));
        click(endPhone);
        driver().click("confirmButton");
        QTRY_COMPARE(toast(), "Сеанс завершён");
        slow.release();                                     // it still has the phone
        pass(100);
        // The tablet shows that just the one session was ended and not all of them.
        QVERIFY(!driver().find(endPhone) && !isSignedIn(phone) && isSignedIn(tablet));

        click("endOtherSessions");
        driver().click("confirmButton");
        driver().item("noOtherDevices");
        QCOMPARE(toast(), "Другие сеансы завершены");
        QVERIFY(!isSignedIn(tablet) && !isSignedIn(browser));
        // A request with the program's own session has to succeed, which shows that ending the
        // others has spared it.
        resultOf(all().auth.refreshUser());
        QCOMPARE(all().auth.state(), AuthState::authenticated);
    }

    void aDeviceThatIsSignedOutElsewhereLeavesWithinASecond()
    {
        start();
        // The program has to be listening on its channel before the session is ended, as the test
        // is about how fast the news arrives.
        QTRY_VERIFY(m_service->channels(m_anna).contains("presence-online"));
        pass(5000);                                         // just after a sign-in a refusal isn't believed
        // The call is made outside the program, so the program's own session is one of the others
        // and ends with them.
        m_service->call(m_anna, "DELETE", "/sessions/others");
        // The state is compared once and without QTRY, so that these 900 ms are a real limit and
        // not the start of a longer wait.
        pass(900);
        QCOMPARE(all().auth.state(), AuthState::unauthenticated);
        driver().item("loginField");
    }

    void aListThatDoesNotComeSaysWhy()
    {
        start();
        // Three ways to fail, each shown differently. A refusal shows the service's message, an
        // answer that can't be read shows a general text, and a 404 says that the list isn't
        // offered, which is not shown as an error.
        refuse("GET", "/sessions").once();
        openSetting("devices");
        QCOMPARE(textOf("devicesErrorText"), "Не сейчас");
        // The answer is 200 and valid JSON, but the id is a string and not a number, so the list
        // can't be used.
        m_service->on("GET", "/sessions").once().answer(200, QByteArray(R"([{"id": "7"}])"));
        driver().click("devicesError");
        QTRY_COMPARE(textOf("devicesErrorText"), "Не удалось загрузить список");
        refuse("GET", "/sessions", 404).once();
        driver().click("devicesError");
        driver().item("devicesUnoffered");
        QVERIFY(!driver().find("noOtherDevices"));

        QQuickWindow *window = &m_kolta->program.window();  // pulled down
        QTest::mousePress(window, Qt::LeftButton, {}, {450, 200});
        // The pull goes in 22 small steps with 16 ms between them, about 350 ms in all, like a
        // finger and not a jump. The rules above were each good for one request, so this time the
        // service itself answers.
        for (int y = 210; y <= 420; y += 10) {
            QTest::mouseMove(window, {450, y});
            pass(16);
        }
        QTest::mouseRelease(window, Qt::LeftButton, {}, {450, 420});
        driver().item("noOtherDevices");
        QVERIFY(!driver().find("devicesUnoffered") && !driver().find("devicesError"));
    }

    // About the program

    void onlySixQuickTapsOpenTheTools()
    {
        start();
        AboutProgram about;
        const QSignalSpy opened(&about, &AboutProgram::toolsWanted);
        // The pause is made before each tap, so tap(1, 1501) is one tap that comes 1501 ms after
        // the previous one.
        const auto tap = [&](int times, int pause) {
            for (int i = 0; i < times; ++i) {
                pass(pause);
                about.tapVersion();
            }
        };
        // Five taps are one too few. The sixth comes after 1501 ms and starts a new count at 1,
        // and four more make 5. One more after 1500 ms is still in time, makes 6 and opens the
        // tools. The count then starts over, so five further taps open nothing.
        tap(5, 0);
        tap(1, 1501);
        tap(4, 0);
        QCOMPARE(opened.size(), 0);
        tap(1, 1500);
        QCOMPARE(opened.size(), 1);
        tap(5, 0);
        QCOMPARE(opened.size(), 1);
    }

    void theToolsAreSwitched()
    {
        start();
        openSetting("about");
        driver().click("supportAddress");
        driver().click("makerCredit");
        // The machine's opener notes the addresses it is given, in the order of the clicks.
        QTRY_COMPARE(m_kolta->machine.opener.opened, QStringList({"mailto:support@kolta.example", m_service->origin()}));

        tapVersion();
        driver().click("pushReportTool");
        driver().item("pushDebugScreen");
        driver().press(Qt::Key_Escape);
        tapVersion();                                       // the dialog is back
        driver().click("logButtonTool");
        QCOMPARE(toast(), "Лог-виджет включён");
        tapVersion();
        enter("frameMonitorTool");
        QCOMPARE(toast(), "Перф-монитор включён");

        // Evaluates the expression in the context of the dialog that is open, so it gives the
        // duration in force there at this moment.
        const auto timeToOpen = [&] {
            QQuickItem &dialog = driver().item("aboutDialog");
            return QQmlExpression(qmlContext(&dialog), &dialog, "style.duration").evaluate().toInt();
        };
        tapVersion();
        enter("slowMotionTool");
        QCOMPARE(toast(), "Анимации замедлены ×8");
        QCOMPARE(timeToOpen(), 8 * 220);                    // also of what was there before
        QVERIFY(isGone("diagnosticsSheet"));
        tapVersion();
        QCOMPARE(textOf("slowMotionTool", "subtitle"), "Сейчас включено — нажмите, чтобы выключить");
        // The same entry switches it off again. The duration is then the normal 220 and not the
        // one that init() set.
        enter("slowMotionTool");
        QCOMPARE(timeToOpen(), 220);
    }

    void everythingIsReachedByTheKeyboard_data() { WindowLook::addRows(); }
    void everythingIsReachedByTheKeyboard()
    {
        // The animations run at their normal speed in this test; keep() waits for them before it
        // takes a picture.
        Motion::setSlowness(1);
        // What follows has long names on purpose: the pictures show how the rows cope with them in
        // each look.
        signInElsewhere({{"platform", "android"}, {"device_name", "Pixel 8"}, {"os_version", "Android 15"}, {"app_version", "2.14.3"}});
        const standin::Session laptop = signInElsewhere({{"platform", "macos"}, {"device_name", "MacBook Pro Александры Константинопольской"}});
        block(m_boris);
        block(m_service->addUser("Александра-Виктория Константинопольская-Задунайская"));
        start(WindowLook::ofRow());
        all().chatSettings.setNotificationMode(NotificationMode::Contacts);
        const auto leave = [&](const QString &name) {
            driver().press(Qt::Key_Escape);
            QVERIFY(isGone(name));
        };
        // Opens a setting by the keyboard alone. The settings dialog has to be gone afterwards,
        // since what opens from it takes its place.
        const auto open = [&](const QString &setting) {
            enter("settingsButton");
            enter(setting + "Setting");
            QVERIFY(isGone("settingsDialog"));
        };
        enter("settingsButton");
        enter("settingsMenuButton");
        keep("settings-1");
        leave("logOut");
        enter("blockCallsSetting");
        tabTo("themeSetting");
        keep("settings-2");
        tabTo("performanceSetting");
        keep("settings-3");
        tabTo("aboutSetting");
        keep("settings-4");
        leave("settingsDialog");

        open("password");
        keep("password-1");
        driver().press(Qt::Key_Return);
        driver().item("passwordCode");
        // Return leads from each field to the next and confirms in the last one. "secret" has just
        // the 6 characters needed, so the error is about the passwords that differ.
        for (const char *text : {"123456", "secret", "other"}) {
            driver().type(text);
            driver().press(Qt::Key_Return);
        }
        QCOMPARE(textOf("passwordError"), "Пароли не совпадают");
        keep("password-2");
        leave("changePasswordDialog");

        open("blockedUsers");
        tabTo(QString("unblock%1").arg(m_boris));
        keep("blocked");
        leave("blockedUsersDialog");

        open("devices");
        tabTo(QString("endSession%1").arg(laptop.id));
        keep("devices-1");
        // Only asks for confirmation. It is left by Escape below, so the laptop stays signed in.
        driver().press(Qt::Key_Return);
        keep("devices-2");
        leave("confirmButton");
        leave("devicesScreen");

        open("about");
        keep("about-1");
        tapVersion();
        keep("about-2");
    }
};

QTEST_MAIN(SettingsDialogTest)
#include "settings_dialog_test.moc"
