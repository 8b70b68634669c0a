#include "database/database_service.h"
#include "passing_time.h"
#include "services/transport/web_socket_service.h"

#include "services/transport/http_client.h"

#include <QFileInfo>
#include <QNetworkAccessManager>
#include <QWebSocket>

void PassingTime::prepareProcess()
{
    QHashSeed::setDeterministicGlobalSeed();
    qputenv("QT_NO_GLIB", "1");                 // Qt's own loop is faster with so many sockets
    if (QFileInfo("/dev/shm").isWritable())
        qputenv("TMPDIR", "/dev/shm");
}

PassingTime::PassingTime(standin::Service &service) : m_service(service)
{
    service.setClock([this] { return clock.now().toUTC(); });
}

namespace {
class NumberedRequests : public QNetworkAccessManager
{
protected:
    QNetworkReply *createRequest(Operation operation, const QNetworkRequest &request, QIODevice *body) override
    {
        static int last = 0;
        QNetworkRequest numbered = request;
        numbered.setRawHeader("X-Number", QByteArray::number(++last));
        return QNetworkAccessManager::createRequest(operation, numbered, body);
    }
};
}

void PassingTime::drawOrder(quint32 seed)
{
    HttpClient::makeNetwork = [] { return std::make_shared<NumberedRequests>(); };
    m_chance.emplace(seed);
    m_service.hold([this](quint16 port) { return clientAt(port); });
    clock.betweenTimers = [this] {
        m_service.passTime(milliseconds(0));
        arrive();
    };
}

QString PassingTime::clientAt(quint16 port) const
{
    for (qsizetype i = 0; i < m_clients.size(); ++i) {
        if (!m_clients[i]->engine)
            continue;
        for (const QWebSocket *socket : m_clients[i]->engine->socket.findChildren<QWebSocket *>()) {
            if (socket->localPort() == port)
                return QString::number(i);
        }
    }
    return "nobody";
}

bool PassingTime::runJobs()
{
    for (const TestAccount *client : std::as_const(m_clients)) {
        if (!client->engine || !client->engine->database.isReady())
            continue;
        AccountDatabase &active = client->engine->database.database();
        if (std::none_of(m_stored.begin(), m_stored.end(), [&](const auto &stored) { return stored.first == &active; }))
            m_stored.emplace_back(&active, std::make_unique<HeldJobs>(*active.findChild<QThreadPool *>()));
    }
    bool hasRun = false;
    for (const auto &[database, jobs] : m_stored)
        hasRun |= jobs->runOne();
    return hasRun;
}

void PassingTime::arrive()
{
    do {
        m_others.rest();
    } while (m_chance && runJobs());
}

void PassingTime::settle()
{
    arrive();
    if (!m_chance)
        return;
    const auto choose = [this](int count) { return int((*m_chance)() % quint32(count)); };
    while (m_service.letOneGo(choose))
        arrive();
}

void PassingTime::pass(milliseconds time, milliseconds step)
{
    const milliseconds end = clock.elapsed() + time;
    settle();
    while (clock.elapsed() < end) {
        clock.advance(std::min(std::max(clock.untilNext(), step), end - clock.elapsed()));
        settle();
    }
}
