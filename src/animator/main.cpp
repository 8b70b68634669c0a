#include "animation.h"
#include "utils/animator_messages.h"

#include <chrono>
#include <map>

#include <fcntl.h>
#include <pthread.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

// Draws animations for the program. They come from strangers: one that crashes, or takes too much time or memory, ends this
// process, and the program starts another.

using namespace std::chrono_literals;
using namespace animator;

namespace {

constexpr auto s_patience = 2000ms, s_patienceForFrame = 200ms;     // of the processor's time: at first, and for each frame more
constexpr auto s_turn = 8ms;                                        // then others are drawn
constexpr rlim_t s_mostMemory = 512 << 20;
constexpr std::size_t s_mostStack = 1 << 20;                        // of each thread that helps; all of them count as memory

struct File
{
    std::unique_ptr<Animation> animation;
    std::chrono::microseconds patience = s_patience;
};

void limit(decltype(RLIMIT_DATA) resource, rlim_t most)
{
    const rlimit limit{most, most};
    setrlimit(resource, &limit);
}

void takeLimits()
{
    close_range(memoryHandle + 1, ~0U, 0);                // whatever else the program has open
    prctl(PR_SET_DUMPABLE, 0);                      // nobody needs a report of its end
    pthread_attr_t threads;
    pthread_attr_init(&threads);
    pthread_attr_setstacksize(&threads, s_mostStack);
    pthread_setattr_default_np(&threads);
#ifndef __SANITIZE_ADDRESS__                         // which reserves far more for its notes
    limit(RLIMIT_DATA, s_mostMemory);
#endif
    limit(RLIMIT_NOFILE, 0);                        // an animation may name files
}

// The kernel ends the process when the work takes longer than its file may.
void spend(File &file, const auto &work)
{
    const auto seconds = std::chrono::floor<std::chrono::seconds>(file.patience);
    const itimerval patience{{}, {seconds.count(), (file.patience - seconds).count()}};
    setitimer(ITIMER_PROF, &patience, nullptr);
    work();
    const itimerval off{};
    itimerval left;
    setitimer(ITIMER_PROF, &off, &left);
    file.patience = std::chrono::seconds(left.it_value.tv_sec) + std::chrono::microseconds(left.it_value.tv_usec);
}

Answer open(File &file, const QByteArray &content)
{
    spend(file, [&] { file.animation = Animation::open(content); });
    return file.animation ? Answer{std::uint32_t(file.animation->frameCount()), file.animation->frameRate()} : Answer();
}

// One at least, and no more than others can wait for.
Answer draw(File &file, const Request &request, std::uint32_t *pixels)
{
    const auto begin = std::chrono::steady_clock::now();
    Answer answer;
    while (answer.count < request.count && (answer.count == 0 || std::chrono::steady_clock::now() - begin < s_turn)) {
        file.patience = std::min<std::chrono::microseconds>(s_patience, file.patience + s_patienceForFrame);
        spend(file, [&] { file.animation->draw(request.frames[answer.count], pixels, request.width, request.height); });
        pixels += request.width * request.height;
        ++answer.count;
    }
    return answer;
}

} // namespace

int main()
{
    void *const shared = mmap(nullptr, memorySize, PROT_READ | PROT_WRITE, MAP_SHARED, memoryHandle, 0);
    if (shared == MAP_FAILED)
        return 1;
    takeLimits();
    std::map<std::uint32_t, File> files;
    for (Request request; recv(socketHandle, &request, sizeof request, 0) == sizeof request;) {
        if (request.kind == Request::Close) {
            files.erase(request.file);
            continue;
        }
        File &file = files[request.file];
        const Answer answer = request.kind == Request::Open
            ? open(file, QByteArray(static_cast<const char *>(shared), request.size))
            : draw(file, request, static_cast<std::uint32_t *>(shared));
        if (send(socketHandle, &answer, sizeof answer, MSG_NOSIGNAL) != sizeof answer)
            break;
    }
    _exit(0);                                       // what is still open needs no tidying
}
