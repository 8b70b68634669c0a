#include "account_window.h"
#include "config/api_config.h"
#include "kit/manual_clock.h"
#include "kit/window/window_look.h"
#include "screens/account/qr_login.h"
#include "service/domains/qr_sign_in.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Signing in by a phone.
class QrLoginTest : public QObject
{
    Q_OBJECT

    static QString codeIn(AccountWindow &window)            // what a phone would read
    {
        const QQuickItem *code = window.stage.driver.find("qrCode");
        return code ? QrLoginService::tokenFromPayload(code->property("text").toString()) : QString();
    }

private slots:
    void links_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("token");
        const QString web = u"https://kolta.example/login/qr"_s;
        QTest::newRow("of the web") << web + u"?t=a_B-9"_s << u"a_B-9"_s;
        QTest::newRow("of the program") << u" kolta://login?token=abc\n"_s << u"abc"_s;
        QTest::newRow("of another host") << u"https://other.example/login/qr?t=abc"_s << QString();
        QTest::newRow("another page") << u"https://kolta.example/terms?t=abc"_s << QString();
        QTest::newRow("too long") << web + u"?t="_s + QString(257, u'a') << QString();
        QTest::newRow("just as long as it may be") << web + u"?t="_s + QString(256, u'a') << QString(256, u'a');
        QTest::newRow("empty") << web + u"?t=&token=abc"_s << QString();
        QTest::newRow("other letters") << web + u"?t=a.b"_s << QString();
        QTest::newRow("a second line") << web + u"?t=abc%0A"_s << QString();
    }
    void links()
    {
        ApiConfig::setCurrent(ApiConfig::fromEnvironment({}));
        QFETCH(QString, text);
        QTEST(QrLoginService::tokenFromPayload(text), "token");
    }

    void aPhoneSignsIn_data()
    {
        WindowLook::addTwoRows({900, 640}, QSize(500, 900));
    }
    void aPhoneSignsIn()
    {
        const WindowLook look = WindowLook::ofRow();
        AccountWindow window(u"LoginScreen"_s, look.size);
        look.wear(window.stage.look);
        const standin::Id boris = window.service.addUser(u"Борис"_s);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
        pass(400);
        window.stage.driver.picture(u"qr-login-%1"_s.arg(QTest::currentDataTag()));
        const QString first = codeIn(window);
        window.service.scanCode(first, boris);
        QVERIFY(waitUntil([&] { return window.stage.driver.item("qrConfirmation").opacity() == 1; }));
        pass(300);
        window.stage.driver.picture(u"qr-login-scanned-%1"_s.arg(QTest::currentDataTag()));
        window.service.rejectCode(first);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty() && codeIn(window) != first; }));
        window.service.confirmCode(codeIn(window), boris);
        QVERIFY(waitUntil([&] { return window.auth.state() == AuthState::authenticated; }));
        QCOMPARE(window.auth.user()->id, boris);
    }

    // The phone takes its time to tell, and meanwhile the next code is shown.
    void theCodeBeforeStillCounts()
    {
        ManualClock clock;
        AccountWindow window(u"LoginScreen"_s);
        const standin::Id boris = window.service.addUser(u"Борис"_s);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
        const QString first = codeIn(window);
        clock.advance(57s);
        QVERIFY(waitUntil([&] { return codeIn(window) != first; }));
        settle();                                           // while a question is on its way, no other is asked
        window.service.scanCode(first, boris);
        clock.advance(1500ms);
        QVERIFY(waitUntil([&] { return codeIn(window) == first; }));
        window.service.confirmCode(first, boris);
        clock.advance(1500ms);
        QVERIFY(waitUntil([&] { return window.auth.state() == AuthState::authenticated; }));
    }

    void waitsForAPasswordThatIsBeingChecked()
    {
        ManualClock clock;
        AccountWindow window(u"LoginScreen"_s);
        const standin::Id anna = window.service.addUser(u"Анна"_s, u"anna@example.org"_s), boris = window.service.addUser(u"Борис"_s);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
        standin::Rule &login = window.service.on("POST", "/login").once().hold();
        auto signIn = window.auth.login(u"anna@example.org"_s, u"password"_s);
        QVERIFY(waitUntil([&] { return login.waiting() == 1; }));
        window.service.confirmCode(codeIn(window), boris);
        clock.advance(1500ms);
        pass(100);
        QVERIFY(window.service.requests("GET", "/auth/qr/*").isEmpty());
        login.release();
        QVERIFY(resultOf(std::move(signIn)));
        QCOMPARE(window.auth.user()->id, anna);
    }

    void restsWhileNobodyCanSeeIt()
    {
        ManualClock clock;
        AccountWindow window(u"LoginScreen"_s);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
        const QString first = codeIn(window);
        window.stage.window->hide();
        window.service.forgetRequests();
        clock.advance(60s);
        pass(100);
        QVERIFY(window.service.requests("*", "/auth/**").isEmpty());
        window.stage.window->show();
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty() && codeIn(window) != first; }));
    }

    void aScanJustBeforeTheRestCounts()
    {
        ManualClock clock;
        AccountWindow window(u"LoginScreen"_s);
        const standin::Id boris = window.service.addUser(u"Борис"_s);
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
        const QString first = codeIn(window);
        window.stage.window->hide();
        window.service.scanCode(first, boris);
        window.stage.window->show();
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty() && codeIn(window) != first; }));
        clock.advance(1500ms);
        QVERIFY(waitUntil([&] { return codeIn(window) == first; }));
    }

    void survivesACodeThatNothingCanShow()
    {
        AccountWindow window(u"LoginScreen"_s);
        window.service.on("POST", "/auth/qr").once().answer(200, R"({"secret": "s", "token": ")" + QByteArray(2000, 'a') + R"("})");
        QVERIFY(waitUntil([&] { return window.stage.driver.find("renewQrCode"); }));
        window.stage.driver.click("renewQrCode");
        QVERIFY(waitUntil([&] { return !codeIn(window).isEmpty(); }));
    }

    void goesWhereTheServiceHasNone()
    {
        AccountWindow window(u"LoginScreen"_s);
        window.service.on("POST", "/auth/qr").answer(404);
        QVERIFY(waitUntil([&] { return !window.stage.driver.find("qrLogin"); }));
        window.stage.driver.picture("qr-login-none");
    }
};

QTEST_MAIN(QrLoginTest)
#include "qr_login_test.moc"
