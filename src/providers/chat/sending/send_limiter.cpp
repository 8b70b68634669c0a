#include "send_limiter.h"

using namespace std::chrono;
using namespace std::chrono_literals;

namespace {
constexpr int s_mostSends = 10;
constexpr seconds s_period = 30s;           // a send counts until more whole seconds have gone by
constexpr seconds s_block = 5min;
}

bool SendLimiter::takeSend()
{
    const milliseconds now = Clock::current().elapsed();
    if (!isBlocked()) {
        m_sends.removeIf([now](milliseconds sent) { return duration_cast<seconds>(now - sent) > s_period; });
        if (m_sends.size() < s_mostSends) {
            m_sends.append(now);
            return true;
        }
        m_blockedUntil = now + s_block;
        m_countdown.startRepeating(1s, [this] {
            if (!isBlocked())
                m_countdown.stop();
            emit changed();
        });
        emit changed();
    }
    emit refused();
    return false;
}

bool SendLimiter::isBlocked() const
{
    return m_blockedUntil && Clock::current().elapsed() < *m_blockedUntil;
}

int SendLimiter::secondsLeft() const
{
    // The second that has just begun counts as gone: a block starts at 4:59.
    return isBlocked() ? int(duration_cast<seconds>(*m_blockedUntil - Clock::current().elapsed() - 1ms).count()) : 0;
}
