#pragma once

#include <QCoroTask>

// The result of a job that was written as a lambda with captures. GCC 12 destroys such captures twice when the lambda
// stands inside the co_await expression itself, so this one can't be awaited there: name it first, or return it.
//
//     auto done = database.write([message](SQLite::Database &db) { ... });
//     co_await done;
template<typename T>
class Pending
{
public:
    Pending(QCoro::Task<T> &&task) : m_task(std::move(task)) {}

    operator QCoro::Task<T>() && { return std::move(m_task); }
    auto operator co_await() & { return m_task.operator co_await(); }
    void operator co_await() && = delete;

private:
    QCoro::Task<T> m_task;
};

template<typename Job, typename Result>
using PendingOf = std::conditional_t<std::is_trivially_destructible_v<Job>, QCoro::Task<Result>, Pending<Result>>;
