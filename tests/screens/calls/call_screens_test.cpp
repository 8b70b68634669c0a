#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "kit/window/window_look.h"
#include "platform/room/scripted_room.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "screens/calls/call_duration.h"
#include "screens/calls/call_peer.h"
#include "screens/groups/group_page_driver.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "theme/motion.h"
#include "utils/background.h"

using namespace std::chrono_literals;

// The screens of a call in the whole program; the room and the other side are played.
class CallScreensTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;
    std::unique_ptr<ProgramWindow> m_kolta;

    template<typename T>
    T &part() { return *engineObject<T>(qmlEngine(&window())); }
    QQuickWindow &window() { return m_kolta->program.window(); }
    WindowDriver &driver() { return m_kolta->driver; }
    CallProvider &call() { return part<SessionProviders>().calls.current; }
    ScriptedRoom &room() { return *m_kolta->machine.rooms.open.last(); }
    bool shows(const QString &name) { return driver().find(name) != nullptr; }
    QString subtitle() { return driver().item("callTitle").property("subtitle").toString(); }
    QStringList hints()
    {
        QStringList shown{"cameraOff", "microphoneOff", "weakConnection"};
        shown.removeIf([this](const QString &hint) { return !shows(hint + "Hint"); });
        return shown;
    }

    void open()
    {
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        m_kolta->machine.cameras.cameras = {ScriptedCameras::front()};
        driver().item(QString("chat%1").arg(m_chat));
        waitUntil([this] { return !m_service->channels(m_anna).filter("user").isEmpty(); });
    }
    qint64 ring(const QString &type)
    {
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", type}});
        driver().item("incomingCallScreen");
        pass(700);
        return call().activeCallId().value_or(0);
    }
    void declineTwice()                         // what comes within the same minute is only told of
    {
        for (int count = 0; count < 2; ++count) {
            ring("audio");
            driver().click("declineCallButton");
            pass(500);
        }
    }
    void talk(const QString &type)
    {
        ring(type);
        driver().click("acceptCallButton");
        waitUntil([this] { return call().state() == CallState::active; });
        pass(500);
    }
    void showPeer()
    {
        room().setOther({{.hasPicture = true}});
        const QImage image = QImage::fromData(standin::picture(2, 960, 540)).convertToFormat(QImage::Format_RGB32);
        QVideoFrame frame(QVideoFrameFormat(image.size(), QVideoFrameFormat::pixelFormatFromImageFormat(image.format())));
        frame.map(QVideoFrame::WriteOnly);
        std::copy_n(image.constBits(), image.sizeInBytes(), frame.bits(0));
        frame.unmap();
        room().view->setVideoFrame(frame);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис Константинович Преображенский");
        m_service->makeContacts(m_anna, m_boris);
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, "Позвоню");
    }
    void cleanup()
    {
        m_kolta.reset();
        m_service.reset();
    }

    void durations()
    {
        QCOMPARE(formatCallDuration(7s), "00:07");
        QCOMPARE(formatCallDuration(59min + 59s), "59:59");
        QCOMPARE(formatCallDuration(1h), "01:00:00");
    }

    void whoIsThere_data()
    {
        QTest::addColumn<int>("callerId");
        QTest::addColumn<QString>("callerName");
        QTest::addColumn<QString>("name");
        QTest::newRow("placed here") << 1 << "Анна" << "Вера";
        QTest::newRow("as the call says") << 2 << "Борис" << "Борис";
        QTest::newRow("from the personal chat") << 2 << "" << "Борис, личный";
        QTest::newRow("from a group") << 4 << "" << "Глеб";
        QTest::newRow("nickname") << 5 << "Дарья" << "Даша";
        QTest::newRow("nobody knows") << 6 << "" << "";
    }
    void whoIsThere()
    {
        QFETCH(int, callerId);
        QFETCH(QString, callerName);
        const auto person = [](int id, const QString &name) { return User::fromJson({{"id", id}, {"name", name}}); };
        const auto chat = [](const QString &type, const QList<User> &members) {
            const auto made = std::make_shared<Chat>();
            made->type = type;
            made->members = members;
            return made;
        };
        const CallPeer::Acquaintance known{
            1, {chat("group", {person(2, "Борис, сосед"), person(4, "Глеб")}), chat("personal", {person(2, "Борис, личный")})},
            [](qint64 id, const QString &name) { return id == 5 ? "Даша" : name; }};
        const Call call{.caller = person(callerId, callerName), .callee = callerId == 1 ? person(3, "Вера") : person(1, "Анна")};
        QTEST(CallPeer::of(call, known).name, "name");
    }

    void pictures_data() { WindowLook::addRows(); }
    void pictures()
    {
        const WindowLook look = WindowLook::ofRow();
        if (look.isDark) {
            m_service->with([this](standin::World &world) {
                world.user(m_boris).avatar = world.files->add({"avatar.png", "image/png", standin::badge(2, 320)}, "avatars").path;
            });
        }
        open();
        window().resize(look.size);
        part<ThemeProvider>().setMode(look.isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        part<LocaleProvider>().setLocale(look.isRussian ? "ru" : "en");
        const auto keep = [this](const QString &name) { driver().picture(QString("call-%1-%2").arg(name, QTest::currentDataTag())); };

        ring("video");
        if (look.isDark)
            driver().item("blurredAvatar");
        keep("incoming");
        driver().click("declineCallButton");

        m_kolta->machine.rooms.isSlow = true;
        inBackground(call().initiateCall(m_boris, "video"));
        QCOMPARE(subtitle(), look.isRussian ? "Соединение…" : "Connecting…");
        QCOMPARE(driver().item("callTitle").property("name"), "Борис Константинович Преображенский");
        pass(600);
        room().admit();
        QCOMPARE(subtitle(), look.isRussian ? "Вызов..." : "Calling...");
        pass(300);
        keep("calling");

        room().setOther({{.isMuted = true, .isSpeaking = true, .isConnectionWeak = true}});
        const QPointF microphone = driver().placeOf("callMicrophoneButton");
        driver().clickAt(microphone);
        driver().clickAgainAt(microphone);                  // it would be on again
        pass(1100);
        QCOMPARE(hints(), (QStringList{"cameraOff", "microphoneOff"}));
        QCOMPARE(subtitle(), "00:01");
        QVERIFY(driver().item("ownPreview").x() > window().width() / 2 + driver().item("callAvatar").property("size").toReal() / 2);
        keep("talking");

        showPeer();
        room().setOther({{.hasPicture = true, .isConnectionWeak = true}});
        pass(400);
        QCOMPARE(hints(), QStringList{"weakConnection"});
        QCOMPARE(room().viewSize, look.size);
        keep("video");

        m_service->call(m_boris, "POST", QString("/calls/%1/end").arg(*call().activeCallId()));
        pass(250);
        QCOMPARE(subtitle(), look.isRussian ? "Завершён" : "Ended");
        QVERIFY(!driver().item("endCallButton").isEnabled());
        keep("ended");
        pass(700);

        m_service->call(m_boris, "PUT", "/call-settings", {{"incoming_calls_disabled", true}});
        inBackground(call().initiateCall(m_boris, "audio"));
        driver().item("callsBlockedDialog");
        pass(500);
        QVERIFY(!shows("callScreen"));
        keep("blocked");
        driver().click("confirmButton");
        QTRY_VERIFY(!shows("callsBlockedDialog"));
    }

    void aCallerWhoHasGivenUpCantBeAnswered()
    {
        open();
        m_service->call(m_boris, "POST", QString("/calls/%1/cancel").arg(ring("audio")));
        QTRY_COMPARE(call().state(), CallState::ended);
        QVERIFY(!driver().item("acceptCallButton").isEnabled());
    }

    void aClickMeantForTheChatAcceptsNothing()
    {
        open();
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", "video"}});
        driver().item("incomingCallScreen");
        pass(500);                                          // it has come to rest
        driver().click("acceptCallButton");
        QCOMPARE(call().state(), CallState::incomingRinging);
        pass(200);
        driver().click("acceptCallButton");
        QTRY_COMPARE(call().state(), CallState::active);
    }

    void aDoubleClickOnlyAccepts()
    {
        open();
        ring("audio");
        const QPointF place = driver().placeOf("acceptCallButton");
        driver().clickAt(place);
        QTRY_COMPARE(call().state(), CallState::active);
        for (const int pause : {250, 50}) {                 // the call's screen has come under the pointer
            pass(pause);
            driver().clickAgainAt(place);
        }
        QCOMPARE(call().state(), CallState::active);
        pass(1000);
        driver().clickAt(place);                            // the end of the call lies there
        QCOMPARE(call().state(), CallState::idle);
    }

    void whatTheRoomLacksIsShown()
    {
        open();
        talk("audio");
        room().setOther(MediaRoom::Participant());
        room().setConnection(MediaRoom::Connection::reconnecting);
        QCOMPARE(hints(), QStringList{"weakConnection"});
        MediaRoom::State bare = room().state();
        bare.lacksMicrophone = true;
        room().set(bare);
        driver().click("callMicrophoneButton");
        QVERIFY(room().isMicrophoneOn);
        QCOMPARE(driver().item("callMicrophoneButton").parentItem()->property("icon"), "mic_off");
        bare.lacksMicrophone = false;                       // one is plugged in
        room().set(bare);
        driver().click("callMicrophoneButton");
        QVERIFY(!room().isMicrophoneOn);
    }

    void theControlsHideOverVideo()
    {
        open();
        talk("video");
        const QQuickItem &controls = driver().item("callControls");
        const QPointF endButton = driver().placeOf("endCallButton");
        showPeer();
        pass(4800);
        driver().click("callMicrophoneButton");
        pass(4800);
        QCOMPARE(controls.opacity(), 1);
        pass(600);
        QCOMPARE(controls.opacity(), 0);
        QVERIFY(!shows("videoHeader"));

        driver().clickAt(endButton);                        // only brings them back
        pass(300);
        QCOMPARE(call().state(), CallState::active);
        QCOMPARE(controls.opacity(), 1);
        driver().clickAt({100, 300});
        pass(300);
        QCOMPARE(controls.opacity(), 0);

        room().setOther(MediaRoom::Participant());          // the camera goes off there
        pass(6000);
        QCOMPARE(controls.opacity(), 1);
        QCOMPARE(hints(), QStringList{"cameraOff"});
    }

    void theOwnPictureSettlesInACorner()
    {
        open();
        talk("video");
        showPeer();
        const QQuickItem &preview = driver().item("ownPreview");
        const QPoint from = driver().placeOf("ownPreview").toPoint(), to(window().width() / 2 - 30, window().height() / 2 + 30);
        QTest::mousePress(&window(), Qt::LeftButton, {}, from);
        QTest::mouseMove(&window(), to);
        QCOMPARE(preview.mapToScene(preview.boundingRect().center()).toPoint(), to);
        QTest::mouseRelease(&window(), Qt::LeftButton, {}, to);
        pass(300);
        QCOMPARE(preview.position(), QPointF(14, window().height() - 14 - 150 - 116));
        driver().clickAt({500, 200});
        pass(300);
        QCOMPARE(preview.y(), window().height() - 14 - 116);
        driver().click("ownPreview");
        pass(300);
        QVERIFY(!shows("videoHeader"));
    }

    // By the keyboard alone, over a dialog; whatever closes pages meanwhile closes no call.
    void whatLiesBeneathStaysAsItWas()
    {
        open();
        driver().click(QString("chat%1").arg(m_chat));
        driver().item("chatScreen");
        pass(500);
        part<Navigator>().showPopup("CallsBlockedDialog");
        pass(300);
        ring("audio");
        const qint64 second = ring("audio");
        driver().press(Qt::Key_Return);                     // the user was typing
        driver().press(Qt::Key_Escape);
        part<Navigator>().popToFirst();
        pass(1000);
        QVERIFY(!shows("callsBlockedDialog") && !shows("chatScreen"));
        QCOMPARE(call().state(), CallState::incomingRinging);

        driver().press(Qt::Key_Tab);
        driver().press(Qt::Key_Tab);
        driver().press(Qt::Key_Space);
        QTRY_COMPARE(call().state(), CallState::active);
        QCOMPARE(call().activeCallId(), second);
        pass(500);
        QVERIFY(!shows("callCameraButton"));
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Space, Qt::Key_Tab})
            driver().press(key);
        QVERIFY(!room().isMicrophoneOn);
        driver().press(Qt::Key_Space);
        pass(500);
        QVERIFY(!shows("callScreen") && !shows("incomingCallScreen") && shows("chatScreen"));
        driver().press(Qt::Key_Escape);                     // the dialog is back, and has the keyboard
        QVERIFY(!driver().item("callsBlockedDialog").property("isOpen").toBool());
    }

    void whoIsTypingAnswersNoCallByChance()
    {
        open();
        const auto fillIn = [this] {                        // a form elsewhere
            for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Tab, Qt::Key_Return})
                driver().press(key);
        };
        ring("audio");
        for (int count = 0; count < 3; ++count) {
            fillIn();
            pass(900);
        }
        QCOMPARE(call().state(), CallState::incomingRinging);
        pass(100);
        fillIn();
        QTRY_COMPARE(call().state(), CallState::active);
    }

    void whoIsTypingThePinGoesOn_data()
    {
        QTest::addColumn<bool>("isInTray");
        QTest::newRow("typing it") << false;
        QTest::newRow("typing elsewhere") << true;
    }
    void whoIsTypingThePinGoesOn()
    {
        QFETCH(bool, isInTray);
        open();
        SecurityProvider &security = part<SessionProviders>().security;
        resultOf(security.setPin("1234"));
        security.lock();
        driver().item("pinTitle");
        if (isInTray) {
            window().close();
            QTRY_VERIFY(!window().isVisible());
        } else {
            driver().type("12");
        }
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", "audio"}});
        QTRY_COMPARE(call().state(), CallState::incomingRinging);
        QTRY_VERIFY(window().isActive());
        driver().type(isInTray ? "1234" : "34");
        pass(999);
        QCOMPARE(security.isLocked(), isInTray);
        pass(1);
        if (isInTray)
            driver().type("1234");
        QTRY_VERIFY(!security.isLocked());
    }

    void aClickAsItComesHitsNothingBeneath()
    {
        open();
        const QPointF row = driver().placeOf(QString("chat%1").arg(m_chat));
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", "audio"}});
        QVERIFY(waitUntil([this] { return call().state() == CallState::incomingRinging; }));
        driver().clickAt(row);
        pass(500);
        driver().click("declineCallButton");
        pass(1000);
        QVERIFY(!shows("chatScreen"));
    }

    void aPageMayOpenBeneath()
    {
        open();
        ring("audio");
        part<Navigator>().push("DebugLogScreen");
        pass(700);
        QVERIFY(!shows("debugLogScreen"));
        driver().click("declineCallButton");
        pass(1000);
        QVERIFY(shows("debugLogScreen"));
    }

    void aChatBeneathIsReadWhenTheCallIsOver()
    {
        open();
        driver().click(QString("chat%1").arg(m_chat));
        driver().item("chatScreen");
        pass(1000);
        const auto unread = [this] { return part<SessionProviders>().chat.list().getChat(m_chat)->unreadCount; };
        const auto write = [this] {
            m_service->write(m_boris, m_chat, "Слышишь?");
            pass(2000);
        };
        write();
        QCOMPARE(unread(), 0);
        ring("audio");
        pass(100);
        write();
        QCOMPARE(unread(), 1);
        driver().click("acceptCallButton");
        write();
        write();
        QCOMPARE(unread(), 3);
        driver().click("endCallButton");
        pass(1000);
        QCOMPARE(unread(), 0);

        window().close();
        QTRY_VERIFY(!window().isVisible());
        write();
        QCOMPARE(unread(), 1);
        ring("audio");                                      // which brings the window
        QVERIFY(window().isActive());
        QCOMPARE(unread(), 1);
    }

    void everyCallButtonCalls()
    {
        m_service->with([this](standin::World &world) { world.user(m_boris).phone = "+79161234567"; });
        const standin::Id group = m_service->group("Поход", m_anna, {m_boris});
        open();
        const auto callAndHangUp = [this] {                 // answers the kind of call that Boris got
            if (!waitUntil([this] { return call().activeCallId().has_value(); }) || call().currentCall()->callee.id != m_boris)
                return QString();
            const QString type = call().currentCall()->type;
            driver().click("endCallButton");
            pass(700);
            return type;
        };
        driver().click(QString("chat%1").arg(m_chat));
        driver().click("chatTitleButton");
        driver().click("videoTile");
        QCOMPARE(callAndHangUp(), "video");
        driver().click("chatTitleButton");
        driver().placeOf("callTile");
        settle();                                           // the number comes with the fresh record
        driver().click("callTile");
        driver().click("callInProgramItem");
        QCOMPARE(callAndHangUp(), "audio");
        QVERIFY(shows("chatScreen") && !shows("callTile") && !shows("phoneCallMenu"));

        driver().click(QString("chat%1").arg(group));
        pass(700);
        group_page::open(driver());
        group_page::choose(driver(), group_page::named("member", m_boris));
        driver().click("callMember");
        QCOMPARE(callAndHangUp(), "audio");
        QVERIFY(shows("groupInfoScreen") && !shows("memberSheet"));
    }

    void whoCallsAgainAndAgainLeavesTheWindowToItsUser()
    {
        open();
        declineTwice();
        AppToast &toast = part<AppToast>();
        toast.show("Сообщение удалено", {.action = "Отменить", .duration = 3s});
        bool isTold = false;
        connect(&call().quietCalls(), &QuietCalls::told, this, [&isTold] { isTold = true; });
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", "audio"}});
        QTRY_VERIFY(isTold);
        pass(500);
        QCOMPARE(driver().item("toastText").property("text").toString(), "Сообщение удалено");
        pass(3000);
        driver().item("toastAction");
        driver().click(QString("chat%1").arg(m_chat));
        driver().item("chatScreen");
        pass(500);
        driver().picture("call-quiet");
        toast.show("Скопировано");
        QTRY_VERIFY(!shows("toastAction"));
        toast.dismiss();
        driver().item("toastAction");
        QVERIFY(m_kolta->machine.notifier.onScreen.isEmpty());
        driver().click("toastAction");
        driver().click("acceptCallButton");
        QTRY_COMPARE(call().state(), CallState::active);
        pass(500);
        QVERIFY(!shows("toastAction"));
    }

    void aQuietCallBehindThePinIsToldOnTheDesktop()
    {
        open();
        declineTwice();
        SecurityProvider &security = part<SessionProviders>().security;
        resultOf(security.setPin("1234"));
        security.lock();
        driver().item("pinTitle");
        m_service->call(m_boris, "POST", "/calls", {{"callee_id", m_anna}, {"type", "audio"}});
        ScriptedNotifier &notifier = m_kolta->machine.notifier;
        const auto told = [&] { return std::ranges::find(notifier.onScreen, NotificationCategory::calls, &DesktopNotification::category); };
        QTRY_VERIFY(told() != notifier.onScreen.end());
        notifier.click(told()->id);
        QTRY_COMPARE(call().state(), CallState::incomingRinging);
    }

    void aPushRingsAndBringsTheWindow()
    {
        open();
        window().close();
        QTRY_VERIFY(!window().isVisible());
        const auto push = [this](QHash<QString, QString> data) {
            data.insert({{"call_id", "77"}, {"recipient_id", QString::number(m_anna)}});
            m_kolta->machine.push.onMessage({data});
        };
        push({{"type", "call"}, {"caller_id", QString::number(m_boris)}});
        QTRY_VERIFY(window().isVisible());
        QCOMPARE(driver().item("callTitle").property("name"), "Борис Константинович Преображенский");
        push({{"type", "call_status"}, {"status", "accepted_elsewhere"}});
        pass(450);
        QVERIFY(!shows("incomingCallScreen"));
    }

    void whoLeavesHangsUp_data()
    {
        QTest::addColumn<QString>("way");
        for (const char *way : {"close", "sign out", "quit"})
            QTest::newRow(way) << way;
    }
    void whoLeavesHangsUp()
    {
        QFETCH(QString, way);
        open();
        talk("video");
        const QString path = QString("/calls/%1").arg(*call().activeCallId());
        if (way == "close")
            window().close();
        else if (way == "quit")
            m_kolta->program.quit();
        else
            inBackground(part<SessionProviders>().logout.performFullLogout());
        QCOMPARE(call().state(), CallState::idle);
        QVERIFY(!room().isMicrophoneOn && m_kolta->machine.cameras.done.last().startsWith("close"));
        settle();
        QVERIFY(m_service->call(m_boris, "GET", path).body.contains("ended"));
    }
};

QTEST_MAIN(CallScreensTest)
#include "call_screens_test.moc"
