#pragma once

#include "kit/manual_clock.h"
#include "kit/test_account.h"

// The time of a service and of the clients at it. It goes on only when all that was on its way has arrived, so that a
// minute takes milliseconds and a busy machine changes nothing.
class PassingTime
{
public:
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

    ManualClock clock{QDateTime::currentDateTime()};

private:
    bool hasRequests() const;                               // besides those that the service holds back
    bool hasDatabaseJobs() const;

    standin::Service &m_service;
    QList<TestAccount *> m_clients;
};
