#include "account_window.h"
#include "kit/manual_clock.h"

using namespace std::chrono_literals;

class SignInScreensTest : public QObject
{
    Q_OBJECT

private slots:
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
        QVERIFY(window.client.auth.state() != AuthState::authenticated);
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
        QVERIFY(waitUntil([&] { return window.client.auth.state() == AuthState::authenticated; }));
        QCOMPARE(window.service.requests("POST", "/login").size(), 1);
    }

    void registers()
    {
        AccountWindow window("LoginScreen", {380, 500});
        WindowDriver &driver = window.stage.driver;
        window.click("registerButton");
        driver.item("nameField");
        QTest::qWait(600);                      // until the page has come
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
        driver.click("confirmButton");
        window.fill("nameField", " Вера ");
        window.fill("emailField", "vera@example.org ");
        window.fill("confirmationField", "password");
        driver.press(Qt::Key_Return);
        QVERIFY(!window.text("registeredZid").isEmpty());
        const QJsonObject body = window.service.requests("POST", "/register").constLast().json();
        QCOMPARE(body["birth_date"].toString(), "2000-01-09");
        QCOMPARE(body["name"].toString(), "Вера");
        driver.press(Qt::Key_Escape);
        QTest::qWait(300);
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
        QTest::qWait(600);
        window.fill("loginField", "nobody@example.org");
        driver.press(Qt::Key_Return);
        QCOMPARE(window.text("errorBox"), "User not found. Check email or ZID.");
        window.fill("loginField", "anna@example.org");
        driver.press(Qt::Key_Return);
        driver.item("digit1");
        QTest::qWait(600);
        driver.type("00000");
        QVERIFY(!driver.item("submitButton").isEnabled());
        driver.type("0");                       // the last digit is enough
        QTest::qWait(600);
        window.fill("passwordField", "1234567");
        window.fill("confirmationField", "1234567");
        driver.press(Qt::Key_Return);
        QCOMPARE(driver.item("passwordField").property("errorText").toString(), "Minimum 8 characters");
        window.fill("passwordField", "12345678");
        window.fill("confirmationField", "12345678");
        driver.press(Qt::Key_Return);
        QCOMPARE(window.text("errorBox"), "Invalid or expired code");

        driver.click("backButton");
        QTest::qWait(600);
        for (int digit = 0; digit < 7; ++digit)
            driver.press(Qt::Key_Backspace);
        driver.type(window.service.letters().constLast().code);
        QTest::qWait(600);
        window.fill("passwordField", "12345678");
        window.fill("confirmationField", "12345678");
        driver.press(Qt::Key_Return);
        QTRY_VERIFY(!driver.find("passwordField"));
        QTest::qWait(600);
        window.click("submitButton");
        QTRY_VERIFY(driver.find("registerButton"));
        QVERIFY(resultOf(window.client.auth.login("anna@example.org", "12345678")));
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
    }
};

QTEST_MAIN(SignInScreensTest)
#include "sign_in_screens_test.moc"
