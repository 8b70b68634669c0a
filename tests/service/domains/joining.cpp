#include "joining.h"

#include "groups.h"
#include "service/world/records.h"

namespace standin {

static void refuseBlocked(const Chat &chat, Id user)
{
    if (const Member *member = chat.member(user); member && member->isBlocked)
        throw Refusal(403, "You are blocked in this group");
}

Joining::Joining(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/groups/{chat}/join", [this](const Call &call) {
        Chat &chat = m_world.chat(call.id("chat"));
        refuseBlocked(chat, call.me);
        if (!chat.isPublic)
            throw Refusal(403, "Это закрытая группа");
        m_world.groups->join(chat, call.me);
        return chatRecord(m_world, chat, call.me);
    });
    router.add("POST", "/groups/{chat}/request-join", [this](const Call &call) {
        ask(m_world.chat(call.id("chat")), call.me);
        return QJsonObject{{"status", "pending"}};
    });
    router.add("GET", "/groups/{chat}/join-requests", [this](const Call &call) {
        QJsonArray list;
        const Id chat = m_world.groups->managed(call).id;
        for (const Wish &wish : m_wishes) {
            if (wish.chat == chat)
                list << QJsonObject{{"id", wish.id}, {"user", userRecord(m_world, m_world.user(wish.user), call.me)},
                                    {"created_at", timeText(wish.at)}};
        }
        return list;
    });
    router.add("POST", "/groups/{chat}/join-requests/{request}", [this](const Call &call) {
        decide(call);
        return Answer();
    });
}

bool Joining::hasAsked(Id chat, Id user) const
{
    return std::any_of(m_wishes.begin(), m_wishes.end(), [&](auto &wish) { return wish.chat == chat && wish.user == user; });
}

int Joining::pending(Id chat) const
{
    return std::count_if(m_wishes.begin(), m_wishes.end(), [&](auto &wish) { return wish.chat == chat; });
}

void Joining::ask(Chat &chat, Id user)
{
    refuseBlocked(chat, user);
    if (chat.isPublic)
        throw Refusal(403, "Это открытая группа");
    if (chat.member(user) || hasAsked(chat.id, user))
        throw Refusal(422, "Вы уже отправили заявку");
    m_wishes << Wish{m_world.newId(), chat.id, user, QDateTime::currentDateTimeUtc()};
    for (const auto &[id, member] : chat.members) {
        if (chat.isManagedBy(id))
            m_world.hub.toMember(chat, id, "group.join_request", {{"chat_id", chat.id}, {"user_id", user}});
    }
}

void Joining::forget(Id chat, Id user)
{
    m_wishes.removeIf([=](const Wish &wish) { return wish.chat == chat && wish.user == user; });
}

void Joining::decide(const Call &call)
{
    Chat &chat = m_world.groups->managed(call);
    const Id id = call.id("request");
    const auto wish = std::find_if(m_wishes.begin(), m_wishes.end(), [&](auto &w) { return w.id == id && w.chat == chat.id; });
    if (wish == m_wishes.end())
        throw Refusal(404, "Request not found");
    const Id user = wish->user;
    m_wishes.erase(wish);
    if (call.text("action") != u"approve")
        return m_world.hub.toUser(user, "group.join_rejected", {{"chat_id", chat.id}, {"chat_name", chat.name}});
    m_world.groups->join(chat, user);
    m_world.hub.toUser(user, "group.join_approved", {{"chat_id", chat.id}, {"chat", chatRecord(m_world, chat, user)}});
}

}
