#include "process_memory.h"

#include <QFile>

#include <malloc.h>
#include <unistd.h>

namespace {

qint64 memory(bool isShared)
{
    QFile file(QStringLiteral("/proc/self/statm"));
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    const QByteArrayList pages = file.readAll().split(' ');
    return (pages.value(1).toLongLong() - (isShared ? 0 : pages.value(2).toLongLong())) * sysconf(_SC_PAGESIZE);
}

} // namespace

qint64 residentMemory() { return memory(true); }
qint64 ownMemory() { return memory(false); }

// Left to itself, the allocator keeps blocks of any size that was freed once among the small ones.
void keepPicturesApart()
{
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
}
