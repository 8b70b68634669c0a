#pragma once

#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonObject>

class ApiService;
class DeviceIdentity;
class EventCursor;
class V2Capabilities;
class V2Stack;
class V2SyncService;

// Tells the service that this device is there, while the socket is connected.
class V2SessionsService
{
public:
    V2SessionsService(V2Stack &stack, const V2Capabilities &capabilities, EventCursor &cursor, V2SyncService &sync,
                      ApiService &api, DeviceIdentity &device);

    // Takes the socket's id; null without a socket. Fails only when the device's own data can't be read.
    QCoro::Task<> connect(QString socketId);
    QCoro::Task<> updateVisibility(bool isVisible);
    QCoro::Task<> disconnect();
    bool isConnected() const { return m_connected.isCurrent(); }

    std::function<bool()> isWindowVisible;              // none: it is

private:
    QJsonObject connectBody(const QString &deviceId, qint64 cursor, const QString &socketId) const;
    bool windowIsVisible() const { return !isWindowVisible || isWindowVisible(); }
    QCoro::Task<> takeMissedEvents(QJsonObject answer);
    void startHeartbeat();
    QCoro::Task<> sendHeartbeat();
    // Posts to "/v2/sessions/<name>" and answers whether the service took it.
    QCoro::Task<bool> report(QString name, QJsonObject body);

    V2Stack &m_stack;
    const V2Capabilities &m_capabilities;
    EventCursor &m_cursor;
    V2SyncService &m_sync;
    ApiService &m_api;
    DeviceIdentity &m_device;
    Timer m_heartbeat;
    Turn m_connected;                                   // the account whose session this device has
    Turns m_attempts;                                   // to get one; `disconnect` ends them
};
