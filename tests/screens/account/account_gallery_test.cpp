#include "account_window.h"

// Keeps pictures of the account's screens, to be looked at.
class AccountGalleryTest : public QObject
{
    Q_OBJECT

private slots:
    void showsEveryScreen_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<ThemeProvider::AppThemeMode>("mode");
        QTest::addColumn<QString>("locale");
        for (const QSize size : {QSize(380, 500), QSize(900, 640), QSize(1600, 1000)}) {
            const QByteArray width = QByteArray::number(size.width());
            QTest::newRow("dark-ru-" + width) << size << ThemeProvider::Dark << "ru";
            QTest::newRow("light-en-" + width) << size << ThemeProvider::Light << "en";
        }
    }

    void showsEveryScreen()
    {
        QFETCH(QSize, size);
        QFETCH(ThemeProvider::AppThemeMode, mode);
        QFETCH(QString, locale);
        AccountWindow window("LoginScreen", size);
        WindowDriver &driver = window.stage.driver;
        window.stage.look.themeProvider.setMode(mode);
        window.stage.look.localeProvider.setLocale(locale);
        const auto keep = [&](const QString &name) {
            QTest::qWait(600);
            driver.picture(QStringLiteral("account-%1-%2").arg(name, QLatin1String(QTest::currentDataTag())));
        };
        const auto show = [&](const QString &page, const QVariantMap &properties = {}) {
            window.stage.look.navigator.push(page, properties);
            QTest::qWait(600);
        };
        keep("sign-in");
        window.fill("loginField", "a.very.long.address.of.somebody@department.example.org");
        window.fill("passwordField", "password");
        driver.press(Qt::Key_Return);
        driver.item("errorBox");
        keep("sign-in-refused");

        show("RegisterScreen");
        keep("register");
        driver.click("birthDateBox");
        keep("birth-date");
        driver.click("yearsButton");
        keep("birth-year");
        driver.press(Qt::Key_Escape);
        driver.click("termsBox");
        driver.click("submitButton");
        keep("register-refused");
        window.fill("nameField", "Вера");
        window.fill("emailField", "vera@example.org");
        window.fill("passwordField", "password");
        window.fill("confirmationField", "password");
        driver.press(Qt::Key_Return);
        driver.item("gotItButton");
        keep("registered");
        driver.click("gotItButton");
        QTest::qWait(600);

        show("ForgotPasswordScreen");
        keep("forgot");
        show("ResetCodeScreen", {{"login", "vera@example.org"}});
        driver.type("123");
        keep("code");
        show("NewPasswordScreen");
        keep("new-password");
        show("PasswordResetSuccessScreen");
        keep("password-changed");
        show("PinScreen", {{"mode", 1}});
        driver.type("12");
        keep("pin-setup");
        window.stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/PinScreen.qml"));
        driver.type("1234");
        keep("pin-lock");
    }
};

QTEST_MAIN(AccountGalleryTest)
#include "account_gallery_test.moc"
