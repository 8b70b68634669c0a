#pragma once

#include "api_service.h"

#include <QSet>

// The channels of one connection: has each authorised by the service and subscribes to it, a few at a time.
class ChannelSubscriber
{
public:
    using Send = std::function<void(const QString &event, const QJsonObject &data)>;

    ChannelSubscriber(ApiService &api, Send send) : m_api(api), m_send(std::move(send)) {}

    // A new connection begins with these channels; `onDone` runs once each of them was subscribed or given up,
    // and again whenever some that had failed were subscribed after all: what they told meanwhile went unheard.
    void open(const QString &socketId, const QStringList &channels, std::function<void()> onDone);
    void close();

    void add(const QString &channel);
    void remove(const QString &channel);
    void retryFailed();                     // those that failed for a reason that may have passed

private:
    void startWorkers();
    QCoro::Task<> work(Turn connection);
    QCoro::Task<> subscribe(QString channel, Turn connection);
    void settle(const QString &channel);

    ApiService &m_api;
    Send m_send;
    Turns m_connections;
    QString m_socketId;                     // null while there is no connection
    QStringList m_waiting;
    QStringList m_failed;
    QSet<QString> m_held;                   // waiting, under way, subscribed or failed for now
    QSet<QString> m_opening;                // of the first channels or those tried again, the ones not yet settled
    bool m_isDoneTold = false;              // whether their end is worth telling
    std::function<void()> m_onDone;
    int m_workers = 0;
};
