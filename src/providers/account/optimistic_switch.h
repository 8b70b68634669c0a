#pragma once

#include "utils/turns.h"

#include <QCoroTask>

#include <functional>

// Something on or off that the service keeps. It moves at once and is sent; then it takes the answer, or goes back.
// However many changes overlap, it ends at the newest one that the service took, or else where it stood before them all.
class OptimisticSwitch
{
public:
    struct Ends
    {
        std::function<bool()> shown;
        std::function<void(bool)> show;
        std::function<QCoro::Task<bool>(bool)> send;        // answers what the service holds now; throws
    };

    explicit OptimisticSwitch(Ends ends) : m_ends(std::move(ends)) {}

    // Throws what `send` throws. Once `account` is stale, nothing is shown any more.
    QCoro::Task<> flip(Turn account);

private:
    Ends m_ends;
    Turn m_account;
    int m_waiting = 0;                      // changes without an answer
    int m_sent = 0;
    int m_taken = 0;                        // the newest of them that the service took
    bool m_held = false;                    // by the service, as far as is known
    Turns m_life;
};
