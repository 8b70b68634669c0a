#pragma once

#include "channel_subscriber.h"
#include "socket_event.h"
#include "utils/deferred.h"
#include "utils/timer.h"

class QWebSocket;

// The real-time socket. Each event has one hook, which ends with its owner; a hook that throws (JsonError, say) drops
// its frame and nothing else.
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
    void leaveConnection();                 // it may be dead without a word: a new one follows at once
    QCoro::Task<> disconnectForAccountChange();
    void releaseAccountChangeHold();

    bool isConnected() const;               // open, and the service has given a socket id
    bool isStale() const;                   // connected, but nothing arrived for more than 50 s
    QString socketId() const;               // null while not connected

    void subscribeToChat(qint64 chatId);    // remembered for every later connection
    void unsubscribeFromChat(qint64 chatId);
    void subscribeToUser(qint64 userId);

    void on(const QString &event, QObject *owner, Hook hook);           // in place of the one before

    // The event log is offered every frame first.
    std::function<void(const QString &event, const QJsonValue &data, const QString &channel)> onFrame;

signals:
    void connectionChanged();
    void established(const QString &socketId);
    void closed();
    void resubscribed();                    // after every (re)subscription pass, the first one included
    // Every event whose name begins with "game": its data, "event" and, where known, "chat_id".
    void gameEvent(const QJsonObject &event);

private:
    QCoro::Task<> open();
    void findAddress();
    void lost(const QString &reason);       // a new connection follows in time
    void pause();                           // none follows
    void drop();
    void endReplacedFocus();
    QCoro::Task<> endFocus(QString socketId);

    void receive(const QString &text);
    void handleSoon();
    void handleReceived(milliseconds limit);
    void handle(const QString &text);
    void begin(const QString &socketId);
    void dispatch(const SocketFrame &frame);
    void send(const QString &event, const QJsonObject &data = {});

    ApiService &m_api;
    ChannelSubscriber m_channels;
    struct OwnedHook
    {
        QPointer<QObject> owner;
        Hook call;
    };
    QHash<QString, OwnedHook> m_hooks;

    QList<qint64> m_chats;                  // in the order of their subscription
    std::optional<qint64> m_userId;
    bool m_isHeld = false;                  // the account is changing

    Turns m_links;                          // moves on with every connection that is made or dropped
    bool m_isOpening = false;
    QWebSocket *m_socket = nullptr;
    Deferred<> m_opened;                    // the socket is open, or has failed
    QString m_socketId;
    QString m_replacedId;                   // of the connection before, whose focus the service may still hold
    std::optional<milliseconds> m_startedAt;
    milliseconds m_lastFrameAt{0};
    QStringList m_received;                 // and not handled yet
    bool m_isHandling = false;
    int m_failures = 0;                     // since the last established connection
    int m_shortLived = 0;                   // established connections in a row that broke at once
    milliseconds m_establishedAt{0};
    Timer m_openLimit;
    Timer m_firstLimit;
    Timer m_ping;
    Timer m_watchdog;
    Timer m_retry;
};
