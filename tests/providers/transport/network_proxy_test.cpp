/*
 * Drives the network status with a test service and a socket, while the clock, the connectivity
 * and the answers of the probe are scripted. Each test gets a fresh Client; the service, the clock
 * and the token last for the whole run. Connectivity changes are compared right away, but the
 * socket needs the event loop, hence QTRY_ where a connection comes or goes. Timed work waits
 * until m_clock is advanced.
 */
#include "kit/manual_clock.h"
#include "kit/test_client.h"
#include "platform/connectivity.h"
#include "providers/transport/network_proxy_provider.h"
#include "service/service.h"
#include "services/transport/connectivity_probe.h"
#include "services/transport/web_socket_service.h"
#include "utils/file_logger.h"

using namespace std::chrono_literals;

// Answers as told, and remembers under which names it asked.
class ScriptedProbe : public ConnectivityProbe
{
public:
    // The name is noted before the question can fail, so asked holds blocked names too. The
    // exception is kept in the task and reaches whoever awaits it.
    QCoro::Task<milliseconds> ask(QUrl, QString serverName, milliseconds) override
    {
        asked.append(serverName);
        if (blocked.contains(serverName))
            throw TransportException(TransportException::TimedOut, "no answer");
        co_return latency;
    }

    QStringList asked;
    QStringList blocked;
    milliseconds latency = 100ms;
};

class NetworkProxyTest : public QObject
{
    Q_OBJECT

    ManualClock m_clock;
    standin::Service m_service;
    // The comma makes the service run before a token is asked of it. It also needs m_service to be
    // declared above, since members are initialized in the order of their declaration.
    const QString m_token = (m_service.start(), m_service.issueToken(m_service.addUser("Anna")));

    struct Client : TestClient
    {
        using TestClient::TestClient;

        ScriptedConnectivity network;
        ScriptedProbe probe;
        FileLogger file;
        WebSocketService socket{api};
        // Is handed the members above it, so it stands last: built after them and destroyed before
        // them.
        NetworkProxyProvider provider{network, socket, probe, preferences, file};
    };
    std::unique_ptr<Client> m_client;

private slots:
    void init() { m_client = std::make_unique<Client>(m_service.origin(), m_token); }
    void cleanup() { m_client.reset(); }

    void theStatusFollowsTheSocketAndTheChecks()
    {
        Client &client = *m_client;
        NetworkProxyProvider &provider = client.provider;
        QStringList order;
        connect(&provider, &NetworkProxyProvider::offlineChanged, this, [&] { order.append("offline"); });
        connect(&provider, &NetworkProxyProvider::changed, this, [&] { order.append("changed"); });
        provider.init();
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::connecting);

        resultOf(client.socket.connect());
        QTRY_COMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
        // 1500 ms counts as poor, while the default of 100 ms and the 80 ms below count as good.
        client.probe.latency = 1500ms;
        resultOf(provider.checkAndSwitch());
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::poor);
        client.probe.latency = 80ms;
        m_clock.advance(120s);                      // the regular check
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::good);

        // Resuming shows updating first, although the last check was good; the status settles
        // within 850 ms of the clock.
        provider.onResumed();
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::updating);
        m_clock.advance(850ms);
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
        QVERIFY(!order.contains("offline"));

        order.clear();
        client.probe.blocked = {"127.0.0.1"};
        client.network.setOnline(false);            // the socket does not know it yet
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::offline);
        // offline has to be told before changed, and both before setOnline() returns, as nothing
        // is waited for here.
        QCOMPARE(order, QStringList({"offline", "changed"}));
        client.probe.blocked.clear();
        client.network.setOnline(true);
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
    }

    // Losing the socket does not change the status by itself: it is still good right after the
    // loss, and turns to offline once 5 s have passed with the probe blocked.
    void aLostSocketAsksWhetherTheServiceIsAway()
    {
        NetworkProxyProvider &provider = m_client->provider;
        provider.init();
        resultOf(m_client->socket.connect());
        QTRY_COMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
        m_client->probe.blocked = {"127.0.0.1"};
        // Refused first, then cut: the other way round, the socket could be back before the
        // refusal holds.
        m_service.refuseSockets();
        m_service.cutSockets();
        QTRY_VERIFY(!m_client->socket.isConnected());
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
        m_clock.advance(5s);
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::offline);
        QVERIFY(provider.hasFailed());

        m_service.refuseSockets(false);
        m_clock.advance(8s);
        QTRY_COMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
    }

    // Not every machine tells when its network is back.
    void aSocketThatIsBackIsBelieved()
    {
        NetworkProxyProvider &provider = m_client->provider;
        provider.init();
        resultOf(m_client->socket.connect());
        m_client->probe.blocked = {"127.0.0.1"};
        m_client->network.setOnline(false);
        m_service.refuseSockets();
        m_service.cutSockets();
        QTRY_VERIFY(!m_client->socket.isConnected());
        QCOMPARE(provider.connectionStatus(), NetworkProxyProvider::offline);

        // The network is still reported as offline from here on, so the return to good cannot come
        // from that side.
        m_client->probe.blocked.clear();
        m_service.refuseSockets(false);
        m_clock.advance(8s);
        QTRY_VERIFY(m_client->socket.isConnected());
        QTRY_COMPARE(provider.connectionStatus(), NetworkProxyProvider::good);
    }

    void anotherNameIsTriedWhileTheModeAllowsIt()
    {
        // The public domain is the second name to ask, so it has to be set before the first check.
        ApiConfig config = ApiConfig::current();
        config.publicDomain = "kolta.example";
        ApiConfig::setCurrent(config);
        ScriptedProbe &probe = m_client->probe;
        NetworkProxyProvider &provider = m_client->provider;

        probe.blocked = {"127.0.0.1"};
        resultOf(provider.ensureConnectivity());
        // The exchange empties the list as it is read, so the next comparison sees new questions
        // alone. The blocked name comes first, and an answer under the second is enough for
        // hasFailed() to be false.
        QCOMPARE(std::exchange(probe.asked, {}), QStringList({"127.0.0.1", "kolta.example"}));
        QVERIFY(!provider.hasFailed());

        provider.cycleMode();
        QCOMPARE(provider.mode(), NetworkProxyProvider::off);
        QCOMPARE(m_client->preferences.getString("proxy_mode"), "off");
        // With the mode off, ensureConnectivity() asks nobody. An explicit checkAndSwitch() still
        // asks, but under the first name alone; that one is blocked, so the check fails.
        resultOf(provider.ensureConnectivity());
        QVERIFY(probe.asked.isEmpty());
        resultOf(provider.checkAndSwitch());
        QCOMPARE(std::exchange(probe.asked, {}), QStringList{"127.0.0.1"});
        QVERIFY(provider.hasFailed());

        provider.cycleMode();
        QCOMPARE(m_client->preferences.getString("proxy_mode"), "auto");
        // Back in auto, cycleMode() has asked by itself: the list was emptied above and no other
        // check was called since.
        QVERIFY(!probe.asked.isEmpty());
    }
};

QTEST_GUILESS_MAIN(NetworkProxyTest)
#include "network_proxy_test.moc"
