/*
 * Records voice messages through the chat's microphone button, by pointer and by keyboard, with a
 * scripted microphone. A recording is held, then either sent by letting go, dropped, or locked so
 * that it goes on without the hand; stopping a locked one leads to a preview that can be played,
 * sent or deleted. The tests steer it by input or by recorder().lock(), and read its state from
 * the recorder, the items on screen and the requests that reached the service. They also cover
 * what happens when the chat is left, hidden or covered, and who has the keyboard afterwards.
 */
#include "painters/level_bars.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/bubble/message_selection.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;

// The microphone beside the place to write, in a window.
class VoiceMessagesTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QQuickWindow &window() { return *m_home->stage.window; }
    void open(const WindowLook &look = {})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, look);
        // Enter doesn't send text here, so the Return that stops or sends a recording in these
        // tests can't be owed to that setting.
        m_home->settings.setSendOnEnter(false);
        m_home->openChat(m_chat);
    }
    // Looked up through the chat screen on each call. Tests that push a page over the chat take
    // the reference beforehand.
    VoiceRecorder &recorder() { return *static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)).voice()->recorder(); }
    QPoint microphone() { return driver().placeOf(u"microphoneButton"_s).toPoint(); }
    // Counts the requests that arrived at the service, for whichever chat, so a recording merely
    // queued in the program isn't counted.
    qsizetype sent() { return m_service->requests(u"POST"_s, u"/chats/*/media"_s).size(); }

private slots:
    void init()
    {
        begin();
        m_service->write(m_boris, m_chat, u"Расскажи, как доехали?"_s);
    }
    void cleanup() { end(); }

    void looks_data()
    {
        WindowLook::addTwoRows({900, 640}, QSize(380, 640));
    }
    void looks()
    {
        open(WindowLook::ofRow());
        // The microphone starts only after 1200 ms, which leaves time for the first picture, taken
        // 300 ms after the bar appears.
        m_home->account.machine.microphone.delay = milliseconds(1200);
        // The data tag in the name keeps the rows' pictures apart. The hint isn't there in each
        // state, but where it is, its text must fit even the narrow window.
        const auto picture = [&](const QString &name) {
            pass(300);
            driver().picture(u"recorder-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
            const QQuickItem *hint = driver().find(u"recordingHint"_s);
            QVERIFY(!hint || !hint->property("truncated").toBool());
        };
        const QPoint place = microphone();
        QTest::mousePress(&window(), Qt::LeftButton, {}, place);
        driver().item(u"recorderBar"_s);
        picture(u"1-starting"_s);
        QTRY_VERIFY(recorder().isRunning());
        pass(600);
        picture(u"2-held"_s);
        // Slides are measured from the press: 50 to the left or 50 upwards only comes near to
        // cancelling or locking, while 80 upwards locks. The release after that no longer ends the
        // recording.
        QTest::mouseMove(&window(), place + QPoint(-50, 0));
        picture(u"3-near-cancel"_s);
        QTest::mouseMove(&window(), place + QPoint(0, -50));
        picture(u"4-near-lock"_s);
        QTest::mouseMove(&window(), place + QPoint(0, -80));
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, place + QPoint(0, -80));
        // Gives the wave a shape: silence at i = 0, 4 and 8, and growing levels between, such as
        // 0.08 at 2, 0.5 at 5 and 0.98 at 7.
        for (int i = 0; i < 10; ++i) {
            m_home->account.machine.microphone.loudness = i % 4 ? 0.02 * i * i : 0;
            pass(150);
        }
        picture(u"5-locked"_s);
        driver().click(u"stopRecording"_s);
        driver().item(u"previewTime"_s);
        pass(500);
        const QQuickItem &wave = driver().item(u"recordedWave"_s);
        // The bars have to begin at the very left, or a place on the wave wouldn't match the same
        // share of the recording.
        QVERIFY(LevelBars::bars(recorder().levels(), wave.size()).first().left() < 1);          // a press on it plays from there
        // The comma operator clicks anew on each try, because a click before loading has no
        // effect. Rounding accepts a progress from 0.45 to just under 0.55, as playback moves on
        // after the click.
        QTRY_VERIFY((driver().click(u"recordedWave"_s), qRound(recorder().progress() * 10) == 5));      // once it is loaded
        picture(u"6-preview"_s);
        driver().click(u"deleteRecording"_s);
        QTRY_VERIFY(!driver().find(u"recorderBar"_s));
        QCOMPARE(sent(), 0);
    }

    void followsTheKeyboard()
    {
        open();
        driver().click(u"composerInput"_s);
        const QQuickItem *input = window().activeFocusItem();
        // Walks to the button with Tab, holds Space for the given time and, if a second key is
        // given, presses that one while Space is still down. Key_unknown stands for no second key.
        const auto hold = [&](int time, Qt::Key then = Qt::Key_unknown) {
            driver().item(u"microphoneButton"_s);
            while (!driver().item(u"microphoneButton"_s).hasActiveFocus())
                driver().press(Qt::Key_Tab);
            QTest::keyPress(&window(), Qt::Key_Space);
            QTRY_VERIFY(recorder().isOpen());
            pass(time);
            if (then != Qt::Key_unknown)
                driver().press(then);
            QTest::keyRelease(&window(), Qt::Key_Space);
        };
        driver().press(Qt::Key_Tab);
        // Left drops the recording. The count of 1 after the next hold shows that this one was
        // never sent.
        hold(1300, Qt::Key_Left);
        QVERIFY(!recorder().isOpen());
        hold(1300);
        QTRY_COMPARE(sent(), 1);
        // Up locks, so letting go of Space doesn't send; it takes one Return to stop and another
        // to send.
        hold(1300, Qt::Key_Up);
        QVERIFY(recorder().isLocked());
        driver().press(Qt::Key_Return);                     // stops
        QTRY_VERIFY(recorder().isPreviewing());
        driver().press(Qt::Key_Return);                     // sends
        QTRY_COMPARE(sent(), 2);
        QTRY_VERIFY(driver().item(u"microphoneButton"_s).hasActiveFocus());

        // Begun by the pointer, it still ends by a key; the text has the keyboard again
        driver().click(u"composerInput"_s);
        QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
        QTRY_VERIFY(recorder().isOpen());
        // Pressed as soon as the recorder is open, Escape closes it. In staysWithItsChat(), with a
        // second recorded, it leads to the preview instead. The mouse release that follows must
        // not send anything either.
        driver().press(Qt::Key_Escape);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, microphone());
        QVERIFY(!recorder().isOpen());
        QTRY_COMPARE(window().activeFocusItem(), input);
        QCOMPARE(sent(), 2);
    }

    // Like what was written there.
    void staysWithItsChat()
    {
        const standin::Id group = m_service->group(u"Соседи"_s, m_boris, {m_anna});
        m_service->write(m_boris, group, u"Привет"_s);
        open();
        // Leaves the button down with at least a second recorded, enough for the recording to be
        // kept when it is interrupted.
        const auto record = [&] {
            QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
            QTRY_VERIFY(recorder().isRunning() && recorder().seconds() >= 1);
        };
        record();
        driver().press(Qt::Key_Escape);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, {450, 300});
        QTRY_VERIFY(recorder().isPreviewing());
        // A second Escape doesn't discard the preview; that takes the delete button.
        driver().press(Qt::Key_Escape);
        QVERIFY(recorder().isPreviewing());
        driver().click(u"deleteRecording"_s);
        QTRY_VERIFY(!recorder().isOpen());

        record();
        recorder().lock();
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, {450, 300});
        // Going to another chat stops the locked recording. The other chat shows its own
        // microphone without the bar, and coming back finds the preview with its levels.
        driver().click(u"chat%1"_s.arg(group));
        QTRY_VERIFY(driver().find(u"microphoneButton"_s) && !driver().find(u"recorderBar"_s));
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().item(u"previewTime"_s);
        pass(500);
        driver().picture(u"recorder-still-there"_s);
        QVERIFY(!recorder().levels().isEmpty());
        driver().press(Qt::Key_Return);                     // meant for something else
        // Time for a mistaken request to arrive; without it a count of 0 would prove little.
        pass(300);
        QCOMPARE(sent(), 0);
        driver().click(u"sendRecording"_s);
        QTRY_COMPARE(sent(), 1);
        QVERIFY(!recorder().isOpen());
    }

    void answersWhileItWaits()
    {
        const standin::Id mine = m_service->write(m_anna, m_chat, u"Скоро буду"_s);
        open();
        QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
        QTRY_VERIFY(recorder().isRunning() && recorder().seconds() >= 1);
        recorder().lock();
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, {450, 300});
        driver().click(u"stopRecording"_s);
        driver().click(u"bubble%1"_s.arg(mine), Qt::RightButton);
        driver().item(u"answerItem"_s);
        // The message is the user's own, yet it can't be edited while a recording waits. The
        // answer item was awaited first, so the menu is already open when this one is found
        // missing.
        QVERIFY(!driver().find(u"editItem"_s));
        driver().click(u"answerItem"_s);
        driver().item(u"recordedAnswer"_s);
        pass(500);
        driver().picture(u"recorder-answer"_s);
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(sent(), 1);
        // The request is counted before the message need be in the local list, hence a second
        // wait.
        QTRY_COMPARE(m_home->account.chats().messages().getMessages(m_chat).last()->replyToId, mine);
        QVERIFY(!driver().find(u"closeBannerButton"_s));
    }

    // The rows hold functions because no window exists yet when the data is made; each runs later,
    // in the test, once a recording is going on.
    void hearsNothingUnseen_data()
    {
        QTest::addColumn<std::function<void()>>("cover");
        QTest::newRow("messages are marked") << std::function<void()>([this] {
            MessageSelection &marked = static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)).messages()->selection();
            marked.begin({m_home->account.chats().messages().getMessages(m_chat).first()->id});
        });
        QTest::newRow("the window is closed") << std::function<void()>([this] { window().hide(); });
        QTest::newRow("the window is minimised") << std::function<void()>([this] { window().showMinimized(); });
        QTest::newRow("the desktop is locked") << std::function<void()>([this] { m_home->stage.look.attendance.setBehindLock(true); });
        QTest::newRow("the program is locked") << std::function<void()>([this] {
            resultOf(m_home->security.setPin(u"1234"_s));
            m_home->security.lock();
        });
    }
    void hearsNothingUnseen()
    {
        QFETCH(std::function<void()>, cover);
        open();
        const QPoint place = microphone();
        QTest::mousePress(&window(), Qt::LeftButton, {}, place);
        QTRY_VERIFY(recorder().isOpen());
        QTest::mouseMove(&window(), place + QPoint(0, -80));
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, place + QPoint(0, -80));
        QTRY_VERIFY(recorder().isRunning() && recorder().seconds() >= 1);
        // Each cover stops the microphone but keeps what was recorded, so the result is a preview
        // and not a closed recorder.
        cover();
        QTRY_VERIFY(recorder().isPreviewing());
    }

    void isNotSentByAKeyForThePageOverIt()
    {
        open();
        VoiceRecorder &voice = recorder();
        QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
        QTRY_VERIFY(voice.isRunning() && voice.seconds() >= 1);
        voice.lock();
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, {450, 300});
        // Once another page lies over the chat, Return belongs to that page, although the preview
        // is still waiting below.
        m_home->stage.look.navigator.push(u"AccountTransitionScreen"_s);
        QTRY_VERIFY(voice.isPreviewing());
        driver().press(Qt::Key_Return);
        pass(300);
        QVERIFY(voice.isPreviewing());
    }

    // One that has hardly begun ends when a page comes over its chat. By then that page has the keyboard.
    void leavesTheKeyboardToThePageOverIt()
    {
        open();
        driver().click(u"composerInput"_s);
        const QQuickItem *input = window().activeFocusItem();
        const QQuickItem &chat = driver().item(u"chatScreen"_s);
        VoiceRecorder &voice = recorder();
        // Five seconds of delay keep the recorder open but not yet running. With nothing recorded
        // there is nothing to preview, so the page makes it close.
        m_home->account.machine.microphone.delay = milliseconds(5000);
        QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
        QTRY_VERIFY(voice.isOpen());
        voice.lock();
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, {450, 300});
        m_home->stage.look.navigator.push(u"AccountTransitionScreen"_s);
        QTRY_VERIFY(!voice.isOpen());
        // Closing could still pull the focus back to the chat a little later; the wait would bring
        // that to light.
        pass(300);
        QVERIFY(!chat.hasActiveFocus());
        m_home->stage.look.navigator.pop();
        QTRY_COMPARE(window().activeFocusItem(), input);
    }

    void isRefusedByTheOtherSide()
    {
        m_service->with([&](standin::World &world) { world.user(m_boris).takesVoice = false; });
        open();
        QCOMPARE(driver().item(u"microphoneButton"_s).property("icon").toString(), u"mic_off"_s);
        // A mere click and a hold of 300 ms are both refused. The old toast is dismissed first, or
        // the second round would pass on the message of the first.
        for (const int time : {0, 300}) {
            m_home->stage.look.toast.dismiss();
            QTest::mousePress(&window(), Qt::LeftButton, {}, microphone());
            pass(time);
            QTest::mouseRelease(&window(), Qt::LeftButton, {}, microphone());
            QTRY_COMPARE(toast(), u"Получатель запретил голосовые сообщения"_s);
            QVERIFY(!recorder().isOpen());
        }
    }
};

QTEST_MAIN(VoiceMessagesTest)
#include "voice_messages_test.moc"
