/*
 * Tells the time and runs callbacks once after a delay, through the system's clock unless a
 * replacement is set. A long delay is cut into equal rounds of one repeating Qt timer, which
 * timerEvent() counts down in m_due.
 */
#include "clock.h"

#include <QTimerEvent>

#include <ctime>

namespace {

constexpr milliseconds longestRound = std::chrono::hours(24 * 24);       // as an int of milliseconds

Clock *s_replacement = nullptr;

} // namespace

Clock &Clock::current()
{
    static SystemClock systemClock;
    return s_replacement ? *s_replacement : static_cast<Clock &>(systemClock);
}

void Clock::replace(Clock *clock)
{
    s_replacement = clock;
}

QDateTime SystemClock::now() const
{
    return QDateTime::currentDateTime();
}

milliseconds SystemClock::elapsed() const
{
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return milliseconds(time.tv_sec * 1000 + time.tv_nsec / 1'000'000);
}

// The upper half of an id counts the timers, the lower one is Qt's number.
Clock::TimerId SystemClock::callAfter(milliseconds delay, std::function<void()> callback)
{
    const milliseconds wait = std::max(delay, milliseconds(0));
    const qint64 rounds = wait / longestRound + 1;
    // For 30 days there are 30 / 24 + 1 = 2 rounds of 15 days, each 1 ms longer to make up for
    // what the division cuts off.
    const milliseconds round = wait / rounds + milliseconds(rounds > 1 ? 1 : 0);        // rather late than early
    const int number = startTimer(round, Qt::PreciseTimer);
    m_lastId = (((m_lastId >> 32) + 1) << 32) + TimerId(number);
    m_due.insert(number, {m_lastId, rounds, std::move(callback)});
    return m_lastId;
}

void SystemClock::cancel(TimerId id)
{
    // The whole id must match, or an old id would stop a newer timer with the same number.
    const auto due = m_due.constFind(int(id & 0xFFFFFFFF));
    if (due == m_due.constEnd() || due->id != id)
        return;
    killTimer(due.key());
    m_due.erase(due);
}

void SystemClock::timerEvent(QTimerEvent *event)
{
    const auto due = m_due.find(event->timerId());
    if (due != m_due.end() && --due->rounds > 0)
        return;
    killTimer(event->timerId());
    // Taken out of m_due first, so the callback may itself start or cancel timers.
    if (const auto callback = m_due.take(event->timerId()).callback)
        callback();
}
