/*
 * Checks how a typed phone number is masked, then follows the dialogs that bind a number to an
 * account: by a call from the phone, by a code, or by a message. Each test starts a service with
 * one user and opens a home window on it, and the codes are read from the letters the service has
 * sent. Several tests hold one answer of the service, let the user move on, and release it to see
 * what a late word still does. The main paths run twice, in two themes and languages.
 */
#include "providers/account/profile_provider.h"
#include "screens/account/phone/phone_flow.h"
#include "screens/home/home_window.h"
#include "service/domains/phone.h"

using namespace Qt::StringLiterals;

// A phone number that is to belong to the account.
class PhoneDialogsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;

    // Takes the newest letter, so the request for a code must have reached the service before this
    // is called; the list must not be empty.
    QString lastCode() const { return m_service->letters().last().code; }
    // One flag sets both theme and language, so two rows cover dark with Russian and light with
    // English.
    void dress(HomeWindow &home, bool isDark)
    {
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.stage.look.localeProvider.setLocale(isDark ? u"ru"_s : u"en"_s);
    }
    void picture(HomeWindow &home, const QString &name)
    {
        pass(300);
        // The tag of the data row ends the name, as in "phone-banner-dark-ru", which keeps the
        // pictures of the two runs apart.
        home.driver().picture(u"phone-%1-%2"_s.arg(name, QString::fromLatin1(QTest::currentDataTag())));
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
    }
    void cleanup() { m_service.reset(); }

    void masks_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QString>("number");
        // The typed text is also the name of the row. The values go in the order of the columns
        // above.
        const auto row = [](const char *typed, const char *shown, const char *number) { QTest::newRow(typed) << typed << shown << number; };
        // A leading 8 is read as the country code and becomes +7. The number stays empty until ten
        // digits follow it.
        row("8", "+7 ", "");
        row("9", "+7 (9", "");
        row("+7 (9123", "+7 (912) 3", "");
        // The mask ends at the last digit. With the closing bracket left in, it would come back
        // each time the user erased it.
        row("+7 (912) ", "+7 (912", "");
        row("8 912 345 67 89", "+7 (912) 345-67-89", "+79123456789");
        row("9123456789", "+7 (912) 345-67-89", "+79123456789");
        // The digit beyond the tenth is dropped.
        row("+7 (912) 345-67-890", "+7 (912) 345-67-89", "+79123456789");
        // A whole number put in after the prefix: the second +7 is not taken for digits of the
        // number.
        row("+7 +79123456789", "+7 (912) 345-67-89", "+79123456789");
        // Here the 8 comes after +7 and belongs to the number, so it must not be taken for a
        // country code as in the first row.
        row("+7 (812) 345-67-890", "+7 (812) 345-67-89", "+78123456789");
        row("abc", "+7 ", "");
        // Nine digits are masked as far as they go, but give no number yet.
        row("912345678", "+7 (912) 345-67-8", "");
    }
    void masks()
    {
        QFETCH(QString, typed);
        QTEST(PhoneFlow::masked(typed), "shown");
        // The number is read from the masked text, not from the typed one, as the two steps follow
        // each other.
        QTEST(PhoneFlow::numberIn(PhoneFlow::masked(typed)), "number");
        // A number with another country code is shown unchanged, not pressed into the +7 mask.
        QCOMPARE(PhoneFlow::shown(u"+4912345678901"_s), u"+4912345678901"_s);
    }

    void binds_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark-ru") << true;
        QTest::newRow("light-en") << false;
    }
    void binds()
    {
        HomeWindow home(*m_service, m_anna, {900, 700});
        QFETCH(bool, isDark);
        dress(home, isDark);
        home.openAndLoad();
        picture(home, u"banner"_s);
        home.driver().click("phoneBanner");
        home.driver().item("phoneField");
        home.driver().type(u"912345678"_s);
        home.driver().click("nextPhone");
        QVERIFY(home.driver().find("phoneField"));                      // a digit is missing
        home.driver().click("phoneField");
        // The click may have put the cursor inside the text. The missing digit belongs at the end:
        // 912345678 and 9 make 9123456789.
        home.driver().press(Qt::Key_End);
        home.driver().type(u"9"_s);
        picture(home, u"number"_s);
        home.driver().press(Qt::Key_Return);
        home.driver().item("callNumber");
        picture(home, u"call"_s);
        home.driver().click("callButton");
        // value(0) gives an empty string while nothing has been opened, so the wait can begin
        // before the list has an entry.
        QVERIFY(waitUntil([&] { return home.account.machine.opener.opened.value(0).startsWith("tel:+"_L1); }));

        home.driver().click("ringInstead");
        home.driver().item("phoneCode");
        picture(home, u"ring"_s);
        const QString code = lastCode();
        // A code that is surely wrong: 0000, or 1111 should 0000 happen to be the real one.
        home.driver().type(code == u"0000"_s ? u"1111"_s : u"0000"_s);
        home.driver().press(Qt::Key_Return);
        home.driver().item("toastText");                                // refused; the digits stay
        QVERIFY(waitUntil([&] { return home.driver().find("phoneCode") != nullptr; }));
        home.driver().click("phoneCode");
        // The refused digits are still in the field, so they are selected for the right code to
        // replace them. The code read before the refusal is still accepted.
        home.driver().press(Qt::Key_A, Qt::ControlModifier);
        home.driver().type(code);
        home.driver().press(Qt::Key_Return);
        home.driver().item("findFriends");
        picture(home, u"bound"_s);
        QVERIFY(!home.driver().find("phoneBanner"));
        home.driver().click("findFriends");
        QVERIFY(waitUntil([&] { return !home.driver().find("findFriends"); }));
        home.driver().item("toastText");
    }

    void aCallFromThePhoneIsEnough()
    {
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openAndLoad();
        home.stage.look.navigator.showPopup(u"PhoneVerifyDialog"_s, {{u"phone"_s, u"+79123456789"_s}});
        home.driver().item("callNumber");
        home.driver().click("ringInstead");                             // the call still counts
        home.driver().item("phoneCode");
        // The service takes the call while the dialog is asking for a code. No code is typed, and
        // the dialog still reaches its end.
        m_service->with([&](standin::World &world) { world.phone->receiveCall(m_anna); });
        home.driver().item("findFriends");
        QCOMPARE(home.providers.all.auth.user()->phone, u"+79123456789"_s);
    }

    // The word of it may be on its way when the user has asked for another number already.
    void aCallIsNeverHeardTooLate()
    {
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openAndLoad();
        // Holds the first check for a call, with an answer that says it was verified. No call is
        // made in this test, so that answer alone can finish the dialog. Later checks go past the
        // rule, which serves once.
        standin::Rule &word = m_service->on("POST", "/profile/phone/check-wcall").once().answer(200, R"({"status": "verified"})").hold();
        home.stage.look.navigator.showPopup(u"PhoneVerifyDialog"_s, {{u"phone"_s, u"+79123456789"_s}});
        home.driver().item("callNumber");
        QVERIFY(waitUntil([&] { return word.waiting() == 1; }));
        home.driver().click("ringInstead");
        // By the time the answer is released the user has gone to the code and back to the call,
        // and it must still count.
        home.driver().click("callInstead");
        home.driver().item("callNumber");
        word.release();
        home.driver().item("findFriends");
    }

    // The service has bound it, whatever the user does meanwhile.
    void aBoundNumberIsShownHoweverLateTheWord_data()
    {
        QTest::addColumn<bool>("isChange");
        QTest::newRow("dialog left") << false;
        QTest::newRow("another change begun") << true;
    }
    void aBoundNumberIsShownHoweverLateTheWord()
    {
        QFETCH(bool, isChange);
        const QString phone = u"+79123456789"_s;
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openAndLoad();
        auto &flow = *engineObject<PhoneFlow>(&home.stage.engine);
        if (isChange) {
            // Goes straight to the code for the new number, without proving a current one first.
            flow.askForNew(phone);
        } else {
            home.stage.look.navigator.showPopup(u"PhoneVerifyDialog"_s, {{u"phone"_s, phone}});
            home.driver().click("ringInstead");
        }
        home.driver().item("phoneCode");
        // No answer is given here, only a hold: the service's own reply to the code is kept back
        // until release().
        standin::Rule &word = m_service->on("POST", "/profile/phone/confirm").once().hold();
        home.driver().type(lastCode());
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return word.waiting() == 1; }));
        if (isChange) {
            flow.startChange(u"+79120000000"_s, &home.screen());
        } else {
            home.driver().click("cancelPhoneProof");
            pass(400);                                                  // it is gone
        }
        AuthProvider &auth = home.providers.all.auth;
        User renamed = *auth.user();
        // The user changes while the confirmation is on its way. Only the phone may be taken from
        // the late word; the name must stay the new one.
        renamed.name = u"Анна Каренина"_s;
        auth.updateUser(renamed);
        word.release();
        QVERIFY(waitUntil([&] { return auth.user()->phone == phone; }));
        QCOMPARE(auth.user()->name, renamed.name);                      // newer than the word
    }

    // The next dialog would take the keyboard from whatever the user does by then.
    void aChangeEndsWithItsPage()
    {
        m_service->with([&](standin::World &world) { world.user(m_anna).phone = u"+79120000000"_s; });
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openAndLoad();
        // Held so that the page can be left between the request for a change and its answer.
        standin::Rule &word = m_service->on("POST", "/profile/phone/request-change").once().hold();
        home.stage.look.navigator.push(u"ProfileScreen"_s);
        home.driver().click("phoneRow");
        QVERIFY(waitUntil([&] { return word.waiting() == 1; }));
        home.stage.look.navigator.pop();
        QVERIFY(waitUntil([&] { return !home.driver().find("phoneRow"); }));
        word.release();
        // Shows that the answer has been dealt with. Without this wait the check below could pass
        // simply because nothing had arrived yet.
        QVERIFY(waitUntil([&] { return !home.providers.all.profile.isLoading(); }));
        pass(300);
        QVERIFY(!home.driver().find("phoneCode"));
    }

    void changes_data() { binds_data(); }
    void changes()
    {
        m_service->with([&](standin::World &world) { world.user(m_anna).phone = u"+79120000000"_s; });
        HomeWindow home(*m_service, m_anna, {900, 700});
        QFETCH(bool, isDark);
        dress(home, isDark);
        home.openAndLoad();
        auto &flow = *engineObject<PhoneFlow>(&home.stage.engine);
        // An account with a number first proves the current one by code, and only then is asked
        // for the new one.
        flow.startChange(u"+79120000000"_s, &home.screen());
        home.driver().item("phoneCode");
        picture(home, u"current"_s);
        home.driver().type(lastCode());
        home.driver().press(Qt::Key_Return);
        home.driver().item("phoneField");
        QVERIFY(waitUntil([&] { return home.providers.all.auth.user()->phone.isEmpty(); }));    // as it stays when the user stops here
        home.driver().type(u"9123456789"_s);
        home.driver().press(Qt::Key_Return);
        home.driver().item("sendSms");
        // Waits for the old field to go as well, since both dialogs can be there for a moment
        // while one replaces the other.
        QVERIFY(waitUntil([&] { return home.driver().find("phoneCode") && !home.driver().find("phoneField"); }));
        home.driver().click("sendSms");
        // The request has to arrive first, because lastCode() below must find the letter sent for
        // the message and not the one before it.
        QVERIFY(waitUntil([&] { return m_service->requests("POST", "/profile/phone/request-sms").size() == 1; }));
        picture(home, u"sms"_s);
        home.driver().click("phoneCode");
        home.driver().type(lastCode());
        home.driver().press(Qt::Key_Return);
        home.driver().item("findFriends");
        QCOMPARE(home.providers.all.auth.user()->phone, u"+79123456789"_s);
    }
};

QTEST_MAIN(PhoneDialogsTest)
#include "phone_dialogs_test.moc"
