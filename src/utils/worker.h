#pragma once

#include "deferred.h"
#include "writing.h"

#include <QCoreApplication>
#include <QPointer>
#include <QThreadPool>

// A thread beside the program's. Its jobs run one after another, in the order in which they were given; each is
// awaited on the program's thread. Who waits when the worker is destroyed never goes on.
class Worker : public QObject
{
public:
    // The program doesn't end before the jobs of one that keeps files. It does nothing else: see Writing.
    enum Kind { Computing, KeepingFiles };

    explicit Worker(Kind kind = Computing) : m_kind(kind)
    {
        m_thread.setMaxThreadCount(1);
        m_thread.setExpiryTimeout(-1);
    }
    ~Worker() override { m_thread.waitForDone(); }

    // A job with captures must not stand inside a co_await expression: GCC 12 destroys them twice.
    template<typename Job, typename Result = std::invoke_result_t<Job>>
    QCoro::Task<Result> run(Job job)
    {
        Deferred<Result> result;
        const std::optional<Writing> writing = m_kind == KeepingFiles ? std::optional<Writing>(std::in_place) : std::nullopt;
        m_thread.start([job = std::move(job), result, writing, owner = QPointer<Worker>(this)]() mutable {
            std::function<void()> finish;
            try {
                if constexpr (std::is_void_v<Result>) {
                    job();
                    finish = [result]() mutable { result.resolve(); };
                } else {
                    finish = [result, value = job()]() mutable { result.resolve(std::move(value)); };
                }
            } catch (...) {
                finish = [result, error = std::current_exception()]() mutable { result.fail(error); };
            }
            QMetaObject::invokeMethod(qApp, [owner, finish] {
                if (owner)
                    finish();
            }, Qt::QueuedConnection);
        });
        return result.task();
    }

private:
    const Kind m_kind;
    QThreadPool m_thread;
};
