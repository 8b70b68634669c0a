#pragma once

#include "database/pending.h"
#include "utils/waiting.h"

#include <QDeadlineTimer>
#include <QTest>
#include <QTimer>

// Long enough for a machine that is busy with other things; whoever waits goes on as soon as the thing is there.
constexpr int patienceMs = 180'000;

// Runs the event loop until all that is on its way within this process has arrived. Timers don't count.
void rest();
// The same in another process that belongs to the test; answers whether anything was on its way there.
inline std::function<bool()> restElsewhere = [] { return false; };

// Runs the event loop until the condition holds, looking after every round of events. Answers whether it held in time.
template<typename F>
bool waitUntil(F condition, int limitMs = patienceMs)
{
    const QDeadlineTimer end(limitMs);
    QTimer look;                                            // not everything comes with an event
    look.start(20);
    while (!condition()) {
        if (end.hasExpired())
            return false;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return true;
}

// Qt's own ones give up after 5 s.
#undef QTRY_VERIFY
#undef QTRY_COMPARE
#define QTRY_VERIFY(condition) \
    do { \
        waitUntil([&] { return bool(condition); }); \
        QVERIFY(condition); \
    } while (false)
#define QTRY_COMPARE(actual, expected) \
    do { \
        waitUntil([&] { return (actual) == (expected); }); \
        QCOMPARE(actual, expected); \
    } while (false)

// Runs the event loop until the task is done, and answers its result or throws what it threw.
template<typename T>
T resultOf(QCoro::Task<T> task, int limitMs = patienceMs)
{
    const Deferred<T> result;
    detail::forward(std::move(task), result);
    if (!waitUntil([&] { return result.isReady(); }, limitMs))
        throw std::runtime_error("a task did not end in time");
    return result.get();
}

template<typename T>
T resultOf(Pending<T> pending)
{
    return resultOf(QCoro::Task<T>(std::move(pending)));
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
