#pragma once

#include "utils/clock.h"

#include <QCoreApplication>

#include <atomic>
#include <map>

// The program's clock, moved by hand. It serves as the current clock while it lives.
class ManualClock : public Clock
{
public:
    explicit ManualClock(const QDateTime &start = QDateTime(QDate(2026, 1, 15), QTime(12, 0)));
    ~ManualClock() override;

    // Moves the time and runs what falls due, in order, each at its own moment; events of the loop run in between.
    void advance(milliseconds time);
    void sleep(milliseconds time);                  // as the machine does: the time moves, but no timer
    void set(const QDateTime &now);                 // as somebody does who corrects the machine's clock: no time passes
    milliseconds untilNext() const;                 // what is due; a day when nothing is
    qsizetype timers() const { return m_due.size(); }       // that run

    std::function<void()> betweenTimers = [] { QCoreApplication::processEvents(); };

    QDateTime now() const override;
    milliseconds elapsed() const override { return milliseconds(m_elapsed); }
    TimerId callAfter(milliseconds delay, std::function<void()> callback) override;
    void cancel(TimerId id) override;

private:
    struct Due
    {
        TimerId id;
        std::function<void()> callback;
    };

    Clock &m_previous = Clock::current();
    QDateTime m_start;
    std::atomic<qint64> m_elapsed = 0;
    std::multimap<qint64, Due> m_due;
    TimerId m_lastId = 0;
};
