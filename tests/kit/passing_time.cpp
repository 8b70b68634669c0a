#include "passing_time.h"

#include "services/transport/http_exchange.h"

#include <QElapsedTimer>
#include <QEventLoop>

static constexpr int roundsWithoutEvents = 3;
static constexpr int heldAfterMs = 25;                      // an answer that hasn't come by then waits for the test

PassingTime::PassingTime(standin::Service &service)
{
    service.setClock([this] { return clock.now().toUTC(); });
}

bool PassingTime::hasRequests() const
{
    return std::any_of(m_clients.begin(), m_clients.end(), [](const TestAccount *client) {
        return client->engine && client->engine->api.findChild<HttpExchange *>();
    });
}

// Their jobs run in order: one that does nothing ends behind those that were given.
void PassingTime::awaitDatabases()
{
    for (const TestAccount *client : m_clients) {
        if (client->engine && client->engine->database.isReady())
            resultOf(client->engine->database.database().read([](SQLite::Database &) {}));
    }
}

void PassingTime::settle()
{
    QEventLoop loop;
    QElapsedTimer still;
    still.start();
    for (int quietRounds = 0; quietRounds < roundsWithoutEvents;) {
        awaitDatabases();
        bool hasMoved = false;
        while (loop.processEvents(QEventLoop::AllEvents))
            hasMoved = true;
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (hasMoved) {
            still.restart();
            quietRounds = 0;
        } else if (hasRequests() && still.elapsed() < heldAfterMs) {
            QThread::usleep(100);
        } else {
            ++quietRounds;
        }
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
