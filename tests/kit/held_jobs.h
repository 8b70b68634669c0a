#pragma once

#include <QSemaphore>
#include <QThreadPool>

#include <memory>

// Holds the jobs of a pool with one thread until the test lets them run.
class HeldJobs
{
public:
    explicit HeldJobs(QThreadPool &pool) : m_pool(pool) { m_barrier = putBarrier(); }
    ~HeldJobs() { m_barrier->opened.release(); }
    Q_DISABLE_COPY_MOVE(HeldJobs)

    void run()                                              // those that were given by now, to their end
    {
        const auto before = std::exchange(m_barrier, putBarrier());
        before->opened.release();
        m_barrier->reached.acquire();
    }

private:
    struct Barrier
    {
        QSemaphore reached, opened;
    };

    std::shared_ptr<Barrier> putBarrier()
    {
        const auto barrier = std::make_shared<Barrier>();
        m_pool.start([barrier] {
            barrier->reached.release();
            barrier->opened.acquire();
        });
        return barrier;
    }

    QThreadPool &m_pool;
    std::shared_ptr<Barrier> m_barrier;
};
