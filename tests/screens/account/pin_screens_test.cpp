#include "account_window.h"
#include "kit/manual_clock.h"

using namespace std::chrono_literals;

// One that asks the user before it takes anything.
class SlowKeyring : public MemorySecureStore
{
public:
    QCoro::Task<> write(QString key, QString value) override
    {
        co_await answer;
        co_await MemorySecureStore::write(key, value);
    }

    Deferred<> answer;
};

class PinScreensTest : public QObject
{
    Q_OBJECT

private slots:
    void theLockOpensToItsPinAlone()
    {
        ManualClock clock;
        AccountWindow window("PinScreen");
        WindowDriver &driver = window.stage.driver;
        resultOf(window.security.setPin("1234"));
        window.security.lock();
        driver.type("12x");
        driver.press(Qt::Key_Backspace);
        driver.type("x000");
        QCOMPARE(window.text("pinError"), "Неверный PIN-код");
        driver.press(Qt::Key_Escape);
        driver.type("00000000");
        QCOMPARE(window.text("pinError"), "Слишком много попыток");
        clock.advance(1s);
        QCOMPARE(window.text("pinError"), "Подождите 29 сек.");
        driver.type("1234");
        QVERIFY(window.security.isLocked());
        clock.advance(29s);
        QCOMPARE(window.text("pinError"), "");
        driver.type("1234");
        QVERIFY(!window.security.isLocked());
    }

    void theKeyboardIsWhereItWasAfterTheLock()
    {
        AccountWindow window("RegisterScreen");
        resultOf(window.security.setPin("1234"));
        window.reach(*window.stage.driver.item("emailField").property("input").value<QQuickItem *>());
        const QPointer<QQuickItem> field = window.stage.window->activeFocusItem();
        window.security.lock();
        window.stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/PinScreen.qml"));
        window.stage.driver.type("1234");
        QVERIFY(!window.security.isLocked());
        window.stage.window->setProperty("cover", QUrl());
        QCOMPARE(window.stage.window->activeFocusItem(), field.data());
    }

    void onlyTheStartAsksForAFinger()
    {
        AccountWindow window("PinScreen");
        QVERIFY(window.biometrics.reasons.isEmpty());
    }

    void pinsAreSetUpTwice()
    {
        AccountWindow window("LoginScreen");
        WindowDriver &driver = window.stage.driver;
        window.stage.look.navigator.push("PinScreen", {{"mode", 1}});
        QCOMPARE(window.text("pinTitle"), "Придумайте PIN-код");
        driver.type("1234");
        QCOMPARE(window.text("pinTitle"), "Повторите PIN-код");
        driver.type("1235");
        QCOMPARE(window.text("pinError"), "PIN-коды не совпадают");
        QCOMPARE(window.text("pinTitle"), "Придумайте PIN-код");
        driver.type("12341234");
        QTRY_VERIFY(!driver.find("pinTitle"));
        QVERIFY(window.security.pinEnabled());

        window.stage.look.navigator.push("PinScreen", {{"mode", 4}});
        QCOMPARE(window.text("pinTitle"), "Введите текущий PIN");
        driver.type("1234");
        QTRY_VERIFY(!driver.find("pinTitle"));
        QVERIFY(!window.security.pinEnabled());
    }

    // Neither is it set behind the user's back, nor does the page below go with this one.
    void aPinThatIsBeingSavedIsNotLeft()
    {
        standin::Service service;
        service.start();
        std::unique_ptr<SecureStore> keyring = std::make_unique<SlowKeyring>();
        SlowKeyring &slow = static_cast<SlowKeyring &>(*keyring);
        TestAccount account(service);
        std::swap(account.machine.machine.secrets, keyring);
        TestProviders providers(account);
        ScreenObjects screens(providers.all, account.machine.opener);
        Stage stage("Item {}", {900, 640}, [&](QQmlEngine &engine) {
            resultOf(account.engine->start());
            screens.serve(engine);
        });
        Navigator &navigator = stage.look.navigator;
        navigator.push("RegisterScreen");
        navigator.push("PinScreen", {{"mode", 1}});
        stage.driver.item("pinTitle");
        stage.driver.type("12341234");
        stage.driver.press(Qt::Key_Escape);
        QCOMPARE(navigator.topIndex(), 1);
        slow.answer.resolve();
        QTRY_COMPARE(navigator.topIndex(), 0);
        QVERIFY(providers.all.security.pinEnabled());
    }

    // What is open below can neither be seen nor typed into.
    void theLockCoversDialogsToo()
    {
        AccountWindow window("RegisterScreen");
        WindowDriver &driver = window.stage.driver;
        resultOf(window.security.setPin("1234"));
        driver.click("birthDateBox");
        pass(400);
        window.security.lock();
        window.stage.window->setProperty("cover", QUrl("qrc:/qt/qml/Kolta/Screens/PinScreen.qml"));
        driver.press(Qt::Key_Escape);
        driver.press(Qt::Key_Tab);
        driver.type("123");
        QCOMPARE(driver.item("pinTitle").window()->activeFocusItem()->window(), window.stage.window.get());
        driver.picture("pin-over-dialog");
        driver.type("4");
        QVERIFY(!window.security.isLocked());
        window.stage.window->setProperty("cover", QUrl());
        driver.click("confirmButton");                  // the dialog is still there
    }
};

QTEST_MAIN(PinScreensTest)
#include "pin_screens_test.moc"
