/*
 * Keeps the ids of the marked messages and whether marking is under way. When toggle() or
 * replace() takes the last mark away, marking ends too.
 */
#include "message_selection.h"

bool MessageSelection::contains(const QList<qint64> &ids) const
{
    return std::all_of(ids.begin(), ids.end(), [this](qint64 id) { return m_ids.contains(id); });
}

void MessageSelection::begin(const QList<qint64> &ids)
{
    m_isActive = true;
    m_ids = QSet<qint64>(ids.begin(), ids.end());
    emit changed();
}

void MessageSelection::toggle(const QList<qint64> &ids)
{
    const QSet<qint64> toggled(ids.begin(), ids.end());
    // A partly marked album is completed first: with 1 marked, toggling 1 and 2 marks both, and
    // toggling them again clears both.
    if (contains(ids))
        m_ids -= toggled;
    else
        m_ids += toggled;
    m_isActive = m_isActive && !m_ids.isEmpty();
    emit changed();
}

void MessageSelection::replace(qint64 id, qint64 newId)
{
    m_ids.remove(id);
    if (newId != 0)
        m_ids.insert(newId);
    m_isActive = m_isActive && !m_ids.isEmpty();
    emit changed();
}

void MessageSelection::end()
{
    m_isActive = false;
    m_ids.clear();
    emit changed();
}
