#include "passing_time.h"

#include "services/transport/http_exchange.h"

#include <QElapsedTimer>
#include <QEventLoop>

static constexpr int heldAfterMs = 25;                      // an answer that hasn't come by then waits for the test
static constexpr qsizetype connectionsPerClient = 6;        // further requests of a client wait for those

PassingTime::PassingTime(standin::Service &service) : m_service(service)
{
    service.setClock([this] { return clock.now().toUTC(); });
}

bool PassingTime::hasRequests() const
{
    qsizetype sent = 0;
    for (const TestAccount *client : m_clients) {
        if (client->engine)
            sent += std::min(client->engine->api.findChildren<HttpExchange *>().size(), connectionsPerClient);
    }
    return sent > 0 && sent > m_service.heldRequests();
}

bool PassingTime::hasDatabaseJobs() const
{
    return std::any_of(m_clients.begin(), m_clients.end(), [](const TestAccount *client) {
        const bool isOpen = client->engine && client->engine->database.isReady();
        return isOpen && client->engine->database.database().findChild<QThreadPool *>()->activeThreadCount() > 0;
    });
}

void PassingTime::settle()
{
    QEventLoop loop;
    QElapsedTimer still;
    still.start();
    for (;;) {
        const bool isWorking = hasDatabaseJobs();           // asked first: a job tells of its end while it still runs
        bool hasMoved = false;
        while (loop.processEvents(QEventLoop::AllEvents))
            hasMoved = true;
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (hasMoved)
            still.restart();
        else if (isWorking || (hasRequests() && still.elapsed() < heldAfterMs))
            QThread::usleep(20);
        else
            return;
    }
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
