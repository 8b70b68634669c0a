#pragma once

#include "waiting.h"

// Lets one run of an operation serve everybody who asks while it goes on.
template<typename T = void>
class SingleFlight
{
public:
    bool isRunning() const { return m_running.has_value(); }

    // `start` begins the operation; it is called only when none runs.
    template<typename Start>
    QCoro::Task<T> run(Start start)
    {
        if (m_running)
            return m_running->task();
        const Deferred<T> result;
        m_running = result;
        finish(start(), result, m_alive);
        return result.task();
    }

private:
    QCoro::Task<> finish(QCoro::Task<T> operation, Deferred<T> result, std::weak_ptr<bool> alive)
    {
        Deferred<T> done;
        co_await detail::forward(std::move(operation), done);
        if (!alive.expired())
            m_running.reset();             // before the waiters go on: they may start the next run
        co_await detail::forward(done.task(), result);
    }

    std::optional<Deferred<T>> m_running;
    std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
};
