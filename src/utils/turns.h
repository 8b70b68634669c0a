#pragma once

#include <QtGlobal>

#include <memory>

// One moment of a Turns counter. It is current until the counter moves on or its owner is gone.
class Turn
{
public:
    Turn() = default;      // never current

    bool isCurrent() const
    {
        const auto counter = m_counter.lock();
        return counter && *counter == m_number;
    }

private:
    friend class Turns;
    Turn(const std::shared_ptr<quint64> &counter) : m_counter(counter), m_number(*counter) {}

    std::weak_ptr<quint64> m_counter;
    quint64 m_number = 0;
};

// The guard for work that waits: take a turn before the wait, ask it afterwards. One type for "the account was
// switched", "the state was reset", "the screen is closed" and "a newer request was made".
class Turns
{
public:
    Turns() : m_counter(std::make_shared<quint64>(0)) {}
    Turns(const Turns &) = delete;
    Turns &operator=(const Turns &) = delete;

    Turn current() const { return Turn(m_counter); }
    Turn next()                                     // earlier turns are stale from now on
    {
        ++*m_counter;
        return current();
    }

private:
    std::shared_ptr<quint64> m_counter;
};
