/*
 * Finds users and chats by number, name or handle. The lookups walk m_world.users and
 * m_world.chats and build their answers for the caller, changing nothing. resolve() tries users
 * first and then hands over to resolveGroup(), which also serves a route of its own and ends in
 * the 404 of both, so a user wins over a chat with the same handle.
 */
#include "people.h"

#include "contacts.h"
#include "joining.h"
#include "service/world/records.h"

namespace standin {

People::People(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/users/search", [this](const Call &call) { return search(call); });
    router.add("GET", "/users/{user}", [this](const Call &call) {
        return userRecord(m_world, m_world.user(call.id("user")), call.me);
    });
    router.add("POST", "/users/{user}/report", [this](const Call &call) {
        m_world.user(call.id("user"));
        return Answer();
    });
    router.add("GET", "/resolve/{handle}", [this](const Call &call) { return resolve(call); });
    router.add("GET", "/groups/resolve/{handle}", [this](const Call &call) { return resolveGroup(call); });
}

Answer People::search(const Call &call) const
{
    const QString zid = call.query("zid"), phone = call.query("phone"), text = call.query("q").trimmed();
    QJsonArray found;
    for (const auto &[id, user] : m_world.users) {
        // An exact zid or phone finds anybody who is not deleted, even the caller or somebody who
        // is not searchable; text finds only searchable others.
        const bool isNumber = (!zid.isEmpty() && user.zid == zid) || (!phone.isEmpty() && user.phone == phone);
        const bool isText = !text.isEmpty() && id != call.me && user.isSearchable
            && (user.name.contains(text, Qt::CaseInsensitive) || user.username.contains(text, Qt::CaseInsensitive) || user.zid == text);
        if (!user.isDeleted && (isNumber || isText))
            found << userRecord(m_world, user, call.me);
    }
    for (const auto &[id, chat] : m_world.chats) {
        if (!text.isEmpty() && chat.isGroup() && chat.isPublic && chat.name.contains(text, Qt::CaseInsensitive))
            found << QJsonObject{{"id", id}, {"type", "group"}, {"name", chat.name}, {"zid", chat.zid},
                                 {"avatar", chat.avatar}, {"members_count", qint64(chat.members.size())}};
    }
    return found;
}

QJsonObject People::resolve(const Call &call) const
{
    const QString handle = call.steps["handle"];
    for (const auto &[id, user] : m_world.users) {
        // The zid has to match exactly, the username in any case of letters.
        if (user.isDeleted || (user.zid != handle && user.username.compare(handle, Qt::CaseInsensitive) != 0))
            continue;
        QJsonObject card{{"type", "user"}, {"id", id}, {"name", user.name}, {"zid", user.zid}, {"avatar", user.avatar},
                         {"has_chat", false}, {"is_contact", m_world.contacts->areContacts(call.me, id)}};
        for (const auto &[number, chat] : m_world.chats) {
            // Only a personal chat that the caller is in counts; without one, has_chat stays false
            // and chat_id is absent.
            if (chat.isPersonal() && chat.member(call.me) && chat.companion(call.me) == id) {
                card["has_chat"] = true;
                card["chat_id"] = number;
            }
        }
        return card;
    }
    return resolveGroup(call);
}

QJsonObject People::resolveGroup(const Call &call) const
{
    for (const auto &[id, chat] : m_world.chats) {
        // The first check keeps chats without a zid from matching an empty handle. Neither the
        // type nor isPublic is asked about, so private chats are found too, and is_public tells
        // the caller which it is.
        if (!chat.zid.isEmpty() && chat.zid == call.steps["handle"])
            return {{"type", chat.type}, {"id", id}, {"name", chat.name}, {"zid", chat.zid}, {"avatar", chat.avatar},
                    {"is_public", chat.isPublic}, {"is_member", chat.member(call.me) != nullptr},
                    {"has_pending_request", m_world.joining->hasAsked(id, call.me)},
                    {"members_count", qint64(chat.members.size())}};
    }
    throw Refusal(404, "Nobody has this handle");
}

}
