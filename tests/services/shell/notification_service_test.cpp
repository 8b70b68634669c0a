/*
 * Checks what NotificationService puts on screen for a push, which signals it raises, and what a
 * click or a read chat does afterwards. Each case builds a Scene with two remembered accounts,
 * slot 0 active, and scripted notifier, push port and media cache. Pushes go in as string maps;
 * the notifier's onScreen list and the told log are compared at the end. Cases change the
 * service's questions, the active account or the stored preferences to steer the decision.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "kit/test_media.h"
#include "services/account/account_prefs.h"
#include "services/shell/notification_service.h"
#include "utils/background.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// What of a push people get to see, and where a click leads.
class NotificationServiceTest : public QObject
{
    Q_OBJECT

    struct Scene
    {
        // Slots 0 and 1 get the users 1000 and 1001, so a push with recipient_id 1001 is for the
        // account that isn't active. Slot 0 is made active again before the service starts.
        Scene()
        {
            for (int slot = 0; slot < 2; ++slot) {
                accounts.setActive(slot);
                accounts.remember(1000 + slot, slot == 0 ? u"Анна"_s : u"Работа"_s, {}, {}, {});
            }
            accounts.setActive(0);
            // Message ids are optional; "-" in the log marks a missing one. The lambda is captured
            // by copy below because the connections outlive this constructor.
            const auto id = [](auto value) { return value ? QString::number(*value) : u"-"_s; };
            // Scene is no QObject itself; as a nested struct it finds connect through the
            // enclosing test class, and the service serves as context object.
            connect(&service, &NotificationService::chatClicked, &service, [=, this](qint64 chat, auto message) { told << u"open %1 %2"_s.arg(chat).arg(id(message)); });
            connect(&service, &NotificationService::messagePushed, &service, [=, this](qint64 chat, auto message) { told << u"count %1 %2"_s.arg(chat).arg(id(message)); });
            connect(&service, &NotificationService::reactionPushed, &service, [this](qint64 chat, qint64 message) { told << u"heart %1 %2"_s.arg(chat).arg(message); });
            connect(&service, &NotificationService::contactClicked, &service, [this](qint64 user) { told << u"contact %1"_s.arg(user); });
            connect(&service, &NotificationService::callClicked, &service, [this] { told << u"call"_s; });
            // Runs the continuation at once, as if the switch had succeeded, so what the click was
            // meant to open is logged right after "switch".
            connect(&service, &NotificationService::otherAccountClicked, &service, [this](int slot, const auto &then) { told << u"switch %1"_s.arg(slot); then(); });
            connect(&service, &NotificationService::otherAccountPushed, &service, [this](int slot) { told << u"incoming %1"_s.arg(slot); });
            resultOf(service.init());
        }
        // isCounted is true for a push whose message was already counted by way of the socket.
        void receive(const QHash<QString, QString> &data, bool isCounted = false)
        {
            PushMessage push;
            push.data = data;
            push.isCounted = isCounted;
            resultOf(service.receive(push));
        }
        // Joins the notifications in the order of onScreen, so comparing the text also checks the
        // order and that nothing else is there.
        QString shown() const
        {
            QStringList all;
            for (const DesktopNotification &notification : notifier.onScreen)
                all << notification.title + u": "_s + notification.body;
            return all.join(u"; "_s);
        }

        QTemporaryDir home;
        Preferences preferences{home.filePath("preferences.json")};
        AccountRegistry accounts{preferences};
        ScriptedNotifier notifier;
        ScriptedPushPort port;
        ScriptedMediaCache media;
        // Must stay below the members it is given, since members are built in order of
        // declaration. The answers let everything through: all messages wanted, nothing locked or
        // hidden, window seen. A case replaces just the answer it is about.
        NotificationService service{{notifier, port, media, accounts, preferences, home.path()},
                                    {.notificationMode = [] { return NotificationMode::All; },
                                     .isContactChat = [](qint64) { return true; },
                                     .isNotifyReactions = [] { return true; },
                                     .isSoundEnabled = [] { return true; },
                                     .chatTitleFor = [](qint64, const QString &) { return QString(); },
                                     .isAppLocked = [] { return false; },
                                     .isChatPinLocked = [](qint64) { return false; },
                                     .isChatHidden = [](qint64) { return false; },
                                     .isWindowSeen = [] { return true; }}};
        QStringList told;
    };

    using Data = QHash<QString, QString>;
    // Numbers are texts here, as in a push. It is const and shared by the cases, which copy it
    // before changing anything.
    const Data m_message{{"type", "message"}, {"chat_id", "42"}, {"message_id", "7"}, {"title", "Борис"}, {"body", "привет"}};

private slots:
    // Each row holds a function that alters the scene or the push just before it is received, then
    // the expected screen and log. The two are separate because a message may be counted without
    // being shown.
    void decides_data()
    {
        QTest::addColumn<std::function<void(Scene &, Data &)>>("change");
        QTest::addColumn<QString>("shown");
        QTest::addColumn<QStringList>("told");
        const auto row = [](const char *name, const QString &shown, const QStringList &told, std::function<void(Scene &, Data &)> change) {
            QTest::newRow(name) << std::move(change) << shown << told;
        };
        const QStringList counted{u"count 42 7"_s};
        const QString whole = u"Борис: привет"_s, hidden = u"KOLTA: Новое сообщение"_s;
        row("a message", whole, counted, [](Scene &, Data &) {});
        // The reader has the chat before them: neither shown nor counted.
        row("open", {}, {}, [](Scene &scene, Data &) { scene.service.activeChatId = 42; });
        // An open chat silences its messages only while the window is seen.
        row("open in a hidden window", whole, counted, [](Scene &scene, Data &) {
            scene.service.activeChatId = 42;
            scene.service.questions.isWindowSeen = [] { return false; };
        });
        row("locked", hidden, counted, [](Scene &scene, Data &) { scene.service.questions.isAppLocked = [] { return true; }; });
        // Answers for chat 42 alone, so the row also proves that the push's chat id is what gets
        // asked about.
        row("a locked chat", hidden, counted, [](Scene &scene, Data &) { scene.service.questions.isChatPinLocked = [](qint64 id) { return id == 42; }; });
        // The mode silences the screen only; the unread count still goes up.
        row("off", {}, counted, [](Scene &scene, Data &) { scene.service.questions.notificationMode = [] { return NotificationMode::Off; }; });
        const auto onlyContacts = [](Scene &scene) {
            scene.service.questions.notificationMode = [] { return NotificationMode::Contacts; };
            scene.service.questions.isContactChat = [](qint64) { return false; };
        };
        row("a stranger", {}, counted, [=](Scene &scene, Data &) { onlyContacts(scene); });
        // Without a chat id there is nobody to look up, so the filter lets the message through
        // although isContactChat would say no. Nothing is counted either, as a count belongs to a
        // chat.
        row("no chat, contacts only", whole, {}, [=](Scene &scene, Data &data) { onlyContacts(scene), data.remove("chat_id"); });
        row("nothing to say", {}, counted, [](Scene &, Data &data) { data.remove("title"), data.remove("body"); });
        // The signal is still raised, so only the notification depends on the setting.
        row("a silenced reaction", {}, {u"heart 42 7"_s}, [](Scene &scene, Data &data) {
            data["type"] = "reaction";
            scene.service.questions.isNotifyReactions = [] { return false; };
        });
        row("an update", {}, {}, [](Scene &, Data &data) { data["type"] = "update_available"; });
        // Shown even though notifications are off, unlike the messages above.
        row("a contact", u"KOLTA: Вера теперь в KOLTA!"_s, {}, [](Scene &scene, Data &data) {
            data = {{"type", "contact_joined"}, {"user_name", u"Вера"_s}, {"user_id", "5"}};
            scene.service.questions.notificationMode = [] { return NotificationMode::Off; };
        });
        const auto toOther = [](Data &data) { data["recipient_id"] = "1001"; };
        // The title names the receiving account, and only the slot is told: chat 42 belongs to the
        // other account and must not be counted in the active one.
        row("for another account", u"Борис → Работа: привет"_s, {u"incoming 1"_s}, [=](Scene &, Data &data) { toOther(data); });
        // The PIN is looked up in the receiving account's own preferences. The active account is
        // unlocked here, yet the text stays hidden.
        row("for another account with a PIN", u"KOLTA → Работа: Новое сообщение"_s, {u"incoming 1"_s}, [=](Scene &scene, Data &data) {
            toOther(data);
            AccountPrefs(scene.preferences, AccountScope(1)).setBool("pin_enabled", true);
        });
        // "?" is no list of chats. Not knowing which ones are locked, the service hides the text
        // as if this one were.
        row("its settings can't be read", u"KOLTA → Работа: Новое сообщение"_s, {u"incoming 1"_s}, [=](Scene &scene, Data &data) {
            toOther(data);
            AccountPrefs(scene.preferences, AccountScope(1)).setString("locked_chat_ids", "?");
        });
        row("a call for another account", {}, {}, [=](Scene &, Data &data) { toOther(data), data["type"] = "call"; });
        // 300,000 letters are cut to 500 and an ellipsis is added.
        row("an endless text", u"Борис: "_s + QString(500, u'a') + u'…', counted, [](Scene &, Data &data) { data["body"] = QString(300'000, u'a'); });
        // 77 matches neither 1000 nor 1001, so the push is handled as one for the active account.
        row("for nobody known", whole, counted, [](Scene &, Data &data) { data["recipient_id"] = "77"; });
    }
    void decides()
    {
        QFETCH(std::function<void(Scene &, Data &)>, change);
        Scene scene;
        Data data = m_message;
        change(scene, data);
        scene.receive(data);
        QTEST(scene.shown(), "shown");
        QTEST(scene.told, "told");
    }

    void tellsWhoCalls_data()
    {
        QTest::addColumn<std::function<void(Scene &)>>("change");
        QTest::addColumn<QString>("shown");
        const auto row = [](const char *name, const QString &shown, std::function<void(Scene &)> change) { QTest::newRow(name) << std::move(change) << shown; };
        row("a call", u"Борис: звонит"_s, [](Scene &) {});
        row("a locked chat", u"KOLTA: звонит"_s, [](Scene &scene) { scene.service.questions.isChatPinLocked = [](qint64 id) { return id == 42; }; });
        row("off", {}, [](Scene &scene) { scene.service.questions.notificationMode = [] { return NotificationMode::Off; }; });
    }
    void tellsWhoCalls()
    {
        QFETCH(std::function<void(Scene &)>, change);
        Scene scene;
        change(scene);
        // The chat id decides whether the caller's name may be seen; the name gives way to KOLTA
        // when that chat is locked.
        resultOf(scene.service.showCall({.title = u"Борис"_s, .body = u"звонит"_s}, 42, {}));
        resultOf(scene.service.cancelAll());                    // all messages were read
        QTEST(scene.shown(), "shown");
        // With notifications off there is no call to click, so the rest applies to the other two
        // rows.
        if (scene.notifier.onScreen.isEmpty())
            return;
        scene.notifier.click(scene.notifier.onScreen[0].id);
        QCOMPARE(scene.told, QStringList{u"call"_s});
        resultOf(scene.service.tellSessionEnded(u"Вера"_s, u"вышла"_s));
        scene.service.questions.notificationMode = [] { return NotificationMode::Contacts; };
        scene.service.questions.isContactChat = [](qint64) { return false; };
        resultOf(scene.service.showCall({.title = u"Борис"_s, .body = u"звонит"_s}, {}, {}));      // a contact with whom there is no chat yet
        // One notice of the ended session and one call: the earlier call's notification isn't left
        // beside the new one.
        QCOMPARE(scene.notifier.onScreen.size(), 2);
        resultOf(scene.service.cancelCall());
        QCOMPARE(scene.shown(), u"KOLTA → Вера: вышла"_s);
    }

    // The cache delivers a file named .png that holds plain text. Its content decides, so the
    // notification gets no picture path.
    void handsOnNoFileThatItCannotRead()
    {
        Scene scene;
        QFile file(scene.home.filePath("face.png"));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("no picture") > 0);
        file.close();
        scene.media.files = {{"https://example.org/face.png", file.fileName()}};
        Data data = m_message;
        data["avatar_url"] = "https://example.org/face.png";
        scene.receive(data);
        QCOMPARE(scene.media.asked.size(), 1);
        QVERIFY(scene.notifier.onScreen.value(0).picture.isEmpty());
    }

    void aMessageDoesNotWaitForItsPicture()
    {
        ManualClock clock;
        Scene scene;
        scene.media.delay = 60s;
        PushMessage push{.data = m_message};
        push.data["avatar_url"] = "https://example.org/face.png";
        // Not awaited with resultOf, since the receive can't finish until the clock moves, and
        // that happens below.
        inBackground(scene.service.receive(push));
        clock.advance(5s);
        QCOMPARE(scene.shown(), u"Борис: привет"_s);
        // Lets the delayed picture come due while the scene still exists.
        clock.advance(60s);
    }

    // Which may have been made to keep whoever reads it busy.
    void aMessageDoesNotWaitForAnEndlessPicture()
    {
        ManualClock clock;
        Scene scene;
        const QByteArray picture = scene.home.filePath("face.png").toUtf8();
        // Opening a named pipe for reading blocks until somebody writes, so reading this picture
        // never ends on its own.
        QCOMPARE(mkfifo(picture, 0600), 0);
        scene.media.files = {{"https://example.org/face.png", picture}};
        PushMessage push{.data = m_message};
        push.data["avatar_url"] = "https://example.org/face.png";
        inBackground(scene.service.receive(push));
        Data other = m_message;                             // nor do those of others
        other["chat_id"] = "43";
        other["title"] = "Вера";
        other["avatar_url"] = "https://example.org/other.png";
        scene.media.files.insert(other["avatar_url"], scene.home.filePath("nothing.png"));
        // Runs to its end without the clock moving, although the first picture is still being
        // read. Its own picture file doesn't exist, which doesn't hold it up either.
        scene.receive(other);
        QCOMPARE(scene.shown(), u"Вера: привет"_s);
        clock.advance(5s);
        QCOMPARE(scene.shown(), u"Вера: привет; Борис: привет"_s);
        int end = -1;                                       // it lets its reader go
        // A non-blocking open for writing fails while nobody has the pipe open for reading, so it
        // is tried until it succeeds. Closing that end gives the reader its end of file, and no
        // thread stays stuck.
        waitUntil([&] { return (end = open(picture, O_WRONLY | O_NONBLOCK)) >= 0; }, 5000);
        close(end);
    }

    void clicksLeadThere()
    {
        Scene scene;
        scene.receive(m_message);
        // A notification of the active account carries its chat's number as id.
        scene.notifier.click(42);
        Data other = m_message;
        other["recipient_id"] = "1001";
        scene.receive(other);
        // Chat 42 exists in both accounts. With the same id, one account's notification would take
        // the place of the other's.
        QVERIFY(scene.notifier.onScreen[0].id != 42);
        scene.told.clear();
        scene.notifier.click(scene.notifier.onScreen[0].id);
        QCOMPARE(scene.told, QStringList({"switch 1", "open 42 7"}));
        scene.told.clear();
        // A payload is chat, message and recipient, the last two optional. "null", "abc" and a
        // contact without a number lead nowhere, so seven payloads leave four entries. 1000 is the
        // active user, hence no switch.
        for (const char *payload : {"42|", "42", "null|7", "abc|7", "contact_joined:5", "contact_joined:", "42|7|1000"})
            scene.notifier.onClick(payload);
        QCOMPARE(scene.told, QStringList({"open 42 -", "open 42 -", "contact 5", "open 42 7"}));
    }

    void whatTheSocketBroughtCountsAndSoundsOnce()
    {
        Scene scene;
        // Already counted by the socket, so the push raises no signal and makes no sound; it is
        // still shown.
        scene.receive(m_message, true);
        QCOMPARE(scene.told, QStringList());
        QVERIFY(!scene.notifier.onScreen[0].hasSound);

        Data heart = m_message;
        heart["type"] = "reaction";
        scene.receive(heart, true);
        QCOMPARE(scene.notifier.onScreen.size(), 2);        // the message is still unread
        // A new reaction does sound, even when counted, while changing it below stays silent.
        QVERIFY(scene.notifier.onScreen[1].hasSound);
        heart["body"] = "❤️";                               // in place of another one
        PushMessage changed{.data = heart, .isCounted = true};
        resultOf(scene.service.change(changed));
        QCOMPARE(scene.notifier.onScreen[1].body, "❤️");
        QVERIFY(!scene.notifier.onScreen[1].hasSound);
        changed.data.remove("body");                        // it was taken back
        resultOf(scene.service.change(changed));
        QCOMPARE(scene.shown(), u"Борис: привет"_s);
        scene.receive(heart, true);
        // Reading the chat takes away its message and its reaction together.
        resultOf(scene.service.cancelForChat(42));
        QCOMPARE(scene.shown(), QString());
    }

    // For the other account there is one notification with a number. A rise replaces it, a fall to
    // zero removes it, and a smaller fall leaves it alone: going from 5 to 4 still shows 5.
    void anotherAccountsMessagesAreToldByTheirNumber()
    {
        Scene scene;
        const auto tell = [&scene](int before, int now) { resultOf(scene.service.tellUnread(1, before, now, u"Непрочитанных: %1"_s.arg(now))); };
        tell(0, 2);
        tell(2, 5);
        tell(5, 4);                                         // some were read elsewhere
        QCOMPARE(scene.shown(), u"KOLTA → Работа: Непрочитанных: 5"_s);
        tell(4, 0);
        QCOMPARE(scene.shown(), QString());
        AccountPrefs(scene.preferences, AccountScope(1)).setBool("pin_enabled", true);
        tell(0, 1);
        QCOMPARE(scene.shown(), u"KOLTA → Работа: Новое сообщение"_s);
        scene.notifier.click(scene.notifier.onScreen[0].id);
        // There is no chat to open, so the click only switches accounts.
        QCOMPARE(scene.told, QStringList("switch 1"));
        tell(1, 2);
        scene.accounts.setActive(1);
        // The number names no chat, so reading any chat in its account removes it once that
        // account is active.
        resultOf(scene.service.cancelForChat(42));
        QCOMPARE(scene.shown(), QString());
        scene.accounts.setActive(0);
        tell(2, 3);
        scene.accounts.setActive(1);
        resultOf(scene.service.cancelUnread());
        QCOMPARE(scene.shown(), QString());
    }

    // Reading affects the active account only. The first push has the same chat number 42 but is
    // for account 1, so it outlasts both cancelForChat and cancelAll until that account is active.
    void readingTakesThemAway()
    {
        Scene scene;
        Data other = m_message;
        other["recipient_id"] = "1001";
        scene.receive(other);
        scene.receive(m_message);
        Data third = m_message;
        third["chat_id"] = "43";
        scene.receive(third);
        resultOf(scene.service.cancelForChat(42));
        Data elsewhere = m_message;
        elsewhere.remove("chat_id");
        scene.receive(elsewhere);
        // Tries small numbers, including 0, which a notification without a chat might carry as its
        // id. The one for account 1, chat 43 and the one without a chat remain.
        for (qint64 chat = 0; chat < 10; ++chat)
            resultOf(scene.service.cancelForChat(chat));
        QCOMPARE(scene.notifier.onScreen.size(), 3);                    // what belongs to no chat isn't taken for one
        resultOf(scene.service.cancelAll());
        QCOMPARE(scene.shown(), u"Борис → Работа: привет"_s);
        scene.accounts.setActive(1);
        resultOf(scene.service.cancelForChat(42));
        QCOMPARE(scene.shown(), QString());
    }

    // The same opened push may be reported twice; its id tells the service that the click was
    // already followed.
    void aClickIsFollowedOnce()
    {
        Scene scene;
        PushMessage push{.data = m_message, .id = "x1"};
        scene.port.onOpened(push);
        scene.port.onOpened(push);
        QCOMPARE(scene.told, QStringList("open 42 7"));
    }
};

QTEST_GUILESS_MAIN(NotificationServiceTest)
#include "notification_service_test.moc"
