#include "dispatcher.h"

#include <QPointer>
#include <QTimer>

namespace standin {

Dispatcher::Dispatcher(Home &home)
    : m_home(home)
{
    m_clock.start();
    connect(&m_server, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *socket = m_server.nextPendingConnection())
            take(socket);
    });
}

void Dispatcher::take(QTcpSocket *socket)
{
    auto *connection = new Connection(socket, this);
    connect(connection, &Connection::headArrived, this, [=, this](const Request &head) {
        connection->rule = findRule(head);
        if (connection->rule && connection->rule->m_readLimit >= 0)
            connection->stopReadingAfter(connection->rule->m_readLimit);
    });
    connect(connection, &Connection::requestArrived, this, [=, this](const Request &r) { arrive(*connection, r); });
    connect(connection, &Connection::socketWanted, this, &Dispatcher::upgrade);
}

void Dispatcher::close()
{
    m_server.close();
    qDeleteAll(findChildren<Connection *>());
}

Rule &Dispatcher::addRule(const QString &method, const QString &pattern)
{
    m_rules.push_front(std::make_unique<Rule>(m_home, method, pattern));
    return *m_rules.front();
}

QList<Request> Dispatcher::requests(const QString &method, const QString &pattern) const
{
    QList<Request> found;
    for (const Request &request : m_requests) {
        if ((method == u"*" || request.method == method) && pathFits(request.path, pattern))
            found << request;
    }
    return found;
}

int Dispatcher::heldCount() const
{
    const auto connections = findChildren<Connection *>(Qt::FindDirectChildrenOnly);
    return int(std::count_if(connections.begin(), connections.end(), [](const Connection *c) { return c->isHeld; }));
}

Rule *Dispatcher::findRule(Request head)
{
    head.user = userOf(head);
    const auto found = std::find_if(m_rules.begin(), m_rules.end(), [&](const auto &rule) { return rule->takes(head); });
    return found == m_rules.end() ? nullptr : found->get();
}

void Dispatcher::note(Request &request)
{
    request.at = m_clock.elapsed();
    request.number = ++m_lastNumber;
    request.user = userOf(request);
    m_requests << request;
}

void Dispatcher::arrive(Connection &connection, Request request)
{
    note(request);
    if (connection.rule)
        return obey(*connection.rule, connection, request);
    Delivery delivery;
    delivery.isHeadOnly = request.method == u"HEAD";
    connection.send(act(request), delivery);
    answered(request);
}

void Dispatcher::upgrade(QTcpSocket *socket, Request request)
{
    note(request);
    const Rule *rule = findRule(request);
    if (!rule)
        return openSocket(socket, request);
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    if (rule->m_answer)                             // the connection stays open, as after any other answer
        socket->write("HTTP/1.1 " + QByteArray::number(rule->m_answer(request).status) + " No\r\nContent-Length: 0\r\n\r\n");
    else
        socket->disconnectFromHost();
}

void Dispatcher::obey(Rule &rule, Connection &connection, const Request &request)
{
    if (rule.m_dropsConnection)
        return connection.breakOff();
    Answer answer;
    if (!rule.m_answer || rule.m_actsFirst)
        answer = act(request);
    if (rule.m_answer)
        answer = rule.m_answer(request);
    for (const auto &change : rule.m_changes)
        change(answer);
    if (rule.m_then)
        rule.m_then();
    if (rule.m_dropsAnswer)
        return connection.breakOff();

    Delivery delivery = rule.m_delivery;
    delivery.isHeadOnly = request.method == u"HEAD";
    const auto send = [this, &rule, request, answer, delivery, target = QPointer<Connection>(&connection)] {
        if (!target)
            return;
        target->isHeld = false;
        if (delivery.pauseAfter >= 0)
            rule.m_waiting << [target] { if (target) target->resume(); };
        target->send(answer, delivery);
        answered(request);
    };
    connection.isHeld = rule.m_holds;
    if (rule.m_holds)
        rule.m_waiting << send;
    else if (rule.m_delay > 0)
        QTimer::singleShot(rule.m_delay, &connection, send);
    else
        send();
}

}
