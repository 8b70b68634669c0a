#pragma once

#include "clock.h"

#include <memory>

// A one-shot or periodic timer on the program's clock. Destroying it stops it; the callback may do so too.
class Timer
{
public:
    Timer() = default;
    ~Timer();
    Timer(const Timer &) = delete;
    Timer &operator=(const Timer &) = delete;

    void start(milliseconds delay, std::function<void()> callback);          // again: the old run is dropped
    void startRepeating(milliseconds interval, std::function<void()> callback);
    void stop();
    bool isActive() const;

private:
    struct Run;
    void begin(milliseconds delay, std::function<void()> callback, bool repeats);
    static void arm(const std::shared_ptr<Run> &run);

    std::shared_ptr<Run> m_run;
};
