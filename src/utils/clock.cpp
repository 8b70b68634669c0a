#include "clock.h"

#include <QElapsedTimer>
#include <QTimerEvent>

namespace {

Clock *s_replacement = nullptr;

const QElapsedTimer &runTime()
{
    static const QElapsedTimer timer = [] {
        QElapsedTimer started;
        started.start();
        return started;
    }();
    return timer;
}

} // namespace

Clock &Clock::current()
{
    static SystemClock systemClock;
    return s_replacement ? *s_replacement : static_cast<Clock &>(systemClock);
}

void Clock::replace(Clock *clock)
{
    s_replacement = clock;
}

QDateTime SystemClock::now() const
{
    return QDateTime::currentDateTime();
}

milliseconds SystemClock::elapsed() const
{
    return milliseconds(runTime().elapsed());
}

Clock::TimerId SystemClock::callAfter(milliseconds delay, std::function<void()> callback)
{
    const int id = startTimer(std::max(delay, milliseconds(0)), Qt::PreciseTimer);
    m_callbacks.insert(id, std::move(callback));
    return TimerId(id);
}

void SystemClock::cancel(TimerId id)
{
    if (m_callbacks.remove(int(id)))
        killTimer(int(id));
}

void SystemClock::timerEvent(QTimerEvent *event)
{
    killTimer(event->timerId());
    if (const auto callback = m_callbacks.take(event->timerId()))
        callback();
}
