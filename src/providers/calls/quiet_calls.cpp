#include "quiet_calls.h"

#include "utils/clock.h"

using namespace std::chrono_literals;

namespace {

constexpr milliseconds quietTime = 60s;
constexpr milliseconds ringingLimit = 60s;
constexpr milliseconds lull = 3s;                           // between two calls of the same row

} // namespace

void QuietCalls::noteRefusal(const Call &call)
{
    m_refusals.insert(call.caller.id, Clock::current().elapsed());
}

bool QuietCalls::takes(const Call &call)
{
    const auto refusal = m_refusals.constFind(call.caller.id);
    if (refusal == m_refusals.cend() || Clock::current().elapsed() - *refusal >= quietTime)
        return false;
    noteRefusal(call);                                      // what comes next belongs to the same row
    m_latest = call;
    const bool isNew = !areTold();
    m_notice.start(ringingLimit, [this] { release(); });
    if (isNew)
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
    if (call)
        m_refusals.remove(call->caller.id);
    m_notice.stop();
    emit over();
    return call;
}

void QuietCalls::forgetAccount()
{
    release();
    m_refusals.clear();
}
