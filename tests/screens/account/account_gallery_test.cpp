#include "account_window.h"

// Keeps pictures of the account's screens, to be looked at.
class AccountGalleryTest : public QObject
{
    Q_OBJECT

    struct Style
    {
        QString name;
        QSize size;
        ThemeProvider::AppThemeMode mode;
        QString locale;
    };

    // In every size, theme and language; it ends in the first one.
    static void keep(AccountWindow &window, const QString &screen)
    {
        static const QList<Style> styles{{"wide", {1600, 1000}, ThemeProvider::Light, "ru"},
                                         {"middle", {900, 640}, ThemeProvider::Light, "en"},
                                         {"small", {380, 500}, ThemeProvider::Dark, "ru"}};
        for (const Style &style : styles) {
            window.stage.window->resize(style.size);
            const bool isNewTheme = window.stage.look.themeProvider.mode() != style.mode;
            window.stage.look.themeProvider.setMode(style.mode);
            window.stage.look.localeProvider.setLocale(style.locale);
            QTest::qWait(isNewTheme ? 600 : 150);       // the colours take their time
            window.stage.driver.picture(QStringLiteral("account-%1-%2").arg(screen, style.name));
        }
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
