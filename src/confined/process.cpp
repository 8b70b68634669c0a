#include "process.h"

#include <algorithm>
#include <csignal>

#include <fcntl.h>
#include <malloc.h>
#include <pthread.h>
#include <sys/prctl.h>
#include <sys/time.h>
#include <unistd.h>

using namespace std::chrono;

void confined::begin(const char *name)
{
    constexpr std::size_t mostStack = 1 << 20;      // of each thread; all of them count as memory
    constexpr int mostWhole = 256 << 10;            // larger blocks of memory go back at once
    close_range(STDERR_FILENO + 1, ~0U, 0);         // whatever else the program has open
    prctl(PR_SET_NAME, name);
    prctl(PR_SET_DUMPABLE, 0);                      // nobody needs a report of its end, or looks into it
    mallopt(M_MMAP_THRESHOLD, mostWhole);
    pthread_attr_t threads;
    pthread_attr_init(&threads);
    pthread_attr_setstacksize(&threads, mostStack);
    pthread_setattr_default_np(&threads);
}

void confined::endWithSocket(int socket)
{
    struct sigaction end = {};
    end.sa_flags = SA_SIGINFO | SA_RESTART;
    end.sa_sigaction = [](int, siginfo_t *info, void *) {
        if (info->si_code == POLL_HUP)
            _exit(0);
    };
    sigaction(SIGIO, &end, nullptr);
    fcntl(socket, F_SETSIG, SIGIO);
    fcntl(socket, F_SETOWN, getpid());
    fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) | O_ASYNC);
}

void confined::limitMemory(rlim_t most, rlim_t mostEver)
{
#ifndef __SANITIZE_ADDRESS__                        // which reserves far more for its notes
    rlimit limit;
    getrlimit(RLIMIT_DATA, &limit);
    limit.rlim_max = std::min(mostEver, limit.rlim_max);
    limit.rlim_cur = std::min(most, limit.rlim_max);
    setrlimit(RLIMIT_DATA, &limit);
#endif
}

void confined::letNoFileGrow()
{
    constexpr rlimit nothing{};
    setrlimit(RLIMIT_FSIZE, &nothing);
}

microseconds confined::spendAtMost(microseconds time)
{
    const auto whole = floor<seconds>(time);
    const itimerval patience{{}, {whole.count(), (time - whole).count()}};
    itimerval left;
    setitimer(ITIMER_PROF, &patience, &left);
    return seconds(left.it_value.tv_sec) + microseconds(left.it_value.tv_usec);
}
