#pragma once

#include <QDateTime>
#include <QHash>
#include <QObject>

#include <chrono>
#include <functional>

using std::chrono::milliseconds;

// The program's only source of time. Everything that reads the time or waits goes through it, so that a
// test can move it by hand.
class Clock
{
public:
    using TimerId = quint64;

    virtual ~Clock() = default;

    virtual QDateTime now() const = 0;             // local time; safe to call on any thread
    virtual milliseconds elapsed() const = 0;      // never goes back, unlike now(), and goes on while the machine sleeps
    virtual TimerId callAfter(milliseconds delay, std::function<void()> callback) = 0;
    virtual void cancel(TimerId id) = 0;

    static Clock &current();
    // For tests: `clock` serves from now on; none brings the machine's own clock back.
    static void replace(Clock *clock);
};

class SystemClock : public QObject, public Clock
{
public:
    QDateTime now() const override;
    milliseconds elapsed() const override;
    TimerId callAfter(milliseconds delay, std::function<void()> callback) override;
    void cancel(TimerId id) override;

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    struct Due
    {
        TimerId id;
        qint64 rounds;                              // of Qt's timer, which can't wait for a month
        std::function<void()> callback;
    };

    QHash<int, Due> m_due;                          // by Qt's number of the timer, which Qt soon uses again
    TimerId m_lastId = 0;
};
