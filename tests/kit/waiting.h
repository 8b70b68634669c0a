#pragma once

#include "utils/waiting.h"

#include <QTest>
#include <QTimer>

// Runs the event loop until the condition holds, looking after every round of events: quicker than QTRY_VERIFY,
// which sleeps in between. Answers whether it held in time.
template<typename F>
bool waitUntil(F condition, int limitMs = 10000)
{
    QTimer limit;
    limit.setSingleShot(true);
    limit.start(limitMs);
    while (!condition() && limit.isActive()) {
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return condition();
}

// Runs the event loop until the task is done, and answers its result or throws what it threw.
template<typename T>
T resultOf(QCoro::Task<T> task, int limitMs = 10000)
{
    const Deferred<T> result;
    detail::forward(std::move(task), result);
    if (!waitUntil([&] { return result.isReady(); }, limitMs))
        throw std::runtime_error("a task did not end in time");
    return result.get();
}

// Runs the event loop until the task has failed, and answers what it threw.
template<typename Exception, typename T>
Exception failureOf(QCoro::Task<T> task)
{
    try {
        resultOf(std::move(task));
    } catch (const Exception &failure) {
        return failure;
    }
    throw std::runtime_error("a task did not fail");
}
