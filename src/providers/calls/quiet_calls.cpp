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
    m_calls.removeIf([&call](const Call &earlier) { return earlier.caller.id == call.caller.id; });
    m_calls.append(call);
    m_notice.start(ringingLimit, [this] { release(); });
    tell();
    return true;
}

void QuietCalls::tell()
{
    const Call latest = m_calls.last();
    if (std::exchange(m_toldOf, latest.caller.id) != latest.caller.id)
        emit told(latest);
}

void QuietCalls::end(qint64 callId, bool isAnswered)
{
    const auto ended = std::ranges::find(m_calls, callId, &Call::id);
    if (ended == m_calls.end())
        return;
    if (isAnswered)
        welcome(ended->caller.id);
    m_calls.erase(ended);
    if (m_calls.isEmpty())
        m_notice.start(lull, [this] { release(); });
    else
        tell();
}

QList<Call> QuietCalls::release()
{
    const QList<Call> calls = std::exchange(m_calls, {});
    m_notice.stop();
    if (std::exchange(m_toldOf, std::nullopt))
        emit over();
    return calls;
}

void QuietCalls::forgetAccount()
{
    release();
    m_rings.clear();
}
