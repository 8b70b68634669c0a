#include "position_uploads.h"

#include "services/location/location_service.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {
constexpr double leastMetres = 5;
constexpr int mostPoints = 50;
}

PositionUploads::PositionUploads(PositionSource &positions, LocationService &service, qint64 messageId, Owner owner)
    : m_positions(positions), m_service(service), m_messageId(messageId), m_owner(std::move(owner))
{
}

PositionUploads::~PositionUploads()
{
    m_positions.stopFollowing();
}

void PositionUploads::start()
{
    m_positions.follow(leastMetres, {[this](const Position &position) { queue(position); },
                                     [](const QString &error) { DebugLogService::general("live-location stream error: "_L1 + error); }});
    m_flushing.startRepeating(5s, [this] { inBackground(flush()); });
}

void PositionUploads::queue(const Position &told)
{
    Position position = told;
    if (position.heading && !(*position.heading >= 0))
        position.heading.reset();
    QJsonObject point{{"lat", position.latitude}, {"lng", position.longitude}, {"accuracy_m", qRound(position.accuracy)},
                      {"at", json::toIsoUtc(Clock::current().now())}};
    json::put(point, "heading"_L1, position.heading);
    m_points.append(point);
    for (; m_points.size() > mostPoints; ++m_left)
        m_points.removeFirst();
    m_owner.moved(position);
}

QCoro::Task<> PositionUploads::flush()
{
    if (m_points.isEmpty() || m_isSending || (m_flushMark && Clock::current().elapsed() - *m_flushMark < 2s))
        co_return;
    const Turn life = m_life.current();
    const qint64 batchEnd = m_left + m_points.size();
    m_isSending = true;
    std::optional<int> refusal;                             // 0: no answer
    try {
        co_await m_service.pushLivePoints(m_messageId, m_points);
    } catch (const ApiException &failure) {
        refusal = failure.status.value_or(0);
    } catch (const std::exception &) {
        refusal = 0;
    }
    if (!life.isCurrent())
        co_return;
    m_isSending = false;
    for (; !refusal && m_left < batchEnd; ++m_left)         // a full queue has dropped some of them already
        m_points.removeFirst();
    if (!refusal || refusal == 429)
        m_flushMark = Clock::current().elapsed();
    if (refusal == 409)
        std::function(m_owner.shareIsOver)();
}
