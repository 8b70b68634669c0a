#pragma once

#include "event_rule.h"
#include "service/traffic.h"
#include "service/world/journal.h"

#include <QWebSocketServer>

#include <deque>
#include <memory>

class QWebSocket;

namespace standin {

// A connected socket. Whose it is shows with the first channel that it has authorised.
struct Client
{
    QWebSocket *socket = nullptr;
    QString lane;
    QString id;
    QString key;
    Id user = 0;
    QString device;
    QString token;
    QSet<QString> channels;
};

// The real-time side: sockets, their channels, and the events sent on them.
class Hub : public QObject
{
    Q_OBJECT
public:
    Hub(Home &home, Traffic &traffic);
    ~Hub() override;

    void open(QTcpSocket *socket);

    // Channels: what a client needs for subscribing to one, and whether it may
    QJsonObject authorise(const Call &call);
    std::function<bool(Id user, const QString &channel)> mayHold;
    void endSubscription(Id user, const QString &channel);

    // Events. `event` numbers the frame; the socket named in `except` need not hear of it.
    void toChat(const Chat &chat, const QString &name, const QJsonObject &data, const Event *event = nullptr,
                const QString &except = {});
    void toMember(const Chat &chat, Id user, const QString &name, const QJsonObject &data);  // on the chat's channel
    void toUser(Id user, const QString &name, const QJsonObject &data, const Event *event = nullptr,
                const QString &except = {});
    void toEverybody(const QString &name, const QJsonObject &data);
    void send(const Frame &frame);                      // past all rules
    void sendText(Id user, const QString &text);        // as it stands, to that user's sockets
    EventRule &addRule(const QString &event);

    void setCause(qint64 request) { m_cause = request; }
    void answered(qint64 request);

    void cut(Id user);                                  // 0 = everybody's
    void dismiss(const QString &token);                 // its session was ended from another device
    void setSilent(bool isSilent) { m_isSilent = isSilent; }
    const std::vector<std::unique_ptr<Client>> &clients() const { return m_clients; }

signals:
    void joined(const Client &client);                  // it is known now whose it is
    void left(const Client &client);

private:
    void take(QWebSocket *socket);
    void receive(Client &client, const QString &text);
    void subscribe(Client &client, const QJsonObject &data);
    void drop(QWebSocket *socket);
    QString sign(const Client &client, const QString &channel, const QString &channelData) const;
    void writeText(const Client &client, const QString &text);
    void write(const Client &client, const QString &event, const QString &channel, const QJsonObject &data);
    void publish(Frame frame, const Event *event);

    Home &m_home;
    Traffic &m_traffic;
    QWebSocketServer m_server;
    QByteArray m_secret;                                // signs the channels; a new one in every run
    std::vector<std::unique_ptr<Client>> m_clients;
    std::deque<std::unique_ptr<EventRule>> m_rules;     // newest first
    qint64 m_cause = 0;
    bool m_isSilent = false;
};

}
