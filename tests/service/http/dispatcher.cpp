/*
 * Accepts connections, lets the rules decide what becomes of each request, and sends the answers.
 * A rule is chosen when the head arrives; once the body is there, arrive() records the request and
 * passes the work to m_traffic under the name that laneOf() gives it. There either obey() carries
 * out the rule or act() gives the answer, and answer() goes through m_traffic once more before
 * sending. Connections can vanish in between, so the later steps hold them by QPointer.
 */
#include "dispatcher.h"

#include <QRegularExpression>
#include <QTimer>

namespace standin {

Dispatcher::Dispatcher(Home &home, Traffic &traffic)
    : m_home(home), m_traffic(traffic)
{
    m_clock.start();
    connect(&m_server, &QTcpServer::newConnection, this, [this] {
        // One signal may stand for several waiting connections.
        while (QTcpSocket *socket = m_server.nextPendingConnection())
            take(socket);
    });
}

void Dispatcher::take(QTcpSocket *socket)
{
    auto *connection = new Connection(socket, this);
    connect(connection, &Connection::headArrived, this, [=, this](const Request &head) {
        // Chosen at the head so that a read limit works before the body is read. findRule() uses
        // up the rule's counts, so arrive() takes connection.rule instead of searching again.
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
    for (Connection *connection : findChildren<Connection *>(Qt::FindDirectChildrenOnly)) {
        // An answer under way is broken off through m_traffic; if the connection is gone by then,
        // the QPointer is null and nothing is deleted.
        if (connection->isAnswering())
            m_traffic.pass("break " + laneOf(connection->request()), [target = QPointer(connection)] { delete target; });
        else
            delete connection;
    }
}

Rule &Dispatcher::addRule(const QString &method, const QString &pattern)
{
    // In front, so that findRule() meets the newest rule first.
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

Rule *Dispatcher::findRule(Request head)
{
    // note() has not run yet, but takes() compares the user, so it is filled in on this copy.
    head.user = userOf(head);
    const auto found = std::find_if(m_rules.begin(), m_rules.end(), [&](const auto &rule) { return rule->takes(head); });
    return found == m_rules.end() ? nullptr : found->get();
}

void Dispatcher::note(Request &request)
{
    request.at = m_clock.elapsed();
    // Numbers start at 1; Router takes 0 for a request that no client sent.
    request.number = ++m_lastNumber;
    request.user = userOf(request);
    m_requests << request;
}

// The same in every run: without what is drawn anew each time.
QString Dispatcher::laneOf(const Request &request) const
{
    // The first form has the 36 characters of a UUID: 8, a dash and 27 more. It is cut out, so
    // bodies that differ only there give the same lane.
    static const QRegularExpression keys(R"([0-9a-f]{8}-[0-9a-f-]{27}|\d{4,}\.\d{4,})");
    const QString body = QString::fromUtf8(request.body.left(1000)).remove(keys);
    // Padded, "12" becomes "000000012" and compares as text in the order of the numbers; a missing
    // header gives nine zeros.
    const QString number = request.header("x-number").rightJustified(9, '0');           // equal ones are told apart
    // The texts go in with one arg() call, so a "%2" inside a body is not taken for a place to
    // fill.
    return QString("%1 %2 %3 %4?%5 %6").arg(sessionOf(request)).arg(number, request.method, request.path, request.query.query(), body);
}

void Dispatcher::arrive(Connection &connection, Request request)
{
    note(request);
    // The rule is copied out of the connection, which may be gone when this runs. act() is called
    // even then.
    m_traffic.pass(laneOf(request), [this, request, rule = connection.rule, target = QPointer(&connection)] {
        if (rule)
            obey(*rule, target, request);
        else
            answer(target, request, act(request), {});
    });
}

void Dispatcher::answer(const QPointer<Connection> &connection, const Request &request, const Answer &answer, Delivery delivery)
{
    delivery.isHeadOnly = request.method == u"HEAD";
    m_traffic.pass(laneOf(request), [=, this] {
        // Without a connection nothing is sent, but answered() is still told.
        if (connection)
            connection->send(answer, delivery);
        answered(request);
    });
}

void Dispatcher::upgrade(QTcpSocket *socket, Request request)
{
    note(request);
    // Connection emits no headArrived for a WebSocket, so the rule is looked up here. Only the
    // status of its answer is used; a rule without an answer closes the socket.
    const Rule *rule = findRule(request);
    if (!rule)
        return openSocket(socket, request);
    // The socket has no parent any more and must delete itself.
    connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    if (rule->m_answer)                             // the connection stays open, as after any other answer
        socket->write("HTTP/1.1 " + QByteArray::number(rule->m_answer(request).status) + " No\r\nContent-Length: 0\r\n\r\n");
    else
        socket->disconnectFromHost();
}

void Dispatcher::obey(Rule &rule, const QPointer<Connection> &connection, const Request &request)
{
    const auto breakOff = [&connection] {
        if (connection)
            connection->breakOff();
    };
    if (rule.m_dropsConnection)
        return breakOff();
    Answer answer;
    // act() is left out only when the rule answers in its place. With m_actsFirst it takes effect,
    // but its answer is replaced below.
    if (!rule.m_answer || rule.m_actsFirst)
        answer = act(request);
    if (rule.m_answer)
        answer = rule.m_answer(request);
    for (const auto &change : rule.m_changes)
        change(answer);
    if (rule.m_then)
        rule.m_then();
    // Comes after act() and m_then, so their effects remain although the client gets no proper
    // answer.
    if (rule.m_dropsAnswer)
        return breakOff();

    // May run much later, so connection, request and answer are copied. The rule can be a
    // reference because m_rules keeps it.
    const auto send = [=, this, &rule] {
        if (!connection)
            return;
        // Registered before sending, so that release() can find it once the body pauses.
        if (rule.m_delivery.pauseAfter >= 0)
            rule.m_waiting << [connection] { if (connection) connection->resume(); };
        this->answer(connection, request, answer, rule.m_delivery);
    };
    if (rule.m_holds)
        rule.m_waiting << send;
    else if (rule.m_delay > 0 && connection)
        QTimer::singleShot(rule.m_delay, connection, send);
    else
        send();
}

}
