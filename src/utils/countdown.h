#pragma once

#include "timer.h"

// Seconds that run down to 0, and are told one by one.
class Countdown
{
public:
    explicit Countdown(std::function<void()> onTick) : m_onTick(std::move(onTick)) {}

    int remaining() const { return m_remaining; }

    void start(int seconds)                 // again: from the beginning
    {
        m_remaining = seconds;
        m_timer.startRepeating(std::chrono::seconds(1), [this] {
            if (--m_remaining == 0)
                m_timer.stop();
            m_onTick();
        });
    }

    void stop(int remaining)                // at what it shows from now on
    {
        m_timer.stop();
        m_remaining = remaining;
    }

private:
    std::function<void()> m_onTick;
    Timer m_timer;
    int m_remaining = 0;
};
