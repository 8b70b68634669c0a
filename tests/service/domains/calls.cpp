/*
 * Carries a one-to-one call from ringing to its end and tells both sides about each step. start
 * files a Ring and sets its timers, accept turns it from ringing to accepted, and every ending
 * goes through finish, which acts only once per call. finish also leaves a message about the call
 * in the personal chat of the two. Rings are never erased from m_rings, so timers and later
 * requests can still look them up by id. The media itself runs elsewhere: room hands out the
 * address and a token for it.
 */
#include "calls.h"

#include "chats.h"
#include "contacts.h"
#include "messages.h"
#include "pushes.h"
#include "service/room/media_server.h"
#include "service/world/records.h"

using namespace std::chrono_literals;

namespace standin {

Calls::Calls(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/calls", [this](const Call &call) { return start(call); });
    router.add("POST", "/calls/{call}/accept", [this](const Call &call) { return accept(call); });
    // Both routes differ only in the status they leave. The handler copies it because it outlives
    // this temporary list.
    for (const auto &[path, status] : QList<std::pair<QString, QString>>{{"decline", "declined"}, {"cancel", "cancelled"}}) {
        router.add("POST", "/calls/{call}/" + path, [this, status = status](const Call &call) {
            Ring &ring = find(call);
            if (ring.status != u"ringing")
                throw Refusal(409, "The call rings no more");
            // A callee who sends cancel marks the call as rung out, so addMessage records it as
            // missed. For the caller the flag stays as the timer in start left it.
            ring.hasRungOut |= call.me == ring.callee;
            finish(ring, status);
            return Answer();
        });
    }
    router.add("POST", "/calls/{call}/end", [this](const Call &call) {      // whatever has become of it
        Ring &ring = find(call);
        // Read before finish, which changes the status. Ending a call that is already over isn't
        // an error, unlike decline and cancel, but gets an empty 204.
        const bool isOver = ring.status != u"ringing" && ring.status != u"accepted";
        // This choice counts only while the call rings; finish turns an accepted one into "ended"
        // whoever hangs up.
        finish(ring, call.me == ring.callee ? "declined" : "cancelled");
        return isOver ? Answer(204, QByteArray()) : Answer();
    });
    router.add("GET", "/calls/{call}", [this](const Call &call) {
        return QJsonObject{{"call", QJsonObject{{"status", find(call).status}}}};
    });
    const auto settings = [this](const Call &call) {
        return QJsonObject{{"video_enabled", true}, {"audio_enabled", true}, {"incoming_calls_disabled", m_refusing.contains(call.me)}};
    };
    router.add("GET", "/call-settings", settings);
    router.add("PUT", "/call-settings", [this, settings](const Call &call) {
        // A body without the field reads as false and so allows calls again. The answer is built
        // after the change and shows the new state.
        if (call.body["incoming_calls_disabled"].toBool())
            m_refusing << call.me;
        else
            m_refusing.remove(call.me);
        return settings(call);
    });
}

void Calls::useMediaServer(const QString &address, const QByteArray &secret)
{
    m_mediaAddress = address;
    m_mediaSecret = secret;
}

// A user who is neither caller nor callee gets the same 404 as for an unknown id. The reference
// points into m_rings, so changes made through it last.
Calls::Ring &Calls::find(const Call &call)
{
    const auto found = m_rings.find(call.id("call"));
    if (found == m_rings.end() || (found->second.caller != call.me && found->second.callee != call.me))
        throw Refusal(404, "Call not found");
    return found->second;
}

Answer Calls::start(const Call &call)
{
    const Id callee = m_world.user(call.body["callee_id"].toInteger()).id;
    const bool isBlocked = m_world.contacts->hasBlocked(callee, call.me);
    // A blocked caller skips this check and gets "calls_blocked" below even when the two aren't
    // contacts. A callee who takes no calls gives the same answer, so the caller can't tell the
    // two cases apart.
    if (!isBlocked && (callee == call.me || !m_world.contacts->areContacts(callee, call.me)))
        throw Refusal(403, "Only contacts can be called");
    if (isBlocked || m_refusing.contains(callee))
        throw Refusal(403, "calls_blocked");
    for (auto &[id, earlier] : m_rings) {                   // who crashed in a call has never ended it
        // Covers the caller's own ringing calls and accepted ones on either side. A call still
        // ringing for this user goes on. finish changes the rings but not the map, so the loop may
        // run on.
        if (isIn(earlier, call.me))
            finish(earlier, "cancelled");
    }
    // The values follow the order of the fields in Ring, so a field added in the middle of the
    // struct must be added here too.
    Ring ring{m_world.newId(), call.me, callee, call.text("type"), "ringing", QDateTime::currentDateTimeUtc(), {}, {}, 0, false};
    // The timers hold the id and look the ring up when they fire, as this local one is gone by
    // then. The handle is set before the ring is copied into m_rings, or the stored copy couldn't
    // cancel its timeout.
    ring.timeout = m_world.deadlines.after(65s, [this, id = ring.id] { finish(m_rings.at(id), "missed"); });
    // From here on a caller's cancellation counts as missed: hanging up after 30 s leaves
    // "cancelled", after 60 s "missed". This timer isn't cancelled, but the flag matters only to a
    // call that ends as cancelled.
    m_world.deadlines.after(58s, [this, id = ring.id] { m_rings.at(id).hasRungOut = true; });
    m_rings[ring.id] = ring;
    m_world.hub.toUser(callee, "call.incoming", {{"call", record(ring)}});
    const User &caller = m_world.user(call.me);
    m_world.pushes->send({callee, {{"type", "call"}, {"recipient_id", QString::number(callee)},
        {"call_id", QString::number(ring.id)}, {"call_type", ring.type}, {"caller_id", QString::number(caller.id)},
        {"caller_name", caller.name}, {"room_id", QString("room-%1").arg(ring.id)},
        {"avatar_url", caller.avatar.isEmpty() ? QString() : m_world.address("/media/" + caller.avatar)}}});
    // Called once the ring is stored, because decline and isRinging look it up with at(), which
    // throws for an unknown id.
    if (onRinging)
        onRinging(ring.id, ring.caller, callee);
    return room(ring, call.me);
}

Answer Calls::accept(const Call &call)
{
    Ring &ring = find(call);
    // The same device may repeat its request and gets the room again, with no second round of
    // events. Another device of the callee falls through to the 409.
    if (ring.status == u"accepted" && call.me == ring.callee && call.device == ring.acceptedBy)
        return room(ring, call.me);                     // the first answer was lost
    if (ring.status != u"ringing" || call.me != ring.callee)
        throw Refusal(409, "There is nothing to accept");
    // Otherwise the timeout would still reach finish, and a call accepted after 20 s would be
    // ended at 65 s.
    m_world.deadlines.cancel(ring.timeout);
    ring.status = "accepted";
    ring.acceptedBy = call.device;
    ring.acceptedAt = QDateTime::currentDateTimeUtc();
    tell(ring, ring.caller, "accepted");
    tell(ring, ring.callee, "accepted_elsewhere");
    push(ring, "accepted_elsewhere");
    return room(ring, call.me);
}

// Who is being called isn't in the call yet.
bool Calls::isIn(const Ring &ring, Id user) const
{
    // A finished call counts for nobody, which lets start and addMessage walk all of m_rings
    // although old calls stay in it.
    const bool isAccepted = ring.status == u"accepted";
    return (isAccepted && user == ring.callee) || ((isAccepted || ring.status == u"ringing") && user == ring.caller);
}

// Only a ringing or accepted call can be finished, so a late timer or a second request does
// nothing. The given status applies to a ringing call; an accepted one becomes "ended".
void Calls::finish(Ring &ring, const QString &status)
{
    const bool isRinging = ring.status == u"ringing";
    if (!isRinging && ring.status != u"accepted")
        return;
    m_world.deadlines.cancel(ring.timeout);
    ring.status = isRinging ? status : "ended";
    tell(ring, ring.caller, ring.status);
    tell(ring, ring.callee, ring.status);
    // Only the end of the ringing is pushed; the end of a conversation goes through the hub alone.
    if (isRinging)
        push(ring, ring.status);
    // Comes after the new status is set, since the message is derived from it.
    addMessage(ring);
}

Message Calls::trace(Id caller, const QString &type, const QString &status, qint64 seconds)
{
    Message message;
    message.user = caller;
    message.type = "call";
    message.text = type == u"video" ? "📹 Видеозвонок" : "📞 Звонок";       // for the chat list
    message.meta = {{"kind", "call"}, {"call_type", type}, {"call_duration", seconds}, {"call_initiator_id", caller}, {"call_status", status}};
    return message;
}

void Calls::addMessage(const Ring &ring)
{
    // Counts from the acceptance, not from the first ring: accepted at 12:00:10 and ended at
    // 12:01:40 gives 90. A call never accepted gives 0.
    const qint64 seconds = ring.acceptedAt.isValid() ? ring.acceptedAt.secsTo(QDateTime::currentDateTimeUtc()) : 0;
    const bool isMissed = ring.status == u"cancelled" && ring.hasRungOut;
    // Declined while the callee is in another call means busy. This ring already has its final
    // status, so it can't count as that other call.
    const bool isBusy = ring.status == u"declined"
        && std::any_of(m_rings.begin(), m_rings.end(), [&](const auto &entry) { return isIn(entry.second, ring.callee); });
    // A call that timed out already has the status "missed" and passes through unchanged, as does
    // a plain "declined" or "cancelled".
    const QString status = ring.status == u"ended" ? "completed" : isMissed ? "missed" : isBusy ? "busy" : ring.status;
    Message message = trace(ring.caller, ring.type, status, seconds);
    if (ring.status == u"ended")
        message.reads[ring.callee] = m_world.deadlines.time();          // who has talked knows of it
    m_world.messages->add(m_world.chatList->personal(ring.caller, ring.callee), message, {ring.caller});
}

void Calls::tell(const Ring &ring, Id user, const QString &status)
{
    m_world.hub.toUser(user, "call.status", {{"call_id", ring.id}, {"status", status}});
}

void Calls::push(const Ring &ring, const QString &status)
{
    m_world.pushes->send({ring.callee, {{"type", "call_status"}, {"recipient_id", QString::number(ring.callee)},
                                        {"call_id", QString::number(ring.id)}, {"status", status}}});
}

QJsonObject Calls::record(const Ring &ring, Id viewer) const
{
    return {{"id", ring.id}, {"room_id", QString("room-%1").arg(ring.id)}, {"type", ring.type}, {"status", ring.status},
            {"caller", userRecord(m_world, m_world.user(ring.caller), viewer)},
            {"callee", userRecord(m_world, m_world.user(ring.callee), viewer)}, {"created_at", timeText(ring.at)}};
}

QJsonObject Calls::room(const Ring &ring, Id user) const
{
    // The room name must be the same one that record and the push in start give out, as the token
    // is made for it.
    return {{"call", record(ring, user)}, {"token", roomToken(m_mediaSecret, QString("room-%1").arg(ring.id), QString::number(user))},
            {"server_url", m_mediaAddress.isEmpty() ? m_world.address("/room").replace("http", "ws") : m_mediaAddress}};
}

}
