#include "manual_clock.h"

ManualClock::ManualClock(const QDateTime &start) : m_start(start)
{
    Clock::replace(this);
}

ManualClock::~ManualClock()
{
    Clock::replace(nullptr);
}

void ManualClock::advance(milliseconds time)
{
    const qint64 end = m_elapsed + time.count();
    betweenTimers();
    while (!m_due.empty() && m_due.begin()->first <= end) {
        const auto next = m_due.extract(m_due.begin());
        m_elapsed = std::max(m_elapsed.load(), next.key());
        next.mapped().callback();
        betweenTimers();
    }
    m_elapsed = end;
}

void ManualClock::sleep(milliseconds time)
{
    m_elapsed += time.count();
    std::multimap<qint64, Due> later;
    for (auto &[moment, due] : m_due)
        later.emplace(moment + time.count(), std::move(due));
    m_due = std::move(later);
}

void ManualClock::set(const QDateTime &now)
{
    m_start = now.addMSecs(-m_elapsed);
}

milliseconds ManualClock::untilNext() const
{
    return m_due.empty() ? std::chrono::hours(24) : milliseconds(std::max<qint64>(m_due.begin()->first - m_elapsed, 0));
}

QDateTime ManualClock::now() const
{
    return m_start.addMSecs(m_elapsed);
}

Clock::TimerId ManualClock::callAfter(milliseconds delay, std::function<void()> callback)
{
    m_due.emplace(m_elapsed + std::max<qint64>(delay.count(), 0), Due{++m_lastId, std::move(callback)});
    return m_lastId;
}

void ManualClock::cancel(TimerId id)
{
    const auto found = std::find_if(m_due.begin(), m_due.end(), [id](const auto &due) { return due.second.id == id; });
    if (found != m_due.end())
        m_due.erase(found);
}
