/*
 * Counts the Writing objects that are alive, in one ledger for all threads. When the last one
 * goes, it wakes the threads blocked in waitForAll() and runs the actions that allDone() has left
 * there.
 */
#include "writing.h"

#include "deferred.h"

#include <QCoreApplication>

#include <condition_variable>
#include <functional>
#include <mutex>

namespace {

struct Ledger
{
    std::mutex mutex;
    std::condition_variable isEmpty;
    int count = 0;
    std::vector<std::function<void()>> waiting;             // for its end
};

Ledger &ledger()
{
    static Ledger &theLedger = *new Ledger;                 // threads may still write when all else is destroyed
    return theLedger;
}

bool isAny()
{
    const std::lock_guard lock(ledger().mutex);
    return ledger().count > 0;
}

void whenNone(const std::function<void()> &action)
{
    {
        const std::lock_guard lock(ledger().mutex);
        // Looked up and queued under one lock: otherwise the last Writing could go in between, and
        // the action would be left waiting.
        if (ledger().count > 0) {
            ledger().waiting.push_back(action);
            return;
        }
    }
    action();
}

} // namespace

Writing::Writing()
{
    const std::lock_guard lock(ledger().mutex);
    ++ledger().count;
}

Writing::~Writing()
{
    std::vector<std::function<void()>> waiting;
    {
        const std::lock_guard lock(ledger().mutex);
        if (--ledger().count > 0)
            return;
        waiting.swap(ledger().waiting);
        ledger().isEmpty.notify_all();
    }
    // Outside the lock, since an action that made a Writing or asked the ledger would lock the
    // same mutex twice.
    for (const auto &action : waiting)
        action();
}

void Writing::waitForAll()
{
    std::unique_lock lock(ledger().mutex);
    ledger().isEmpty.wait(lock, [] { return ledger().count == 0; });
}

QCoro::Task<> Writing::allDone()
{
    do {
        Deferred<> turn;                                    // comes after whoever waited for the last one has gone on
        whenNone([turn] {
            // The last Writing may end on another thread; the queue brings the waiting coroutine
            // back to the program's.
            QMetaObject::invokeMethod(qApp, [turn]() mutable { turn.resolve(); }, Qt::QueuedConnection);
        });
        co_await turn;
    } while (isAny());
}
