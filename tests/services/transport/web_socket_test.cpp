#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "service/service.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace std::chrono_literals;

class WebSocketTest : public QObject
{
    Q_OBJECT

    // A signed-in client and all that happened to its socket.
    struct Client : TestClient
    {
        Client(const standin::Service &service, const QString &token) : TestClient(service.origin(), token)
        {
            QObject::connect(&socket, &WebSocketService::established, &socket, [this](const QString &id) { ids.append(id); });
            QObject::connect(&socket, &WebSocketService::closed, &socket, [this] { ++closed; });
            QObject::connect(&socket, &WebSocketService::resubscribed, &socket, [this] { ++passes; });
        }

        WebSocketService socket{api};
        QStringList ids;
        int closed = 0;
        int passes = 0;
    };

    ManualClock m_clock;
    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<Client> m_client;
    standin::Id m_anna = 0;
    standin::Id m_boris = 0;

    WebSocketService &socket() { return m_client->socket; }

    void connectSocket()
    {
        const int passes = m_client->passes;
        resultOf(socket().connect());
        QTRY_COMPARE(m_client->passes, passes + 1);
    }

    QStringList channels() const
    {
        QStringList names = m_service->channels(m_anna);
        names.sort();
        return names;
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_client = std::make_unique<Client>(*m_service, m_service->issueToken(m_anna));
    }

    void cleanup()
    {
        m_client.reset();
        m_service.reset();
    }

    void everyChannelComesBackWithTheNextConnection()
    {
        QStringList expected{"presence-online", "private-user." + QString::number(m_anna)};
        for (int i = 0; i < 9; ++i) {
            const auto chat = m_service->group(QString::number(i), m_anna, {m_boris});
            expected.append("private-chat." + QString::number(chat));
            socket().subscribeToChat(chat);
        }
        expected.sort();
        socket().subscribeToUser(m_anna);
        connectSocket();
        QTRY_COMPARE(channels(), expected);

        const auto left = m_service->personalChat(m_anna, m_boris);
        socket().subscribeToChat(left);
        QTRY_COMPARE(channels().size(), expected.size() + 1);
        socket().unsubscribeFromChat(left);
        QTRY_COMPARE(channels(), expected);

        QTest::failOnWarning(QRegularExpression("Invalid socket"));     // nothing more is written to a connection that is gone
        m_service->cutSockets();
        QTRY_COMPARE(m_client->closed, 1);
        QVERIFY(socket().socketId().isNull());
        m_clock.advance(0s);
        QTRY_COMPARE(m_client->passes, 2);
        QTRY_COMPARE(channels(), expected);
        QCOMPARE(m_client->ids.size(), 2);
        QCOMPARE(socket().socketId(), m_client->ids[1]);
        QVERIFY(m_client->ids[0] != m_client->ids[1]);

        QTRY_COMPARE(m_service->requests("POST", "/chats/focus/disconnect").size(), 1);
        QCOMPARE(m_service->requests("POST", "/chats/focus/disconnect")[0].json()["socket_id"], m_client->ids[0]);
    }

    void silenceOfFiftySecondsEndsAConnection()
    {
        connectSocket();
        bool isAnswered = false;
        socket().on("pusher:pong", this, [&](const SocketEvent &) { isAnswered = true; });
        m_clock.advance(30s);
        QTRY_VERIFY(isAnswered);
        m_service->silence();
        m_clock.advance(50s);
        QVERIFY(!socket().isStale());
        m_clock.advance(1ms);
        QVERIFY(socket().isStale());
        m_service->silence(false);
        m_clock.advance(15s);
        QTRY_COMPARE(m_client->ids.size(), 2);
        QVERIFY(!socket().isStale());
    }

    void aServiceThatDoesntGreetIsLeft()
    {
        m_service->silence();
        resultOf(socket().connect());
        m_service->silence(false);
        m_clock.advance(15s);
        QTRY_COMPARE(m_client->ids.size(), 1);
    }

    void aNightAsleepIsSilenceToo()
    {
        connectSocket();
        m_service->silence();
        m_clock.sleep(8h);
        QVERIFY(socket().isStale());
        m_service->silence(false);
        socket().leaveConnection();
        m_clock.advance(0s);
        QTRY_COMPARE(m_client->ids.size(), 2);

        resultOf(socket().disconnect());
        socket().leaveConnection();                 // there is none to replace
        m_clock.advance(60s);
        QTRY_COMPARE(m_service->socketCount(), 0);
        QCOMPARE(m_service->requests("GET", "/app/*").size(), 2);
    }

    void connectionsAreTriedInGrowingSteps()
    {
        m_service->refuseSockets();
        const auto attempts = [this] { return m_service->requests("GET", "/app/*").size(); };
        const auto failed = [] { return DebugLogService::instance().count() > 0; };
        DebugLogService::instance().clear();
        resultOf(socket().connect());
        int made = 1;
        for (const milliseconds pause : {0s, 1s, 4s, 8s, 8s}) {
            QTRY_VERIFY(failed());
            QCOMPARE(attempts(), made);
            DebugLogService::instance().clear();
            if (pause > 0s)
                m_clock.advance(pause - 1ms);
            QCOMPARE(attempts(), made);
            m_clock.advance(1ms);
            ++made;
            QTRY_COMPARE(attempts(), made);
        }
        QTRY_VERIFY(failed());
        m_service->refuseSockets(false);
        m_clock.advance(8s);
        QTRY_COMPARE(m_client->passes, 1);

        m_service->cutSockets();                    // the steps begin anew
        QTRY_COMPARE(m_client->closed, 1);
        m_clock.advance(0s);
        QTRY_COMPARE(m_client->passes, 2);
    }

    void aServiceThatEndsEveryConnectionIsGivenTime()
    {
        connectSocket();
        for (const milliseconds pause : {0s, 1s, 4s, 8s, 8s}) {
            const int passes = m_client->passes, closed = m_client->closed;
            m_service->cutSockets();
            QTRY_COMPARE(m_client->closed, closed + 1);
            if (pause > 0s)
                m_clock.advance(pause - 1ms);
            rest();
            QCOMPARE(m_client->passes, passes);
            m_clock.advance(1ms);
            QTRY_COMPARE(m_client->passes, passes + 1);
        }
        m_clock.advance(10s);                       // this one lasts
        m_service->cutSockets();
        QTRY_COMPARE(m_client->closed, 6);
        m_clock.advance(0s);
        QTRY_COMPARE(m_client->passes, 7);
    }

    void refusedChannelsHoldNothingUp()
    {
        const auto foreign = m_service->personalChat(m_boris, m_boris);
        const auto own = m_service->personalChat(m_anna, m_boris);
        const QString ownChannel = "private-chat." + QString::number(own);
        socket().subscribeToChat(foreign);
        connectSocket();
        QTRY_COMPARE(channels(), QStringList{"presence-online"});

        m_service->on("POST", "/broadcasting/auth").once().answer(503);
        m_service->on("POST", "/broadcasting/auth").once().answer(401);         // the first one: the newest rule counts
        socket().subscribeToChat(own);
        for (const int asked : {3, 4}) {
            QTRY_COMPARE(m_service->requests("POST", "/broadcasting/auth").size(), asked);
            rest();                                 // the refusal has come
            QVERIFY(!channels().contains(ownChannel));
            QCOMPARE(m_client->passes, 1);
            m_clock.advance(30s);                   // a passing failure is mended with the next ping
        }
        QTRY_VERIFY(channels().contains(ownChannel));
        QCOMPARE(m_service->requests("POST", "/broadcasting/auth").size(), 5);
        QTRY_COMPARE(m_client->passes, 2);          // what it missed is asked for
    }

    void eachEventReachesItsHook_data()
    {
        QTest::addColumn<QString>("frame");
        QTest::addColumn<QString>("event");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *name, const char *frame, const char *event, const char *expected) {
            QTest::newRow(name) << QString(frame).replace('\'', '"') << event << QString(expected).replace('\'', '"');
        };
        row("text", "{'event':'a','data':'{\\'x\\':1}'}", "a", "a {'x':1} last");
        row("object, dotted name", "{'event':'.a','data':{'x':1}}", "a", "a {'x':1} last");
        row("no data", "{'event':'chat.updated','channel':'private-chat.5'}", "chat.updated", "chat.updated {} last");
        row("wrapped", "{'event':'chat.read','data':{'data':'{\\'chat_id\\':3}'}}", "chat.read", "chat.read {'chat_id':3} last");
        row("not to be unwrapped", "{'event':'a','data':{'data':'{}'}}", "a", "a {'data':'{}'} last");
        row("location without its chat", "{'event':'location.stopped','channel':'private-chat.5','data':'{\\'chat_id\\':null}'}",
            "location.stopped", "location.stopped {'chat_id':5} last");
        row("broken text", "{'event':'a','data':'{'}", "a", "a last");
        row("no JSON", "{'event'", "a", "last");
    }

    void eachEventReachesItsHook()
    {
        QFETCH(QString, frame);
        QFETCH(QString, event);
        connectSocket();
        QStringList order;
        socket().onFrame = [&](const QString &name, const QJsonValue &, const QString &) {
            order.append(name);
            throw std::runtime_error("the log is full");
        };
        socket().on(event, this, [&](const SocketEvent &event) {
            order.append(json::compact(event.data));
            throw JsonError("something is missing");
        });
        m_service->sendText(m_anna, frame);
        m_service->sendText(m_anna, "{\"event\":\"last\"}");
        QTRY_VERIFY(order.contains("last"));
        QTEST(order.join(' '), "expected");
    }

    void gameEventsCarryTheirNameAndChat()
    {
        const auto chat = m_service->personalChat(m_anna, m_boris);
        socket().subscribeToChat(chat);
        connectSocket();
        QTRY_VERIFY(channels().contains("private-chat." + QString::number(chat)));
        QList<QJsonObject> games;
        connect(&socket(), &WebSocketService::gameEvent, this, [&](const QJsonObject &game) { games.append(game); });
        m_service->sendText(m_anna, "{\"event\":\"game.broken\",\"data\":\"[]\"}");
        m_service->sendToChat(chat, "game_moved", {{"game_id", 7}});
        QTRY_COMPARE(games.size(), 1);
        QCOMPARE(games[0], (QJsonObject{{"event", "game_moved"}, {"game_id", 7}, {"chat_id", chat}}));
    }

    void noConnectionWhileTheAccountChanges()
    {
        const auto chat = m_service->personalChat(m_anna, m_boris);
        socket().subscribeToChat(chat);
        socket().subscribeToUser(m_anna);
        connectSocket();
        const QString id = socket().socketId();
        m_clock.advance(5s);

        resultOf(socket().disconnectForAccountChange());
        QVERIFY(!socket().isConnected());
        QCOMPARE(m_client->closed, 1);
        QTRY_COMPARE(m_service->requests("POST", "/chats/focus/disconnect").size(), 1);
        QCOMPARE(m_service->requests("POST", "/chats/focus/disconnect")[0].json()["socket_id"], id);
        resultOf(socket().connect());
        socket().forceReconnect();
        m_clock.advance(60s);
        QTRY_COMPARE(m_service->socketCount(), 0);

        resultOf(m_client->api.setToken(m_service->issueToken(m_boris)));
        socket().releaseAccountChangeHold();
        m_clock.advance(60s);
        QCOMPARE(m_service->socketCount(), 0);      // it is for the new account's start to connect
        connectSocket();
        QTRY_COMPARE(m_service->channels(m_boris), QStringList{"presence-online"});
    }

    void signedOutItStaysClosed()
    {
        connectSocket();
        resultOf(socket().disconnect());
        resultOf(m_client->api.setToken({}));
        m_clock.advance(60s);
        resultOf(socket().connect());
        m_clock.advance(60s);
        QTRY_COMPARE(m_service->socketCount(), 0);
        QCOMPARE(m_service->requests("GET", "/app/*").size(), 1);
    }

    void aSocketJustOpenedIsNotForcedAnew()
    {
        connectSocket();
        socket().forceReconnect();
        QCOMPARE(socket().socketId(), m_client->ids[0]);
        m_clock.advance(2s);
        socket().forceReconnect();
        QTRY_COMPARE(m_client->ids.size(), 2);
    }
};

QTEST_GUILESS_MAIN(WebSocketTest)
#include "web_socket_test.moc"
