#include "film_memory.h"

#include "platform/process_memory.h"

#include <QMutex>

#include <atomic>
#include <condition_variable>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr qint64 megabyte = 1 << 20;
std::atomic<qint64> s_most = 0;
std::atomic<int> s_beginningSounds = 0;

// Ten films of 4K take less than half of it, one of 8K up to three quarters.
qint64 mostOfMachine()
{
    return std::min(4096 * megabyte, qint64(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) / 5 * 2);
}

std::size_t largestPiece(qint64 taken)
{
    const qint64 most = s_most != 0 ? s_most.load() : mostOfMachine();
    if (taken < most)
        return MpvLibrary::largestPiece;
    if (taken < most + 1024 * megabyte)
        return 20 * megabyte;                                               // a picture of 4K
    return s_beginningSounds > 0 ? 12 * megabyte : megabyte / 16;           // next to nothing
}

void limit(const MpvLibrary &mpv)
{
    static QMutex s_lock;
    const QMutexLocker lock(&s_lock);
    mpv.limitPieces(largestPiece(ownMemory()));
}

void watch(const std::stop_token &end, const MpvLibrary &mpv)
{
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any pause;
    do
        limit(mpv);
    while (!pause.wait_for(lock, end, 100ms, [&end] { return end.stop_requested(); }));
    mpv.limitPieces(MpvLibrary::largestPiece);
}

} // namespace

std::shared_ptr<std::jthread> watchFilmMemory(const MpvLibrary &mpv)
{
    static QMutex s_lock;
    static std::weak_ptr<std::jthread> s_watch;
    const QMutexLocker lock(&s_lock);
    std::shared_ptr<std::jthread> thread = s_watch.lock();
    if (!thread)
        s_watch = thread = std::make_shared<std::jthread>([&mpv](const std::stop_token &end) { watch(end, mpv); });
    return thread;
}

SoundBeginning::SoundBeginning()
{
    ++s_beginningSounds;
    limit(*MpvLibrary::load());
}

SoundBeginning::~SoundBeginning()
{
    --s_beginningSounds;
}

void setMostMemoryWithFilms(qint64 bytes)
{
    s_most = bytes;
}
