#pragma once

#include "utils/clock.h"

#include <optional>

// Counts wrong PINs, of the program and of chats together: after three in a row none is checked for 30 seconds.
class PinAttempts
{
public:
    static constexpr int allowed = 3;
    static constexpr milliseconds pause = std::chrono::seconds(30);

    bool isLockedOut() const { return m_until && Clock::current().elapsed() < *m_until; }
    int secondsRemaining() const
    {
        return isLockedOut() ? int((*m_until - Clock::current().elapsed()) / std::chrono::seconds(1)) : 0;
    }
    int missed() const { return m_missed; }

    void miss()
    {
        if (++m_missed < allowed)
            return;
        m_missed = 0;
        m_until = Clock::current().elapsed() + pause;
    }
    void reset() { *this = {}; }

private:
    int m_missed = 0;
    std::optional<milliseconds> m_until;
};
