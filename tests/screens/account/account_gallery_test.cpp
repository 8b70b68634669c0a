#include "account_window.h"
#include "kit/window/gallery.h"

// Keeps pictures of the account's screens, to be looked at.
class AccountGalleryTest : public QObject
{
    Q_OBJECT

    static void keep(AccountWindow &window, const QString &screen)
    {
        keepEveryLook(window.stage, QStringLiteral("account-") + screen);
    }

private slots:
    void waiting()
    {
        AccountWindow start("SplashScreen"), change("AccountTransitionScreen");
        keep(start, "splash");
        keep(change, "transition");
    }

    void signedOut()
    {
        AccountWindow window("LoginScreen");
        WindowDriver &driver = window.stage.driver;
        keep(window, "sign-in");
        window.fill("loginField", "a.very.long.address.of.somebody@department.example.org");
        window.fill("passwordField", "password");
        driver.press(Qt::Key_Return);
        driver.item("errorBox");
        keep(window, "sign-in-refused");

        window.click("registerButton");
        window.settle();
        keep(window, "register");
        window.click("birthDateBox");
        keep(window, "birth-date");
        driver.click("yearsButton");
        keep(window, "birth-year");
        driver.press(Qt::Key_Escape);
        window.click("termsBox");
        window.click("submitButton");
        keep(window, "register-refused");
        window.fill("nameField", "Вера");
        window.fill("emailField", "vera@example.org");
        window.fill("passwordField", "password");
        window.fill("confirmationField", "password");
        driver.press(Qt::Key_Return);
        driver.item("gotItButton");
        keep(window, "registered");
    }

    void recovery()
    {
        AccountWindow window("ForgotPasswordScreen");
        keep(window, "forgot");
        window.stage.look.navigator.push("ResetCodeScreen", {{"login", "vera@example.org"}});
        window.settle();
        window.stage.driver.type("123");
        keep(window, "code");
        window.stage.look.navigator.push("NewPasswordScreen");
        window.settle();
        keep(window, "new-password");
        window.stage.look.navigator.push("PasswordResetSuccessScreen");
        window.settle();
        keep(window, "password-changed");
    }

    void pins()
    {
        AccountWindow window("PinScreen");
        window.stage.driver.type("12341");
        keep(window, "pin-lock");
        window.stage.look.navigator.push("PinScreen", {{"mode", 1}});
        window.settle();
        window.stage.driver.type("12341235");
        keep(window, "pin-setup");
        resultOf(window.security.setChatPin(7, "1234"));
        window.security.lockChatSession(7);
        window.stage.look.navigator.push("InlinePinEntry", {{"chatId", 7}});
        window.settle();
        window.stage.driver.type("1111");
        keep(window, "pin-chat");
    }
};

QTEST_MAIN(AccountGalleryTest)
#include "account_gallery_test.moc"
