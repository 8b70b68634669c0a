// The share of the user's own that this machine feeds.

#include "live_location_provider.h"

#include "position_uploads.h"
#include "providers/chat/chat_session.h"
#include "services/account/account_prefs.h"
#include "services/location/location_service.h"
#include "services/transport/api_exception.h"
#include "utils/background.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

const QString untoldStopsKey = u"live_location_untold_stops_v1"_s;

std::optional<int> statusOf(const std::exception &failure)
{
    const auto *refusal = dynamic_cast<const ApiException *>(&failure);
    return refusal ? refusal->status : std::nullopt;
}

void logFailure(const char *what, const std::exception &failure)
{
    DebugLogService::general(u"live-location %1 failed: %2"_s.arg(QLatin1StringView(what), QString::fromUtf8(failure.what())));
}

QCoro::Task<QJsonObject> withoutAnswer(QCoro::Task<> call)
{
    co_await call;
    co_return {};
}

} // namespace

void LiveLocationProvider::offer(const LiveLocation &location)
{
    const bool isElsewhere = m_own && m_own->chatId != location.chatId;
    const bool mustWait = m_own && m_own->id != location.id && (isElsewhere ? m_next != location.id : m_next == 0);
    if ((m_own && !mustWait) || !m_ports.session.isMe(location.userId) || !location.isLiveNow() || m_stopped.contains(location.id)
        || untoldStops().contains(QString::number(location.id)))
        return;
    if (mustWait) {
        m_next = location.id;
        if (isElsewhere)
            inBackground(loadChat(m_own->chatId));          // the first may have ended unheard
        return;
    }
    m_own = location;
    armDeadline();
    m_uploads = std::make_unique<PositionUploads>(m_ports.positions, m_ports.service, location.id, PositionUploads::Owner{
        .moved = [this](const Position &position) { moveOwn(position); },
        .shareIsOver = [this] {
            endOwn();
            emit changed();
        }});
    m_uploads->start();
    emit seeded();
}

void LiveLocationProvider::armDeadline()
{
    m_deadline.stop();
    if (!m_own->expiresAt)
        return;
    m_deadline.start(std::max(0ms, milliseconds(Clock::current().now().msecsTo(*m_own->expiresAt))), [this] {
        endOwn();
        emit changed();
    });
}

void LiveLocationProvider::moveOwn(const Position &position)
{
    m_own->updatedAt = Clock::current().now();
    m_own->place = {position.latitude, position.longitude};
    m_own->track = m_own->trackWith(m_own->updatedAt, m_own->place);
    m_own->accuracyM = qRound(position.accuracy);
    if (position.heading)
        m_own->heading = position.heading;
    m_locations.insert(m_own->id, *m_own);
    emit changed();
}

// Where this machine has no positions, another device of the user's alone moves the share.
void LiveLocationProvider::followOwn(const LiveLocation &told)
{
    if (m_uploads->hasPositions() || told.updatedAt < m_own->updatedAt)
        return;
    const auto end = m_own->expiresAt;
    m_own = told;
    m_own->expiresAt = end;
}

void LiveLocationProvider::endOwn()
{
    if (!m_own)
        return;
    m_broadcast.next();
    m_uploads.reset();
    m_deadline.stop();
    const qint64 ended = std::exchange(m_own, std::nullopt)->id;
    if (const auto next = of(std::exchange(m_next, 0)))
        inBackground(loadChat(next->chatId));               // it may be over, too, or its chat left
    deactivate(ended);                                      // after that question: the answer may still have it
}

void LiveLocationProvider::deactivate(qint64 messageId)
{
    m_switchedAt[messageId] = ++m_moment;
    if (const auto held = m_locations.find(messageId); held != m_locations.end()) {
        held->active = false;
        held->checkpoint.reset();
    }
}

// The answer changes what it was asked for alone: positions go on meanwhile. A failure without a name for the log is
// told by the result only.
QCoro::Task<bool> LiveLocationProvider::changeOwn(QCoro::Task<QJsonObject> call, Change change, const char *logged)
{
    const Turn broadcast = m_broadcast.current();
    try {
        const QJsonObject answer = co_await call;
        if (!broadcast.isCurrent())
            co_return false;
        change(*m_own, answer);
    } catch (const std::exception &failure) {
        if (logged)
            logFailure(logged, failure);
        co_return false;
    }
    m_locations.insert(m_own->id, *m_own);
    emit changed();
    co_return true;
}

QCoro::Task<bool> LiveLocationProvider::extend(int seconds)
{
    if (!m_own)
        co_return false;
    const Turn broadcast = m_broadcast.current();
    QJsonObject answer;
    try {
        answer = co_await m_ports.service.extendLiveLocation(m_own->id, seconds);
    } catch (const std::exception &failure) {
        if (broadcast.isCurrent() && statusOf(failure) == 409) {
            endOwn();
            emit changed();
        }
        co_return false;
    }
    if (!broadcast.isCurrent())
        co_return false;
    m_own->expiresAt = json::time(answer.value("expires_at"_L1));
    m_locations.insert(m_own->id, *m_own);
    armDeadline();
    emit changed();
    co_return true;
}

QCoro::Task<bool> LiveLocationProvider::setDestination(QString title, GeoPoint place)
{
    if (!m_own)
        co_return false;
    const Change change = [=](LiveLocation &own, const QJsonObject &answer) {
        own.destination = GeoTarget::fromJson(answer["destination"_L1]).value_or(GeoTarget{place, title});
    };
    co_return co_await changeOwn(m_ports.service.setLiveDestination(m_own->id, title, place.lat, place.lng), change, "destination");
}

QCoro::Task<bool> LiveLocationProvider::setCheckpoint(int radiusM, QString title, GeoPoint place)
{
    if (!m_own)
        co_return false;
    const Change change = [=](LiveLocation &own, const QJsonObject &answer) {
        own.checkpoint = Checkpoint::fromJson(answer["checkpoint"_L1]).value_or(Checkpoint{place, radiusM, title});
    };
    co_return co_await changeOwn(m_ports.service.setLiveCheckpoint(m_own->id, radiusM, title, place.lat, place.lng), change, "checkpoint");
}

QCoro::Task<bool> LiveLocationProvider::clearDestination()
{
    if (!m_own)
        co_return false;
    const Change change = [](LiveLocation &own, const QJsonObject &) { own.destination.reset(); };
    co_return co_await changeOwn(withoutAnswer(m_ports.service.clearLiveDestination(m_own->id)), change);
}

QCoro::Task<bool> LiveLocationProvider::clearCheckpoint()
{
    if (!m_own)
        co_return false;
    const Change change = [](LiveLocation &own, const QJsonObject &) { own.checkpoint.reset(); };
    co_return co_await changeOwn(withoutAnswer(m_ports.service.clearLiveCheckpoint(m_own->id)), change);
}

QCoro::Task<bool> LiveLocationProvider::stop()
{
    if (!m_own)
        co_return false;
    co_return co_await stopShare(m_own->id);
}

QCoro::Task<bool> LiveLocationProvider::stopShare(qint64 messageId)
{
    const Turn account = m_account.current();
    const bool wasOwn = isOwn(messageId);
    if (wasOwn)
        endOwn();
    else
        deactivate(messageId);
    m_stopped.insert(messageId);
    noteStop(messageId, false);                             // the program may end before the answer
    emit changed();
    const bool isTold = co_await tellStop(messageId, wasOwn ? "stop" : "stopShare");
    if (!isTold && account.isCurrent())
        emit stopFailed();
    co_return isTold;
}

QCoro::Task<bool> LiveLocationProvider::tellStop(qint64 messageId, const char *logged)
{
    const Turn account = m_account.current();
    std::optional<int> refusal;                             // 0: no answer
    try {
        co_await m_ports.service.stopLiveLocation(messageId);
    } catch (const std::exception &failure) {
        logFailure(logged, failure);
        refusal = statusOf(failure).value_or(0);
    }
    const bool isOver = !refusal || refusal == 404 || refusal == 409;
    if (!account.isCurrent())
        co_return isOver;
    if (isOver || refusal == 403) {
        m_stopped.insert(messageId);
        noteStop(messageId, true);
    } else {
        m_untoldStops.start(30s, [this] { tellStops(); });  // until then the others still see where the user is
    }
    co_return isOver;
}

// No page is left on which the user could stop the share, and the chat's events don't come any more.
void LiveLocationProvider::leaveChat(qint64 chatId)
{
    if (!m_own || m_own->chatId != chatId)
        return;
    endOwn();
    emit changed();
}

void LiveLocationProvider::tellStops()
{
    for (const QString &id : untoldStops())
        inBackground(tellStop(id.toLongLong(), "stop"));
}

void LiveLocationProvider::catchUp()
{
    tellStops();
    if (m_own)                                              // it may have ended unheard
        inBackground(loadChat(m_own->chatId));
}

QStringList LiveLocationProvider::untoldStops() const
{
    return AccountPrefs(m_ports.preferences, m_ports.accounts.scope()).getStringList(untoldStopsKey).value_or(QStringList());
}

void LiveLocationProvider::noteStop(qint64 messageId, bool isTold)
{
    QStringList ids = untoldStops();
    ids.removeAll(QString::number(messageId));
    if (!isTold)
        ids.append(QString::number(messageId));
    AccountPrefs prefs(m_ports.preferences, m_ports.accounts.scope());
    if (ids.isEmpty())
        prefs.remove(untoldStopsKey);
    else
        prefs.setStringList(untoldStopsKey, ids);
}
