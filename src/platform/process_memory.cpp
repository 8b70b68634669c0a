#include "process_memory.h"

#include <QFile>

#include <malloc.h>
#include <unistd.h>

qint64 residentMemory()
{
    QFile pages(QStringLiteral("/proc/self/statm"));
    if (!pages.open(QIODevice::ReadOnly))
        return 0;
    return pages.readAll().split(' ').value(1).toLongLong() * sysconf(_SC_PAGESIZE);
}

// Left to itself, the allocator keeps blocks of any size that was freed once among the small ones.
void keepPicturesApart()
{
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
}
