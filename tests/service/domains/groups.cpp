#include "groups.h"

#include "chats.h"
#include "files.h"
#include "joining.h"
#include "messages.h"
#include "service/world/records.h"

namespace standin {

namespace {

QList<Id> idsOf(const QJsonValue &list)
{
    QList<Id> ids;
    for (const QJsonValue id : list.toArray())
        ids << id.toInteger();
    return ids;
}

}

Groups::Groups(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("POST", "/chats/group", [this](const Call &call) {
        if (call.text("name").trimmed().isEmpty())
            throw Refusal::field("name", "The name field is required.");
        return chatRecord(m_world, create(call.text("name"), call.me, idsOf(call.body["user_ids"])), call.me);
    });
    router.add("PUT", "/chats/{chat}/group", [this](const Call &call) { return change(call); });
    router.add("POST", "/chats/{chat}/group/avatar", [this](const Call &call) {
        Chat &chat = managed(call);
        chat.avatar = m_world.files->add(Form(call.request).file("avatar"), "avatars").path;
        m_world.journal.add(chat, "chat_avatar_changed", {{"avatar", chat.avatar}}, call.cause());
        update(chat);
        m_world.messages->tell(chat, call.me, "group_avatar_changed");
        return QJsonObject{{"avatar", chat.avatar}};
    });
    router.add("POST", "/chats/{chat}/members", [this](const Call &call) {
        Chat &chat = groupOf(call);
        for (const Id user : idsOf(call.body["user_ids"]))
            add(chat, user, call.me);
        return Answer();
    });
    router.add("DELETE", "/chats/{chat}/members/{user}", [this](const Call &call) {
        Chat &chat = managed(call);
        expel(chat, moderated(call, chat).user, call.me);
        return Answer();
    });
    router.add("POST", "/chats/{chat}/members/{user}/mute", [this](const Call &call) {
        Chat &chat = managed(call);
        Member &member = moderated(call, chat);
        member.isSilenced = !member.isSilenced;
        m_world.hub.toChat(chat, member.isSilenced ? "chat.member.muted" : "chat.member.unmuted",
                           {{"chat_id", chat.id}, {"user_id", member.user}, {"is_muted", member.isSilenced}});
        return Answer();
    });
    router.add("PUT", "/chats/{chat}/members/{user}/history", [this](const Call &call) {
        Chat &chat = managed(call);
        moderated(call, chat).seesHistory = call.body["open"].toBool();
        update(chat);
        return Answer();
    });
    router.add("PUT", "/chats/{chat}/members/{user}/role", [this](const Call &call) {
        Chat &chat = managed(call);
        if (call.me != chat.creator)
            throw Refusal(403, "Only the owner names administrators");
        moderated(call, chat).isAdmin = call.text("role") == u"admin";
        update(chat);
        return Answer();
    });
    router.add("POST", "/groups/{chat}/members/{user}/block", [this](const Call &call) {
        Chat &chat = managed(call);
        Member &member = moderated(call, chat);
        member.isBlocked = call.body["block"].toBool();
        if (member.isBlocked) {
            m_world.hub.toMember(chat, member.user, "chat.member.removed", {{"chat_id", chat.id}, {"user_id", member.user}});
            m_world.hub.endSubscription(member.user, "private-chat." + QString::number(chat.id));
        }
        update(chat);
        return Answer();
    });
    router.add("POST", "/chats/{chat}/leave", [this](const Call &call) {
        leave(groupOf(call), call.me);
        return Answer();
    });
}

Chat &Groups::groupOf(const Call &call)
{
    Chat &chat = m_world.chatOf(call);
    if (!chat.isGroup())
        throw Refusal(403, "This is no group");
    return chat;
}

Chat &Groups::managed(const Call &call)
{
    Chat &chat = m_world.chatOf(call);
    if (!chat.isManagedBy(call.me))
        throw Refusal(403, "Only administrators may do this");
    return chat;
}

Member &Groups::moderated(const Call &call, Chat &chat)
{
    Member *member = chat.member(call.id("user"));
    if (!member)
        throw Refusal(404, "Not a member of this group");
    if (member->user == chat.creator || member->user == call.me)
        throw Refusal(403, "Nobody moderates the owner or themselves");
    return *member;
}

Chat &Groups::create(const QString &name, Id creator, const QList<Id> &others)
{
    Chat &chat = m_world.chatList->add("group", name, creator);
    chat.zid = QString::number(700000 + chat.id);
    m_world.chatList->join(chat, creator).isAdmin = true;
    for (const Id user : others)
        m_world.chatList->join(chat, m_world.user(user).id);
    m_world.messages->tell(chat, creator, "group_created");
    return chat;
}

Answer Groups::change(const Call &call)
{
    Chat &chat = managed(call);
    if (call.body.contains("description"))
        chat.description = call.text("description");
    if (call.body.contains("is_public"))
        chat.isPublic = call.body["is_public"].toBool();
    const bool isRenamed = call.body.contains("name") && call.text("name") != chat.name;
    if (isRenamed)
        chat.name = call.text("name");
    m_world.journal.add(chat, isRenamed ? "chat_renamed" : "chat_settings_changed", {{"name", chat.name}}, call.cause());
    update(chat);
    if (isRenamed)
        m_world.messages->tell(chat, call.me, "group_name_changed", chat.name);
    return chatRecord(m_world, chat, call.me);
}

// Who comes back may write no more than before, and what they had cleared stays hidden from them.
void Groups::letIn(Chat &chat, Id user)
{
    const Member before = m_left.take({chat.id, user});
    Member &member = m_world.chatList->join(chat, user);
    member.isSilenced = before.isSilenced;
    member.clearedUpTo = before.clearedUpTo;
    m_world.joining->forget(chat.id, user);
}

void Groups::letOut(Chat &chat, Id user)
{
    m_left.insert({chat.id, user}, *chat.member(user));
    chat.members.erase(user);
}

void Groups::add(Chat &chat, Id user, Id by)
{
    const QString name = m_world.user(user).name;
    if (chat.member(user))
        return;
    letIn(chat, user);
    m_world.journal.add(chat, "chat_member_added", {{"user_id", user}}, {by});
    m_world.messages->tell(chat, by, "member_added", name);
    m_world.hub.toChat(chat, "chat.member.joined", {{"chat_id", chat.id}, {"user_id", user}});
}

void Groups::join(Chat &chat, Id user)
{
    if (chat.member(user))
        return;
    letIn(chat, user);
    m_world.journal.add(chat, "chat_member_added", {{"user_id", user}}, {user});
    m_world.messages->tell(chat, user, "member_joined");
    m_world.hub.toChat(chat, "chat.member.joined", {{"chat_id", chat.id}, {"user_id", user}});
}

void Groups::leave(Chat &chat, Id user)
{
    m_world.journal.add(chat, "chat_member_left", {{"user_id", user}}, {user});
    letOut(chat, user);
    m_world.messages->tell(chat, user, "member_left");
    m_world.hub.toChat(chat, "chat.member.left", {{"chat_id", chat.id}, {"user_id", user}});     // to the user's other devices, too
    m_world.hub.endSubscription(user, "private-chat." + QString::number(chat.id));
    if (chat.members.empty())
        return m_world.chatList->erase(chat);
    if (user != chat.creator)
        return;
    const auto place = [](const Member &member) { return std::tuple(member.isBlocked, !member.isAdmin, member.joinedAfter); };
    const auto isBefore = [&](const auto &one, const auto &other) { return place(one.second) < place(other.second); };
    chat.creator = std::min_element(chat.members.begin(), chat.members.end(), isBefore)->first;
    update(chat);
}

void Groups::expel(Chat &chat, Id user, Id by)
{
    m_world.journal.add(chat, "chat_member_removed", {{"user_id", user}}, {by});
    m_world.hub.toChat(chat, "chat.member.removed", {{"chat_id", chat.id}, {"user_id", user}});
    m_world.hub.endSubscription(user, "private-chat." + QString::number(chat.id));
    letOut(chat, user);
    m_world.messages->tell(chat, by, "member_removed", m_world.user(user).name);
}

}
