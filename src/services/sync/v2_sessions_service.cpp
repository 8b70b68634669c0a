/*
 * Keeps a session for this device at the service and collects what it missed meanwhile. `connect`
 * reports the stored cursor, notes the account in `m_connected`, starts the heartbeat and passes
 * the answer to `takeMissedEvents`, which either stores the events or leaves the gap to the sync
 * service. The shorter messages go through `report`, which logs a failure and answers false. An
 * account turn taken before a wait is checked after it, so that one account's answer doesn't land
 * in another's stores.
 */
#include "v2_sessions_service.h"

#include "event_cursor.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/background.h"
#include "utils/json.h"
#include "v2_capabilities.h"
#include "v2_stack.h"
#include "v2_sync_service.h"

#include <QSysInfo>

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

static const QString platformName = u"windows"_s;       // what the service calls desktop clients

V2SessionsService::V2SessionsService(V2Stack &stack, const V2Capabilities &capabilities, EventCursor &cursor,
                                     V2SyncService &sync, ApiService &api, DeviceIdentity &device)
    : m_stack(stack), m_capabilities(capabilities), m_cursor(cursor), m_sync(sync), m_api(api), m_device(device)
{
}

QJsonObject V2SessionsService::connectBody(const QString &deviceId, qint64 cursor, const QString &socketId) const
{
    // An unknown system name sends an empty object, so the key itself is there in either case.
    const QString system = QSysInfo::prettyProductName();
    QJsonObject body{{"device_id"_L1, deviceId},
                     {"last_event_id"_L1, cursor},
                     {"platform"_L1, platformName},
                     {"platform_data"_L1, system.isEmpty() ? QJsonObject() : QJsonObject{{"os_version"_L1, system}}},
                     {"window_visible"_L1, windowIsVisible()}};
    json::put(body, "ws_connection_id"_L1, socketId);
    return body;
}

QCoro::Task<> V2SessionsService::connect(QString socketId)
{
    // Taken before the capability check, so that even a skipped call replaces the attempt before
    // it.
    const Turn attempt = m_attempts.next();
    if (!m_capabilities.supportsGlobal(u"multi_device_v2"_s)) {
        DebugLogService::v2(u"sessions/connect skipped: multi_device_v2 cap not advertised"_s);
        co_return;
    }
    const Turn account = m_stack.account();
    // Stands outside the `try`, as does the cursor below: when the device's own data can't be
    // read, the caller gets the exception and no retry is planned.
    const QString deviceId = co_await m_device.get();
    if (!account.isCurrent())
        co_return;
    // Without a ready stack the device reports 0, as one that has seen no event.
    qint64 cursor = 0;
    if (m_stack.isReady())
        cursor = co_await m_stack.deviceState().getLastEventId();
    if (!account.isCurrent())
        co_return;
    // Built after the waits, so it carries the window's visibility at the moment of sending.
    const QJsonObject body = connectBody(deviceId, cursor, socketId);
    try {
        const QJsonValue answer = co_await m_api.post(u"/v2/sessions/connect"_s, body);
        if (!account.isCurrent())
            co_return;
        qInfo("🛰 sessions/connect OK (platform=%s, window_visible=%s)", qUtf8Printable(platformName),
              body["window_visible"_L1].toBool() ? "true" : "false");
        // Set before the heartbeat starts, since a beat is sent only while connected. As a turn it
        // lapses by itself when the account changes.
        m_connected = account;
        startHeartbeat();
        if (answer.isObject())
            co_await takeMissedEvents(answer.toObject());
    } catch (const std::exception &error) {
        DebugLogService::v2("sessions/connect failed: "_L1 + QString::fromUtf8(error.what()), true);
        // Only a passing failure is worth asking again, with the same socket id. The retry is tied
        // to this attempt, which a later `connect` or `disconnect` ends.
        if (account.isCurrent() && isPassing(std::current_exception()))
            m_api.askLater(attempt, [this, socketId] { inBackground(connect(socketId)); });     // else the user counts as offline
    }
}

QCoro::Task<> V2SessionsService::takeMissedEvents(QJsonObject answer)
{
    const auto shown = [](const std::optional<qint64> &number) { return number ? QString::number(*number) : u"null"_s; };
    const Turn account = m_stack.account();
    const bool isGapTooLarge = json::isTrue(answer.value("resync_required"_L1));
    if (isGapTooLarge && m_sync.isOffered()) {
        DebugLogService::v2(u"sessions/connect: gap too large (delta=%1), resync_required — handing off to /v2/sync"_s
                                .arg(shown(json::looseInt(answer.value("delta_count"_L1)))));
        // Runs in the background, so connecting doesn't wait for the pages. The cursor stays as it
        // is here; the sync service moves it page by page.
        inBackground(m_sync.probe(m_api));
        co_return;
    }
    const auto upTo = json::looseInt(json::firstOf(answer, {"up_to_event_id", "server_event_id"}));
    // Without a log to ask, the chats' own pages have to do, and what follows counts from here.
    const QJsonArray events = isGapTooLarge ? QJsonArray() : answer.value("events"_L1).toArray();
    // Stays 0 without a ready stack; the events are then counted in the log line but not stored.
    int written = 0;
    if (m_stack.isReady())
        written = co_await m_stack.chatEvents().insertEvents(events);
    if (!account.isCurrent())
        co_return;
    DebugLogService::v2(u"sessions/connect: %1 events delivered (%2 written to local log), up_to=%3"_s
                            .arg(events.size()).arg(written).arg(shown(upTo)));
    if (!m_stack.isReady())
        co_return;
    // The cursor moves after the events are stored. If storing fails with the cursor at 100 and
    // `upTo` at 130, the next connect still reports 100 and can get them again; the other order
    // would skip them.
    if (upTo)
        co_await m_stack.deviceState().bumpLastEventId(*upTo);
    if (account.isCurrent())
        co_await m_cursor.sessionConnected();
}

void V2SessionsService::startHeartbeat()
{
    m_heartbeat.startRepeating(30s, [this] { sendHeartbeat(); });
}

QCoro::Task<> V2SessionsService::sendHeartbeat()
{
    const QString deviceId = m_device.cached();
    // The timer goes on ticking after an account switch, but such a tick sends nothing. A failed
    // beat is just logged and leaves the session marked as connected.
    if (!isConnected() || deviceId.isNull())
        co_return;
    const QJsonObject body{{"device_id"_L1, deviceId}, {"window_visible"_L1, windowIsVisible()}};
    co_await report(u"heartbeat"_s, body);
}

QCoro::Task<> V2SessionsService::updateVisibility(bool isVisible)
{
    const QString deviceId = m_device.cached();
    if (!m_capabilities.supportsGlobal(u"multi_device_v2"_s)) {
        DebugLogService::v2(u"sessions/visibility SKIPPED: multi_device_v2 cap not advertised"_s, true);
        co_return;
    }
    if (deviceId.isNull()) {
        DebugLogService::v2(u"sessions/visibility SKIPPED: no device_id"_s, true);
        co_return;
    }
    // The key here is "visible", whereas the connect and heartbeat bodies call it
    // "window_visible".
    const QJsonObject body{{"device_id"_L1, deviceId}, {"visible"_L1, isVisible}};
    const bool isTaken = co_await report(u"visibility"_s, body);
    if (!isTaken)
        co_return;
    const QString line = u"sessions/visibility → "_s + (isVisible ? "true"_L1 : "false"_L1);
    qInfo("🛰 %s", qUtf8Printable(line));
    DebugLogService::v2(line);
}

QCoro::Task<> V2SessionsService::disconnect()
{
    // The timer and any attempt are ended before the first wait, so neither a beat nor a planned
    // retry follows the goodbye.
    m_heartbeat.stop();
    m_attempts.next();
    const QString deviceId = m_device.cached();
    // Clears the mark on every path and tests the old value. A second call therefore sends
    // nothing, nor does one after an account switch, when the session belonged to the earlier
    // account.
    if (!std::exchange(m_connected, {}).isCurrent() || deviceId.isNull())
        co_return;
    const QJsonObject body{{"device_id"_L1, deviceId}};
    const bool isTaken = co_await report(u"disconnect"_s, body);
    if (isTaken)
        DebugLogService::v2(u"sessions/disconnect sent"_s);
}

// Name and body are taken by value, as they have to last through the wait.
QCoro::Task<bool> V2SessionsService::report(QString name, QJsonObject body)
{
    try {
        co_await m_api.post("/v2/sessions/"_L1 + name, body);
        co_return true;
    } catch (const std::exception &error) {
        DebugLogService::v2(u"sessions/%1 failed: %2"_s.arg(name, QString::fromUtf8(error.what())), true);
        co_return false;
    }
}
