#pragma once

#include "utils/deferred.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QList>

#include <optional>
#include <stop_token>

// A few places for many, who get them in the order in which they came. Where the time is limited, whoever has had a place
// for longer leaves it to the next who waits, and comes again when nobody else wants one.
class SharedPlaces
{
public:
    struct Guest                            // until the last copy is gone
    {
        const bool isSlow;                  // it had to leave before
        Deferred<> place;                   // ready when it has one
        std::stop_source notice;            // it has to leave
        milliseconds end = {};              // of its time
    };

    explicit SharedPlaces(int places, std::optional<milliseconds> longest = {}) : m_places(places), m_longest(longest) {}

    std::shared_ptr<Guest> enter(bool isSlow);

private:
    void leave(Guest *guest);
    void arrange();

    const int m_places;
    const std::optional<milliseconds> m_longest;
    QList<Guest *> m_present, m_waiting, m_slow;            // these wait, too
    Timer m_nextEnd;
    Turns m_life;
};
