/*
 * Keeps ids until a deadline; an expired one counts as absent at once but stays stored until add()
 * sweeps.
 */
#include "recent_ids.h"

void RecentIds::add(qint64 id, milliseconds time)
{
    const milliseconds now = Clock::current().elapsed();
    if (m_until.size() >= m_limit) {
        m_until.removeIf([now](const auto &entry) { return entry.value() <= now; });
        // After a sweep that leaves 100 ids, the next waits for 200.
        m_limit = std::max<qsizetype>(64, 2 * m_until.size());
    }
    if (!contains(id))
        m_until.insert(id, now + time);
}

bool RecentIds::contains(qint64 id) const
{
    const auto until = m_until.constFind(id);
    return until != m_until.cend() && Clock::current().elapsed() < *until;
}
