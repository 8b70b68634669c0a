#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "platform/open_request.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/open_screens.h"
#include "theme/motion.h"
#include "widgets/pages/navigator.h"

// Links that other programs open with this one.
class OutsideRequestsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0;

    standin::Id group(bool isPublic, const QList<standin::Id> &others = {})
    {
        const standin::Id group = m_service->group("Соседи", m_boris, others);
        m_service->with([&](standin::World &world) { world.chat(group).isPublic = isPublic; });
        return group;
    }
    OpenRequest linkTo(standin::Id place)
    {
        const QString handle = m_service->with([&](standin::World &world) {
            return world.users.contains(place) ? world.user(place).zid : world.chat(place).zid;
        });
        return {{QUrl("kolta://chat/" + handle)}, {}};
    }
    static qint64 openChat(ProgramWindow &kolta)
    {
        SessionProviders &all = *engineObject<SessionProviders>(qmlEngine(&kolta.program.window()));
        return kolta.driver.find("chatScreen") ? all.chat.session().activeChatId.value_or(0) : 0;
    }
    static bool isOpen(ProgramWindow &kolta, standin::Id chat)
    {
        return waitUntil([&] { return openChat(kolta) == chat; });
    }
    QString toast(ProgramWindow &kolta) { return kolta.driver.item("toastText").property("text").toString(); }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна", "anna@example.org");
        m_boris = m_service->addUser("Борис");
    }

    void aLinkLeadsToItsPlace()
    {
        const standin::Id own = group(true, {m_anna}), open = group(true), closed = group(false);
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.item("sidebar");
        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        kolta.program.open(linkTo(own));
        QVERIFY(isOpen(kolta, own));
        QVERIFY(kolta.program.window().isVisible());
        QVERIFY(!kolta.driver.item("chatScreen").property("isFromNotification").toBool());      // it is where one was reading

        kolta.program.open(linkTo(open));
        kolta.driver.item("joinQuestion");
        kolta.driver.click("confirmButton");                // the second half of a double click on the link
        pass(700);
        QVERIFY(m_service->requests("POST", "/groups/*/join").isEmpty());
        kolta.driver.picture("outside-link-join");
        kolta.driver.click("confirmButton");
        QVERIFY(isOpen(kolta, open));

        for (const bool hasAsked : {false, true}) {
            kolta.program.open(linkTo(closed));
            if (!hasAsked) {
                kolta.driver.item("joinQuestion");
                pass(700);                                  // the user has seen it
                kolta.driver.click("confirmButton");
            }
            QTRY_COMPARE(toast(kolta), hasAsked ? "Запрос уже отправлен" : "Запрос отправлен");
        }

        m_service->forgetRequests();
        kolta.program.open(linkTo(m_boris));                // nobody has written yet
        kolta.driver.item("personCard");
        pass(700);
        kolta.driver.picture("outside-link-stranger");
        QVERIFY(m_service->requests("POST", "/chats").isEmpty());       // he would learn who has followed the link
        kolta.driver.click("writeTile");
        QVERIFY(waitUntil([&] { return !m_service->requests("POST", "/chats").isEmpty(); }));
        QVERIFY(waitUntil([&] { return openChat(kolta) != 0 && openChat(kolta) != open; }));
        kolta.driver.type("привет");
        QCOMPARE(kolta.driver.item("composerInput").property("text").toString(), "привет");
    }

    // It may come from a page that has waited for that.
    void whoIsTypingWritesToNobodyElse()
    {
        const standin::Id own = group(true, {m_anna}), stranger = group(true, {m_anna}), open = group(true);
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.click(QString("chat%1").arg(own));
        QVERIFY(isOpen(kolta, own));
        const auto text = [&] { return kolta.driver.item("composerInput").property("text").toString(); };
        const auto goOn = [&] {
            QInputMethodEvent word;
            word.setCommitString("secret");
            QCoreApplication::sendEvent(kolta.program.window().focusObject(), &word);
            kolta.driver.type("secret");
            kolta.driver.press(Qt::Key_Return);
        };
        kolta.driver.click("composerInput");
        pass(1000);                                         // the window itself hasn't come up just now
        standin::Rule &slow = m_service->on("GET", "/resolve/*").once().hold();
        kolta.program.open(linkTo(stranger));
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        kolta.driver.type("my ");
        QCOMPARE(text(), "my ");                            // nothing has come up yet
        slow.release();
        QVERIFY(isOpen(kolta, stranger));
        goOn();
        pass(900);
        goOn();
        QCOMPARE(text(), "");
        kolta.program.open(linkTo(open));
        kolta.driver.item("joinQuestion");
        goOn();
        pass(1000);
        QVERIFY(m_service->requests("POST", "/groups/*/join").isEmpty());
        QVERIFY(m_service->requests("POST", "/v2/chats/*/messages").isEmpty());

        kolta.program.open({});                             // a start without a link
        kolta.driver.press(Qt::Key_Escape);
        QTRY_VERIFY(!kolta.driver.find("joinQuestion"));
        kolta.program.open(linkTo(own));
        QVERIFY(isOpen(kolta, own));
        pass(700);
        kolta.driver.click("composerInput");                // who clicks has seen it, and needn't wait
        kolta.driver.type("friends");
        QVERIFY(text().contains("friends"));
        m_service->forgetRequests();
        kolta.program.open(linkTo(own));
        QVERIFY(waitUntil([&] { return !m_service->requests("GET", "/resolve/*").isEmpty(); }));
        pass(300);
        kolta.driver.type(" of mine");                      // it is open already
        QVERIFY(text().contains("friends of mine"));
    }

    // The page closes under their hands, with the chat.
    void whoseChatIsDeletedWritesToNobodyElse()
    {
        const standin::Id friends = group(true, {m_anna}), strangers = group(true, {m_anna});
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.click(QString("chat%1").arg(friends));
        QVERIFY(isOpen(kolta, friends));
        kolta.driver.click("composerInput");
        kolta.driver.type("half");
        QQmlEngine *engine = qmlEngine(&kolta.program.window());
        const ChatPtr chat = engineObject<SessionProviders>(engine)->chat.list().getChat(strangers);
        engineObject<Navigator>(engine)->push("ChatPage", {{"record", QVariant::fromValue(chat)}});
        QVERIFY(isOpen(kolta, strangers));
        kolta.driver.type("they");
        m_service->call(m_boris, "DELETE", QString("/chats/%1").arg(strangers));
        QVERIFY(isOpen(kolta, friends));
        kolta.driver.type(" annoy me");
        kolta.driver.press(Qt::Key_Return);
        QCOMPARE(kolta.driver.item("composerInput").property("text").toString(), "half");
        pass(1000);
        kolta.driver.type(" a day");
        QCOMPARE(kolta.driver.item("composerInput").property("text").toString(), "half a day");
    }

    void whoDeletesAGroupWithTheKeyboardGoesOnAtOnce()
    {
        const standin::Id friends = group(true, {m_anna}), own = m_service->group("Свои", m_anna, {m_boris});
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.click(QString("chat%1").arg(friends));
        QVERIFY(isOpen(kolta, friends));
        QQmlEngine *engine = qmlEngine(&kolta.program.window());
        const ChatPtr chat = engineObject<SessionProviders>(engine)->chat.list().getChat(own);
        engineObject<Navigator>(engine)->push("GroupInfoScreen", {{"record", QVariant::fromValue(chat)}});
        kolta.driver.placeOf("groupInfoScreen");
        kolta.driver.item("deleteGroup").forceActiveFocus();
        kolta.driver.press(Qt::Key_Space);
        kolta.driver.placeOf("confirmButton");
        kolta.driver.item("confirmButton").forceActiveFocus();
        kolta.driver.press(Qt::Key_Return);
        QTRY_VERIFY(!kolta.driver.find("groupInfoScreen"));
        kolta.driver.click("composerInput");
        kolta.driver.type("done");
        QCOMPARE(kolta.driver.item("composerInput").property("text").toString(), "done");
    }

    void whatIsTypedElsewhereIsNoPin()
    {
        const standin::Id open = group(true);
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.item("sidebar");
        SecurityProvider &security = engineObject<SessionProviders>(qmlEngine(&kolta.program.window()))->security;
        resultOf(security.setPin("1234"));
        security.lock();
        kolta.driver.item("pinTitle");
        kolta.driver.click("closeButton");
        QTRY_VERIFY(!kolta.program.window().isVisible());
        kolta.program.open(linkTo(open));
        QTRY_VERIFY(kolta.program.window().isActive());
        kolta.driver.type("1234");
        pass(1000);
        QVERIFY(security.isLocked());
        kolta.driver.type("1234");
        QTRY_VERIFY(!security.isLocked());
        kolta.driver.item("joinQuestion");
        kolta.driver.press(Qt::Key_Return);                 // which belonged to the PIN
        pass(1000);
        QVERIFY(m_service->requests("POST", "/groups/*/join").isEmpty());
        kolta.driver.press(Qt::Key_Return);
        QVERIFY(isOpen(kolta, open));
    }

    void whatLiesOverTheWindowGivesWay()
    {
        const standin::Id chat = group(true, {m_anna});
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.item("sidebar");
        Navigator &navigator = *engineObject<Navigator>(qmlEngine(&kolta.program.window()));
        navigator.showPopup("SearchPeopleDialog");
        kolta.driver.item("searchPeopleDialog");
        kolta.program.open({{}, {QCoreApplication::applicationFilePath()}});
        kolta.driver.item("shareTargetScreen");
        QTRY_VERIFY(!kolta.driver.find("searchPeopleDialog"));

        navigator.showPopup("SearchPeopleDialog");
        kolta.driver.item("searchPeopleDialog");
        kolta.program.open(linkTo(chat));
        QVERIFY(isOpen(kolta, chat));
        QTRY_VERIFY(!kolta.driver.find("searchPeopleDialog"));
    }

    // As with a clicked notification.
    void whatIsBegunWaitsBelow()
    {
        const standin::Id chat = group(true, {m_anna});
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.item("sidebar");
        QQmlEngine *engine = qmlEngine(&kolta.program.window());
        const QObject work;
        engineObject<OpenScreens>(engine)->holdWorkOf(work);
        engineObject<Navigator>(engine)->push("DebugLogScreen");
        kolta.driver.item("debugLogScreen");
        kolta.program.open(linkTo(chat));
        QVERIFY(isOpen(kolta, chat));
        kolta.program.open(linkTo(chat));
        pass(500);                                          // it is there already
        engineObject<Navigator>(engine)->pop();
        kolta.driver.item("debugLogScreen");
    }

    void aLinkWaitsForTheSignIn()
    {
        const standin::Id chat = group(true, {m_anna});
        ProgramWindow kolta(m_service->origin());
        kolta.program.open({{QUrl("kolta://chat/nobody")}, {}});
        kolta.program.open(linkTo(chat));                   // the latest counts
        pass(700);
        kolta.driver.click("loginField");
        QVERIFY(m_service->requests("GET", "/resolve/*").isEmpty());
        kolta.driver.type("anna@example.org");
        kolta.driver.press(Qt::Key_Return);
        kolta.driver.type("password");
        kolta.driver.press(Qt::Key_Return);
        QVERIFY(isOpen(kolta, chat));
        QCOMPARE(m_service->requests("GET", "/resolve/*").size(), 1);
    }

    void aLinkReachesNoOtherRoute()
    {
        ProgramWindow kolta(m_service->origin(), signedInMachine(*m_service, {m_anna}));
        kolta.driver.item("sidebar");
        pass(500);
        for (const char *handles : {"/resolve/**", "/groups/resolve/**"})       // also those with a slash
            m_service->on("GET", handles).answer(404);
        m_service->forgetRequests();
        for (const char *link : {"kolta://chat/..", "kolta://chat/%2E%2E", "kolta://chat/..%2Fme", "kolta://chat/nobody"})
            kolta.program.open({{QUrl(link)}, {}});
        QVERIFY(waitUntil([&] { return !m_service->requests("GET", "/groups/resolve/nobody").isEmpty(); }));
        QVERIFY(m_service->requests("GET", "/me").isEmpty());
        QVERIFY(m_service->requests("GET", "/").isEmpty());
        QTRY_COMPARE(toast(kolta), "Не удалось открыть чат");
    }
};

QTEST_MAIN(OutsideRequestsTest)
#include "outside_requests_test.moc"
