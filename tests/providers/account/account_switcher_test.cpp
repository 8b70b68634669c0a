/*
 * Runs a whole client against a local service and takes it through switching, adding, logging out,
 * expiring and deleting accounts. init() gives the service three people, and begin() puts the
 * first of them into slots 0, 1 and 2, starts the engine and clears the request record. Time moves
 * through m_time, so a task that needs an answer ends when wait() or passUntil() lets time pass,
 * while answerOf() reads refusals that come at once. The checks look at both ends: what the client
 * still holds (user, token, preferences, database) and which requests the service got, and from
 * whom.
 */
#include "database/database_service.h"
#include "kit/passing_time.h"
#include "kit/shared_machine.h"
#include "platform/player/scripted_player.h"
#include "providers/account/security_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/emoji/own_emoji_status.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "services/transport/arriving_films.h"
#include "services/transport/web_socket_service.h"
#include "services/voice/transcript_service.h"

using namespace std::chrono_literals;

// Going from one signed-in account to another, adding one, and going back.
class AccountSwitcherTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    // Pointers, so that init() can build all three anew for each test and cleanup() decides the
    // order in which they go.
    std::unique_ptr<PassingTime> m_time;
    std::unique_ptr<SharedMachine> m_machine;
    // The index is also the slot after begin(): m_people[1] sits in slot 1. People beyond those
    // signed in are known to the service alone.
    QList<standin::Id> m_people;

    using Outcome = AccountSwitchOutcome;

    // Slot 0 is the active one afterwards. A test that needs rules or messages in place during the
    // start has to set them up before this call.
    void begin(int people)
    {
        m_machine = std::make_unique<SharedMachine>(*m_service, m_people.first(people));
        m_time->watch(m_machine->client);
        m_time->resultOf(m_machine->client.engine->start());
        wait(m_machine->all.auth.checkAuth());
        // The start sends requests of its own. They get two seconds to go out before the record is
        // emptied, so that a later first() or size() speaks only of what the test did.
        m_time->pass(2s);
        m_service->forgetRequests();
    }

    // The limit counts the time that m_time passes. A task that hangs becomes an exception and
    // fails its test instead of blocking the whole run.
    template<typename T>
    T wait(QCoro::Task<T> task, milliseconds limit = 60s)
    {
        const Deferred<T> result;
        detail::forward(std::move(task), result);
        if (!m_time->passUntil([&] { return result.isReady(); }, limit))
            throw std::runtime_error("a task did not end in time");
        // A failure of the task is thrown again here, which aRefusedDeletionChangesNothing relies
        // on.
        return result.get();
    }

    // The person enters whichever slot is active at that moment, not one of their own. The result
    // is what login() answered.
    bool signIn(standin::Id person)
    {
        return wait(m_machine->all.auth.login(QString("user%1@example.org").arg(person), "password"));
    }

    // Of a request that needs no time, as it is refused.
    static Outcome answerOf(QCoro::Task<Outcome> task)
    {
        const Deferred<Outcome> result;
        detail::forward(std::move(task), result);
        // A task that hasn't ended was not refused, and no time is passed for it here. It counts
        // as done, so a comparison with busy or sending fails at once instead of waiting.
        return result.isReady() ? result.get() : Outcome::done;
    }

    int activeSlot() const { return m_machine->client.accounts.activeSlot(); }
    // An empty name stands for having no account to go back to.
    QString returnName() const
    {
        const auto account = m_machine->switcher.returnAccount();
        return account ? account->name : QString();
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_people = {m_service->addUser("Anna"), m_service->addUser("Boris"), m_service->addUser("Clara")};
    }
    void cleanup()
    {
        // The reverse of init(): the clock and the machine were both built on the service, so it
        // goes last.
        m_machine.reset();
        m_time.reset();
        m_service.reset();
    }

    // The three goodbyes must still carry the identity of the one who leaves. Sent after the
    // change, they would take the newcomer offline, hence the look at the user of each first
    // request.
    void theServiceHearsWhoLeaves()
    {
        begin(2);
        QCOMPARE(wait(m_machine->switcher.switchTo(1)), Outcome::done);
        QCOMPARE(m_machine->user(), m_people[1]);
        for (const char *path : {"/chats/unfocus", "/v2/sessions/disconnect", "/user/offline"}) {
            const auto requests = m_service->requests("POST", path);
            QVERIFY2(!requests.isEmpty() && requests.first().user == m_people[0], path);
        }
        // The socket follows in its own time after the switch has ended, so this is waited for and
        // not compared at once.
        QVERIFY(m_time->passUntil([&] { return m_service->channels(m_people[0]).isEmpty() && !m_service->channels(m_people[1]).isEmpty(); }));
    }

    // Both accounts may know a message 7. The text goes into the database of the active account,
    // must be unseen from slot 1, and is read from storage again on the way back, which takes a
    // moment.
    void eachHasItsOwnTranscripts()
    {
        begin(2);
        TranscriptService &transcripts = m_machine->all.transcripts;
        wait(transcripts.init());
        wait(m_machine->client.engine->database.upsertTranscript({.messageId = 7, .status = "done", .text = "of Anna"}));
        wait(m_machine->switcher.switchTo(1));
        QVERIFY(!transcripts.of(7).hasText());
        wait(m_machine->switcher.switchTo(0));
        QVERIFY(m_time->passUntil([&] { return transcripts.of(7).text == "of Anna"; }));
    }

    void whatIsInTheWayIsTold()
    {
        begin(2);
        AccountSwitcher &switcher = m_machine->switcher;
        // Going where one already is succeeds without leaving anything, and slot 2 is empty after
        // begin(2). Neither may tell the service that Anna went offline.
        QCOMPARE(wait(switcher.switchTo(0)), Outcome::done);
        QCOMPARE(wait(switcher.switchTo(2)), Outcome::unavailable);
        QVERIFY(m_service->requests("POST", "/user/offline").isEmpty());

        m_service->setCapabilities({});
        wait(m_machine->client.engine->learnCapabilities());
        const ChatPtr chat = m_machine->client.chats().list().selfChat();
        QVERIFY(chat);
        standin::Rule &sending = m_service->on("POST", "/chats/*/messages").once().hold();
        m_machine->client.chats().sender().sendMessage(chat->id, "hello", {});
        // The message blocks from the moment it is handed over, before its request has reached the
        // service. With true, as in a switch that is forced, it is no obstacle.
        QCOMPARE(switcher.blocker(), Outcome::sending);
        QVERIFY(!switcher.blocker(true));
        QVERIFY(m_time->passUntil([&] { return sending.waiting() == 1; }));
        sending.release();
        QVERIFY(m_time->passUntil([&] { return !switcher.blocker(); }));

        // The task is kept, not awaited, so that the next two requests meet a switch that is under
        // way. It still has to arrive afterwards, undisturbed by them.
        const auto leaving = switcher.switchTo(1);
        QCOMPARE(answerOf(switcher.switchTo(0)), Outcome::busy);
        QCOMPARE(answerOf(switcher.beginAddAccount()), Outcome::busy);
        QVERIFY(m_time->passUntil([&] { return leaving.isReady() && m_machine->user() == m_people[1]; }));
    }

    // It only says what it is: nobody announces it anywhere.
    void whatHoldsSomethingOfAnAccountIsAsked()
    {
        // Records the calls it gets, in order. Its hold is set by the test, as if a call or a
        // sending were going on.
        struct Part : AccountPart
        {
            explicit Part(bool fails = false) : fails(fails) {}
            AccountHold accountHold() const override { return hold; }
            void forgetAccount() override { note("forgotten"); }
            void endAccount() override { note("ended"); }
            void resumeAccount() override { note("resumed"); }
            void note(const char *event)
            {
                // Throws before it records anything, so each of the three events fails in this
                // part.
                if (fails)
                    throw std::runtime_error("a part fails");
                told << event;
            }

            const bool fails;
            AccountHold hold = AccountHold::none;
            QStringList told;
        };
        m_machine = std::make_unique<SharedMachine>(*m_service, m_people.first(2));
        m_machine->all.own<Part>(true);                     // keeps no other from hearing of it
        Part &part = m_machine->all.own<Part>();
        // Takes the list and leaves an empty one, so each comparison sees only the events since
        // the one before.
        const auto told = [&] { return std::exchange(part.told, {}); };
        m_time->watch(m_machine->client);
        m_time->resultOf(m_machine->client.engine->start());
        wait(m_machine->all.auth.checkAuth());
        QCOMPARE(told(), QStringList("resumed"));

        AccountSwitcher &switcher = m_machine->switcher;
        // A call stops even a forced switch. A sending stops only one that isn't forced, so the
        // same hold lets the third attempt through.
        part.hold = AccountHold::inCall;
        QCOMPARE(answerOf(switcher.switchTo(1, true)), Outcome::inCall);
        part.hold = AccountHold::sending;
        QCOMPARE(answerOf(switcher.switchTo(1)), Outcome::sending);
        wait(switcher.switchTo(1, true));
        QCOMPARE(told(), (QStringList{"forgotten", "resumed"}));
        // The hold is still sending here, and a logout doesn't stop for it. Slot 0 is left to go
        // on with, so "resumed" follows; after the next logout nobody is left, and "ended" stands
        // alone.
        wait(m_machine->all.logout.performFullLogout());
        QCOMPARE(told(), (QStringList{"ended", "resumed"}));
        wait(m_machine->all.logout.performFullLogout());
        QCOMPARE(told(), QStringList("ended"));
        wait(m_machine->all.auth.login(QString("user%1@example.org").arg(m_people[0]), "password"));
        QCOMPARE(told(), (QStringList{"ended", "resumed"}));            // what a sign-in finds here is nobody's
    }

    // Every POST of Anna stays unanswered. The switch gives her goodbyes some time, then goes
    // without them: at least 2 and less than 6 seconds on the clock of m_time.
    void aSilentServiceKeepsNobody()
    {
        begin(2);
        m_service->on("POST", "**").from(m_people[0]).hold();
        const milliseconds start = m_time->clock.elapsed();
        QCOMPARE(wait(m_machine->switcher.switchTo(1)), Outcome::done);
        QVERIFY(m_time->clock.elapsed() - start >= 2s && m_time->clock.elapsed() - start < 6s);
    }

    // What one account still waits for must not hold up the other's messages, neither those it sends nor those it missed.
    void theNextOneWaitsForNoAnswerOfTheOneBefore()
    {
        for (const standin::Id person : m_people.first(2))
            m_service->write(m_people[2], m_service->personalChat(person, m_people[2]), "hello");
        begin(2);
        // from() limits the three rules to Anna. The same calls made by Boris are answered, so
        // whatever holds him up must be inside the client.
        standin::Rule &sending = m_service->on("POST", "/v2/chats/*/messages").from(m_people[0]).hold();
        standin::Rule &reading = m_service->on("GET", "/v2/sync").from(m_people[0]).hold();
        standin::Rule &uploading = m_service->on("POST", "/chats/*/media").from(m_people[0]).hold();
        ChatProvider &chats = m_machine->client.chats();
        // Asks for the self chat at each call, so after the switch the same lambda sends into
        // Boris' chat. Any existing file will do, and preferences.json is one.
        const auto sendFile = [&] {
            chats.uploads().sendMediaInBubble({.chatId = chats.list().selfChat()->id, .filePath = m_machine->client.home.filePath("preferences.json"),
                                               .attachmentType = "file", .fileName = "a.json", .sendAsFile = true, .uploadType = "file"});
        };
        chats.sender().sendMessage(chats.list().selfChat()->id, "of Anna", {});
        chats.onAppResumed();
        sendFile();
        sendFile();
        // All four requests must hang at once before the switch, two of them uploads, or there
        // would be nothing that could stand in Boris' way.
        QVERIFY(m_time->passUntil([&] { return sending.waiting() == 1 && reading.waiting() == 1 && uploading.waiting() == 2; }));
        // Forced, because the unsent message would otherwise make the answer "sending".
        wait(m_machine->switcher.switchTo(1, true));
        // selfChat() is null until Boris' chats are there and is dereferenced below. The
        // capabilities have to be known too, since they decide which path his message takes.
        QVERIFY(m_time->passUntil([&] { return chats.list().selfChat() && m_machine->client.engine->sync.capabilities.isProbed(); }));
        // Anna used the same three paths. Without this, her requests would satisfy hasAsked().
        m_service->forgetRequests();
        chats.sender().sendMessage(chats.list().selfChat()->id, "of Boris", {});
        chats.onAppResumed();
        sendFile();
        const auto hasAsked = [&](const char *method, const char *path) { return !m_service->requests(method, path).isEmpty(); };
        QVERIFY(m_time->passUntil([&] {
            return hasAsked("POST", "/v2/chats/*/messages") && hasAsked("GET", "/v2/sync") && hasAsked("POST", "/chats/*/media");
        }, 5s));
    }

    // Adding moves to a free slot where nobody is signed in, and remembers the account it came
    // from until the adding is cancelled or a sign-in succeeds.
    void anAccountIsAddedOrNot()
    {
        begin(1);
        AccountSwitcher &switcher = m_machine->switcher;
        QCOMPARE(returnName(), QString());
        QCOMPARE(wait(switcher.beginAddAccount()), Outcome::done);
        QCOMPARE(activeSlot(), 1);
        QCOMPARE(m_machine->all.auth.state(), AuthState::unauthenticated);
        QCOMPARE(returnName(), "Anna");
        wait(switcher.cancelAddAccount());
        QCOMPARE(m_machine->user(), m_people[0]);
        QCOMPARE(returnName(), QString());

        wait(switcher.beginAddAccount());
        const QString login = QString("user%1@example.org").arg(m_people[1]);
        const auto signingIn = m_machine->all.auth.login(login, "password");
        // While a sign-in is running, the slot can't be left. The refusal must not disturb it
        // either: Boris still ends up signed in, beside Anna.
        QCOMPARE(answerOf(switcher.switchTo(0)), Outcome::busy);
        QVERIFY(m_time->passUntil([&] { return signingIn.isReady(); }));
        QCOMPARE(m_machine->user(), m_people[1]);
        QCOMPARE(returnName(), QString());
        QCOMPARE(m_machine->client.accounts.accounts().size(), 2);
    }

    // Three accounts fill slots 0 to 2. The refusal must come before anything is left, so slot 0
    // stays active.
    void aFourthAccountHasNoPlace()
    {
        begin(3);
        QCOMPARE(wait(m_machine->switcher.beginAddAccount()), Outcome::unavailable);
        QCOMPARE(activeSlot(), 0);
    }

    // The keyring may have lost it. Whoever can't sign in there again still gets back.
    void aLostTokenIsNoDeadEnd()
    {
        begin(3);
        // Slot 1 stays in the list of accounts but can't be entered with a token. The switch has
        // to end at a sign-in that offers the way back, not at a PIN that nothing could match.
        m_machine->client.secrets.remove(AccountScope(1).tokenKey());
        m_machine->client.preferences.setBool("s1.pin_enabled", true);          // and its hash is gone, too
        wait(m_machine->switcher.switchTo(1));
        QCOMPARE(m_machine->all.auth.state(), AuthState::unauthenticated);
        QVERIFY(!m_machine->all.security.isLocked());
        QCOMPARE(returnName(), "Anna");
        wait(m_machine->switcher.cancelAddAccount());
        QCOMPARE(m_machine->user(), m_people[0]);
    }

    // The end of a session

    void aLogoutGoesOnWithAnotherAccount()
    {
        // Slot 2 logs out, so its keys bear the prefix "s2." and can be told from those of the
        // others and from shared ones such as the theme.
        begin(3);
        m_machine->client.preferences.setString("app_theme_mode", "dark");
        wait(m_machine->switcher.switchTo(2));
        m_time->pass(2s);
        // Taken once the switch has settled, as the list is compared key by key after the logout.
        const QStringList before = m_machine->client.preferences.keys();
        m_machine->client.machine.push.currentToken = "token";
        // Has to be read now, as the logout ends this account.
        const QString device = m_time->resultOf(m_machine->client.engine->device.getFor(AccountScope(2)));
        // The first goodbye hangs, so the logout must get to the next account without waiting for
        // its answer.
        auto &slow = m_service->on("POST", "/chats/unfocus").hold();
        bool wasSignedOut = false;
        // A listener would show the sign-in page on such a state. One moment of it is enough to
        // set the flag for good, even if the next account is there right after.
        connect(&m_machine->all.auth, &AuthProvider::changed, this, [&] {
            const AuthProvider &auth = m_machine->all.auth;
            wasSignedOut |= auth.state() == AuthState::unauthenticated && !auth.inAccountTransition();
        });
        wait(m_machine->all.logout.performFullLogout());
        slow.release();
        slow.remove();
        m_time->pass(2s);
        const auto removed = m_service->requests("POST", "/device-token/remove");
        QCOMPARE(removed.size(), 1);
        QCOMPARE(removed.first().json()["device_id"].toString(), device);       // not that of the one who comes
        QVERIFY(!wasSignedOut);
        QCOMPARE(m_machine->user(), m_people[0]);
        QCOMPARE(m_machine->token(2), QString());
        QCOMPARE(m_service->requests("POST", "/logout").size(), 1);
        // Each key must be gone exactly if it belonged to slot 2: "app_theme_mode" has to stay,
        // one that starts with "s2." must not.
        for (const QString &key : before)
            QCOMPARE(m_machine->client.preferences.keys().contains(key), !key.startsWith("s2."));
        QCOMPARE(m_machine->client.accounts.accounts().size(), 2);
        m_time->pass(2s);
        QVERIFY(m_machine->client.chats().list().selfChat());
    }

    // Something of Anna is put into each place first: the picture cache, the folder of opened
    // attachments, and a film that is still arriving. Only settings of the program and the empty
    // list of accounts may outlast her.
    void theLastOneLeavesAnEmptyProgram()
    {
        begin(1);
        m_machine->client.preferences.setString("app_theme_mode", "dark");
        AppCacheManager &pictures = m_machine->providers.media;
        wait(pictures.putFile("http://host/a.png", m_machine->client.home.filePath("preferences.json"), "picture", "png"));
        const QString opened = m_machine->client.folders.temporary + "/attachments/1-a";
        QVERIFY(QDir().mkpath(opened));
        ArrivingFilms &films = m_machine->all.arrivingFilms;
        // The download never gets its answer, so the film is surely still on its way when the
        // logout comes.
        m_service->on("GET", "/media/film.mp4").hold();
        ScriptedPlayer player;
        const auto stream = films.play("film", m_service->origin() + "/media/film.mp4", player);
        QVERIFY(films.progressOf("film"));
        wait(m_machine->all.logout.performFullLogout());
        QVERIFY(!films.progressOf("film"));
        QVERIFY(wait(pictures.findFile("picture")).isNull());
        // Polls in real time while events are handled, unlike the other waits, which pass the time
        // of m_time.
        QTRY_VERIFY(!QFile::exists(opened));
        QCOMPARE(m_machine->all.auth.state(), AuthState::unauthenticated);
        QVERIFY(m_machine->client.accounts.accounts().isEmpty());
        QVERIFY(m_time->resultOf(m_machine->client.engine->database.getAllChats()).isEmpty());
        QStringList keys = m_machine->client.preferences.keys();
        keys.sort();
        // The exact list, so any key a part forgets to remove makes this fail.
        QCOMPARE(keys, (QStringList{"accounts.active_slot", "accounts.v1", "app_theme_mode"}));
    }

    // The service doesn't answer, the window comes to the front, and somebody else signs in.
    void whoLogsOutIsOutAtOnce()
    {
        // The chat exists before the client starts, so a message from Boris has somewhere to
        // arrive after the logout.
        const standin::Id chat = m_service->personalChat(m_people[0], m_people[1]);
        begin(1);
        standin::Rule &goodbye = m_service->on("POST", "/logout").hold();
        const milliseconds start = m_time->clock.elapsed();
        wait(m_machine->all.logout.performFullLogout());
        // User and token must go without the service's answer, which is held until the end of the
        // test.
        QVERIFY(m_time->clock.elapsed() - start < 1s);
        QCOMPARE(m_machine->user(), 0);
        QCOMPARE(m_machine->token(0), QString());
        // Neither a reconnect nor a new message may bring anything back: no socket opens and the
        // database stays empty.
        m_machine->all.socket.forceReconnect();
        m_service->write(m_people[1], chat, "hello");
        m_time->pass(2s);
        QCOMPARE(m_service->socketCount(), 0);
        QVERIFY(m_time->resultOf(m_machine->client.engine->database.getAllChats()).isEmpty());

        QCOMPARE(goodbye.waiting(), 1);
        for (const standin::Request &request : m_service->requests("POST", "**"))
            QVERIFY2(request.user == m_people[0], qPrintable(request.path));    // its token was still good

        // Boris enters slot 0, the one Anna had. The late answer to her logout must not empty it
        // again, as his token lies in the same place.
        QVERIFY(signIn(m_people[1]));
        goodbye.release();
        m_time->pass(2s);
        QCOMPARE(m_machine->user(), m_people[1]);
        QVERIFY(!m_machine->token(0).isEmpty());
    }

    // Anna's last wish is answered when Boris has taken her place.
    void nobodyGetsTheAnswersOfTheOneBefore()
    {
        // The answer is ready but held, so it arrives when somebody else sits in the same slot.
        begin(1);
        standin::Rule &late = m_service->on("PUT", "/profile/emoji-status").answer(200, "{}").hold();
        EmojiStatus star;
        star.id = 7;
        m_machine->all.ownEmojiStatus.set(star, {});
        QVERIFY(m_time->passUntil([&] { return late.waiting() == 1; }));
        // Not awaited, so that the sign-in overlaps with it. What is still being emptied must not
        // take the new user's data along, which the last two checks look at.
        m_machine->all.logout.performFullLogout();
        QVERIFY(signIn(m_people[1]));                               // while the slot is still being emptied
        late.release();
        m_time->pass(2s);
        QVERIFY(!m_machine->all.auth.user()->emojiStatus);
        QCOMPARE(m_machine->client.accounts.active()->userId, m_people[1]);
        QVERIFY(m_machine->client.preferences.contains("cached_user_json"));
    }

    // The secrets can't be changed during the logout, so the step that removes the token fails.
    // The account must still leave the list, its cached user must go, and slot 1 must take over.
    void aStepThatFailsKeepsNoOtherFromRunning()
    {
        begin(2);
        m_machine->client.secrets.failing = true;
        DebugLogService::instance().clear();
        wait(m_machine->all.logout.performFullLogout());
        m_machine->client.secrets.failing = false;
        QCOMPARE(activeSlot(), 1);
        QCOMPARE(m_machine->client.accounts.accounts().size(), 1);
        QVERIFY(!m_machine->client.preferences.keys().contains("cached_user_json"));
    }

    void anExpiredSessionEndsOnce()
    {
        begin(3);
        // Both ends are asked for while the first one runs. Together they may cost one account: 3
        // become 2, where two separate ends would leave 1. As the session had expired, no /logout
        // is sent.
        m_machine->all.logout.endExpiredSession();
        wait(m_machine->all.logout.performFullLogout());            // clicked at the same moment
        QVERIFY(m_time->passUntil([&] { return !m_machine->all.logout.isRunning(); }));
        QCOMPARE(m_machine->client.accounts.accounts().size(), 2);
        QVERIFY(m_service->requests("POST", "/logout").isEmpty());
        const auto leaving = m_machine->switcher.switchTo(2);
        // The expiry belongs to the account that is leaving. Taken for the one that arrives, it
        // would sign out somebody whose session is good and leave 1 account.
        wait(m_machine->all.logout.endExpiredSession());            // of the one that is being left
        QVERIFY(m_time->passUntil([&] { return leaving.isReady(); }));
        QCOMPARE(m_machine->client.accounts.accounts().size(), 2);
    }

    void whatWasDeletedIsGoneAfterTheLogout()
    {
        begin(1);
        ChatProvider &chats = m_machine->client.chats();
        QVERIFY(chats.list().selfChat());
        const qint64 chat = chats.list().selfChat()->id;
        const qint64 message = m_service->write(m_people[0], chat, "oops");
        // The deletion is only registered here and runs when the account is left. The logout has
        // to trigger it, or the message would remain at the service.
        chats.actions().beforeLeaving(this, [&] { chats.actions().deleteMessage(chat, message, true); });     // it could be undone
        wait(m_machine->all.logout.performFullLogout());
        QVERIFY(m_time->passUntil([&] {
            return m_service->with([&](standin::World &world) { return !world.chat(chat).messages.contains(message); });
        }));
    }

    void whoIsThrownOutLosesNoWord()
    {
        begin(1);
        ChatProvider &chats = m_machine->client.chats();
        QVERIFY(chats.list().selfChat());
        const qint64 chat = chats.list().selfChat()->id;
        // With a 503 the message is tried but not accepted, so it is still unsent when the session
        // ends.
        standin::Rule &away = m_service->on("POST", "/v2/chats/*/messages").answer(503);
        chats.sender().sendMessage(chat, "hello", {});
        chats.memory().saveDraft(chat, {"and", {}});
        QVERIFY(m_time->passUntil([&] { return away.count() > 0; }));
        // An expired session, unlike a logout, is not the user's wish. The unsent message and the
        // draft are kept for the same person to find again.
        wait(m_machine->all.logout.endExpiredSession());
        QCOMPARE(m_machine->user(), 0);
        away.remove();
        QVERIFY(signIn(m_people[0]));
        const auto copies = [&] {
            return m_service->with([&](standin::World &world) {
                const auto &messages = world.chat(chat).messages;
                return int(std::count_if(messages.begin(), messages.end(), [](const auto &each) { return each.second.text == "hello"; }));
            });
        };
        QVERIFY(m_time->passUntil([&] { return copies() > 0; }));
        // Time for a second copy to show up. The first one alone would not prove that the message
        // is sent just once.
        m_time->pass(10s);
        QCOMPARE(copies(), 1);
        QCOMPARE(chats.memory().getDraft(chat).text, "and");
    }

    // Also when they come back in another order, and each to the place of the other.
    void twoWhoAreThrownOutLoseNoWord()
    {
        begin(2);
        ChatProvider &chats = m_machine->client.chats();
        standin::Rule &away = m_service->on("POST", "/v2/chats/*/messages").answer(503);
        QList<qint64> own;
        // Leaves one unsent message in each slot. own[0] is Anna's self chat and own[1] that of
        // Boris, so the person's index finds the chat later, whatever slot they return to.
        for (const int slot : {0, 1}) {
            QVERIFY(m_time->passUntil([&] { return chats.list().selfChat() != nullptr; }));
            own.append(chats.list().selfChat()->id);
            // The rule counts the tries of both accounts. Only a rise above the number before
            // shows that this message was tried.
            const qsizetype tries = away.count();
            chats.sender().sendMessage(own.last(), QString("of slot %1").arg(slot), {});
            QVERIFY(m_time->passUntil([&] { return away.count() > tries; }));
            if (slot == 0)
                QCOMPARE(wait(m_machine->switcher.switchTo(1, true)), Outcome::done);
        }
        // The first call ends the session of slot 1 and goes on with slot 0, the second ends that
        // one too.
        wait(m_machine->all.logout.endExpiredSession());
        wait(m_machine->all.logout.endExpiredSession());
        QCOMPARE(m_machine->user(), 0);
        away.remove();
        // Joins every text in the person's self chat, so a message sent twice ("of slot 0, of slot
        // 0") or into the wrong chat changes the result.
        const auto texts = [&](int person) {
            return m_service->with([&](standin::World &world) {
                QStringList texts;
                for (const auto &[id, message] : world.chat(own[person]).messages)
                    texts.append(message.text);
                return texts.join(", ");
            });
        };
        // Picks the person who did not have the slot that is active now. If it is slot 0, Boris
        // signs in there first and Anna gets slot 1, so a message kept by slot and not by person
        // would go out under the wrong name.
        const int first = activeSlot() == 0 ? 1 : 0;
        QVERIFY(signIn(m_people[first]));
        QVERIFY(m_time->passUntil([&] { return !texts(first).isEmpty(); }));
        QCOMPARE(wait(m_machine->switcher.beginAddAccount()), Outcome::done);
        QVERIFY(signIn(m_people[1 - first]));
        QVERIFY(m_time->passUntil([&] { return !texts(1 - first).isEmpty(); }));
        QCOMPARE(texts(0) + "; " + texts(1), "of slot 0; of slot 1");
    }

    void aRefusedDeletionChangesNothing()
    {
        begin(1);
        // Only the first attempt is refused. It must leave the session whole, so that the second,
        // which the service accepts, can still be made by the same user.
        m_service->on("DELETE", "/user/account").once().answer(422);
        QVERIFY_THROWS_EXCEPTION(ApiException, wait(m_machine->all.logout.deleteAccountAndEndSession()));
        QCOMPARE(m_machine->user(), m_people[0]);
        QVERIFY(m_machine->client.chats().list().selfChat());
        wait(m_machine->all.logout.deleteAccountAndEndSession());
        QCOMPARE(m_machine->user(), 0);
        QVERIFY(m_machine->client.accounts.accounts().isEmpty());
    }
};

QTEST_GUILESS_MAIN(AccountSwitcherTest)
#include "account_switcher_test.moc"
