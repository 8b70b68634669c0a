#include "services/transport/qt/answering_address.h"

#include "kit/silent_address.h"
#include "kit/waiting.h"
#include "service/service.h"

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
};

QTEST_GUILESS_MAIN(AnsweringAddressTest)
#include "answering_address_test.moc"
