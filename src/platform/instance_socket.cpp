#include "instance_socket.h"

#include "startup_notice.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QLocalSocket>
#include <QThread>

void InstanceSocket::listen(std::function<void(const OpenRequest &)> onRequest)
{
    QObject::connect(&m_server, &QLocalServer::newConnection, &m_server, [this, onRequest] {
        while (QLocalSocket *caller = m_server.nextPendingConnection()) {
            QObject::connect(caller, &QLocalSocket::disconnected, caller, [caller, onRequest] {
                caller->deleteLater();
                QStringList message = QJsonDocument::fromJson(caller->readAll()).toVariant().toStringList();
                const QString token = message.isEmpty() ? QString() : message.takeFirst();
                const OpenRequest request = OpenRequest::of(message);
                if (!token.isEmpty())
                    useStartupId(token.toUtf8());
                if (!token.isEmpty() || !request.isEmpty())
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
    const QString token = QString::fromUtf8(startupId());
    if (token.isEmpty() && request.isEmpty())
        return true;
    constexpr int pause = 100, longestWait = 2000;
    const int attempts = request.isEmpty() ? 1 : 50;                        // the other copy may still be starting
    QLocalSocket socket;
    for (int i = 0; i < attempts; ++i) {
        socket.connectToServer(m_path, QIODevice::WriteOnly);
        if (socket.waitForConnected(longestWait))
            break;
        QThread::msleep(pause);
    }
    if (socket.state() != QLocalSocket::ConnectedState)
        return false;
    socket.write(QJsonDocument(QJsonArray::fromStringList(QStringList{token} + request.arguments())).toJson(QJsonDocument::Compact));
    const bool isWritten = socket.waitForBytesWritten(longestWait);
    socket.disconnectFromServer();
    return isWritten;
}
