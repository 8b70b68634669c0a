#include "quiet_calls.h"

#include "utils/clock.h"

using namespace std::chrono_literals;

namespace {

constexpr qsizetype mostRings = 2;
constexpr milliseconds theirTime = 1min;
constexpr milliseconds ringingLimit = 1min;
constexpr milliseconds lull = 3s;                           // between two calls of the same notice, which would flicker

} // namespace

bool QuietCalls::takes(const Call &call)
{
    if (call.caller.id == 0)                                // a push needn't say who it is
        return false;
    const milliseconds now = Clock::current().elapsed();
    QList<milliseconds> &rings = m_rings[call.caller.id];
    rings.removeIf([now](milliseconds ring) { return now - ring >= theirTime; });
    if (rings.size() < mostRings) {
        rings.append(now);
        return false;
    }
    m_latest = call;
    m_notice.start(ringingLimit, [this] { release(); });
    if (std::exchange(m_toldOf, call.caller.id) != call.caller.id)
        emit told(call);
    return true;
}

void QuietCalls::end(qint64 callId)
{
    if (!m_latest || m_latest->id != callId)
        return;
    m_latest.reset();
    m_notice.start(lull, [this] { release(); });
}

std::optional<Call> QuietCalls::release()
{
    const std::optional<Call> call = std::exchange(m_latest, std::nullopt);
    m_notice.stop();
    if (std::exchange(m_toldOf, std::nullopt))
        emit over();
    return call;
}

void QuietCalls::forgetAccount()
{
    release();
    m_rings.clear();
}
