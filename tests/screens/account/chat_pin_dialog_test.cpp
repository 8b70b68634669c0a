/*
 * Types and clicks through the dialog that sets, asks for and removes a chat's PIN, then compares
 * the screen with the state the security provider reports. PINs here have four digits, so eight
 * digits typed in a row are an entry and its repetition. Other tests lock the chat or the whole
 * program while a message is shown, a sound plays or a recording runs. They share one open chat
 * from the fixture, except the last, which builds an account window of its own.
 */
#include "account_window.h"
#include "kit/window/gallery.h"
#include "providers/media/audio_provider.h"
#include "providers/voice/voice_recorders.h"
#include "screens/chat/chat_of_two.h"
#include "service/samples/sound.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

// Walks the item tree depth first. An invisible item ends its branch, so text inside a hidden
// parent doesn't count, and an item without a "text" property reads as an empty string.
static bool shows(const QQuickItem &item, const QString &word)
{
    const QList<QQuickItem *> children = item.childItems();
    return item.isVisible() && (item.property("text").toString().contains(word)
                                || std::ranges::any_of(children, [&](const QQuickItem *child) { return shows(*child, word); }));
}

// QObject has to stay the first base, since moc demands it. The fixture base supplies the service,
// the chat and the driver.
class ChatPinDialogTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    SecurityProvider &security() { return m_home->security; }
    QString textOf(const char *name) { return driver().item(QLatin1String(name)).property("text").toString(); }
    // The digits are counted in the object behind the dots' "entry" property, not on the dots
    // themselves.
    int dots() { return driver().item("pinDots").property("entry").value<QObject *>()->property("enteredDigits").toInt(); }
    bool isClosed() { return waitUntil([this] { return !driver().find("chatPinDialog"); }); }
    void show(const QString &dialog = u"ChatPinDialog"_s)
    {
        engineObject<Navigator>(&m_home->stage.engine)->showPopup(dialog, {{u"chatId"_s, m_chat}});
        driver().item("chatPinDialog");
    }

private slots:
    void init()
    {
        // Runs before each test function. The word written here is the one that shows() later
        // looks for on the screen.
        begin();
        m_service->write(m_boris, m_chat, u"тайна"_s);
    }
    void cleanup() { end(); }

    void isSetAskedForRemovedAndSetAnew()
    {
        open(m_chat);
        show();
        driver().type("1234");
        QCOMPARE(textOf("pinTitle"), u"Повторите PIN"_s);
        driver().press(Qt::Key_Backspace);                  // never back to the first entry
        // The first entry was 1234, so 1243 fails as its repetition. The dialog then starts over
        // from the first entry, with the error shown and no dots filled.
        driver().type("1243");
        QCOMPARE(textOf("pinTitle"), u"Придумайте PIN"_s);
        QCOMPARE(textOf("pinError"), u"PIN-коды не совпадают"_s);
        QCOMPARE(dots(), 0);

        // Clicks 1, 9, erase, 2, 3, 0: the erase takes the 9 away, which leaves 1230. The typed
        // 1230 below is then the repetition, so keypad and keyboard feed the same entry.
        for (const char *key : {"pinKey1", "pinKey9", "pinErase", "pinKey2", "pinKey3", "pinKey0"})
            driver().click(QLatin1String(key));
        QCOMPARE(textOf("pinError"), QString());
        driver().type("1230");
        QVERIFY(isClosed());
        QVERIFY(security().isChatPinEnabled(m_chat) && !security().isChatLocked(m_chat));

        // Setting a PIN leaves the chat open, as checked just above; it takes the toggle to lock
        // it.
        driver().click("lockToggle");
        QTRY_VERIFY(security().isChatLocked(m_chat));
        driver().item("pinError");
        driver().type("1230");
        QTRY_VERIFY(!security().isChatLocked(m_chat));

        show(u"ChatPinSetupDialog"_s);                      // no dialog replaces a PIN unasked
        QCOMPARE(textOf("pinTitle"), u"Введите PIN чата"_s);
        driver().type("9999");
        QTRY_COMPARE(textOf("pinError"), u"Неверный PIN"_s);
        QVERIFY(security().isChatPinEnabled(m_chat));
        // The right PIN in this dialog removes the protection, while the wrong 9999 above left it
        // in place.
        driver().type("1230");
        QVERIFY(isClosed());
        QVERIFY(!security().isChatPinEnabled(m_chat));

        show();
        // With the PIN removed nothing is asked for first: 5555 and its repetition are enough. The
        // old 1230 must no longer pass.
        driver().type("55555555");
        QVERIFY(isClosed());
        QVERIFY(!resultOf(security().verifyChatPin(m_chat, u"1230"_s)));
        QVERIFY(resultOf(security().verifyChatPin(m_chat, u"5555"_s)));
    }

    void aLockedChatSaysNothingUntilItsPinIsForgotten()
    {
        open(m_chat);
        const auto isRevealed = [this] { return shows(m_home->screen(), u"тайна"_s); };
        resultOf(security().setChatPin(m_chat, u"1234"_s));
        QTRY_VERIFY(isRevealed());
        driver().click("lockToggle");
        QTRY_VERIFY(!isRevealed());
        driver().click("sidebarSearch");
        // The last letter is left out on purpose: "тайн" in the search field doesn't contain
        // "тайна", so shows() can find the word only in a result or in the chat.
        driver().type(u"тайн"_s);
        // Nothing is expected to appear, so there is no condition to wait for, and the search gets
        // a fixed second to show a result.
        pass(1000);
        QVERIFY(!isRevealed());

        resultOf(security().clearAll());                    // as when the account is signed out
        QTRY_VERIFY(isRevealed());
    }

    void aChatThatIsLockedFallsSilent()
    {
        open(m_chat);
        AudioProvider &audio = m_home->providers.all.audio;
        AudioProvider::Item voice;
        voice.file.id = 7;
        voice.file.path = u"voice.wav"_s;
        voice.chatId = m_chat;
        // The held answer keeps the sound from arriving, so the lock comes while it is still being
        // fetched.
        m_service->on("GET", "/media/voice.wav").hold();
        audio.play(voice);
        resultOf(security().setChatPin(m_chat, u"1234"_s));
        // Setting the PIN alone doesn't touch the player. Locking the chat does: the attachment
        // goes from 7 to 0.
        QCOMPARE(audio.attachmentId(), 7);
        driver().click("lockToggle");
        QCOMPARE(audio.attachmentId(), 0);
    }

    void aVoiceMessagePausesWhenTheProgramIsLocked()
    {
        open(m_chat);
        AudioProvider &audio = m_home->providers.all.audio;
        m_service->on("GET", "/media/voice.wav").answer(200, standin::voice(1, 20), "audio/wav");
        audio.play({.file = Attachment{.id = 7, .path = u"voice.wav"_s}, .chatId = m_chat});
        QVERIFY(waitUntil([&] { return audio.isPlaying(); }));
        resultOf(security().setPin(u"1234"_s));
        security().lock();
        QVERIFY(waitUntil([&] { return !audio.isPlaying(); }));
        // Unlike a locked chat, a locked program only pauses: the attachment is still 7.
        QCOMPARE(audio.attachmentId(), 7);
    }

    void theMicrophoneRestsWhileTheProgramIsLocked()
    {
        open(m_chat);
        const auto recorder = m_home->providers.all.voiceRecorders.of(m_chat);
        recorder->begin();
        QVERIFY(waitUntil([&] { return recorder->isRunning(); }));
        resultOf(security().setPin(u"1234"_s));
        QVERIFY(recorder->isRunning());
        security().lock();
        // Either outcome will do, a recorder that has stopped or one that holds its recording for
        // preview.
        QVERIFY(waitUntil([&] { return !recorder->isRunning() || recorder->isPreviewing(); }));
    }

    void aKeyringThatRefusesChangesNothing()
    {
        open(m_chat);
        // A reference to the flag of the window's secret store, so each assignment below changes
        // how the store behaves from then on.
        bool &refuses = m_home->account.secrets.failing;
        refuses = true;
        show();
        driver().type("12341234");
        QTRY_COMPARE(textOf("pinError"), u"Хранилище паролей недоступно"_s);
        QVERIFY(!security().isChatPinEnabled(m_chat));

        refuses = false;
        // The dialog is still open after the refusal and begins with a fresh entry, so the same
        // eight digits work once the store does.
        driver().type("12341234");
        QVERIFY(isClosed());
        security().lockChatSession(m_chat);
        refuses = true;
        driver().item("pinError");
        driver().type("1234");
        // 1234 is the right PIN, but it can't be confirmed while the store refuses. It counts as a
        // failed attempt, both on the locked chat and in the dialog, and the chat stays locked.
        QTRY_COMPARE(security().failedAttempts(), 1);
        show();
        driver().type("1234");
        QTRY_COMPARE(security().failedAttempts(), 2);
        QVERIFY(security().isChatLocked(m_chat));
    }

    void offersBiometricsForAPersonsChatAlone()
    {
        AccountWindow window(u"LoginScreen"_s);
        WindowDriver &driver = window.stage.driver;
        resultOf(window.security.init());

        window.stage.look.navigator.showPopup(u"ChatPinSetupDialog"_s, {{u"chatId"_s, 7}});
        keepEveryLook(window.stage, u"group-pin"_s);
        driver.type("12341234");
        // For chat 7 the dialog closes right after the repetition, with no offer of biometrics in
        // between.
        QTRY_VERIFY(!driver.find("chatPinDialog"));
        QVERIFY(window.security.isChatPinEnabled(7));

        window.stage.look.navigator.showPopup(u"ChatPinDialog"_s, {{u"chatId"_s, 8}});
        // 0000 doesn't repeat 1234, so the picture shows the error, and the next eight digits
        // start from the first entry.
        driver.type("12340000");
        keepEveryLook(window.stage, u"chat-pin"_s);
        driver.type("12341234");
        driver.click("chatBiometrics");
        keepEveryLook(window.stage, u"chat-pin-biometrics"_s);
        // Ticking the offer changes nothing yet; it takes effect with the button that ends the
        // dialog.
        QVERIFY(!window.security.isChatBiometricsEnabled(8));
        driver.click("chatPinDone");
        QVERIFY(window.security.isChatBiometricsEnabled(8));
    }
};

QTEST_MAIN(ChatPinDialogTest)
#include "chat_pin_dialog_test.moc"
