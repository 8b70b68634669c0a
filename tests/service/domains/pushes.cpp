/*
 * Builds push messages and delivers them to the installations registered for a user. Routes keep
 * m_tokens, which maps each token to the accounts using it, while m_sockets holds the open
 * WebSockets by token. written and reacted choose the recipients and let about fill in the data;
 * send then finds the tokens, records the push and writes it to the matching sockets.
 */
#include "pushes.h"

#include "focus.h"

#include <QWebSocket>

namespace standin {

Pushes::Pushes(World &world)
    : m_world(world), m_server("push", QWebSocketServer::NonSecureMode)
{
    world.router.add("POST", "/device-token", [this](const Call &call) {
        // One installation can serve several accounts, so a token holds a set of users;
        // recipient_id in the data tells them apart.
        m_tokens[call.text("token")] << call.me;
        return Answer();
    });
    world.router.add("POST", "/device-token/remove", [this](const Call &call) {
        m_tokens[call.text("token")].remove(call.me);
        return Answer();
    });
    QObject::connect(&m_server, &QWebSocketServer::newConnection, &m_server, [this] {
        while (QWebSocket *socket = m_server.nextPendingConnection()) {
            socket->setParent(&m_server);
            // The token is everything after the second slash: "/push/abc" gives "abc". The
            // multimap allows several sockets per token, and the iterator stays valid while others
            // come and go, so the handler below removes exactly this one.
            const auto entry = m_sockets.emplace(socket->requestUrl().path().section('/', 2), socket);
            QObject::connect(socket, &QWebSocket::disconnected, &m_server, [this, socket, entry] {
                m_sockets.erase(entry);
                // Deletion is deferred because the socket is still emitting its signal.
                socket->deleteLater();
            });
        }
    });
}

QJsonObject Pushes::about(const QString &type, Id recipient, const Chat &chat, Id message, Id by, const QString &body) const
{
    const auto author = m_world.users.find(by);            // none for the posts of a channel
    // A personal chat shows the author's name and picture, any other chat its own. An unknown
    // author also counts as a chat, which is what keeps author->second from being read at the end
    // of the map.
    const bool isChat = !chat.isPersonal() || author == m_world.users.end();
    const QString avatar = isChat ? chat.avatar : author->second.avatar;
    return {{"type", type}, {"recipient_id", QString::number(recipient)}, {"chat_id", QString::number(chat.id)},
            {"message_id", QString::number(message)}, {"title", isChat ? chat.name : author->second.name},
            {"body", body}, {"avatar_url", avatar.isEmpty() ? QString() : m_world.address("/media/" + avatar)}};
}

void Pushes::written(const Chat &chat, const Message &message)
{
    static const QHash<QString, QString> names{{"image", "Фото"}, {"video", "Видео"}, {"voice", "Голосовое сообщение"},
        {"audio", "Аудио"}, {"file", "Файл"}, {"sticker", "Стикер"}, {"location", "Геопозиция"},
        {"honeycomb", "Видеосообщение"}};
    if (message.type == u"system")
        return;
    for (const auto &[id, member] : chat.members) {
        // Nobody is notified of their own message, of one they have read, or of a chat they are
        // looking at.
        if (id == message.user || member.isMuted || member.isBlocked || message.reads.contains(id) || m_world.focus->looksAt(id, chat.id))
            continue;
        // A caption wins over the type: a picture with text shows the text, one without shows
        // "Фото". A type that is not in the table gives an empty body.
        const QString body = message.text.isEmpty() ? names.value(message.type) : message.text;
        send({id, about("message", id, chat, message.id, message.user, body), {}});
    }
}

void Pushes::reacted(const Chat &chat, const Message &message, Id by, const QString &emoji)
{
    // The author may no longer be a member of the chat, and then nobody is notified.
    const Member *author = chat.member(message.user);
    if (author && !author->isMuted && !author->isBlocked)
        send({author->user, about("reaction", author->user, chat, message.id, by, emoji), {}});
}

void Pushes::send(const Push &push)
{
    QStringList tokens;
    for (const auto &[token, users] : m_tokens) {
        if (users.contains(push.recipient))
            tokens << token;
    }
    // Without a registered token the push is not recorded in m_sent and onPush is not called.
    if (tokens.isEmpty())
        return;
    m_sent << push;
    if (onPush)
        onPush(push, tokens);
    const QJsonObject frame{{"data", push.data}, {"notification", push.notification}};
    for (const auto &[token, socket] : m_sockets) {
        // Tokens without an open socket were still passed to onPush, but get no frame and nothing
        // is queued for them.
        if (tokens.contains(token))
            socket->sendTextMessage(QString::fromUtf8(QJsonDocument(frame).toJson(QJsonDocument::Compact)));
    }
}

}
