#include "other_threads.h"

#include "platform/decoder_process.h"

#include <QCoreApplication>
#include <QDir>
#include <QEventLoop>
#include <QThread>

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

static const char *const tasks = "/proc/self/task";

static qint64 threadCount()                                 // each has a folder there
{
    struct stat found;
    return stat(tasks, &found) == 0 ? qint64(found.st_nlink) : -1;
}

static long naps()                                          // how often any thread has gone to sleep
{
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_nvcsw;
}

static bool runEvents()                                     // answers whether there were any
{
    QEventLoop loop;
    bool hasRun = false;
    while (loop.processEvents(QEventLoop::AllEvents))
        hasRun = true;
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    return hasRun;
}

bool OtherThreads::rest()
{
    for (bool hasRun = false;;) {
        const long before = naps();
        const bool wereAsleep = areAsleep();
        if (runEvents()) {
            hasRun = true;
            continue;
        }
        if (wereAsleep && naps() == before)                 // none has woken up in between
            return hasRun;
        QThread::usleep(10);
    }
}

void OtherThreads::forget()
{
    for (const int file : m_states)
        close(file);
    m_states.clear();
}

void OtherThreads::find()
{
    forget();
    m_count = threadCount();
    for (const QString &thread : QDir(tasks).entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        if (thread.toInt() == getpid())
            continue;
        const QByteArray path = QFile::encodeName(QString("%1/%2/stat").arg(tasks, thread));
        if (const int file = open(path, O_RDONLY | O_CLOEXEC); file >= 0)
            m_states.push_back(file);
    }
}

bool OtherThreads::areAsleep()
{
    if (DecoderProcess::isAnyAsked())                       // it works for who waits
        return false;
    if (threadCount() != m_count)
        find();
    for (const int file : m_states) {
        char text[128];
        const ssize_t size = pread(file, text, sizeof text, 0);
        if (size <= 0) {                                    // it has ended, and another may have come
            find();
            return false;
        }
        const std::string_view line(text, size);
        const size_t state = line.rfind(") ");              // the name before may hold anything
        if (state == line.npos || line[state + 2] != 'S')
            return false;
    }
    return true;
}
