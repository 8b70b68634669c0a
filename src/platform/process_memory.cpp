#include "process_memory.h"

#include <QFile>

#include <malloc.h>
#include <unistd.h>

// Each thread would have a heap of its own, with holes that no other can use.
static const bool s_sharesHeaps = mallopt(M_ARENA_MAX, 2);

qint64 residentMemory()
{
    QFile pages(QStringLiteral("/proc/self/statm"));
    if (!pages.open(QIODevice::ReadOnly))
        return 0;
    return pages.readAll().split(' ').value(1).toLongLong() * sysconf(_SC_PAGESIZE);
}

void giveBackMemory()
{
    malloc_trim(0);
}
