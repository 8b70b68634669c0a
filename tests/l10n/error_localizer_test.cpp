#include "l10n/error_localizer.h"
#include "l10n/texts.h"

#include <QTemporaryDir>
#include <QTest>

class ErrorLocalizerTest : public QObject
{
    Q_OBJECT

private slots:
    void translates_data()
    {
        QTest::addColumn<QString>("message");
        QTest::addColumn<QString>("english");
        const auto row = [](const char *message, const char *english) { QTest::newRow(message) << message << english; };
        row("These credentials do not match our records.", "Invalid email/ZID or password");
        row("НЕВЕРНЫЙ логин или ПАРОЛЬ", "Invalid email/ZID or password");
        row("Your account has been blocked", "Account is blocked");
        row("The email has already been taken.", "This email is already registered");
        row("Такой zid уже есть", "This ZID is already in use");
        row("The username field is required.", "Enter your name");
        row("The password confirmation is required.", "Enter your password");
        row("The password confirmation does not match.", "Passwords do not match");
        row("The email must be a valid email address.", "Invalid email address");
        row("The password must be at least 8 characters.", "Password is too short");
        row("Too Many Attempts.", "Too many attempts, please try again later");
        row("User not found", "User not found");
        row("Unauthorized", "Session expired, please log in again");
        row("Unauthorized device", "Unauthorized device");
        row("Unauthenticated.", "Session expired, please log in again");
        row("Network error", "Network error, check your connection");
        row("Connection to host refused", "Network error, check your connection");
        row("kolta.db: database or disk is full", "Nothing can be saved on this computer any more. Please free some space on its disk");
        row(" Server Error ", " Server Error ");
        row("  ", "  ");
        row("Этот аккаунт уже добавлен — переключитесь на него", "Этот аккаунт уже добавлен — переключитесь на него");
    }

    void translates()
    {
        QFETCH(QString, message);
        QFETCH(QString, english);
        const QTemporaryDir folder;
        Preferences preferences(folder.filePath("preferences.json"));
        LocaleProvider locale(preferences);
        const Texts texts(locale);
        locale.setLocale("en");
        QCOMPARE(translateApiError(message, texts), english);
        locale.setLocale("ru");
        if (english != message && english != "User not found")
            QVERIFY(translateApiError(message, texts) != english);
    }
};

QTEST_GUILESS_MAIN(ErrorLocalizerTest)
#include "error_localizer_test.moc"
