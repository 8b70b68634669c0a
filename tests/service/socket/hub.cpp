/*
 * Runs the real-time side over websockets. A TCP connection handed to open() becomes a client that
 * is told its socket id, has a channel signed through authorise() and presents that signature in a
 * subscribe frame. Events come in through the to...() methods, get their numbers in publish(), and
 * go to the first rule that takes them or else to send(), which picks the sockets. Texts, closes
 * and aborts all pass through the traffic object on the client's lane, so they keep their order
 * there. A client's user stays 0 until its first successful authorise().
 */
#include "hub.h"

#include <QMessageAuthenticationCode>
#include <QPointer>
#include <QRandomGenerator>
#include <QTcpSocket>
#include <QWebSocket>

namespace standin {

namespace {

QString chatChannel(Id chat) { return "private-chat." + QString::number(chat); }
QString userChannel(Id user) { return "private-user." + QString::number(user); }
const QString online = "presence-online";

QString compact(const QJsonObject &object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}

}

Hub::Hub(Home &home, Traffic &traffic)
    : m_home(home), m_traffic(traffic), m_server("service", QWebSocketServer::NonSecureMode)
{
    // Each number is appended as hex without leading zeros, so the secret has at most 64
    // characters and its length may vary. HMAC takes a key of any length.
    for (int i = 0; i < 4; ++i)
        m_secret += QByteArray::number(QRandomGenerator::system()->generate64(), 16);
    connect(&m_server, &QWebSocketServer::newConnection, this, [this] {
        // Takes everything that is waiting, until the server returns null.
        while (QWebSocket *socket = m_server.nextPendingConnection())
            take(socket);
    });
}

Hub::~Hub()
{
    // The hub owns the sockets. Their signals are cut off first: a `disconnected` during deletion
    // would run drop(), which erases from the very list being walked.
    for (const auto &client : m_clients) {
        client->socket->disconnect(this);
        delete client->socket;
    }
}

void Hub::open(QTcpSocket *socket)
{
    m_server.handleConnection(socket);
}

void Hub::take(QWebSocket *socket)
{
    auto client = std::make_unique<Client>();
    client->socket = socket;
    client->lane = m_traffic.laneOf(socket->peerPort());
    // The upper bounds are exclusive, so the parts run up to 999999 and 999999999, as in
    // "1234.56789".
    client->id = QString("%1.%2").arg(QRandomGenerator::global()->bounded(1000, 1'000'000))
                                 .arg(QRandomGenerator::global()->bounded(1000, 1'000'000'000));
    // The path "/app/abc" splits into "", "app" and "abc", so part 2 is "abc". A shorter path
    // gives an empty key.
    client->key = socket->requestUrl().path().section('/', 2, 2);
    // The plain pointer outlives any regrowth of m_clients: the vector moves its unique_ptrs,
    // while the Client itself stays where it is on the heap.
    connect(socket, &QWebSocket::textMessageReceived, this, [this, c = client.get()](const QString &text) {
        receive(*c, text);
    });
    connect(socket, &QWebSocket::disconnected, this, [this, socket] { drop(socket); });
    m_clients.push_back(std::move(client));
    // `client` is null after the move, so the greeting has to use the entry in the list.
    const Client &added = *m_clients.back();
    write(added, "pusher:connection_established", {}, {{"socket_id", added.id}, {"activity_timeout", 120}});
}

// The client leaves the list before `left` is emitted, so a listener that sends or walks clients()
// no longer meets it, yet its record lives until this method returns. The socket is deleted later
// because its own signal may be what called us.
void Hub::drop(QWebSocket *socket)
{
    const auto found = std::find_if(m_clients.begin(), m_clients.end(), [&](auto &c) { return c->socket == socket; });
    if (found == m_clients.end())
        return;
    const std::unique_ptr<Client> client = std::move(*found);
    m_clients.erase(found);
    socket->deleteLater();
    if (client->user != 0)
        emit left(*client);
}

// Text that is no JSON object yields an empty event name and so ends up as a fault in the last
// branch.
void Hub::receive(Client &client, const QString &text)
{
    const QJsonObject frame = QJsonDocument::fromJson(text.toUtf8()).object();
    const QString event = frame["event"].toString();
    // The data may be an object or a string that holds JSON text. Anything else becomes an empty
    // object.
    const QJsonObject data = frame["data"].isString()
        ? QJsonDocument::fromJson(frame["data"].toString().toUtf8()).object() : frame["data"].toObject();
    if (event == u"pusher:ping")
        write(client, "pusher:pong", {}, {});
    else if (event == u"pusher:subscribe")
        subscribe(client, data);
    else if (event == u"pusher:unsubscribe")
        client.channels.remove(data["channel"].toString());
    else if (event != u"pusher:pong")
        Router::onFault("unknown: the frame " + event);
}

// For socket 1234.5678 and channel "private-chat.7" the signed text is "1234.5678:private-chat.7";
// channel data, if any, follows after another colon. As the socket id is part of it, a signature
// made for one socket does not fit another.
QString Hub::sign(const Client &client, const QString &channel, const QString &channelData) const
{
    QString text = client.id + ':' + channel;
    if (!channelData.isEmpty())
        text += ':' + channelData;
    const QByteArray signature = QMessageAuthenticationCode::hash(text.toUtf8(), m_secret, QCryptographicHash::Sha256);
    return client.key + ':' + QString::fromLatin1(signature.toHex());
}

// Refuses before it changes anything. `mayHold` must be set by then, as calling an empty
// std::function throws. Only the first success ties the socket to a user, device and token and
// emits `joined`; later calls just sign.
QJsonObject Hub::authorise(const Call &call)
{
    const QString channel = call.text("channel_name");
    const auto found = std::find_if(m_clients.begin(), m_clients.end(),
                                    [&](const auto &c) { return c->id == call.text("socket_id"); });
    if (found == m_clients.end() || !mayHold(call.me, channel))
        throw Refusal(403, "This channel is not yours");
    Client &client = **found;
    if (client.user == 0) {
        client.user = call.me;
        client.device = call.device;
        client.token = call.request.token();
        emit joined(client);
    }
    if (!channel.startsWith(u"presence-"))
        return {{"auth", sign(client, channel, {})}};
    // The very same string is signed and returned. The client sends it back when subscribing, and
    // there it is signed again as text, so a different spelling of the same JSON would fail.
    const QString person = compact({{"user_id", QString::number(call.me)}});
    return {{"auth", sign(client, channel, person)}, {"channel_data", person}};
}

void Hub::subscribe(Client &client, const QJsonObject &data)
{
    const QString channel = data["channel"].toString();
    // Nothing was stored by authorise(); the signature is worked out anew from what the client
    // sent and compared.
    if (data["auth"].toString() != sign(client, channel, data["channel_data"].toString())) {
        const QJsonObject error{{"type", "AuthError"}, {"error", "Invalid signature"}, {"status", 401}};
        return write(client, "pusher:subscription_error", channel, error);
    }
    // Joined before the people are collected, so that the newcomer is in its own list.
    client.channels << channel;
    QJsonObject answer;
    if (channel == online) {
        // Keyed by user, so several sockets of one person count once: two of user 5 and one of
        // user 8 give a count of 2.
        QJsonObject people;
        for (const auto &other : m_clients) {
            if (other->channels.contains(online))
                people[QString::number(other->user)] = QJsonObject{};
        }
        answer["presence"] = QJsonObject{{"count", people.size()}, {"ids", QJsonArray::fromStringList(people.keys())},
                                         {"hash", people}};
    }
    write(client, "pusher_internal:subscription_succeeded", channel, answer);
}

// Affects every socket of the user. The client is sent no frame about it.
void Hub::endSubscription(Id user, const QString &channel)
{
    for (const auto &client : m_clients) {
        if (client->user == user)
            client->channels.remove(channel);
    }
}

void Hub::write(const Client &client, const QString &event, const QString &channel, const QJsonObject &data)
{
    // Silence works here, so it does not stop sendText(), cut() or dismiss().
    if (m_isSilent)
        return;
    // The data travels as a string of JSON inside the JSON frame, hence compact() twice.
    QJsonObject frame{{"event", event}, {"data", compact(data)}};
    if (!channel.isEmpty())
        frame["channel"] = channel;
    writeText(client, compact(frame));
}

void Hub::writeText(const Client &client, const QString &text)
{
    // A held action may run after its client is gone. The QPointer is null by then, and the text
    // is a copy of its own.
    m_traffic.pass(client.lane, [socket = QPointer(client.socket), text] {
        if (socket)
            socket->sendTextMessage(text);
    });
}

void Hub::toChat(const Chat &chat, const QString &name, const QJsonObject &data, const Event *event, const QString &except)
{
    Frame frame{chatChannel(chat.id), name, data, except, {}, m_cause};
    // Only this event lists members. send() uses the list to reach those who are not subscribed to
    // the chat's channel through their own user channel.
    if (name == u"message.sent") {
        for (const auto &[id, member] : chat.members) {
            if (!member.isBlocked)
                frame.members << id;
        }
    }
    publish(frame, event);
}

void Hub::toMember(const Chat &chat, Id user, const QString &name, const QJsonObject &data)
{
    publish({chatChannel(chat.id), name, data, {}, {}, m_cause, user}, nullptr);
}

void Hub::toUser(Id user, const QString &name, const QJsonObject &data, const Event *event, const QString &except)
{
    publish({userChannel(user), name, data, except, {}, m_cause}, event);
}

void Hub::toEverybody(const QString &name, const QJsonObject &data)
{
    publish({online, name, data, {}, {}, m_cause}, nullptr);
}

void Hub::publish(Frame frame, const Event *event)
{
    // Frames without an event get no number. The key and the device are left out when empty, not
    // sent as "".
    if (event) {
        frame.data["event_id"] = event->id;
        frame.data["seq"] = event->seq;
        frame.data["actor_user_id"] = event->cause.user;
        if (!event->cause.key.isEmpty())
            frame.data["client_op_id"] = event->cause.key;
        if (!event->cause.device.isEmpty())
            frame.data["actor_device_id"] = event->cause.device;
    }
    // The newest rule that takes the frame has it alone: older rules are not asked, and the direct
    // send() below is skipped.
    for (const auto &rule : m_rules) {
        if (rule->takes(frame))
            return rule->apply(frame);
    }
    send(frame);
}

// A socket gets a frame once at most, with the chat's channel going first. If user 7 has one
// socket on the chat's channel and another only on the user channel, each hears of a new message
// on its own channel.
void Hub::send(const Frame &frame)
{
    for (const auto &client : m_clients) {
        // An empty `except` matches no socket, since ids are never empty; `only` at 0 shuts nobody
        // out.
        if (client->id == frame.except || (frame.only != 0 && client->user != frame.only))
            continue;
        if (client->channels.contains(frame.channel))
            write(*client, frame.event, frame.channel, frame.data);
        else if (frame.members.contains(client->user) && client->channels.contains(userChannel(client->user)))
            write(*client, frame.event, userChannel(client->user), frame.data);
    }
}

void Hub::sendText(Id user, const QString &text)
{
    for (const auto &client : m_clients) {
        if (client->user == user)
            writeText(*client, text);
    }
}

// Rules are handed send(), not publish(), so what they pass on is not put to the rules again. The
// returned reference holds when more rules are added, because the deque stores pointers.
EventRule &Hub::addRule(const QString &event)
{
    m_rules.push_front(std::make_unique<EventRule>(m_home, event, [this](const Frame &frame) { send(frame); }));
    return *m_rules.front();
}

void Hub::answered(qint64 request)
{
    for (const auto &rule : m_rules)
        rule->answered(request);
}

void Hub::dismiss(const QString &token)
{
    constexpr auto sessionEnded = QWebSocketProtocol::CloseCode(4009);
    // Collected first, because an action may run right inside pass(), and a socket that
    // disconnects there makes drop() erase from m_clients.
    QList<std::pair<QString, QPointer<QWebSocket>>> sockets;
    for (const auto &client : m_clients) {
        if (client->token == token)
            sockets.append({client->lane, client->socket});
    }
    for (const auto &[lane, socket] : sockets) {
        m_traffic.pass(lane, [socket = socket] {
            if (socket)
                socket->close(sessionEnded);
        });
    }
}

// Unlike dismiss(), this aborts without a closing handshake. The sockets are collected first for
// the same reason as there.
void Hub::cut(Id user)
{
    QList<std::pair<QString, QPointer<QWebSocket>>> sockets;
    for (const auto &client : m_clients) {
        if (user == 0 || client->user == user)
            sockets.append({client->lane, client->socket});
    }
    for (const auto &[lane, socket] : sockets) {
        m_traffic.pass(lane, [socket = socket] {
            if (socket)
                socket->abort();
        });
    }
}

}
