#include "held_jobs.h"

#include "kit/qt/core.h"

#include <QThreadPool>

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
    return qt_core::runNextJob(m_pool);
}
