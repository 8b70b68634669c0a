/*
 * Works out who is online and tells everybody when that changes. Session routes and the hub's
 * joined and left signals update m_devices, and then refresh compares the result of isOnline with
 * what was last told. A device needs both an open socket and a sign of life: keep starts a
 * 90-second deadline, and drop marks the device away when it passes. Users set through setOnline
 * count as online without a socket.
 */
#include "presence.h"

#include "contacts.h"
#include "games.h"
#include "sync.h"

using namespace std::chrono_literals;

namespace standin {

Presence::Presence(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/v2/sessions/connect", [this](const Call &call) { return connectDevice(call); });
    router.add("POST", "/v2/sessions/heartbeat", [this](const Call &call) {
        const Key key{call.me, call.text("device_id")};
        m_devices[key].isVisible = call.body["window_visible"].toBool(true);
        // keep ends in refresh, so the new visibility must be stored before it is called.
        keep(key);
        return Answer();
    });
    router.add("POST", "/v2/sessions/visibility", [this](const Call &call) {
        const Key key{call.me, call.text("device_id")};
        m_devices[key].isVisible = call.body["visible"].toBool();
        keep(key);
        return Answer();
    });
    router.add("POST", "/v2/sessions/disconnect", [this](const Call &call) {
        drop({call.me, call.text("device_id")});
        return Answer();
    });
    router.add("POST", "/user/offline", [this](const Call &call) {
        // The device entry stays, with its platform and deadline; a later heartbeat or a new
        // socket clears the flag.
        m_devices[{call.me, call.device}].isAway = true;
        refresh(call.me);
        return Answer();
    });
    router.add("GET", "/users/{user}/status", [this](const Call &call) {
        return record(m_world.user(call.id("user")).id, call.me);
    });
    router.add("POST", "/users/statuses", [this](const Call &call) {
        QJsonArray list;
        for (const QJsonValue id : call.body["user_ids"].toArray()) {
            if (m_world.users.contains(id.toInteger()))
                list << record(id.toInteger(), call.me);
        }
        return list;
    });
    QObject::connect(&world.hub, &Hub::joined, [this](const Client &client) {
        const auto device = m_devices.find({client.user, client.device});
        // Only a known device is updated. A socket without an entry needs none, as isOnline counts
        // it as present.
        if (device != m_devices.end())
            device->second.isAway = false;
        refresh(client.user);
    });
    QObject::connect(&world.hub, &Hub::left, [this](const Client &client) { refresh(client.user); });
}

Answer Presence::connectDevice(const Call &call)
{
    const Key key{call.me, call.text("device_id")};
    m_devices[key].platform = call.text("platform");
    m_devices[key].isVisible = call.body["window_visible"].toBool(true);
    keep(key);
    // These forced resyncs are used up one per connect, whichever user connects. The device has
    // already been marked alive above, so its presence is right even when no events are returned.
    if (m_resyncs > 0) {
        --m_resyncs;
        return QJsonObject{{"resync_required", true}};
    }
    const Id last = call.body["last_event_id"].toInteger();
    bool hasMore = false;
    // A client that names no last event gets an empty list. One that is too far behind for a batch
    // of 500 is told to resync instead of getting part of the events.
    const QJsonArray events = last > 0 ? m_world.sync->eventsFor(call.me, last, 500, &hasMore) : QJsonArray();
    if (hasMore)
        return QJsonObject{{"resync_required", true}};
    return QJsonObject{{"events", events}, {"up_to_event_id", m_world.journal.lastId()}, {"delta_count", events.size()},
                       {"resync_required", false}};
}

void Presence::keep(const Key &key)
{
    Device &device = m_devices[key];
    device.isAway = false;
    // The previous deadline has to go first, or it would drop the device although it has just
    // reported. For example, a heartbeat at 60 seconds moves the end from 90 to 150.
    m_world.deadlines.cancel(device.end);
    device.end = m_world.deadlines.after(90s, [=, this] { drop(key); });
    refresh(key.first);
}

void Presence::drop(const Key &key)
{
    Device &device = m_devices[key];
    m_world.deadlines.cancel(device.end);
    device.isAway = true;
    refresh(key.first);
}

void Presence::setOnline(Id user, bool isOnline)
{
    if (isOnline)
        m_played << user;
    else
        m_played.remove(user);
    refresh(user);
}

// The first socket that counts decides via, so a user with a phone and a computer is reported by
// whichever comes first in the hub's list. Via is filled in even when the result is false, so
// callers must look at the result before using it.
bool Presence::isOnline(Id user, QString *via) const
{
    for (const auto &client : m_world.hub.clients()) {
        if (client->user != user)
            continue;
        const auto device = m_devices.find({user, client->device});
        // A hidden or departed device is passed over, but the user's other devices can still make
        // them online.
        if (device != m_devices.end() && (device->second.isAway || !device->second.isVisible))
            continue;
        const bool isPhone = device != m_devices.end()
            && (device->second.platform == u"ios" || device->second.platform == u"android");
        if (via)
            *via = isPhone ? "mobile" : "desktop";
        return true;
    }
    if (via)
        *via = "mobile";
    return m_played.contains(user);
}

void Presence::refresh(Id user)
{
    QString via;
    const QString now = isOnline(user, &via) ? via : QString("");
    const QJsonValue game = m_world.games->activeOf(user);
    const std::pair<QString, QJsonValue> state(now, game.isNull() ? game : game["id"]);     // its moves are no news
    // A user never told of has the default entry, an empty way and a null game. Somebody who is
    // offline and not playing therefore causes no message at first.
    if (m_told.value(user) == state)
        return;
    if (now.isEmpty())
        m_lastSeen[user] = QDateTime::currentDateTimeUtc();
    // Stored before sending, so that the next refresh compares with this state. Switching from
    // "desktop" to "mobile" counts as a change too.
    m_told[user] = state;
    m_world.hub.toEverybody("user.status", record(user));
}

QJsonObject Presence::record(Id user, Id viewer) const
{
    QJsonObject record{{"user_id", user}, {"online", false}, {"is_smart", m_world.users.at(user).isSmart}};
    // Those who are not contacts get the short record, with online false whatever the real state
    // is.
    if (viewer != 0 && !m_world.contacts->areContacts(viewer, user))
        return record;
    QString via;
    record["online"] = isOnline(user, &via);
    // Null when offline, because isOnline sets via in that case as well.
    record["online_via"] = record["online"].toBool() ? QJsonValue(via) : QJsonValue();
    record["active_game"] = m_world.games->activeOf(user);
    record["last_seen_at"] = timeValue(m_lastSeen.value(user));
    return record;
}

}
