#include "sleep_watch.h"

#include <QDBusConnection>

using namespace std::chrono_literals;

static constexpr milliseconds interval = 5s;
static constexpr milliseconds longestDelay = 15s;       // a busy machine may look that late

SleepWatch::SleepWatch() : m_lastLook(Clock::current().elapsed())
{
    QDBusConnection::systemBus().connect(QStringLiteral("org.freedesktop.login1"), QStringLiteral("/org/freedesktop/login1"),
                                         QStringLiteral("org.freedesktop.login1.Manager"), QStringLiteral("PrepareForSleep"),
                                         this, SLOT(onSleepChanged(bool)));
    m_looking.startRepeating(interval, [this] { look(); });
}

void SleepWatch::onSleepChanged(bool isFallingAsleep)
{
    if (isFallingAsleep)
        return;
    m_lastLook = Clock::current().elapsed();
    emit woke();
}

// Timers stand still while the machine sleeps, the time doesn't.
void SleepWatch::look()
{
    const milliseconds now = Clock::current().elapsed();
    if (now - std::exchange(m_lastLook, now) > interval + longestDelay)
        emit woke();
}
