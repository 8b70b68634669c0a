#include "answering_address.h"

#include <QNetworkProxy>
#include <QSslSocket>
#include <QWebSocket>

void goToAnsweringAddress(QWebSocket &socket, const QList<QHostAddress> &addresses)
{
    auto *const line = socket.findChild<QTcpSocket *>();    // which it doesn't show otherwise
    const auto isWaiting = [line] { return line && line->state() == QAbstractSocket::ConnectingState; };
    if (!isWaiting())
        return;
    const QUrl url = socket.requestUrl();
    const quint16 port = quint16(url.port(url.scheme() == u"wss" ? 443 : 80));
    auto *const trials = new QObject(line);
    for (const QHostAddress &address : addresses) {
        auto *const trial = new QTcpSocket(trials);
        trial->setProxy(QNetworkProxy::NoProxy);
        QObject::connect(trial, &QTcpSocket::connected, line, [=] {
            trials->deleteLater();
            if (!isWaiting())
                return;
            line->blockSignals(true);                       // the socket would take it for the end
            line->abort();
            line->blockSignals(false);
            if (auto *const secret = qobject_cast<QSslSocket *>(line))
                secret->connectToHostEncrypted(address.toString(), port, url.host());
            else
                line->connectToHost(address, port);
        });
        trial->connectToHost(address, port);
    }
}
