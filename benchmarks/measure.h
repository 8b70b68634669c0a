#pragma once

#include <QElapsedTimer>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <limits>

// Benchmarks print ratios against something plain that is measured in the same run: they mean the same on every
// machine.
namespace measure {

// Nanoseconds that one call takes: the best of several rounds, each long enough for the clock.
template<typename Work>
double nanoseconds(Work work, int rounds = 7, qint64 shortestRound = 20'000'000)
{
    double best = std::numeric_limits<double>::max();
    for (int round = 0; round < rounds; ++round) {
        QElapsedTimer timer;
        timer.start();
        qint64 calls = 0;
        do {
            work();
            ++calls;
        } while (timer.nsecsElapsed() < shortestRound);
        best = std::min(best, double(timer.nsecsElapsed()) / double(calls));
    }
    return best;
}

// Nanoseconds that this thread has worked: other programs' time is not in it.
inline qint64 threadTime()
{
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1'000'000'000LL + time.tv_nsec;
}

// "read a message from JSON: 3.1 x a plain parse (12.4 µs)"
inline void print(const char *what, double time, const char *plain, double plainTime)
{
    std::printf("%s: %.1f x %s (%.1f µs)\n", what, time / plainTime, plain, time / 1000);
    std::fflush(stdout);
}

// Keeps the compiler from leaving out work whose result nobody uses.
template<typename T>
void keep(const T &value)
{
    asm volatile("" : : "g"(&value) : "memory");
}

} // namespace measure
