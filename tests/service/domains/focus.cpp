#include "focus.h"

using namespace std::chrono_literals;

namespace standin {

Focus::Focus(World &world)
    : m_world(world)
{
    world.router.add("POST", "/chats/{chat}/focus", [this](const Call &call) {
        look(call.me, call.device, m_world.chatOf(call).id, call.text("socket_id"));
        return Answer();
    });
    world.router.add("POST", "/chats/unfocus", [this](const Call &call) {
        lookAway(call.me, call.device);
        return Answer();
    });
    world.router.add("POST", "/chats/focus/disconnect", [this](const Call &call) {
        end([&](const Look &look) { return look.user == call.me && look.socket == call.text("socket_id"); });
        return Answer();
    });
    world.router.add("POST", "/chats/{chat}/typing", [this](const Call &call) {
        const QJsonObject who{{"user_id", call.me}, {"user_name", m_world.user(call.me).name}};
        m_world.hub.toChat(m_world.chatOf(call), "user.typing", who);
        return Answer();
    });
    QObject::connect(&world.hub, &Hub::left, [this](const Client &client) {
        end([&](const Look &look) { return look.socket == client.id; });
    });
}

bool Focus::looksAt(Id user, Id chat) const
{
    return std::any_of(m_looks.begin(), m_looks.end(), [&](auto &look) { return look.user == user && look.chat == chat; });
}

void Focus::look(Id user, const QString &device, Id chat, const QString &socket)
{
    end([&](const Look &look) { return look.user == user && look.device == device && look.chat != chat; });
    const auto same = [=](const Look &look) { return look.user == user && look.device == device; };
    const auto known = std::find_if(m_looks.begin(), m_looks.end(), same);
    if (known != m_looks.end()) {
        m_world.deadlines.cancel(known->end);
        m_looks.erase(known);
    }
    m_looks << Look{user, device, chat, socket, m_world.deadlines.after(75s, [=, this] { end(same); })};
    tell(user, chat, true);
}

void Focus::lookAway(Id user, const QString &device)
{
    end([&](const Look &look) { return look.user == user && look.device == device; });
}

void Focus::end(std::function<bool(const Look &)> condition)
{
    QList<Look> ended;
    m_looks.removeIf([&](const Look &look) { return condition(look) && (ended << look, true); });
    for (Look &look : ended) {
        m_world.deadlines.cancel(look.end);
        if (!looksAt(look.user, look.chat))
            tell(look.user, look.chat, false);
    }
}

void Focus::tell(Id user, Id chat, bool isViewing)
{
    const auto found = m_world.chats.find(chat);
    if (found != m_world.chats.end())
        m_world.hub.toChat(found->second, "chat.viewing", {{"user_id", user}, {"viewing", isViewing}});
}

}
