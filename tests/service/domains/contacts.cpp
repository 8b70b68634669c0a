/*
 * Keeps the links between people and answers the requests that make, accept and drop them, along
 * with blocks and nicknames. Two people share a single link under their ordered pair, whichever of
 * them asked; its from field gives the direction, and isAccepted turns the request into a contact.
 * ask() makes a link, accept() settles it, and remove() or a rejection erases it. Blocks and
 * nicknames are one-sided and lie apart from the links, so blocking somebody ends no contact.
 */
#include "contacts.h"

#include "service/world/records.h"

namespace standin {

Contacts::Contacts(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/contacts", [this](const Call &call) { return people(of(call.me), call.me); });
    router.add("POST", "/contacts", [this](const Call &call) {
        ask(call.me, call.body["user_id"].toInteger());
        return Answer();
    });
    router.add("DELETE", "/contacts/{user}", [this](const Call &call) {
        remove(call.me, call.id("user"));
        return Answer();
    });
    router.add("GET", "/contact-requests/incoming", [this](const Call &call) {
        QJsonArray list;
        for (const auto &[who, link] : m_links) {
            // relation() looks at the link between the caller and the asker, which need not be
            // this one. If 2 has asked both 1 and 3, then for caller 1 the link 2-3 also passes
            // the first test, and only the check of the pair keeps it out.
            if (relation(call.me, link.from) == u"pending_in" && (who.first == call.me || who.second == call.me))
                list << QJsonObject{{"id", link.request}, {"from_user_id", link.from},
                                    {"from_user", userRecord(m_world, m_world.user(link.from), call.me)}};
        }
        return list;
    });
    router.add("POST", "/contact-requests/{request}/accept", [this](const Call &call) {
        accept(call.me, asker(call));
        return Answer();
    });
    router.add("POST", "/contact-requests/{request}/reject", [this](const Call &call) {
        // The link is erased without an event, so the asker isn't told and may ask again.
        m_links.erase(pair(call.me, asker(call)));
        return Answer();
    });
    router.add("GET", "/contacts/blocked", [this](const Call &call) {
        return people(m_blocked.value(call.me).values(), call.me);
    });
    router.add("POST", "/contacts/{user}/block", [this](const Call &call) {
        setBlocked(call.me, call.id("user"), true);
        return Answer();
    });
    router.add("POST", "/contacts/{user}/unblock", [this](const Call &call) {
        setBlocked(call.me, call.id("user"), false);
        return Answer();
    });
    router.add("POST", "/contacts/sync", [this](const Call &call) {
        QList<Id> matched;
        for (const auto &[id, user] : m_world.users) {
            // Numbers are compared as exact strings, so another spelling of the same number
            // doesn't match. People without a phone are skipped, or an empty entry in the request
            // would match them.
            if (id != call.me && !user.phone.isEmpty() && call.body["phones"].toArray().contains(user.phone))
                matched << id;
        }
        return QJsonObject{{"matched_users", people(matched, call.me)}};
    });
    router.add("GET", "/contacts/nicknames", [this](const Call &call) {
        QJsonObject names;
        for (const auto &[id, name] : m_nicknames[call.me])
            names[QString::number(id)] = name;
        return names;
    });
    router.add("PUT", "/contacts/{user}/nickname", [this](const Call &call) {
        m_nicknames[call.me][m_world.user(call.id("user")).id] = call.text("nickname");
        return Answer();
    });
    router.add("DELETE", "/contacts/{user}/nickname", [this](const Call &call) {
        m_nicknames[call.me].erase(call.id("user"));
        return Answer();
    });
}

// The answer depends on the side that looks. When 7 has asked 3, relation(7, 3) is "pending_out"
// and relation(3, 7) is "pending_in". Oneself counts as accepted without a link.
QString Contacts::relation(Id viewer, Id other) const
{
    if (viewer == other)
        return "accepted";
    const auto found = m_links.find(pair(viewer, other));
    if (found == m_links.end())
        return "none";
    return found->second.isAccepted ? "accepted" : found->second.from == viewer ? "pending_out" : "pending_in";
}

QList<Id> Contacts::of(Id user) const
{
    QList<Id> found;
    for (const auto &[who, link] : m_links) {
        // The pair is ordered by id, so the user may be at either end, and the other end is the
        // contact.
        if (link.isAccepted && (who.first == user || who.second == user))
            found << (who.first == user ? who.second : who.first);
    }
    return found;
}

QJsonArray Contacts::people(const QList<Id> &ids, Id viewer) const
{
    QJsonArray list;
    // at() throws for an id that has no user, so the ids given here must belong to known people.
    for (const Id id : ids)
        list << userRecord(m_world, m_world.users.at(id), viewer);
    return list;
}

// Finds who sent the request named in the call. It must be pending and addressed to the caller, so
// one's own request, a stranger's or one accepted earlier gives 404.
Id Contacts::asker(const Call &call) const
{
    for (const auto &[who, link] : m_links) {
        if (link.request == call.id("request") && !link.isAccepted && link.from != call.me
            && (who.first == call.me || who.second == call.me))
            return link.from;
    }
    throw Refusal(404, "Request not found");
}

Id Contacts::ask(Id user, Id other)
{
    m_world.user(other);
    if (user == other || hasBlocked(other, user))
        throw Refusal(403, "This person takes no requests from you");
    // Two requests that cross make a contact at once, with no second request.
    if (relation(user, other) == u"pending_in") {
        accept(user, other);
        return 0;
    }
    // An existing link is kept, so asking again returns the first request's id and sends no second
    // event. An id is drawn from the world even then.
    const auto [entry, isNew] = m_links.try_emplace(pair(user, other), Link{m_world.newId(), user, false});
    if (isNew)
        m_world.hub.toUser(other, "contact.request", {{"request_id", entry->second.request}, {"from_user_id", user}});
    return entry->second.request;
}

void Contacts::accept(Id user, Id other)
{
    // Makes the link when there is none, so two people can become contacts without a request; its
    // request id then stays 0.
    Link &link = m_links[pair(user, other)];
    // The old value is what counts: a second acceptance finds true and tells nobody again.
    if (std::exchange(link.isAccepted, true))
        return;
    m_world.hub.toUser(user, "contact.accepted", {{"user_id", other}});
    m_world.hub.toUser(other, "contact.accepted", {{"user_id", user}});
}

// Drops a pending request as well as a contact, and both sides get the same event. Without a link
// nothing is sent.
void Contacts::remove(Id user, Id other)
{
    if (m_links.erase(pair(user, other)) == 0)
        return;
    m_world.hub.toUser(user, "contact.removed", {{"user_id", other}});
    m_world.hub.toUser(other, "contact.removed", {{"user_id", user}});
}

// Only the one who blocks is told, and unblocking sends no event. The block takes effect in ask(),
// which refuses requests from the blocked person.
void Contacts::setBlocked(Id user, Id other, bool isBlocked)
{
    m_world.user(other);
    if (!isBlocked) {
        m_blocked[user].remove(other);
        return;
    }
    m_blocked[user] << other;
    m_world.hub.toUser(user, "contact.blocked", {{"user_id", other}});
}

}
