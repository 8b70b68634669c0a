#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "l10n/locale_provider.h"
#include "providers/account/account_switcher.h"
#include "providers/account/account_unread_watcher.h"
#include "providers/account/auth_provider.h"
#include "providers/account/logout_service.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"
#include "screens/account/accounts/account_look.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"
#include "theme/motion.h"
#include "theme/theme_provider.h"

// Several accounts in one window: what shows them, and the ways between them.
class AccountsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    QList<standin::Id> m_people;
    std::unique_ptr<ProgramWindow> m_kolta;

    // Signed in by an earlier run, each on a slot of their own.
    void open(int people, const std::function<void(Preferences &)> &prepare = {})
    {
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), signedInMachine(*m_service, m_people.first(people), prepare));
    }

    WindowDriver &driver() { return m_kolta->driver; }
    QQmlEngine *engine() { return qmlEngine(&m_kolta->program.window()); }
    SessionProviders &all() { return *engineObject<SessionProviders>(engine()); }
    bool isHome(int slot)
    {
        return waitUntil([&] {
            const auto &user = all().auth.user();
            return driver().find("sidebar") && user && user->id == m_people[slot];
        });
    }
    // Nobody knows yet whether it gets through all the same, and has to be deleted then.
    void withdrawOnItsWay(standin::Id chat, bool isQueued)
    {
        standin::Rule &slow = m_service->on("POST", isQueued ? "/v2/chats/*/messages" : "/chats/*/messages").answer(503).hold();
        if (isQueued)
            all().chat.sender().sendMessage(chat, "Good night!", {});
        else
            all().chat.sender().sendMessage(chat, {}, {.stickerPath = "stickers/1.webp"});
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(all().chat.actions().deleteMessage(chat, all().chat.messages().temporaryMessages(chat).constFirst()->id, true));
    }
    void dress(bool isDark, const QString &locale)
    {
        engineObject<ThemeProvider>(engine())->setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        engineObject<LocaleProvider>(engine())->setLocale(locale);
        pass(700);                                          // colours and pictures take their time
    }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_people = {m_service->addUser("Анна Каренина"), m_service->addUser("Борис", "boris@example.org"),
                    m_service->addUser("Александра Константинопольская-Задунайская")};
    }
    void cleanup()
    {
        m_kolta.reset();
        m_service.reset();
    }

    void anAccountLooksRight_data()
    {
        QTest::addColumn<QString>("username");
        QTest::addColumn<QString>("zid");
        QTest::addColumn<bool>("isQuiet");
        QTest::addColumn<QString>("handle");
        QTest::addColumn<QString>("details");
        QTest::newRow("user name") << "anna" << "4101" << false << "@anna" << "@anna";
        QTest::newRow("ZID") << "" << "4101" << false << "4101" << "4101";
        QTest::newRow("neither") << "" << "" << false << "" << "";
        QTest::newRow("quiet") << "anna" << "" << true << "@anna" << "@anna · без уведомлений";
        QTest::newRow("only quiet") << "" << "" << true << "" << "Без уведомлений";
    }

    void anAccountLooksRight()
    {
        QFETCH(QString, username);
        QFETCH(QString, zid);
        QFETCH(bool, isQuiet);
        const AccountEntry account{.slot = 1, .name = "Анна", .zid = zid, .username = username, .notificationsOff = isQuiet};
        const AccountLook look = AccountLook::of(account, false);
        QTEST(look.handle, "handle");
        QTEST(look.details, "details");
    }

    void thePicturesOfTheLists_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<QString>("locale");
        QTest::newRow("dark-ru") << true << "ru";
        QTest::newRow("light-en") << false << "en";
    }

    void thePicturesOfTheLists()
    {
        QFETCH(bool, isDark);
        QFETCH(QString, locale);
        const QString name = QLatin1String(QTest::currentDataTag());
        const standin::Id friendOfAll = m_service->addUser("Вера");
        m_service->with([&](standin::World &world) {
            world.user(m_people[1]).avatar = world.files->add({"avatar.png", "image/png", standin::badge(3, 160)}, "avatars").path;
            world.user(m_people[1]).username = "boris";
        });
        for (const standin::Id person : m_people)
            m_service->write(friendOfAll, m_service->personalChat(person, friendOfAll), "привет");
        m_service->on("GET", "/chats/unread-count").from(m_people[1]).answer(200, QByteArray(R"({"unread": 1500})"));
        open(3, [](Preferences &preferences) {
            QString accounts = preferences.getString("accounts.v1").value();
            accounts.replace("\"slot\":2", "\"notifications_off\":true,\"slot\":2");
            preferences.setString("accounts.v1", accounts);
        });
        QVERIFY(isHome(0));
        if (!isDark)
            m_kolta->program.window().resize(380, 500);
        dress(isDark, locale);
        driver().picture("accounts-dot-" + name);
        driver().click("settingsButton");
        driver().item("account2");
        pass(400);
        driver().picture("accounts-rows-" + name);
        driver().press(Qt::Key_Escape);
        driver().click("settingsButton", Qt::RightButton);
        driver().item("account2");
        QVERIFY(!driver().find("account0") && !driver().find("addAccount"));
        pass(400);
        driver().picture("accounts-quick-" + name);
    }

    void anAccountIsAddedAndLeft()
    {
        open(1);
        QVERIFY(isHome(0));
        driver().click("settingsButton");
        driver().item("addAccount");
        QVERIFY(!driver().find("account0"));                // it needs no list
        driver().picture("accounts-one");
        driver().press(Qt::Key_Escape);
        driver().click("settingsButton", Qt::RightButton);
        driver().click("addAccount");
        driver().item("loginField");
        driver().picture("accounts-sign-in");
        driver().click("backToAccount");
        QVERIFY(isHome(0));

        driver().click("settingsButton");
        driver().click("addAccount");
        driver().item("loginField");
        driver().press(Qt::Key_Escape);
        QVERIFY(isHome(0));

        driver().click("settingsButton");
        driver().click("addAccount");
        driver().item("loginField");
        driver().type("boris@example.org");
        driver().press(Qt::Key_Return);
        driver().type("password");
        driver().press(Qt::Key_Return);
        QVERIFY(isHome(1));
        driver().click("settingsButton");
        driver().click("account0");
        QVERIFY(isHome(0));
        ChatList &list = all().chat.list();
        QVERIFY(waitUntil([&] { return list.selfChat() != nullptr; }));
        driver().click("settingsButton");
        driver().click("settingsMenuButton");
        driver().item("logOut");
        m_service->on("POST", "**").delay(200);
        all().chat.sender().sendMessage(list.selfChat()->id, "пока", {});       // arrives by itself: nothing to ask
        driver().click("logOut");
        QVERIFY(isHome(1));
        driver().click("settingsButton");
        driver().click("settingsMenuButton");
        driver().click("logOut");
        driver().item("loginField");
        QVERIFY(!driver().find("backToAccount"));
    }

    void nothingUnsentIsLostWithoutAQuestion_data()
    {
        QTest::addColumn<QString>("unsent");
        for (const char *unsent : {"text", "photo", "story", "deletion", "deletion that can be undone", "withdrawal", "withdrawal from the outbox"})
            QTest::newRow(unsent) << unsent;
    }
    void nothingUnsentIsLostWithoutAQuestion()
    {
        QFETCH(QString, unsent);
        const standin::Id chat = m_service->personalChat(m_people[0], m_people[1]);
        const standin::Id message = m_service->write(m_people[0], chat, "Good morning!");
        const QTemporaryDir folder;
        const QString photo = folder.filePath("a.png");
        QVERIFY(QImage::fromData(standin::picture(4, 90, 160)).save(photo));
        open(1);
        QVERIFY(isHome(0));
        QVERIFY(waitUntil([&] { return all().chat.sender().isOutboxOpen(); }));
        m_service->on("POST", "**").answer(503);
        m_service->on("DELETE", "**").answer(503);
        if (unsent == "text")
            all().chat.sender().sendMessage(chat, "Good night!", {});
        else if (unsent == "photo")
            all().chat.uploads().sendMediaInBubble({.chatId = chat, .filePath = photo, .attachmentType = "image", .fileName = "a.png"});
        else if (unsent == "story")
            resultOf(all().stories.uploads.enqueue({.path = photo}));
        else if (unsent == "deletion")
            resultOf(all().chat.actions().deleteMessage(chat, message, true));
        else if (unsent == "deletion that can be undone")
            all().chat.actions().beforeLeaving(this, [=, this] { all().chat.actions().deleteMessage(chat, message, true); });
        else
            withdrawOnItsWay(chat, unsent != "withdrawal");
        driver().click("settingsButton");
        driver().click("settingsMenuButton");
        driver().click("logOut");
        driver().click("cancelButton");
        QVERIFY(isHome(0));
        driver().click("settingsMenuButton");
        driver().click("logOut");
        driver().item("confirmButton");
        pass(400);
        driver().picture("accounts-unsent-" + unsent);
        driver().click("confirmButton");
        driver().item("loginField");
    }

    // Nobody leaves it before the service has answered, or it would stay.
    void aDeletedAccountLeavesTheMachine()
    {
        open(2);
        QVERIFY(isHome(0));
        standin::Rule &deletion = m_service->on("DELETE", "/user/account").answer(200).hold();      // nor does it say so otherwise
        all().logout.deleteAccountAndEndSession();
        QTRY_COMPARE(deletion.waiting(), 1);
        QCOMPARE(resultOf(all().switcher.switchTo(1)), AccountSwitchOutcome::busy);
        deletion.release();
        QVERIFY(isHome(1));
        QCOMPARE(all().accounts.accounts().size(), 1);
    }

    // A click on a notification takes the user away from whatever is open.
    void nothingOfTheOneBeforeStaysOpen()
    {
        const standin::Id other = m_service->addUser("Вера");
        const standin::Id chat = m_service->personalChat(m_people[0], other);
        m_service->write(other, chat, "привет");
        open(2);
        driver().click(QString("chat%1").arg(chat));
        driver().item("composerInput");
        engineObject<Navigator>(engine())->showPopup("ForwardDialog");
        engineObject<AppToast>(engine())->show("Сообщение удалено", {.action = "Отменить", .duration = std::chrono::hours(1)});
        driver().item("recipientPicker");
        all().switcher.switchTo(1, true);
        QVERIFY(isHome(1));
        pass(50);
        for (const char *name : {"recipientPicker", "composerInput", "toastAction"})
            QVERIFY2(!driver().find(name), name);
        QVERIFY(!driver().find(QString("chat%1").arg(chat)));
    }

    void anotherAccountsNotificationLeadsToItsChat()
    {
        const standin::Id other = m_service->addUser("Вера");
        const standin::Id chat = m_service->personalChat(m_people[1], other);
        const standin::Id message = m_service->write(other, chat, "привет");
        open(2);
        QVERIFY(isHome(0));
        QVERIFY(waitUntil([&] { return bool(m_kolta->machine.notifier.onClick); }));
        m_kolta->machine.notifier.onClick(QString("%1|%2|%3").arg(chat).arg(message).arg(m_people[1]));
        QVERIFY(isHome(1));
        QCOMPARE(driver().item("chatScreen").property("record").value<ChatPtr>()->id, chat);
    }

    void aRefusedSwitchLeavesTheSettingsOpen()
    {
        m_service->setCapabilities({});
        open(2);
        QVERIFY(isHome(0));
        ChatList &list = all().chat.list();
        QVERIFY(waitUntil([&] { return list.selfChat() != nullptr; }));
        standin::Rule &slow = m_service->on("POST", "/chats/*/messages").once().hold();
        all().chat.sender().sendMessage(list.selfChat()->id, "привет", {});
        driver().click("settingsButton");
        driver().click("account1");
        QCOMPARE(driver().item("toastText").property("text").toString(), "Дождитесь окончания отправки и попробуйте ещё раз");
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        slow.release();
        QVERIFY(waitUntil([&] { return !all().switcher.blocker(); }));
        driver().click("account1");
        QVERIFY(isHome(1));
    }

    void storiesOnTheirWayStayWithTheirAuthor_data()
    {
        QTest::addColumn<bool>("signsOut");
        QTest::newRow("switch") << false;
        QTest::newRow("sign-out") << true;
    }

    // One goes up, one waits, and the camera is open for a third.
    void storiesOnTheirWayStayWithTheirAuthor()
    {
        QFETCH(bool, signsOut);
        open(2);
        QVERIFY(isHome(0));
        const QTemporaryDir folder;
        const QString photo = folder.filePath("a.png");
        QVERIFY(QImage::fromData(standin::picture(4, 90, 160)).save(photo));
        StoriesUploadProvider &uploads = all().stories.uploads;
        standin::Rule &slow = m_service->on("POST", "/stories").once().hold();
        resultOf(uploads.enqueue({.path = photo}));
        QTRY_COMPARE(slow.waiting(), 1);
        resultOf(uploads.enqueue({.path = photo}));
        QCOMPARE(resultOf(all().switcher.switchTo(1)), AccountSwitchOutcome::sending);
        ScriptedCameras &cameras = m_kolta->machine.cameras;
        cameras.cameras = {ScriptedCameras::back()};
        driver().click("storiesButton");
        QMetaObject::invokeMethod(driver().item("storyStrip").property("stories").value<QObject *>(), "newStoryWanted");
        driver().item("livePicture");

        if (signsOut)
            resultOf(all().logout.performFullLogout());
        else
            resultOf(all().switcher.switchTo(1, true));
        QVERIFY(isHome(1));
        QTRY_VERIFY(!driver().find("storyCapture") && cameras.done.last() == "close back");
        slow.release();
        QTRY_VERIFY(!uploads.hasActiveUpload());
        QVERIFY(uploads.tasks().isEmpty() && !all().stories.feed.ownGroup() && !driver().find("toastText"));
        QCOMPARE(m_service->requests("POST", "/stories").size(), 1);
        if (signsOut)
            return;
        QCOMPARE(resultOf(all().switcher.switchTo(0)), AccountSwitchOutcome::done);
        QTRY_VERIFY(uploads.tasks().size() == 2 && !uploads.hasActiveUpload());
        resultOf(all().stories.feed.refresh());
        QCOMPARE(all().stories.feed.ownGroup().value_or(StoryGroup()).stories.size(), 2);
    }

    // A count may come between the press and the release.
    void whatArrivesTakesNoClickAway()
    {
        open(2);
        QVERIFY(isHome(0));
        const standin::Id other = m_service->addUser("Вера");
        m_service->write(other, m_service->personalChat(m_people[1], other), "привет");
        standin::Rule &counting = m_service->on("GET", "/chats/unread-count").hold();
        driver().click("settingsButton");
        const QQuickItem &row = driver().item("account1");
        QVERIFY(waitUntil([&] { return counting.waiting() == 1; }));
        pass(200);
        const QPoint middle = row.mapToScene(QPointF(row.width() / 2, row.height() / 2)).toPoint();
        QTest::mousePress(&m_kolta->program.window(), Qt::LeftButton, {}, middle);
        counting.release();
        QVERIFY(waitUntil([&] { return all().unread.count(1) == 1; }));
        pass(50);
        QTest::mouseRelease(&m_kolta->program.window(), Qt::LeftButton, {}, middle);
        QVERIFY(isHome(1));
    }

    // The PIN goes with the session; until its chats are gone, they stay covered.
    void aLockedSessionEndsUnseen()
    {
        open(1);
        QVERIFY(isHome(0));
        resultOf(all().security.setPin("1234"));
        all().security.lock();
        driver().item("pinTitle");
        bool wasSeen = false;
        connect(&all().chat, &ChatProvider::changed, this, [&] { wasSeen |= !driver().find("pinTitle") && driver().find("sidebar"); });
        connect(&all().security, &SecurityProvider::changed, this, [&] { wasSeen |= !driver().find("pinTitle"); });
        resultOf(all().logout.endExpiredSession());
        driver().item("loginField");
        QVERIFY(!wasSeen);
        QVERIFY(!driver().find("pinTitle"));
    }
};

QTEST_MAIN(AccountsTest)
#include "accounts_test.moc"
