#pragma once

#include "api_service.h"

// One frame of the socket, with its data decoded.
struct SocketEvent
{
    QString name;                           // without a leading "."
    QString channel;                        // null when the frame names none
    QJsonObject data;                       // {} when the data is no object

    std::optional<qint64> channelChatId() const;        // from "private-chat.<id>"
};

// The real-time socket. Each event has one hook, installed by its owner; a hook that throws (JsonError, say)
// drops its frame and nothing else.
class WebSocketService : public QObject
{
    Q_OBJECT
public:
    using Hook = std::function<void(const SocketEvent &)>;

    explicit WebSocketService(ApiService &api, QObject *parent = nullptr);
    ~WebSocketService() override;

    QCoro::Task<> connect();                // completes whether or not the socket opened
    QCoro::Task<> disconnect();             // no reconnection; forgets the chats
    void forceReconnect();
    QCoro::Task<> disconnectForAccountChange();
    void releaseAccountChangeHold();

    bool isConnected() const;               // open, and the service has given a socket id
    bool isStale() const;                   // connected, but nothing arrived for more than 50 s
    QString socketId() const;               // null while not connected

    void subscribeToChat(qint64 chatId);    // remembered for every later connection
    void unsubscribeFromChat(qint64 chatId);
    void subscribeToUser(qint64 userId);

    void on(const QString &event, Hook hook);           // none removes it
    // Runs after every (re)subscription pass, the first one included, in the order of installation.
    void addResubscribed(std::function<void()> hook);

    // The event log is offered every frame first; the device session follows the connection.
    std::function<void(const QString &event, const QJsonValue &data, const QString &channel)> onFrame;
    std::function<void(const QString &socketId)> onConnected;
    std::function<void()> onClosed;

signals:
    void connectionChanged();
    // Every event whose name begins with "game": its data, "event" and, where known, "chat_id".
    void gameEvent(const QJsonObject &event);
};
