/*
 * Keeps actions with their due times and runs them from a timer or from pass(). The clock is
 * time() plus whatever pass() has added, so a jump makes entries due without waiting.
 */
#include "deadlines.h"

namespace standin {

qint64 Deadlines::now() const
{
    return time().toMSecsSinceEpoch() + m_passed;
}

Deadlines::Handle Deadlines::after(std::chrono::milliseconds time, std::function<void()> action)
{
    m_entries.emplace(++m_last, Entry{now() + time.count(), std::move(action)});
    if (m_timer == 0)
        m_timer = startTimer(200);
    return m_last;
}

void Deadlines::cancel(Handle &handle)
{
    // Handles start at 1, so cancelling 0 erases nothing.
    m_entries.erase(std::exchange(handle, 0));
}

void Deadlines::pass(std::chrono::milliseconds time)
{
    m_passed += time.count();
    runDue();
}

void Deadlines::timerEvent(QTimerEvent *)
{
    runDue();
}

void Deadlines::runDue()
{
    // Sorted by due time, with equal times in order of creation. What an action adds waits for the
    // next round.
    std::multimap<qint64, Handle> due;
    for (const auto &[handle, entry] : m_entries) {
        if (entry.due <= now())
            due.emplace(entry.due, handle);
    }
    for (const auto &[time, handle] : due) {
        // An earlier action may have cancelled this one; extract() then returns an empty node.
        // Otherwise the entry is out of the map before it runs.
        if (auto entry = m_entries.extract(handle))
            entry.mapped().action();
    }
    if (m_entries.empty() && m_timer != 0)
        killTimer(std::exchange(m_timer, 0));
}

}
