#include "services/transport/qt/answering_address.h"

#include "kit/silent_address.h"
#include "kit/waiting.h"
#include "service/service.h"

#include <QHostInfo>
#include <QWebSocket>

class AnsweringAddressTest : public QObject
{
    Q_OBJECT

private slots:
    void aDeadAddressKeepsNobodyFromTheOthers()
    {
        standin::Service service;
        QUrl url(service.start());
        const QHostAddress living(url.host()), dead("127.0.0.2");
        const SilentAddress silent(dead, quint16(url.port()));
        url.setScheme("ws");
        url.setHost(dead.toString());
        url.setPath("/app/kolta");
        QWebSocket socket;
        socket.open(url);
        QSignalSpy ends(&socket, &QWebSocket::disconnected);
        goToAnsweringAddress(socket, {dead, living});
        QTRY_COMPARE(socket.state(), QAbstractSocket::ConnectedState);
        QCOMPARE(ends.size(), 0);
        QCOMPARE(socket.peerAddress(), living);
    }

    void theOtherAddressHasToProveTheSameName()
    {
        const QString name = "localhost";
        const QHostAddress living("127.0.0.2");
        QHostInfo::fromName(name);                          // known from now on: the socket needn't wait for it
        QTcpServer service;
        QVERIFY(service.listen(living));
        const SilentAddress silent(QHostAddress::LocalHost, service.serverPort()), other(QHostAddress::LocalHostIPv6, service.serverPort());
        QWebSocket socket;
        socket.open(QUrl(QString("wss://%1:%2").arg(name).arg(service.serverPort())));
        goToAnsweringAddress(socket, {living});
        QByteArray hello;
        connect(&service, &QTcpServer::newConnection, this, [&] {
            QTcpSocket *const line = service.nextPendingConnection();
            connect(line, &QTcpSocket::readyRead, this, [&hello, line] { hello += line->readAll(); });
        });
        QTRY_VERIFY(hello.contains(name.toLatin1()));
    }
};

QTEST_GUILESS_MAIN(AnsweringAddressTest)
#include "answering_address_test.moc"
