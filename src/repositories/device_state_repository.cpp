/*
 * Keeps the device id and the event cursor in one row, id 1, which ensureAndGet() creates and the
 * other methods don't.
 */
#include "device_state_repository.h"

#include "database/sql_query.h"
#include "utils/clock.h"

QCoro::Task<DbDeviceStateData> DeviceStateRepository::ensureAndGet(QString deviceId)
{
    return m_database.write([deviceId](SQLite::Database &db) {
        // The WHERE makes a repeat with the same id write nothing; a different id replaces only
        // device_id.
        SqlQuery(db, "INSERT INTO db_device_state (id, device_id) VALUES (1, ?) "
                     "ON CONFLICT (id) DO UPDATE SET device_id = excluded.device_id WHERE device_id <> excluded.device_id",
                 deviceId).run();
        SqlQuery row(db, "SELECT device_id, last_event_id, last_synced_at FROM db_device_state WHERE id = 1");
        if (!row.next())
            throw std::runtime_error("the device-state row can't be read back");
        return DbDeviceStateData{row.text(0), row.integer(1), row.maybeTime(2)};
    });
}

QCoro::Task<qint64> DeviceStateRepository::getLastEventId()
{
    return m_database.read([](SQLite::Database &db) {
        SqlQuery row(db, "SELECT last_event_id FROM db_device_state WHERE id = 1");
        return row.next() ? row.integer(0) : 0;
    });
}

QCoro::Task<> DeviceStateRepository::bumpLastEventId(qint64 eventId)
{
    return m_database.write([eventId, now = Clock::current().now()](SQLite::Database &db) {
        // With the cursor at 9, event 7 matches no row, so neither the cursor nor last_synced_at
        // moves. Before the row exists nothing is stored.
        SqlQuery(db, "UPDATE db_device_state SET last_event_id = ?, last_synced_at = ? WHERE id = 1 AND last_event_id < ?",
                 eventId, now, eventId).run();
    });
}
