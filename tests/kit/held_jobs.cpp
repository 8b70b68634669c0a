#include "held_jobs.h"

#include <QThreadPool>
#include <private/qthreadpool_p.h>

HeldJobs::HeldJobs(QThreadPool &pool) : m_pool(pool)
{
    const auto begun = std::make_shared<QSemaphore>();
    m_pool.start([begun, end = m_end] {
        begun->release();
        end->acquire();
    });
    begun->acquire();
}

HeldJobs::~HeldJobs()
{
    m_end->release();
}

bool HeldJobs::runOne()
{
    auto *pool = static_cast<QThreadPoolPrivate *>(QObjectPrivate::get(&m_pool));
    if (pool->queue.isEmpty())
        return false;
    pool->stealAndRunRunnable(pool->queue.first()->first());
    return true;
}
