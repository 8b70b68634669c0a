#pragma once

#include "service/post.h"
#include "service/world/world.h"

#include <QWebSocketServer>

namespace standin {

// Push messages for the installations that registered a token. A client fetches its own through a WebSocket at
// "/push/<token>" below the service's root, where each comes as {"data": {...}, "notification": {...}}.
class Pushes
{
public:
    explicit Pushes(World &world);

    void written(const Chat &chat, const Message &message);
    void reacted(const Chat &chat, const Message &message, Id by, const QString &emoji);
    void send(const Push &push);                        // to all installations of the recipient

    void open(QTcpSocket *socket) { m_server.handleConnection(socket); }
    const QList<Push> &sent() const { return m_sent; }
    std::function<void(const Push &push, const QStringList &tokens)> onPush;

private:
    QJsonObject about(const QString &type, Id recipient, const Chat &chat, Id message, Id by, const QString &body) const;

    World &m_world;
    QWebSocketServer m_server;
    std::map<QString, QSet<Id>> m_tokens;               // accounts by installation
    std::multimap<QString, QWebSocket *> m_sockets;
    QList<Push> m_sent;
};

}
