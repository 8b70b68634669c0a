#pragma once

#include "utils/clock.h"

// The messages that were deleted a short while ago: what still brings them is late.
class DeletionShield
{
public:
    void add(qint64 messageId, milliseconds time);      // where it is there already, its first time counts
    void remove(qint64 messageId) { m_until.remove(messageId); }
    bool contains(qint64 messageId) const;
    void clear() { m_until.clear(); }

private:
    QHash<qint64, milliseconds> m_until;                // on the clock's elapsed time
    qsizetype m_limit = 64;                             // what is over is swept when there are as many
};
