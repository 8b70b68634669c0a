/*
 * Sends places as messages and keeps the live ones moving until they end. m_shares holds the state
 * of each running share under its message id; routes and public methods change that state, then
 * store() copies it into the message's attachment and tell() puts the change in the journal and
 * sends it to the chat. share() has to write the message first, as its id is the key. A share ends
 * through stop(), whether by request, by its deadline or because Messages::remove() deletes the
 * message, and from then on own() refuses changes to it.
 */
#include "locations.h"

#include "messages.h"

#include <cmath>

namespace standin {

namespace {

// Treats the ground as flat, which suits short distances: a step east shrinks with the cosine of
// the first place's latitude. So 0.001 degrees north is about 111 metres, and 0.001 degrees east
// at latitude 60 about 56.
double metresBetween(const QJsonObject &one, const QJsonObject &other)
{
    const double radians = M_PI / 180, latitude = one["lat"].toDouble() * radians;
    const double north = other["lat"].toDouble() * radians - latitude;
    const double east = (other["lng"].toDouble() - one["lng"].toDouble()) * radians * std::cos(latitude);
    return 6'371'000 * std::hypot(north, east);
}

}

Locations::Locations(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/chats/{chat}/location/live", [this](const Call &call) {
        const Id chat = m_world.chatOf(call).id;
        QJsonArray list;
        for (const auto &[message, share] : m_shares) {
            if (share.state["chat_id"].toInteger() == chat)
                list << share.state;
        }
        return list;
    });
    router.add("POST", "/location/live/{msg}", [this](const Call &call) {
        Share &share = own(call);
        const qint64 now = m_world.deadlines.now();
        // A batch of points counts as one upload. If one is taken at 10000, another at 13999 is
        // refused and one at 14000 passes; a refused one does not move nextUpload.
        if (now < share.nextUpload)
            throw Refusal(429, "Positions come too fast");
        share.nextUpload = now + 4000;
        for (const QJsonValue point : call.body["points"].toArray())
            move(call.id("msg"), point.toObject());
        return Answer();
    });
    router.add("POST", "/location/live/{msg}/extend", [this](const Call &call) {
        // Called for its refusals alone, before extend(), whose m_shares.at() throws for a share
        // that is over.
        own(call);
        extend(call.id("msg"), call.body["duration_sec"].toInt());
        return QJsonObject{{"expires_at", own(call).state["expires_at"]}};
    });
    router.add("DELETE", "/location/live/{msg}", [this](const Call &call) {
        stop(ownMessage(call));                         // also one that is over
        return Answer();
    });
    addMarks(router);
}

void Locations::addMarks(Router &router)
{
    router.add("PUT", "/location/live/{msg}/destination", [this](const Call &call) {
        const QJsonObject place{{"lat", call.body["lat"]}, {"lng", call.body["lng"]}, {"title", call.text("title")}};
        mark(own(call), "destination", place);
        return QJsonObject{{"destination", place}};
    });
    router.add("PUT", "/location/live/{msg}/checkpoint", [this](const Call &call) {
        const QJsonObject place{{"lat", call.body["lat"]}, {"lng", call.body["lng"]}, {"title", call.text("title")},
                                {"radius_m", call.body["radius_m"].toInt(500)}, {"reached_at", QJsonValue()}};
        mark(own(call), "checkpoint", place);
        return QJsonObject{{"checkpoint", place}};
    });
    for (const QString name : {"destination", "checkpoint"}) {
        router.add("DELETE", "/location/live/{msg}/" + name, [this, name](const Call &call) {
            mark(own(call), name, QJsonValue());
            return Answer();
        });
    }
}

Id Locations::share(Id user, Id chat, double latitude, double longitude, std::optional<int> seconds)
{
    const QString now = timeText(QDateTime::currentDateTimeUtc());
    QJsonObject place{{"type", "location"}, {"lat", latitude}, {"lng", longitude}, {"accuracy_m", 12}, {"updated_at", now}};
    if (seconds) {
        place["live"] = true;
        place["active"] = true;
    }
    Draft draft{chat, {user}, {}, "location"};
    draft.attachments = {place};
    const Id message = m_world.messages->write(draft).payload["message_id"].toInteger();
    if (!seconds)
        return message;
    const QJsonArray track{QJsonArray{latitude, longitude, now}};
    m_shares[message].state = {{"message_id", message}, {"chat_id", chat}, {"user_id", user}, {"lat", latitude},
        {"lng", longitude}, {"accuracy_m", 12}, {"updated_at", now}, {"active", true}, {"track", track},
        {"destination", QJsonValue()}, {"checkpoint", QJsonValue()}};
    // Sets expires_at and the deadline, copies the track and the marks into the attachment, and
    // sends "started".
    extend(message, *seconds);
    return message;
}

Id Locations::ownMessage(const Call &call) const
{
    const Message &message = m_world.messageOf(call);
    if (message.user != call.me)
        throw Refusal(403, "This share is not yours");
    return message.id;
}

Locations::Share &Locations::own(const Call &call)
{
    const auto found = m_shares.find(ownMessage(call));
    if (found == m_shares.end())
        throw Refusal(409, "The share is over");
    return found->second;
}

void Locations::extend(Id message, int seconds)
{
    Share &share = m_shares.at(message);
    // The old deadline goes first, or it would stop the share at the earlier time. With 0 seconds
    // or less no new one is set, and the share runs until stop() is called.
    m_world.deadlines.cancel(share.end);
    share.state["expires_at"] = timeValue(seconds > 0 ? QDateTime::currentDateTimeUtc().addSecs(seconds) : QDateTime());
    if (seconds > 0)
        share.end = m_world.deadlines.after(std::chrono::seconds(seconds), [=, this] { stop(message); });
    store(share);
    tell(share, "started", share.state);
}

void Locations::move(Id message, const QJsonObject &point)
{
    Share &share = m_shares.at(message);
    QJsonObject &state = share.state;
    const QString time = point["at"].toString(timeText(QDateTime::currentDateTimeUtc()));
    for (const QString key : {"lat", "lng", "accuracy_m", "heading"}) {
        if (point.contains(key))
            state[key] = point[key];
    }
    state["updated_at"] = time;
    QJsonArray track = state["track"].toArray();
    track << QJsonArray{state["lat"], state["lng"], time};
    state["track"] = track;
    store(share);
    // The event carries the length of the track instead of the track itself, which grows with each
    // point; the stored attachment keeps it whole.
    QJsonObject data = state;
    data.remove("track");
    data["track_len"] = track.size();
    tell(share, "updated", data);

    QJsonObject checkpoint = state["checkpoint"].toObject();
    // A null checkpoint turns into an empty object here. One with reached_at set is skipped too,
    // so arrival is told once. With a radius of 500, a point 0.004 degrees north of it (445
    // metres) arrives and one 0.005 degrees away (556 metres) does not.
    if (checkpoint.isEmpty() || !checkpoint["reached_at"].isNull() || metresBetween(checkpoint, state) > checkpoint["radius_m"].toDouble())
        return;
    checkpoint["reached_at"] = time;
    mark(share, "checkpoint", checkpoint);
}

void Locations::moveBy(Id message, double latitude, double longitude)
{
    const QJsonObject &state = m_shares.at(message).state;
    move(message, {{"lat", state["lat"].toDouble() + latitude}, {"lng", state["lng"].toDouble() + longitude}});
}

void Locations::mark(Share &share, const QString &name, const QJsonValue &value)
{
    share.state[name] = value;
    store(share);
    tell(share, name, {{"message_id", share.state["message_id"]}, {"chat_id", share.state["chat_id"]}, {name, value}});
}

void Locations::stop(Id message)
{
    // Taken out of the map at once, so running() and own() no longer find it, while the node keeps
    // the state alive for the calls below. A second stop(), or one for an ordinary message, ends
    // here.
    auto share = m_shares.extract(message);
    if (!share)
        return;
    m_world.deadlines.cancel(share.mapped().end);
    QJsonObject &state = share.mapped().state;
    state["active"] = false;
    state["checkpoint"] = QJsonValue();
    store(share.mapped());
    tell(share.mapped(), "stopped", {{"message_id", message}, {"chat_id", state["chat_id"]}, {"user_id", state["user_id"]}});
}

void Locations::tell(const Share &share, const QString &name, const QJsonObject &data)
{
    const auto chat = m_world.chats.find(share.state["chat_id"].toInteger());
    if (chat == m_world.chats.end())
        return;
    m_world.journal.add(chat->second, "location_" + name, data, {share.state["user_id"].toInteger()});
    m_world.hub.toChat(chat->second, "location." + name, data);
}

void Locations::store(const Share &share)
{
    const auto chat = m_world.chatByMessage.find(share.state["message_id"].toInteger());
    if (chat == m_world.chatByMessage.end())
        return;
    Message &message = m_world.message(chat->first);
    // share() writes exactly one attachment, so the first is the place and the list can be
    // replaced by it; fields such as "type" and "live" stay as they were.
    QJsonObject place = message.attachments.first().toObject();
    for (const QString key : {"lat", "lng", "accuracy_m", "heading", "updated_at", "expires_at", "active", "track", "destination", "checkpoint"})
        place[key] = share.state[key];
    message.attachments = {place};
}

QList<Id> Locations::running() const
{
    QList<Id> messages;
    for (const auto &[message, share] : m_shares)
        messages << message;
    return messages;
}

QList<Id> Locations::sharers(Id chat) const
{
    QList<Id> users;
    for (const auto &[message, share] : m_shares) {
        const Id user = share.state["user_id"].toInteger();
        // Somebody with two running shares in the chat is listed once, at the place of the lower
        // message id.
        if (share.state["chat_id"].toInteger() == chat && !users.contains(user))
            users << user;
    }
    return users;
}

}
