#include "process_end.h"

#include "utils/writing.h"

#include <QApplication>

#include <chrono>
#include <cstdlib>
#include <thread>
#include <unistd.h>

namespace {

constexpr std::chrono::seconds longestTidying{2};

bool s_isRunning = false;

[[noreturn]] void endNow(int code)
{
    Writing::waitForAll();
    _exit(code);
}

} // namespace

int runToTheEnd()
{
    s_isRunning = true;
    on_exit([](int code, void *) {                  // Qt leaves this way where the display is gone, as when the session ends
        if (s_isRunning)
            endNow(code);
    }, nullptr);
    const int code = QApplication::exec();
    s_isRunning = false;
    std::thread([code] {                            // no timer: the program's thread may be what doesn't come to its end
        std::this_thread::sleep_for(longestTidying);
        endNow(code);
    }).detach();
    return code;
}
