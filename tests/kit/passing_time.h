#pragma once

#include "kit/held_jobs.h"
#include "kit/manual_clock.h"
#include "kit/other_threads.h"
#include "kit/test_account.h"

#include <random>

class AccountDatabase;

// The time of a service and of the clients at it. It goes on only when all that was on its way has arrived, so that a
// minute takes milliseconds and a busy machine changes nothing.
class PassingTime
{
public:
    // For long runs that have to repeat exactly; before the application is there.
    static void prepareProcess();

    explicit PassingTime(standin::Service &service);

    void watch(TestAccount &client) { m_clients.append(&client); }
    void settle();                                          // runs events until none are left
    void pass(milliseconds time, milliseconds step = milliseconds(1));  // every timer at its moment, give or take a step

    // Answers whether the condition held within that time.
    template<typename F>
    bool passUntil(F condition, milliseconds limit = std::chrono::seconds(90))
    {
        settle();
        for (const milliseconds end = clock.elapsed() + limit; !condition() && clock.elapsed() < end;)
            pass(std::clamp(clock.untilNext(), milliseconds(1), end - clock.elapsed()));
        return condition();
    }

    // From now on the seed decides in which order answers, frames and stored data come, one at a time.
    void drawOrder(quint32 seed);
    void arrive();                                          // what was sent reaches the service, which stands still
    void freeDatabases() { m_stored.clear(); }              // before a client closes, or its data are read directly

    // What a client does by itself, without the service.
    template<typename T>
    T resultOf(QCoro::Task<T> task)
    {
        const Deferred<T> result;
        detail::forward(std::move(task), result);
        arrive();
        if (!result.isReady())
            throw std::runtime_error("a task waits for more than this client");
        return result.get();
    }

    ManualClock clock;

private:
    bool runJobs();                                         // one of each database
    QString clientAt(quint16 port) const;

    standin::Service &m_service;
    QList<TestAccount *> m_clients;
    OtherThreads m_others;
    std::optional<std::mt19937> m_chance;
    std::vector<std::pair<const AccountDatabase *, std::unique_ptr<HeldJobs>>> m_stored;        // one or more a client
};
