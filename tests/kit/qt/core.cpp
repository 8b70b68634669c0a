#include "core.h"

#include <private/qhooks_p.h>
#include <private/qthreadpool_p.h>

bool qt_core::runNextJob(QThreadPool &pool)
{
    auto *jobs = static_cast<QThreadPoolPrivate *>(QObjectPrivate::get(&pool));
    if (jobs->queue.isEmpty())
        return false;
    jobs->stealAndRunRunnable(jobs->queue.first()->first());
    return true;
}

void qt_core::followObjects(void (*begun)(QObject *), void (*ended)(QObject *))
{
    qtHookData[QHooks::AddQObject] = quintptr(begun);
    qtHookData[QHooks::RemoveQObject] = quintptr(ended);
}
