#pragma once

#include "event_cursor.h"

#include <QJsonObject>

class DeviceIdentity;

// Copies the numbered events of the socket into the event log, and closes the outbox row whose echo they are.
class V2WsEventWriter
{
public:
    V2WsEventWriter(V2Stack &stack, EventCursor &cursor, const DeviceIdentity &device)
        : m_stack(stack), m_cursor(cursor), m_device(device) {}

    // Takes every frame of the socket, with its data as it came. Never fails.
    QCoro::Task<> tryRecord(QString eventName, QJsonValue data, QString channel);

private:
    struct Frame;

    QCoro::Task<> record(Frame frame);
    QCoro::Task<std::optional<qint64>> lookupChatIdForMessage(std::optional<qint64> messageId);
    QCoro::Task<> markOutboxDoneByOpId(QString clientOpId);

    V2Stack &m_stack;
    EventCursor &m_cursor;
    const DeviceIdentity &m_device;
    int m_recorded = 0;
    int m_ownEchoes = 0;                    // among them, what this device caused
};
