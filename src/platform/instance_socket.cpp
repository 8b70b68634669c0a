#include "instance_socket.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QLocalSocket>
#include <QThread>

namespace {

OpenRequest requestIn(const QByteArray &message)
{
    return OpenRequest::of(QJsonDocument::fromJson(message).toVariant().toStringList());
}

} // namespace

void InstanceSocket::listen(std::function<void(const OpenRequest &)> onRequest)
{
    QObject::connect(&m_server, &QLocalServer::newConnection, &m_server, [this, onRequest] {
        while (QLocalSocket *caller = m_server.nextPendingConnection()) {
            QObject::connect(caller, &QLocalSocket::disconnected, caller, [caller, onRequest] {
                caller->deleteLater();
                const OpenRequest request = requestIn(caller->readAll());
                if (!request.isEmpty())
                    onRequest(request);
            });
        }
    });
    QLocalServer::removeServer(m_path);
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    if (!m_server.listen(m_path))
        qWarning("[SingleInstance] links and files can't be handed over: %s", qPrintable(m_server.errorString()));
}

bool InstanceSocket::send(const OpenRequest &request) const
{
    constexpr int attempts = 50, pause = 100, longestWait = 2000;           // the other copy may still be starting
    QLocalSocket socket;
    for (int i = 0; i < attempts; ++i) {
        socket.connectToServer(m_path, QIODevice::WriteOnly);
        if (socket.waitForConnected(longestWait))
            break;
        QThread::msleep(pause);
    }
    if (socket.state() != QLocalSocket::ConnectedState)
        return false;
    socket.write(QJsonDocument(QJsonArray::fromStringList(request.arguments())).toJson(QJsonDocument::Compact));
    const bool isWritten = socket.waitForBytesWritten(longestWait);
    socket.disconnectFromServer();
    return isWritten;
}
