/*
 * Runs a callback after a delay, once or again and again. Each start makes a new Run, which the
 * clock's callback shares, so that a stopped run stays in memory until nothing refers to it.
 */
#include "timer.h"

struct Timer::Run
{
    milliseconds delay;
    std::function<void()> callback;
    bool repeats = false;
    bool active = true;
    Clock::TimerId id = 0;
};

Timer::~Timer()
{
    stop();
}

void Timer::start(milliseconds delay, std::function<void()> callback)
{
    begin(delay, std::move(callback), false);
}

void Timer::startRepeating(milliseconds interval, std::function<void()> callback)
{
    begin(interval, std::move(callback), true);
}

void Timer::stop()
{
    if (!m_run)
        return;
    const auto run = std::exchange(m_run, nullptr);
    run->active = false;
    Clock::current().cancel(run->id);
}

bool Timer::isActive() const
{
    return m_run && m_run->active;
}

void Timer::begin(milliseconds delay, std::function<void()> callback, bool repeats)
{
    stop();
    m_run = std::make_shared<Run>(Run{delay, std::move(callback), repeats, true, 0});
    arm(m_run);
}

void Timer::arm(const std::shared_ptr<Run> &run)
{
    // The callback holds the run and not the timer, which may thus be destroyed from within.
    run->id = Clock::current().callAfter(run->delay, [run] {
        if (!run->active)
            return;
        // Before the callback, so that a stop() inside it cancels the next round, too.
        if (run->repeats)
            arm(run);
        else
            run->active = false;
        run->callback();
    });
}
