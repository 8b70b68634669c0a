#include "process_end.h"

#include "utils/writing.h"

#include <QApplication>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <dlfcn.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr std::chrono::seconds longestTidying{2};

const pid_t s_process = getpid();           // what it starts begins as a copy of it
std::atomic<bool> s_isRunning = false;
std::function<void()> &s_onBreak = *new std::function<void()>;

} // namespace

// Where the display is gone, as when the desktop's session ends, Qt leaves at once: under Wayland by _exit(), under X11 by exit().
// That one would first destroy what is static, and wait there for threads. Libraries find these before the system's own.
extern "C" [[gnu::visibility("default")]] void _exit(int code)
{
    if (getpid() == s_process) {
        if (s_isRunning.exchange(false))
            s_onBreak();
        Writing::waitForAll();
    }
    _Exit(code);
}

extern "C" [[gnu::visibility("default")]] void exit(int code) noexcept
{
    if (s_isRunning)
        _exit(code);
    reinterpret_cast<void (*)(int)>(dlsym(RTLD_NEXT, "exit"))(code);
    __builtin_unreachable();
}

int runToTheEnd(std::function<void()> onBreak)
{
    s_onBreak = std::move(onBreak);
    s_isRunning = true;
    const int code = QApplication::exec();
    s_isRunning = false;
    std::thread([code] {                            // no timer: the program's thread may be what doesn't come to its end
        std::this_thread::sleep_for(longestTidying);
        _exit(code);
    }).detach();
    return code;
}
