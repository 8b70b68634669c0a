/*
 * Asks a bare TCP server through ConnectivityProbe and checks which answers count as reaching the
 * service. The server stores the raw bytes it gets in m_request and replies with m_answer,
 * whatever was asked. A probe that returns has reached the service, and one that throws
 * TransportException has not.
 */
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "services/transport/api_exception.h"
#include "services/transport/connectivity_probe.h"

#include <QTcpServer>
#include <QTcpSocket>

using namespace std::chrono_literals;

class ConnectivityProbeTest : public QObject
{
    Q_OBJECT

    QTcpServer m_server;
    QByteArray m_request;
    QByteArray m_answer;                    // empty = silence

    QUrl address(const QString &scheme) const
    {
        return QUrl(QString("%1://127.0.0.1:%2/api").arg(scheme).arg(m_server.serverPort()));
    }

private slots:
    void initTestCase()
    {
        m_server.listen(QHostAddress::LocalHost);
        connect(&m_server, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = m_server.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
                m_request = socket->readAll();
                socket->write(m_answer);
            });
        });
    }

    void anyAnswerOfTheServiceCounts_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<bool>("isReached");
        QTest::newRow("found") << QByteArray("HTTP/1.1 200 OK\r\n\r\n") << true;
        QTest::newRow("not found") << QByteArray("HTTP/1.1 404 Not Found\r\n\r\n") << true;
        QTest::newRow("nobody behind the gateway") << QByteArray("HTTP/1.1 502 Bad Gateway\r\n\r\n") << false;
        QTest::newRow("something else") << QByteArray("hello\r\n") << false;
    }

    void anyAnswerOfTheServiceCounts()
    {
        QFETCH(QByteArray, answer);
        QFETCH(bool, isReached);
        m_answer = answer;
        ConnectivityProbe probe;
        try {
            resultOf(probe.ask(address("http"), "127.0.0.1", 3s));
            QVERIFY(isReached);
        } catch (const TransportException &) {
            // Other types of exception are not caught here and fail the test.
            QVERIFY(!isReached);
        }
        QVERIFY(m_request.startsWith("HEAD /api HTTP/1.1\r\n"));
    }

    void secureConnectionsCarryTheChosenName()
    {
        m_answer = "no secure answer";
        ConnectivityProbe probe;
        QVERIFY_EXCEPTION_THROWN(resultOf(probe.ask(address("https"), "chosen.example", 3s)), TransportException);
        QVERIFY(m_request.contains("chosen.example"));
    }

    void silenceEndsWithTheLimit()
    {
        // Made before the probe asks, so that the three seconds pass by advance and not in real
        // time.
        ManualClock clock;
        m_answer.clear();
        // An earlier test has left its request here, and the wait below would be over at once.
        m_request.clear();
        ConnectivityProbe probe;
        auto answer = probe.ask(address("http"), "127.0.0.1", 3s);
        QTRY_VERIFY(!m_request.isEmpty());
        clock.advance(3s);
        QVERIFY_EXCEPTION_THROWN(resultOf(std::move(answer)), TransportException);
    }
};

QTEST_GUILESS_MAIN(ConnectivityProbeTest)
#include "connectivity_probe_test.moc"
