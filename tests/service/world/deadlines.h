#pragma once

#include <QDateTime>
#include <QObject>

#include <chrono>
#include <functional>
#include <map>

namespace standin {

// The service's time, and what runs out by itself: codes, shares, stories, unanswered calls. A test can let time pass
// at once.
class Deadlines : public QObject
{
    Q_OBJECT
public:
    using Handle = quint64;             // 0 = none

    Handle after(std::chrono::milliseconds time, std::function<void()> action);
    void cancel(Handle &handle);        // and forgets it
    void pass(std::chrono::milliseconds time);

    std::function<QDateTime()> time = QDateTime::currentDateTimeUtc;
    qint64 now() const;                 // milliseconds, with what a test has let pass

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    struct Entry
    {
        qint64 due;
        std::function<void()> action;
    };

    void runDue();

    std::map<Handle, Entry> m_entries;
    Handle m_last = 0;
    qint64 m_passed = 0;                // time that only passed for deadlines
    int m_timer = 0;
};

}
