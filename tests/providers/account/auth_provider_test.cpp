/*
 * Drives AuthProvider through a SignedOutClient against a local standin::Service, and checks the
 * state it shows, the requests the service recorded and what remains in preferences and the
 * database. Rules set on the service make an answer fail, or hold it until the test releases it.
 * Tests of late answers start a task, wait until the service holds its request, change the client
 * and only then let the answer go. Tasks are brought to their end with resultOf(), so a result
 * that isn't checked there is dropped on purpose and its effects are checked instead.
 */
#include "kit/manual_clock.h"
#include "kit/signed_out_client.h"
#include "service/service.h"
#include "utils/json.h"

using namespace std::chrono_literals;

// Qt Test calls init() and cleanup() around each row of a _data table, not just around each
// function, so one row can stop the service or set rules without touching the next.
class AuthProviderTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<SignedOutClient> m_client;
    standin::Id m_anna = 0;

    AuthProvider &auth() { return m_client->auth; }
    // Puts a user where the client keeps the last one it knew, as if an earlier run had left it
    // there. checkAuth() falls back on this entry when the service can't tell.
    void store(const User &user) { m_client->preferences.setString("cached_user_json", json::compact(user.toJson())); }
    // constLast() needs a non-empty list, so a POST to the path must have been made before this is
    // called.
    QJsonObject lastBody(const QString &path) { return m_service->requests("POST", path).constLast().json(); }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        // The blanks around the password are deliberate: loginsAreTold() shows that the login is
        // trimmed while the password is sent as typed.
        m_anna = m_service->addUser("Анна", "anna@example.org", " secret ");
        m_client = std::make_unique<SignedOutClient>(m_service->origin());
    }

    void cleanup()
    {
        // The client goes before the service, as it was built on the service's origin and may
        // still have requests under way.
        m_client.reset();
        m_service.reset();
    }

    void loginsAreTold_data()
    {
        QTest::addColumn<QString>("login");
        QTest::addColumn<QString>("key");
        QTest::addColumn<QString>("sent");
        QTest::newRow("digits") << " 4101 " << "zid" << "4101";
        QTest::newRow("email") << " anna@example.org" << "email" << "anna@example.org";
        // One character other than a digit is enough to make the whole login an email; only
        // "4101", after trimming, goes out as a zid.
        QTest::newRow("mixed") << "41-01" << "email" << "41-01";
        // These are Arabic-Indic digits. Unicode-aware tests such as QChar::isDigit() accept them,
        // but only 0 to 9 may make a zid.
        QTest::newRow("other digits") << "٤١" << "email" << "٤١";
        // Trimming leaves an empty text, which must not pass for "digits only" just because it has
        // no other character.
        QTest::newRow("blanks") << "  " << "email" << "";
    }

    void loginsAreTold()
    {
        QFETCH(QString, login);
        QFETCH(QString, key);
        QFETCH(QString, sent);
        resultOf(auth().login(login, " secret "));
        const QJsonObject body = lastBody("/login");
        QCOMPARE(body[key].toString(), sent);
        // A missing key also reads as an empty string, so in the "blanks" row the comparison above
        // can't tell the two keys apart; this one does.
        QCOMPARE(body.contains("zid"), key == "zid");
        QCOMPARE(body["password"].toString(), " secret ");
        QCOMPARE(body["platform"].toString(), "windows");
        QCOMPARE(body["device_id"].toString(), resultOf(m_client->device.get()));
    }

    void signingInShowsTheUserAndKeepsThem()
    {
        QVERIFY(resultOf(auth().login("anna@example.org", " secret ")));
        QCOMPARE(auth().state(), AuthState::authenticated);
        QCOMPARE(auth().user()->name, "Анна");
        QCOMPARE(auth().loginCounter(), 1);
        QCOMPARE(m_client->accounts.active()->userId, m_anna);
        QCOMPARE(m_client->calls, QStringList{"register"});

        // Nothing has asked for the user yet, so the first look is due at once; the next one is not.
        ManualClock clock;
        resultOf(auth().refreshUserIfStale());
        // The user counts as fresh for 120 seconds: at 119 the second look sends nothing, and one
        // second later the third one asks again.
        clock.advance(119s);
        resultOf(auth().refreshUserIfStale());
        QCOMPARE(m_service->requests("GET", "/me").size(), 1);
        clock.advance(1s);
        resultOf(auth().refreshUserIfStale());
        QCOMPARE(m_service->requests("GET", "/me").size(), 2);
    }

    void aRefusedSignInStillLeavesNothingOfOthers()
    {
        // Nobody has signed in yet, so this chat has no known owner. A login clears such data even
        // when the service then refuses the password.
        Chat chat;
        chat.id = 5;
        resultOf(m_client->database.upsertChat(chat));
        QVERIFY(!resultOf(auth().login("anna@example.org", "wrong")));
        QCOMPARE(auth().error(), "These credentials do not match our records.");
        QVERIFY(!auth().isLoading());
        QVERIFY(resultOf(m_client->database.getAllChats()).isEmpty());
        QVERIFY(!m_client->hasToken());
        auth().clearError();
        QVERIFY(auth().error().isNull());
    }

    void failuresAreNamed_data()
    {
        QTest::addColumn<int>("status");        // 0: no connection
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("error");
        QTest::newRow("no network") << 0 << QByteArray() << "Network error";
        QTest::newRow("down") << 503 << QByteArray(R"({"message":"Maintenance"})") << "Maintenance";
        // An empty message counts as no message, so the general text is shown in place of a blank
        // error.
        QTest::newRow("refused without a word") << 500 << QByteArray(R"({"message":""})") << "Server error";
        QTest::newRow("a proxy's page") << 502 << QByteArray("<html>") << "Server error";
        // Status 200 alone doesn't make a login: without a token in the answer it fails like a
        // broken service.
        QTest::newRow("no token") << 200 << QByteArray("{}") << "Server error";
        QTest::newRow("no answer") << 200 << QByteArray("<html>") << "Server error";
    }

    void failuresAreNamed()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        QFETCH(QString, error);
        if (status)
            m_service->on("POST", "/login").answer(status, body);
        else
            m_service->stop();
        QVERIFY(!resultOf(auth().login("anna@example.org", " secret ")));
        QCOMPARE(auth().error(), error);
        // A failed login leaves the state as it was. Nothing here has called checkAuth(), so it is
        // still unknown and not unauthenticated.
        QCOMPARE(auth().state(), AuthState::unknown);
    }

    void anAccountIsSignedInOnce()
    {
        QVERIFY(resultOf(auth().login("anna@example.org", " secret ")));
        // A switch takes three steps in this order: choose the slot, tell the api, then let auth
        // adopt what the slot holds. Slot 1 is empty, so nobody is signed in there.
        m_client->accounts.setActive(1);
        m_client->api.accountChanged();
        resultOf(auth().adoptActiveAccount());
        QCOMPARE(auth().state(), AuthState::unauthenticated);

        QVERIFY(!resultOf(auth().login("anna@example.org", " secret ")));
        QCOMPARE(auth().error(), "Этот аккаунт уже добавлен — переключитесь на него");
        QVERIFY(!m_client->hasToken());
        // The service had accepted the password before the client found the account in slot 0, so
        // the new token is given back with a logout. It may arrive after login() has returned,
        // hence the wait.
        QVERIFY(waitUntil([&] { return m_service->requests("POST", "/logout").size() == 1; }));

        m_client->accounts.setActive(0);
        m_client->api.accountChanged();
        resultOf(auth().adoptActiveAccount());
        // Refusing the second sign-in must not harm the first: slot 0 still has its user and its
        // token.
        QCOMPARE(auth().user()->id, m_anna);
        QVERIFY(m_client->hasToken());
    }

    // The keyring has lost the token, so nobody has signed out.
    void onlyTheSamePersonFindsWhatTheyLeft()
    {
        m_service->addUser("Борис", "boris@example.org", "secret");
        DatabaseService &database = m_client->database;
        const auto stored = [&] {
            QList<qint64> ids;
            for (const Message &message : resultOf(database.getMessages(5, 10)))
                ids << message.id;
            return ids;
        };
        // Takes the token away without logout(), so what the last user left stays in the database
        // until the next login decides whose it is.
        const auto loseToken = [&] {
            resultOf(m_client->api.setToken(QString()));
            resultOf(auth().adoptActiveAccount());
        };
        resultOf(auth().login("anna@example.org", " secret "));
        m_client->preferences.setStringList("hidden_chat_ids", {"5"});
        // A positive id belongs to a message the service knows, a negative one to a message still
        // waiting to be sent.
        for (const qint64 id : {7, -7}) {
            Message message;
            message.id = id;
            message.chatId = 5;
            message.createdAt = QDateTime::fromSecsSinceEpoch(1'700'000'000);
            resultOf(database.upsertMessage(message));
        }
        // This upload belongs to the unsent message -7, so the two have to survive or go together.
        resultOf(database.upsertMediaUpload({-7, 5, "{}", QDateTime::fromSecsSinceEpoch(1'700'000'000)}));
        loseToken();
        // A refused password doesn't prove that somebody else is here, so it must not cost Anna
        // her unsent message before she gets the password right.
        QVERIFY(!resultOf(auth().login("anna@example.org", "wrong")));
        QVERIFY(resultOf(auth().login("anna@example.org", " secret ")));
        QVERIFY(m_client->preferences.contains("hidden_chat_ids"));
        // Even for the same person only the unsent message and its upload are kept; message 7 is
        // cleared.
        QCOMPARE(stored(), QList<qint64>{-7});
        QCOMPARE(resultOf(database.getMediaUploads()).size(), 1);
        loseToken();
        // SQLite shows a TEMP trigger only to the connection that created it, so this has to run
        // on the connection the service writes with.
        const auto run = [&](const char *sql) { resultOf(database.database().read([sql](SQLite::Database &db) { db.exec(sql); })); };
        // The new owner can't be recorded while this trigger stands. The login must then fail as a
        // whole, although the service has accepted the password.
        run("CREATE TEMP TRIGGER refusal BEFORE INSERT ON db_owner BEGIN SELECT RAISE(FAIL, 'the disk is full'); END");
        QVERIFY(!resultOf(auth().login("boris@example.org", "secret")));
        QVERIFY(!m_client->hasToken());                     // or Boris would send what Anna has written
        run("DROP TRIGGER refusal");
        QVERIFY(resultOf(auth().login("boris@example.org", "secret")));
        QVERIFY(!m_client->preferences.contains("hidden_chat_ids"));
        QVERIFY(stored().isEmpty() && resultOf(database.getMediaUploads()).isEmpty());
        QCOMPARE(m_client->accounts.active()->name, "Борис");
    }

    void eachAccountHasADeviceOfItsOwn()
    {
        m_service->addUser("Борис", "boris@example.org");
        resultOf(auth().login("anna@example.org", " secret "));
        const QString first = lastBody("/login")["device_id"].toString();
        m_client->accounts.setActive(1);
        m_client->api.accountChanged();
        resultOf(auth().adoptActiveAccount());
        resultOf(auth().login("boris@example.org", "password"));
        const QString second = lastBody("/login")["device_id"].toString();
        // Device ids are kept by account scope, so with slot 1 active the login must not repeat
        // the id that slot 0 sent.
        QVERIFY(first != second);
        QCOMPARE(second, resultOf(m_client->device.getFor(AccountScope(1))));
    }

    // What the service says to "/me" in turn (0: it can't be reached), and what comes of it.
    void theStartAsksTheService_data()
    {
        QTest::addColumn<bool>("isStored");
        QTest::addColumn<QList<int>>("answers");
        QTest::addColumn<AuthState>("state");
        QTest::newRow("welcome") << false << QList{200} << AuthState::authenticated;
        QTest::newRow("refused once") << false << QList{401, 200} << AuthState::authenticated;
        QTest::newRow("refused twice") << true << QList{401, 401} << AuthState::unauthenticated;
        // A refusal outweighs the stored user: after 401 a broken second answer signs out, while
        // in the next row a 500 on its own keeps the known user signed in.
        QTest::newRow("refused, then broken") << true << QList{401, 500} << AuthState::unauthenticated;
        QTest::newRow("broken, user known") << true << QList{500} << AuthState::authenticated;
        QTest::newRow("broken, user unknown") << false << QList{500} << AuthState::unauthenticated;
        QTest::newRow("no network, user known") << true << QList{0} << AuthState::authenticated;
    }

    void theStartAsksTheService()
    {
        QFETCH(bool, isStored);
        QFETCH(QList<int>, answers);
        QFETCH(AuthState, state);
        ManualClock clock;
        resultOf(m_client->api.setToken(m_service->issueToken(m_anna)));
        m_client->api.resetLogoutFlag();                // a refusal is asked about only after some time
        if (isStored)
            store(User{.id = m_anna, .name = "Анна"});
        for (const int answer : answers)
            if (answer == 0)
                m_service->stop();
        int asked = 0;
        m_service->on("GET", "/me").answer([&](const standin::Request &) -> standin::Answer {
            // Answers are given in turn, and a request beyond the end of the list gets 500.
            const int status = answers.value(asked++, 500);
            return standin::Answer(QJsonObject{{"id", 1}, {"name", "Анна"}}, status);
        });

        // The task is kept and not awaited, so that isLoading() can be seen while the request is
        // still open.
        auto check = auth().checkAuth();
        QVERIFY(auth().isLoading());
        // Two answers mean that the first is a refusal, which is asked about again after 800 ms:
        // at 799 ms there is still one request. rest() lets the client take in the refusal before
        // the clock moves.
        if (answers.size() > 1) {
            QVERIFY(waitUntil([&] { return asked == 1; }));
            rest();
            clock.advance(799ms);
            QCOMPARE(asked, 1);
            clock.advance(1ms);
        }
        resultOf(std::move(check));
        QCOMPARE(auth().state(), state);
        QCOMPARE(auth().user().has_value(), state == AuthState::authenticated);
        QVERIFY(!auth().isLoading());
    }

    // The start has waited long enough for the service, and somebody else signs in.
    void aLateCheckSignsNobodyIn()
    {
        m_service->addUser("Борис", "boris@example.org", "secret");
        resultOf(m_client->api.setToken(m_service->issueToken(m_anna)));
        auto &checking = m_service->on("GET", "/me").once().hold();
        auto check = auth().checkAuth();
        QVERIFY(waitUntil([&] { return checking.waiting() == 1; }));
        auto &signingIn = m_service->on("POST", "/login").once().hold();
        auto signIn = auth().login("boris@example.org", "secret");
        QVERIFY(waitUntil([&] { return signingIn.waiting() == 1; }));
        // Anna's good answer arrives while Boris's login is still open. It must not show her even
        // for the moment until his own answer comes.
        checking.release();
        resultOf(std::move(check));
        QVERIFY(!auth().user());
        signingIn.release();
        QVERIFY(resultOf(std::move(signIn)));
        QCOMPARE(auth().user()->name, "Борис");
    }

    void storedUsersNeedNoNetwork()
    {
        // With true, checkAuth() decides from what is stored alone. The steps below go from no
        // token, through a token without a user, to both; only the last signs in.
        resultOf(auth().checkAuth(true));
        QCOMPARE(auth().state(), AuthState::unauthenticated);
        resultOf(m_client->api.setToken("token"));
        resultOf(auth().checkAuth(true));
        QCOMPARE(auth().state(), AuthState::unauthenticated);
        store(User{.id = m_anna, .name = "Анна"});
        resultOf(auth().checkAuth(true));
        QCOMPARE(auth().state(), AuthState::authenticated);
        QCOMPARE(m_client->accounts.active()->name, "Анна");
        QVERIFY(m_service->requests("*", "/**").isEmpty());
    }

    void signingOutNeedsNoNetwork()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        // With the service gone no logout request can arrive, so the token, the user and the
        // stored copy must go without its answer.
        m_service->stop();
        resultOf(auth().logout());
        QCOMPARE(auth().state(), AuthState::unauthenticated);
        QVERIFY(!auth().user());
        QVERIFY(!m_client->hasToken());
        QVERIFY(!m_client->preferences.contains("cached_user_json"));
    }

    void lateAnswersBringNobodyBack()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        auto &slow = m_service->on("GET", "/me").hold();
        auto refresh = auth().refreshUser();
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        auth().forceUnauthenticated();
        slow.release();
        resultOf(std::move(refresh));
        QVERIFY(!auth().user());
        // The late answer must not write the user back either, or a later start would find
        // somebody who has been signed out.
        QVERIFY(!m_client->preferences.contains("cached_user_json"));
    }

    void aLateAnswerTakesNoChangeBack()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        auto &slow = m_service->on("GET", "/me").once().hold();
        auto refresh = auth().refreshUser();
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        // The refresh was asked for before this change, so its answer is older than what
        // updateUser() sets and must not bring the old name back.
        auth().updateUser(User::fromJson(m_service->call(m_anna, "PUT", "/profile", {{"name", "Анна Орлова"}}).object()));
        slow.release();
        resultOf(std::move(refresh));
        QCOMPARE(auth().user()->name, "Анна Орлова");
    }

    void aRefusedDeletionChangesNothing()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        resultOf(m_client->socket.connect());
        QVERIFY(waitUntil([&] { return m_client->socket.isConnected(); }));
        // Drops the "register" of the login, so that only the calls made by the deletion are
        // compared below.
        m_client->calls.clear();
        m_service->on("DELETE", "/user/account").once().answer(500);
        QCOMPARE(failureOf<ApiException>(auth().deleteAccountOnServer()).status, 500);
        // The device is unregistered from push before the account is deleted, so a refused
        // deletion has to register it again.
        QCOMPARE(m_client->calls, QStringList({"unregister", "register"}));
        QVERIFY(m_client->hasToken());
        QVERIFY(m_client->socket.isConnected());

        // The rule above answered only once, so this second attempt reaches the service's own
        // deletion.
        resultOf(auth().deleteAccountOnServer());
        QVERIFY(!m_client->hasToken());
        QVERIFY(!m_client->socket.isConnected());
    }

    // The push service takes its time, and meanwhile somebody else signs in.
    void nobodyElseIsDeleted()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        // An unresolved Deferred keeps the deletion waiting at its push step, before the DELETE is
        // sent.
        m_client->pushService = Deferred<>();
        auto deletion = auth().deleteAccountOnServer();
        auth().forceUnauthenticated();
        m_service->addUser("Борис", "boris@example.org", "secret");
        QVERIFY(resultOf(auth().login("boris@example.org", "secret")));
        m_client->pushService.resolve();
        // Once push has answered, the deletion must notice that the account has changed. Going on
        // would send the DELETE with Boris's token.
        failureOf<AccountSwitchedException>(std::move(deletion));
        QVERIFY(m_service->requests("DELETE", "/user/account").isEmpty());
    }

    void registrationsAnswerWithDefaults()
    {
        m_service->on("POST", "/register").once().answer(200, "{}");
        auto registration = resultOf(auth().registerAccount("Вера", "vera@example.org", "password", {}));
        QCOMPARE(registration->message, "Проверьте почту для подтверждения");
        QCOMPARE(registration->zid, "");
        QVERIFY(!lastBody("/register").contains("birth_date"));

        // The rule above answered the first attempt in the service's place, so this email is still
        // free; the third attempt finds it taken.
        registration = resultOf(auth().registerAccount("Вера", "vera@example.org", "password", "2000-01-31"));
        QVERIFY(!registration->zid.isEmpty());
        QCOMPARE(lastBody("/register")["birth_date"].toString(), "2000-01-31");
        QVERIFY(!resultOf(auth().registerAccount("Вера", "vera@example.org", "password", {})));
        QCOMPARE(auth().error(), "The email has already been taken.");
        // Registering signs nobody in, whether it succeeds or not.
        QCOMPARE(auth().state(), AuthState::unknown);
    }

    void changesOfTheOwnProfileArrive()
    {
        resultOf(auth().login("anna@example.org", " secret "));
        // No signed-in user has this id, so the patch must leave the own name alone.
        emit m_client->contacts.userPatched({.userId = m_anna + 1, .name = "Другая"});
        QCOMPARE(auth().user()->name, "Анна");
        emit m_client->contacts.userPatched({.userId = m_anna, .name = "Аня"});
        QCOMPARE(auth().user()->name, "Аня");
        // The name is also kept in the list of accounts and has to follow the user there.
        QCOMPARE(m_client->accounts.active()->name, "Аня");
    }
};

// The guiless main creates a QCoreApplication, so the tests run without a display. The moc file is
// included because the Q_OBJECT class is defined in this source file.
QTEST_GUILESS_MAIN(AuthProviderTest)
#include "auth_provider_test.moc"
