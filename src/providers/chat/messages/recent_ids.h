#pragma once

#include "utils/clock.h"

// Message ids that matter for a short while only.
class RecentIds
{
public:
    void add(qint64 id, milliseconds time);             // where it is there already, its first time counts
    void remove(qint64 id) { m_until.remove(id); }
    bool contains(qint64 id) const;
    void clear() { m_until.clear(); }

private:
    QHash<qint64, milliseconds> m_until;                // on the clock's elapsed time
    qsizetype m_limit = 64;                             // what is over is swept when there are as many
};
