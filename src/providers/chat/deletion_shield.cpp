#include "deletion_shield.h"

void DeletionShield::add(qint64 messageId, milliseconds time)
{
    const milliseconds now = Clock::current().elapsed();
    if (m_until.size() >= m_limit) {
        m_until.removeIf([now](const auto &entry) { return entry.value() <= now; });
        m_limit = std::max<qsizetype>(64, 2 * m_until.size());
    }
    if (!contains(messageId))
        m_until.insert(messageId, now + time);
}

bool DeletionShield::contains(qint64 messageId) const
{
    const auto until = m_until.constFind(messageId);
    return until != m_until.cend() && Clock::current().elapsed() < *until;
}
