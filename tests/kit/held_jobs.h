#pragma once

#include <QSemaphore>

#include <memory>

class QThreadPool;

// Keeps the only thread of a pool busy, so that its jobs run when the test says so.
class HeldJobs
{
public:
    explicit HeldJobs(QThreadPool &pool);
    ~HeldJobs();
    Q_DISABLE_COPY_MOVE(HeldJobs)

    bool runOne();                                          // on this thread; false when none waits

private:
    QThreadPool &m_pool;
    std::shared_ptr<QSemaphore> m_end = std::make_shared<QSemaphore>();
};
