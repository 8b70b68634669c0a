#pragma once

#include "utils/timer.h"

// Lets one film of the conversation play: the one nearest to the middle of the window, while nothing moves.
class InlinePlayback
{
public:
    class Film
    {
    public:
        virtual ~Film() = default;
        virtual void playInline() = 0;      // loads first where that has not happened
        virtual void pauseInline() = 0;
    };

    void report(Film &film, qreal distance);        // seen, and so far from the middle
    void unregister(Film &film);
    void setScrollActive(bool isActive);
    void playAtOnce(Film &film);            // wherever it lies
    void suspend(bool isSuspended);         // something else has the user's ears
    void playLoud(const Film &film);        // it has, until another one, or until it ends
    void endLoud(const Film &film);
    bool isScrolling() const { return m_isScrolling; }

    bool holdsLoading = false;              // the page still moves: nothing loads by itself

private:
    void schedule();
    void select();

    struct Seen
    {
        Film *film;
        qreal distance;
    };
    QList<Seen> m_seen;                     // in the order in which they came
    Film *m_current = nullptr;
    const Film *m_loud = nullptr;           // plays with its sound
    Timer m_choosing;
    bool m_isScrolling = false;
    bool m_isSuspended = false;
};
