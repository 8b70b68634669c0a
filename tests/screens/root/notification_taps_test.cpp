#include "kit/waiting.h"
#include "kit/window/composing_hand.h"
#include "kit/window/program_window.h"
#include "kit/window/signed_in_machine.h"
#include "providers/account/auth_provider.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/stories/viewer/story_viewing.h"
#include "service/domains/stories.h"
#include "services/shell/notification_service.h"
#include "theme/motion.h"
#include "widgets/pages/navigator.h"

// Where clicks on notifications lead.
class NotificationTapsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_group = 0;
    std::unique_ptr<ProgramWindow> m_kolta;

    SessionProviders &all() { return *engineObject<SessionProviders>(qmlEngine(&m_kolta->program.window())); }
    void open()
    {
        m_kolta.reset();
        m_kolta = std::make_unique<ProgramWindow>(m_service->origin(), signedInMachine(*m_service, {m_anna, m_boris}));
        m_kolta->driver.item(QString("chat%1").arg(m_group));
    }
    void tap(const QString &payload) { m_kolta->machine.notifier.onClick(payload); }
    void tap(standin::Id chat, standin::Id user) { tap(QString("%1||%2").arg(chat).arg(user)); }
    bool isOpen(standin::Id chat, standin::Id user)
    {
        return waitUntil([&] {
            return m_kolta->driver.find("chatScreen") && all().chat.session().activeChatId == chat && all().auth.user()->id == user;
        });
    }

    // Also of a chat that isn't open any more.
    QString textOf(standin::Id chat)
    {
        const ChatScreenItem *screen = engineObject<OpenScreens>(qmlEngine(&m_kolta->program.window()))->newestOf(chat);
        return screen ? screen->composer()->text() : all().chat.memory().getDraft(chat).text;
    }

private slots:
    void initTestCase() { Motion::setSlowness(0); }
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Анна");
        m_boris = m_service->addUser("Борис");
        m_vera = m_service->addUser("Вера");
        m_group = m_service->group("Соседи", m_vera, {m_anna, m_boris});
        open();
    }
    void cleanup()
    {
        m_kolta.reset();
        m_service.reset();
    }

    // Both are told of the same message, and both notifications are clicked, one right after the other.
    void bothAccountsAreInTheChat()
    {
        tap(m_group, m_anna);
        QVERIFY(isOpen(m_group, m_anna));
        tap(m_group, m_boris);
        QVERIFY(isOpen(m_group, m_boris));
    }

    // After a break its chat needn't be loaded.
    void aReactionToWhatIsOnlyStoredIsTold()
    {
        const standin::Id mine = m_service->write(m_anna, m_group, "Ключ у меня");
        MessageStore &messages = all().chat.messages();
        QVERIFY(waitUntil([&] { return messages.findLoadedMessage(m_group, mine) != nullptr; }));
        messages.updateMessageInBothCaches(m_group, mine, [this](Message message) {
            message.reactions = {Reaction{.emoji = "👍", .userId = m_vera}};
            return message;
        });
        messages.forgetMessage(m_group, mine);
        emit all().chat.ownMessageReaction(mine, m_vera);
        QTRY_COMPARE(m_kolta->machine.notifier.onScreen.size(), 1);
    }

    void aClickLeadsToItsMessage()
    {
        const standin::Id asked = m_service->write(m_vera, m_group, "У кого ключ от подвала?");
        for (int i = 0; i < 25; ++i)
            m_service->write(m_vera, m_group, QString("Сообщение %1").arg(i));
        tap(QString("%1|%2").arg(m_group).arg(asked));
        QVERIFY(isOpen(m_group, m_anna));
        QVERIFY(waitUntil([&] { return m_kolta->driver.find(QString("bubble%1").arg(asked)) != nullptr; }));
    }

    void aClickLeadsThereInTheOpenChatToo()
    {
        const standin::Id asked = m_service->write(m_vera, m_group, "У кого ключ от подвала?");
        for (int i = 0; i < 60; ++i)
            m_service->write(m_vera, m_group, QString("Сообщение %1").arg(i));
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        pass(700);                                          // the list has come
        QVERIFY(!m_kolta->driver.find(QString("bubble%1").arg(asked)));
        tap(QString("%1|%2").arg(m_group).arg(asked));
        QVERIFY(waitUntil([&] { return m_kolta->driver.find(QString("bubble%1").arg(asked)) != nullptr; }));
    }

    void theLatestClickCounts()
    {
        const standin::Id other = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, other, "Ты где?");
        m_kolta->driver.item(QString("chat%1").arg(other));
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        tap(other, m_anna);
        tap(m_group, m_anna);                               // it is open already
        pass(1000);
        QVERIFY(isOpen(m_group, m_anna));
    }

    // Its messages take their time. Until they are there the field of another chat is still open.
    void whatIsTypedAfterAClickIsForItsChat()
    {
        const standin::Id other = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, other, "Ты где?");
        m_kolta->driver.item(QString("chat%1").arg(other));
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        m_kolta->driver.click("composerInput");
        m_kolta->driver.type("Соседям");

        standin::Rule &slow = m_service->on("GET", "/chats/*/messages").hold();
        tap(other, m_anna);
        m_kolta->driver.type("Уже бегуу");
        m_kolta->driver.press(Qt::Key_Backspace);
        m_kolta->driver.press(Qt::Key_Return);
        m_kolta->driver.press(Qt::Key_Escape);
        ComposingHand hand;
        hand.compose("Жди");
        QCOMPARE(textOf(m_group), "Соседям");
        QVERIFY(isOpen(other, m_anna));
        QCOMPARE(textOf(other), "Уже бегу\nЖди");
        m_kolta->driver.press(Qt::Key_Backspace);           // the field has the keyboard
        QCOMPARE(textOf(other), "Уже бегу\nЖд");
        slow.release();

        tap(m_group, m_anna);                               // and another one before it is there
        m_kolta->driver.type("!");
        tap(other, m_anna);
        m_kolta->driver.type("и");
        QCOMPARE(textOf(other), "Уже бегу\nЖди");
        pass(1000);
        tap(m_group, m_anna);
        QVERIFY(isOpen(m_group, m_anna));
        QCOMPARE(textOf(m_group), "Соседям!");
    }

    void whatIsTypedForAChatThatIsGoneStaysHere()
    {
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        m_service->on("GET", "/chats").hold();
        tap(999999, m_anna);
        m_kolta->driver.type("Ау");
        QCOMPARE(textOf(m_group), "");
        QTRY_COMPARE(textOf(m_group), "Ау");
        m_kolta->driver.type("!");
        QCOMPARE(textOf(m_group), "Ау!");
    }

    void whatIsTypedGoesToTheOtherAccount()
    {
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        tap(m_group, m_boris);
        m_kolta->driver.type("Это ");
        QTRY_COMPARE(all().auth.user()->id, m_boris);
        m_kolta->driver.type("Борис");
        QVERIFY(isOpen(m_group, m_boris));
        QCOMPARE(textOf(m_group), "Это Борис");
    }

    // Also when it opens below the program's lock.
    void theLockLeadsToTheClickedChat()
    {
        const standin::Id other = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, other, "Ты где?");
        m_kolta->driver.item(QString("chat%1").arg(other));
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        m_kolta->driver.click("composerInput");
        resultOf(all().security.setPin("1234"));
        all().security.lock();
        m_kolta->driver.item("pinTitle");
        tap(other, m_anna);
        pass(1000);
        m_kolta->driver.type("1234");
        QTRY_VERIFY(!m_kolta->driver.find("pinTitle"));
        m_kolta->driver.type("Иду");
        QCOMPARE(textOf(other), "Иду");
    }

    // Who clicks the notification of a chat with a PIN may type that at once.
    void noPinIsWrittenIntoAMessage()
    {
        const standin::Id other = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, other, "Ты где?");
        m_kolta->driver.item(QString("chat%1").arg(other));
        resultOf(all().security.setChatPin(other, "1234"));
        all().security.lockChatSession(other);
        tap(other, m_anna);
        m_kolta->driver.type("1234");
        QTRY_VERIFY(!all().security.isChatLocked(other));
        QCOMPARE(textOf(other), "");
    }

    // What is recorded, or about to be sent, waits below the other chat.
    void aClickTakesNothingAway_data()
    {
        QTest::addColumn<bool>("isRecording");
        QTest::newRow("a recording") << true;
        QTest::newRow("a file with its caption") << false;
    }
    void aClickTakesNothingAway()
    {
        QFETCH(bool, isRecording);
        const standin::Id other = m_service->personalChat(m_anna, m_vera);
        m_service->write(m_vera, other, "Ты где?");
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        QVERIFY(isOpen(m_group, m_anna));
        auto &screen = static_cast<ChatScreenItem &>(m_kolta->driver.item("chatScreen"));
        if (isRecording) {
            screen.voice()->beginHold();
            screen.voice()->recorder()->lock();
            QTRY_VERIFY(screen.voice()->recorder()->seconds() > 0);
        } else {
            const QString picture = m_kolta->machine.home.filePath("plan.png");
            QVERIFY(QImage(300, 200, QImage::Format_RGB32).save(picture));
            screen.fileDrop()->drop({QUrl::fromLocalFile(picture)});
            m_kolta->driver.item("captionInput");
            pass(300);
            m_kolta->driver.click("captionInput");
            m_kolta->driver.type("план");
        }
        tap(other, m_anna);
        QVERIFY(isOpen(other, m_anna));
        QTRY_VERIFY(!m_kolta->driver.find("captionInput"));
        m_kolta->driver.picture(isRecording ? "tap-over-recording" : "tap-over-preview");
        tap(m_group, m_boris);                              // another account would end it
        QTRY_COMPARE(m_kolta->driver.item("toastText").property("text").toString(),
                     "Отправьте или отмените начатое и откройте уведомление ещё раз");
        m_kolta->driver.click("chatBackButton");
        QVERIFY(isOpen(m_group, m_anna));
        if (isRecording)
            QTRY_VERIFY(screen.voice()->recorder()->isPreviewing());
        else
            QCOMPARE(m_kolta->driver.item("captionInput").property("text").toString(), "план");
    }

    void aClickLeavesTheAnswerToAStory()
    {
        m_service->makeContacts(m_anna, m_vera);
        standin::Story story;
        story.author = m_vera;
        story.type = "image";
        const auto publish = [&](standin::World &world) { return world.stories->publish(story, {"story.png", "image/png", "-"}); };
        emit all().notifications.storyClicked(m_vera, m_service->with(publish));
        settle();
        m_kolta->driver.click("storyReplyInput");
        m_kolta->driver.type("красиво");
        tap(m_group, m_anna);
        QVERIFY(isOpen(m_group, m_anna));
        m_kolta->driver.click("chatBackButton");
        pass(700);                                          // the chat has gone
        QCOMPARE(m_kolta->driver.item("storyViewer").findChild<StoryViewing *>()->reply()->property("text").toString(), "красиво");
    }

    void whatIsSentKeepsTheAccount()
    {
        m_service->setCapabilities({});                     // nothing is queued: the message is on its way
        open();
        standin::Rule &sending = m_service->on("POST", "/chats/*/messages").hold();
        m_kolta->driver.click(QString("chat%1").arg(m_group));
        m_kolta->driver.click("composerInput");
        m_kolta->driver.type("привет");
        m_kolta->driver.press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return sending.waiting() > 0; }));
        tap(m_group, m_boris);
        QTRY_COMPARE(m_kolta->driver.item("toastText").property("text").toString(),
                     "Дождитесь окончания отправки и откройте уведомление ещё раз");
        QCOMPARE(all().auth.user()->id, m_anna);
        sending.release();
    }

    // Nobody has written to them yet, so no list has that chat.
    void aPersonWhoJoined()
    {
        standin::Rule &trouble = m_service->on("POST", "/chats").answer(500);
        tap(QString("contact_joined:%1").arg(m_vera));
        QTRY_COMPARE(m_kolta->driver.item("toastText").property("text").toString(), "Не удалось открыть чат");
        trouble.remove();
        engineObject<Navigator>(qmlEngine(&m_kolta->program.window()))->showPopup("SearchPeopleDialog");
        m_kolta->driver.item("searchPeopleDialog");
        tap(QString("contact_joined:%1").arg(m_vera));
        QVERIFY(isOpen(m_service->personalChat(m_anna, m_vera), m_anna));
        QTRY_VERIFY(!m_kolta->driver.find("searchPeopleDialog"));
    }

    void aStoryThatTheFeedHasNotHeardOf()
    {
        m_service->makeContacts(m_anna, m_vera);
        m_service->events("story.created").hold();
        settle();
        standin::Story story;
        story.author = m_vera;
        story.type = "image";
        const auto publish = [&](standin::World &world) { return world.stories->publish(story, {"story.png", "image/png", "-"}); };
        m_service->with(publish);
        emit all().notifications.storyClicked(m_vera, m_service->with(publish));
        settle();
        QCOMPARE(m_kolta->driver.item("storyViewer").findChild<StoryViewing *>()->playback()->index(), 1);
    }

    void aChatThatIsGone()
    {
        tap(999999, m_anna);
        pass(500);
        QVERIFY(!m_kolta->driver.find("chatScreen"));
    }
};

QTEST_MAIN(NotificationTapsTest)
#include "notification_taps_test.moc"
