#pragma once

#include "clock.h"
#include "deferred.h"

#include <stdexcept>

class TimeLimitExceeded : public std::runtime_error
{
public:
    TimeLimitExceeded() : std::runtime_error("time limit exceeded") {}
};

// For whoever has to answer a task, and has nothing to wait for.
inline QCoro::Task<> done()
{
    co_return;
}

inline QCoro::Task<> sleepFor(milliseconds time)
{
    Deferred<> over;
    Clock::current().callAfter(time, [over]() mutable { over.resolve(); });
    co_await over;
}

namespace detail {

template<typename T>
QCoro::Task<> forward(QCoro::Task<T> task, Deferred<T> result)
{
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            result.resolve();
        } else {
            result.resolve(co_await task);
        }
    } catch (...) {
        result.fail(std::current_exception());
    }
}

} // namespace detail

// Waits for the task at most `limit`, then fails with TimeLimitExceeded. The task itself goes on.
template<typename T>
QCoro::Task<T> withLimit(QCoro::Task<T> task, milliseconds limit)
{
    Deferred<T> result;
    const auto timer = Clock::current().callAfter(limit, [result]() mutable {
        result.fail(std::make_exception_ptr(TimeLimitExceeded()));
    });
    detail::forward(std::move(task), result);
    try {
        if constexpr (std::is_void_v<T>) {
            co_await result;
            Clock::current().cancel(timer);
        } else {
            T value = co_await result;
            Clock::current().cancel(timer);
            co_return value;
        }
    } catch (...) {
        Clock::current().cancel(timer);
        throw;
    }
}
