/*
 * Keeps the time gathered before the last change and the moment of that change, and derives the
 * rest from the clock. Each change goes through goOn, which sets both anew and starts or stops the
 * timer that ends the story.
 */
#include "story_countdown.h"

void StoryCountdown::setDuration(milliseconds duration)
{
    // Read before the swap, because elapsed() is capped by the duration in force.
    const milliseconds before = elapsed();
    if (std::exchange(m_duration, duration) != duration)
        goOn(before, isRunning());
}

void StoryCountdown::setRunning(bool isWanted)
{
    if (isWanted != isRunning())
        goOn(elapsed(), isWanted);
}

void StoryCountdown::rewind()
{
    goOn({}, false);
}

void StoryCountdown::goOn(milliseconds elapsed, bool isRunning)
{
    // When 4 s have gone by and the duration shrinks to 3 s, this gives 3 s and nothing remains.
    m_before = std::min(elapsed, m_duration);
    m_since = isRunning ? std::optional(Clock::current().elapsed()) : std::nullopt;
    if (isRunning)
        m_end.start(m_duration - m_before, [this] { emit ended(); });
    else
        m_end.stop();
    emit changed();
}

milliseconds StoryCountdown::elapsed() const
{
    return m_since ? std::min(m_duration, m_before + Clock::current().elapsed() - *m_since) : m_before;
}

double StoryCountdown::share() const
{
    return m_duration.count() > 0 ? double(elapsed().count()) / double(m_duration.count()) : 0;
}
