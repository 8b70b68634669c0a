#include "account_window.h"
#include "kit/manual_clock.h"
#include "kit/signed_out_client.h"

#include "platform/connectivity.h"
#include "providers/transport/network_proxy_provider.h"
#include "screens/account/startup_check.h"
#include "services/transport/connectivity_probe.h"
#include "utils/file_logger.h"
#include "utils/json.h"

#include <QClipboard>

using namespace std::chrono_literals;

// A start of the program, as far as the question who is signed in.
struct Start : SignedOutClient
{
    struct Probe : ConnectivityProbe
    {
        QCoro::Task<milliseconds> ask(QUrl, QString, milliseconds) override
        {
            if (!isReached)
                throw TransportException(TransportException::TimedOut, "no answer");
            co_return 10ms;
        }
        bool isReached = true;
    };

    using SignedOutClient::SignedOutClient;

    ScriptedConnectivity connectivity;
    Probe probe;
    FileLogger file;
    NetworkProxyProvider network{connectivity, socket, probe, preferences, file};
    StartupCheck check;
};

class SignInScreensTest : public QObject
{
    Q_OBJECT

private slots:
    void escapeLeadsBack()
    {
        AccountWindow window("LoginScreen");
        window.click("registerButton");
        window.settle();
        window.stage.driver.press(Qt::Key_Escape);
        window.settle();
        QVERIFY(window.stage.driver.find("registerButton"));
    }

    void theFieldHasTheKeyboardAgain()
    {
        AccountWindow window("LoginScreen");
        window.stage.driver.click("forgotPasswordButton");
        window.settle();
        window.stage.driver.press(Qt::Key_Escape);
        window.settle();
        window.stage.driver.type("anna");
        QCOMPARE(window.text("loginField"), "anna");
    }

    void theHeadIsSeenWhereThereIsRoom()
    {
        AccountWindow window("LoginScreen", {790, 700});
        const auto aroundTheForm = [&](const char *type) {
            QQuickItem *item = &window.stage.driver.item("loginField");
            while (item && !item->inherits(type))
                item = item->parentItem();
            return item;
        };
        QQuickItem *loader = aroundTheForm("QQuickLoader");
        QVERIFY(loader);
        const QVariant source = loader->property("source");
        loader->setProperty("source", QUrl());
        loader->setProperty("source", source);          // as after a sign-out: nothing changes once it is there
        QQuickItem *view = aroundTheForm("QQuickFlickable");
        QVERIFY(view);
        pass(300);
        QCOMPARE(view->property("contentY").toReal(), 0.0);
        window.stage.driver.click("loginField");
        window.stage.window->resize(790, 570);
        QVERIFY(waitUntil([&] { return view->property("contentY").toReal() > 0; }));
        window.stage.window->resize(790, 700);
        QVERIFY(waitUntil([&] { return view->property("contentY").toReal() == 0; }));
    }

    void refusalsAreTold_data()
    {
        QTest::addColumn<int>("status");        // 0: no connection; 200: the service's own answer
        QTest::addColumn<QString>("english");
        QTest::addColumn<QString>("russian");
        QTest::newRow("wrong password") << 200 << "Invalid email/ZID or password" << "Неверный email/ZID или пароль";
        QTest::newRow("no network") << 0 << "Network error, check your connection" << "Ошибка сети, проверьте подключение";
        QTest::newRow("service error") << 500 << "Server error" << "Server error";
    }

    void refusalsAreTold()
    {
        QFETCH(int, status);
        QFETCH(QString, english);
        QFETCH(QString, russian);
        AccountWindow window("LoginScreen");
        if (status == 0)
            window.service.stop();
        else if (status != 200)
            window.service.on("POST", "/login").answer(status);
        window.stage.driver.type("anna@example.org");
        window.stage.driver.press(Qt::Key_Return);
        window.stage.driver.type("wrong password");
        window.stage.driver.press(Qt::Key_Return);
        QCOMPARE(window.text("errorBox"), english);
        window.stage.look.localeProvider.setLocale("ru");
        QCOMPARE(window.text("errorBox"), russian);
        QVERIFY(window.auth.state() != AuthState::authenticated);
    }

    void theStartTrustsWhatIsStored()
    {
        standin::Service service;
        Start start(service.start());
        resultOf(start.api.setToken("token"));
        start.preferences.setString("cached_user_json", json::compact(User{.id = 7, .name = "Анна"}.toJson()));
        resultOf(start.check.run(start.auth, start.network));
        QCOMPARE(start.auth.user()->name, "Анна");
        QVERIFY(service.requests("GET", "/me").isEmpty());
    }

    // With a token but no stored user the service knows who it is, if it answers in time.
    void theStartAsksInTime_data()
    {
        QTest::addColumn<bool>("isReached");
        QTest::addColumn<bool>("answers");
        QTest::addColumn<AuthState>("state");
        QTest::newRow("answered") << true << true << AuthState::authenticated;
        QTest::newRow("too late") << true << false << AuthState::unauthenticated;
        QTest::newRow("no way there") << false << true << AuthState::unauthenticated;
    }

    void theStartAsksInTime()
    {
        QFETCH(bool, isReached);
        QFETCH(bool, answers);
        QFETCH(AuthState, state);
        ManualClock clock;
        standin::Service service;
        Start start(service.start());
        start.probe.isReached = isReached;
        resultOf(start.api.setToken(service.issueToken(service.addUser("Анна"))));
        auto &me = service.on("GET", "/me");
        if (!answers)
            me.hold();
        auto check = start.check.run(start.auth, start.network);
        if (!answers) {
            QVERIFY(waitUntil([&] { return me.waiting() == 1; }));
            clock.advance(5s);
        }
        resultOf(std::move(check));
        QCOMPARE(start.auth.state(), state);
        QCOMPARE(service.requests("GET", "/me").size(), isReached ? 1 : 0);
    }

    void formsAreCheckedWhenTheyAreSent()
    {
        AccountWindow window("LoginScreen");
        window.service.addUser("Анна", "anna@example.org", "secret");
        window.fill("passwordField", "12345");
        QCOMPARE(window.stage.driver.item("passwordField").property("errorText").toString(), "");
        window.stage.driver.click("submitButton");
        QCOMPARE(window.stage.driver.item("loginField").property("errorText").toString(), "Enter email or ZID");
        QCOMPARE(window.stage.driver.item("passwordField").property("errorText").toString(), "Minimum 6 characters");
        QVERIFY(window.service.requests("POST", "/login").isEmpty());

        window.fill("loginField", " anna@example.org ");
        window.fill("passwordField", "secret");
        window.stage.driver.press(Qt::Key_Return);
        window.stage.driver.press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return window.auth.state() == AuthState::authenticated; }));
        QCOMPARE(window.service.requests("POST", "/login").size(), 1);
    }

    void registers()
    {
        AccountWindow window("LoginScreen", {380, 500});
        WindowDriver &driver = window.stage.driver;
        window.click("registerButton");
        driver.item("nameField");
        window.settle();
        window.fill("nameField", "В");
        window.fill("emailField", "vera");
        window.fill("passwordField", "password");
        window.fill("confirmationField", "password ");
        driver.press(Qt::Key_Return);           // the terms are not accepted yet
        QCOMPARE(driver.item("nameField").property("errorText").toString(), "");
        window.click("termsBox");
        window.click("submitButton");
        QCOMPARE(driver.item("nameField").property("errorText").toString(), "Minimum 2 characters");
        QCOMPARE(driver.item("emailField").property("errorText").toString(), "Invalid email");
        QCOMPARE(driver.item("confirmationField").property("errorText").toString(), "Passwords do not match");

        window.click("birthDateBox");
        driver.click("day9");
        driver.click("yearsButton");
        for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Up, Qt::Key_Right})      // three years a row
            driver.press(key);
        driver.click("confirmButton");
        window.fill("nameField", " Вера ");
        window.fill("emailField", "vera@example.org ");
        window.fill("confirmationField", "password");
        driver.press(Qt::Key_Return);
        QVERIFY(!window.text("registeredZid").isEmpty());
        const QJsonObject body = window.service.requests("POST", "/register").constLast().json();
        QCOMPARE(body["birth_date"].toString(), "1995-01-09");
        QCOMPARE(body["name"].toString(), "Вера");
        driver.press(Qt::Key_Escape);
        pass(300);
        driver.click("gotItButton");
        QTRY_VERIFY(!driver.find("nameField"));
        QCOMPARE(window.text("loginField"), "vera@example.org");
    }

    void passwordsAreReset()
    {
        AccountWindow window("LoginScreen");
        WindowDriver &driver = window.stage.driver;
        window.service.addUser("Анна", "anna@example.org", "forgotten");
        driver.click("forgotPasswordButton");
        window.settle();
        window.fill("loginField", "nobody@example.org");
        driver.press(Qt::Key_Return);
        QCOMPARE(window.text("errorBox"), "User not found. Check email or ZID.");
        window.fill("loginField", "anna@example.org");
        driver.press(Qt::Key_Return);
        driver.item("digit1");
        window.settle();
        driver.type("00000");
        QVERIFY(!driver.item("submitButton").isEnabled());
        driver.type("0");                       // the last digit is enough
        window.settle();
        window.fill("passwordField", "1234567");
        window.fill("confirmationField", "1234567");
        driver.press(Qt::Key_Return);
        QCOMPARE(driver.item("passwordField").property("errorText").toString(), "Minimum 8 characters");
        window.fill("passwordField", "12345678");
        window.fill("confirmationField", "12345678");
        driver.press(Qt::Key_Return);
        QCOMPARE(window.text("errorBox"), "Invalid or expired code");

        driver.click("backButton");
        window.settle();
        for (int digit = 0; digit < 7; ++digit)
            driver.press(Qt::Key_Backspace);
        driver.type(window.service.letters().constLast().code);
        window.settle();
        window.fill("passwordField", "12345678");
        window.fill("confirmationField", "12345678");
        driver.press(Qt::Key_Return);
        QTRY_VERIFY(!driver.find("passwordField"));
        window.settle();
        window.click("submitButton");
        QTRY_VERIFY(driver.find("registerButton"));
        QVERIFY(resultOf(window.auth.login("anna@example.org", "12345678")));
    }

    void aMailedCodeIsPasted()
    {
        AccountWindow window("ResetCodeScreen");
        window.stage.driver.item("digit1");
        QGuiApplication::clipboard()->setText(" 123 456\n");
        window.stage.driver.press(Qt::Key_V, Qt::ControlModifier);
        window.stage.driver.item("passwordField");
    }

    void codesExpire()
    {
        ManualClock clock;
        AccountWindow window("ResetCodeScreen");
        QCOMPARE(window.text("expiryText"), "Code expires in 15:00");
        clock.advance(59s);
        QVERIFY(!window.stage.driver.find("resendButton"));
        clock.advance(1s);
        QVERIFY(window.stage.driver.find("resendButton"));
        clock.advance(14min);
        QCOMPARE(window.text("expiryText"), "Invalid or expired code");
        window.stage.driver.type("123456");
        QCOMPARE(window.text("errorBox"), "Invalid or expired code");

        window.stage.driver.type("78");                     // the next one, over the old
        window.stage.driver.click("digit1");
        window.stage.driver.type("9");                      // no, this
        QString code;
        for (const char *box : {"digit1", "digit2", "digit3"})
            code += window.text(box);
        QCOMPARE(code, "98");
    }
};

QTEST_MAIN(SignInScreensTest)
#include "sign_in_screens_test.moc"
