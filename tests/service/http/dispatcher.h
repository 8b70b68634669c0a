#pragma once

#include "rule.h"
#include "service/traffic.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QTcpServer>

#include <deque>
#include <memory>

namespace standin {

// Takes requests in, applies the rules that tests have set, and remembers all that arrived.
class Dispatcher : public QObject
{
    Q_OBJECT
public:
    Dispatcher(Home &home, Traffic &traffic);

    bool listen(quint16 port) { return m_server.listen(QHostAddress::LocalHost, port); }
    void close();                                   // and every connection with it
    quint16 port() const { return m_server.serverPort(); }

    Rule &addRule(const QString &method, const QString &pattern);
    QList<Request> requests(const QString &method, const QString &pattern) const;
    void forgetRequests() { m_requests.clear(); }

    std::function<Id(const Request &)> userOf;
    std::function<Id(const Request &)> sessionOf;
    std::function<Answer(const Request &)> act;
    std::function<void(QTcpSocket *, const Request &)> openSocket;
    std::function<void(const Request &)> answered;  // its answer has just left

private:
    void take(QTcpSocket *socket);
    Rule *findRule(Request head);
    void note(Request &request);
    void arrive(Connection &connection, Request request);
    void upgrade(QTcpSocket *socket, Request request);
    QString laneOf(const Request &request) const;
    void obey(Rule &rule, const QPointer<Connection> &connection, const Request &request);
    void answer(const QPointer<Connection> &connection, const Request &request, const Answer &answer, Delivery delivery);

    Home &m_home;
    Traffic &m_traffic;
    QTcpServer m_server;
    QElapsedTimer m_clock;
    std::deque<std::unique_ptr<Rule>> m_rules;      // newest first; a removed one stays, its owner may hold it
    QList<Request> m_requests;
    qint64 m_lastNumber = 0;
};

}
