#include "shared_places.h"

#include <algorithm>

std::shared_ptr<SharedPlaces::Guest> SharedPlaces::enter(bool isSlow)
{
    const std::shared_ptr<Guest> guest(new Guest{isSlow}, [this, life = m_life.current()](Guest *guest) {
        if (life.isCurrent())
            leave(guest);
        delete guest;
    });
    (isSlow ? m_slow : m_waiting).append(guest.get());
    arrange();
    return guest;
}

void SharedPlaces::leave(Guest *guest)
{
    for (auto *line : {&m_present, &m_waiting, &m_slow}) {
        if (line->removeOne(guest))
            break;
    }
    arrange();
}

// Whoever gets a place, or has to leave it, does so within the call: all is read afresh after it.
void SharedPlaces::arrange()
{
    while (!m_waiting.isEmpty() || !m_slow.isEmpty()) {
        const milliseconds now = Clock::current().elapsed();
        if (m_present.size() < m_places) {
            Guest *next = (m_waiting.isEmpty() ? m_slow : m_waiting).takeFirst();
            next->end = next->isSlow ? now : now + m_longest.value_or(milliseconds());
            m_present.append(next);
            next->place.resolve();
            continue;
        }
        if (m_waiting.isEmpty() || !m_longest)
            return;
        Guest *first = *std::min_element(m_present.begin(), m_present.end(), [](auto *a, auto *b) { return a->end < b->end; });
        if (first->end > now)
            return m_nextEnd.start(first->end - now, [this] { arrange(); });
        first->end = milliseconds::max();                   // told once
        std::stop_source notice = first->notice;            // which may go with it
        notice.request_stop();
    }
}
