#include "services/transport/foreign_reply.h"

#include "kit/silent_address.h"
#include "kit/waiting.h"
#include "services/transport/download_rules.h"

#include <QNetworkProxy>

// Answers as hosts send them that nobody vouches for.
class ForeignReplyTest : public QObject
{
    Q_OBJECT

private slots:
    void reads_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QNetworkReply::NetworkError>("error");
        const auto row = [](const char *name, const QByteArray &answer, int status, const QByteArray &content,
                            QNetworkReply::NetworkError error = QNetworkReply::NoError) {
            QTest::newRow(name) << answer << status << content << error;
        };
        const QByteArray chunked = "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n";
        row("its length", "HTTP/1.1 200 OK\r\ncontent-length: 3\r\n\r\nabcd", 200, "abc");
        row("until it closes", "HTTP/1.0 200 OK\r\n\r\nabcd", 200, "abcd");
        row("nothing", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n", 200, "");
        row("cut short", "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nabcd", 200, "abcd", QNetworkReply::RemoteHostClosedError);
        row("chunks", chunked + "3;x=y\r\nabc\r\nA\r\n0123456789\r\n0\r\n\r\n", 200, "abc0123456789");
        row("a chunk is missing", chunked + "3\r\nabc\r\n", 200, "abc", QNetworkReply::RemoteHostClosedError);
        row("garbled chunks", chunked + "3\r\nabc\r\n-5\r\nabc", 200, "abc", QNetworkReply::ProtocolFailure);
        row("no chunks", chunked + QByteArray(100'000, 'x'), 200, "", QNetworkReply::ProtocolFailure);
        row("a chunk's length without end", chunked + "1;" + QByteArray(8 << 20, 'x'), 200, "", QNetworkReply::ProtocolFailure);
        row("hints first", "HTTP/1.1 103 Early Hints\r\nLink: <a>\r\n\r\nHTTP/1.1 404 Not Found\r\nContent-Length: 1\r\n\r\nx", 404, "x");
        row("hints alone", "HTTP/1.1 103 Early Hints\r\n\r\n", 0, "", QNetworkReply::RemoteHostClosedError);
        row("packed", "HTTP/1.1 200 OK\r\nTransfer-Encoding: deflate\r\n\r\n" + qCompress(QByteArray(1 << 20, 'x')).sliced(4), 0, "",
            QNetworkReply::ProtocolFailure);
        row("a head without end", "HTTP/1.1 200 OK\r\nX: " + QByteArray(100'000, 'x'), 0, "", QNetworkReply::ProtocolFailure);
        row("no answer", "", 0, "", QNetworkReply::RemoteHostClosedError);
    }
    void reads()
    {
        QFETCH(QByteArray, answer);
        for (const qsizetype step : {answer.size(), qsizetype(1)}) {
            if (step == 1 && answer.size() > 1000)
                continue;
            QTcpServer host;
            QVERIFY(host.listen(QHostAddress::LocalHost));
            QByteArray question;
            connect(&host, &QTcpServer::newConnection, this, [&] {
                QTcpSocket *socket = host.nextPendingConnection();
                socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
                connect(socket, &QTcpSocket::readyRead, socket, [=, &question] {
                    question += socket->readAll();
                    for (qsizetype i = 0; i < answer.size(); i += step) {
                        socket->write(answer.mid(i, step));
                        socket->flush();
                    }
                    socket->disconnectFromHost();
                });
            });
            QNetworkRequest request(QUrl(QString("http://127.0.0.1:%1?a=ж").arg(host.serverPort())));
            request.setAttribute(foreignHost, "127.0.0.1");
            request.setRawHeader("Accept-Encoding", "identity");
            ForeignReply reply(request, nullptr);
            QByteArray content;
            connect(&reply, &QNetworkReply::readyRead, this, [&] { content += reply.readAll(); });
            QTRY_VERIFY(reply.isFinished());
            QTEST(reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), "status");
            QTEST(content, "content");
            QTEST(reply.error(), "error");
            QVERIFY(question.startsWith("GET /?a=%D0%B6 HTTP/1.1\r\n"));
            QVERIFY(question.toLower().contains("\r\naccept-encoding: identity\r\n"));
            QVERIFY(question.contains("\r\nHost: 127.0.0.1:" + QByteArray::number(host.serverPort()) + "\r\n"));
        }
    }

    // Nor is the name looked up once more: nobody knows it.
    void aDeadAddressKeepsNobodyFromTheOthers()
    {
        QTcpServer host;
        QVERIFY(host.listen(QHostAddress::LocalHost));
        const SilentAddress silent(QHostAddress::LocalHostIPv6, host.serverPort());
        QNetworkRequest request(QUrl(QString("http://name.invalid:%1").arg(host.serverPort())));
        request.setAttribute(foreignHost, "::1,127.0.0.1");
        const ForeignReply reply(request, nullptr);
        QTRY_VERIFY(host.hasPendingConnections());
    }

    // Nor by a proxy, for which it could lead into the proxy's own network.
    void aProxyGetsTheAddressThatWasJudged()
    {
        QTcpServer proxy;
        QVERIFY(proxy.listen(QHostAddress::LocalHost));
        QByteArray asked;
        connect(&proxy, &QTcpServer::newConnection, this, [&] {
            QTcpSocket *const socket = proxy.nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [&asked, socket] {
                asked = socket->readAll();
                socket->write("\5\0", 2);                   // no password is needed
            });
        });
        QNetworkProxy::setApplicationProxy({QNetworkProxy::Socks5Proxy, "127.0.0.1", proxy.serverPort()});
        const auto noProxy = qScopeGuard([] { QNetworkProxy::setApplicationProxy(QNetworkProxy::NoProxy); });
        QNetworkRequest request(QUrl("https://name.example"));
        request.setAttribute(foreignHost, "2001:db8::1,203.0.113.1");
        const ForeignReply reply(request, nullptr);
        QTRY_COMPARE(asked.toHex(), "05010001" "cb007101" "01bb");
    }
};

QTEST_GUILESS_MAIN(ForeignReplyTest)
#include "foreign_reply_test.moc"
