#pragma once

#include "database/account_database.h"

#include <QDateTime>

struct DbDeviceStateData
{
    QString deviceId;
    qint64 lastEventId = 0;                 // the event cursor; 0 = none yet
    std::optional<QDateTime> lastSyncedAt;  // when the cursor was last raised
};

// The single row about this device: its id, and the highest event of the service that it holds.
class DeviceStateRepository
{
public:
    explicit DeviceStateRepository(AccountDatabase &database) : m_database(database) {}

    // Makes sure the row exists and names this device; a new device id keeps the cursor.
    QCoro::Task<DbDeviceStateData> ensureAndGet(QString deviceId);
    QCoro::Task<qint64> getLastEventId();
    QCoro::Task<> bumpLastEventId(qint64 eventId);      // the cursor never falls

private:
    AccountDatabase &m_database;
};
