/*
 * Offers the journal to clients: writes answer with the event they caused, and the sync route
 * replays the events after a given one. Each write goes to the part that owns the matter, such as
 * messages, reads or pins, along with the call's cause. The cause carries the key by which a
 * repeated write finds its first event instead of acting twice.
 */
#include "sync.h"

#include "chats.h"
#include "messages.h"
#include "pins.h"
#include "reactions.h"
#include "reads.h"
#include "service/world/records.h"

namespace standin {

namespace {

Answer told(const Event &event)
{
    return QJsonObject{{"event", event.json()}};
}

}

Sync::Sync(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.add("GET", "/v2/capabilities", [this](const Call &) {
        // One list serves as both supported and enabled, and emptying it switches the whole
        // generation off.
        const QJsonArray names = QJsonArray::fromStringList(m_capabilities);
        return QJsonObject{{"v2_enabled", !m_capabilities.isEmpty()}, {"supported_caps", names}, {"enabled_caps", names},
                           {"min_supported_client_version", "1.0.0"}};
    });
    router.add("GET", "/v2/sync", [this](const Call &call) {
        bool hasMore = false;
        const int limit = call.query("limit").isEmpty() ? 500 : call.query("limit").toInt();
        // Without since_event_id this is 0, which replays from the beginning.
        const QJsonArray events = eventsFor(call.me, call.query("since_event_id").toLongLong(), limit, &hasMore);
        return QJsonObject{{"events", events}, {"has_more", hasMore}};
    });
    router.add("GET", "/v2/chats", [this](const Call &) {
        return QJsonObject{{"server_event_id", m_world.journal.lastId()}};
    });
    addWrites(router);
}

void Sync::addWrites(Router &router)
{
    router.add("POST", "/v2/chats/{chat}/messages", [this](const Call &call) {
        // Must be asked before the write, which may itself put an event under this key. A first
        // write answers 201, a repetition 200.
        const bool isRepeated = m_world.journal.byKey(call.cause());
        Answer answer = told(m_world.messages->write(m_world.messages->draftOf(call)));
        answer.status = isRepeated ? 200 : 201;
        return answer;
    });
    // A repetition must find its event even when the message is gone by now.
    const auto add = [this, &router](const QString &method, const QString &path, auto act) {
        // Copies `act`, because the handler runs long after this method and its locals are gone.
        // `router` is used only while adding.
        router.add(method, path, [this, act](const Call &call) {
            const Event *done = m_world.journal.byKey(call.cause());
            return told(done ? *done : act(call));
        });
    };
    // The actions spell out their return type, as a lambda without it would return a copy of the
    // event.
    add("PATCH", "/v2/messages/{msg}", [this](const Call &call) -> const Event & {
        return m_world.messages->edit(m_world.messageOf(call).id, call.text("text"), call.body["custom_emoji"], call.cause());
    });
    add("DELETE", "/v2/messages/{msg}", [this](const Call &call) -> const Event & {
        return m_world.messages->remove(m_world.messageOf(call).id, call.flag("for_all"), call.cause());
    });
    add("POST", "/v2/messages/{msg}/reactions", [this](const Call &call) -> const Event & {
        // Anything but "remove" adds. Toggle isn't offered, so a client names the outcome it
        // wants.
        const auto wish = call.text("action") == u"remove" ? Reactions::Remove : Reactions::Add;
        return m_world.reactions->react(m_world.messageOf(call).id, call.text("emoji"), wish, call.cause());
    });
    add("POST", "/v2/chats/{chat}/read", [this](const Call &call) -> const Event & {
        // A missing up_to_message_id becomes 0, which read() takes as up to the last message.
        return m_world.reads->read(m_world.chatOf(call), call.body["up_to_message_id"].toInteger(), call.cause());
    });
    add("POST", "/v2/chats/{chat}/clear", [this](const Call &call) -> const Event & {
        return m_world.chatList->clear(m_world.chatOf(call), call.body["for_all"].toBool(), call.cause());
    });
    add("POST", "/v2/messages/{msg}/pin", [this](const Call &call) -> const Event & {
        return m_world.pins->pin(m_world.messageOf(call).id, call.cause());
    });
    add("POST", "/v2/messages/{msg}/unpin", [this](const Call &call) -> const Event & {
        const Message &message = m_world.messageOf(call);
        return m_world.pins->unpin(m_world.chat(message.chat), message.id, call.cause());
    });
}

QJsonArray Sync::eventsFor(Id user, Id since, int limit, bool *hasMore) const
{
    const auto &events = m_world.journal.events();
    QJsonArray list;
    // Uses the id as an offset, which relies on ids that run 1, 2, 3 without gaps: since 3 skips
    // three events and starts at event 4. The clamp turns a negative id into the start and one
    // past the end into an empty list.
    for (auto it = events.begin() + std::clamp<Id>(since, 0, events.size()); it != events.end(); ++it) {
        const auto chat = m_world.chats.find(it->chat);
        const Member *reader = chat == m_world.chats.end() ? nullptr : chat->second.member(user);
        // Being a reader of the event isn't enough: whoever has left the chat or is blocked in it
        // gets none of its events, old ones included.
        if (!it->readers.contains(user) || !reader || reader->isBlocked)
            continue;
        // Checked only when a further event would fit, so exactly `limit` events leave hasMore
        // untouched. The caller must set it to false beforehand.
        if (list.size() == limit) {
            if (hasMore)
                *hasMore = true;
            break;
        }
        list << it->json();
    }
    return list;
}

}
