#pragma once

#include "utils/waiting.h"

#include <QTest>

// Runs the event loop until the task is done, and answers its result or throws what it threw.
template<typename T>
T resultOf(QCoro::Task<T> task, int limitMs = 10000)
{
    const Deferred<T> result;
    detail::forward(std::move(task), result);
    if (!QTest::qWaitFor([&] { return result.isReady(); }, limitMs))
        throw std::runtime_error("a task did not end in time");
    return result.get();
}
