/*
 * Listens to four contact events of the socket and carries them into the noted request ids, the
 * contact signals and the personal chats. The ids are looked for under several keys, except in the
 * blocked event, which must carry user_id itself. A request or an acceptance also reloads the
 * chats in the background, whereas a removal or a block only changes what is listed.
 */
#include "contact_hooks.h"

#include "contact_actions.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "services/chat/contact_events.h"
#include "services/transport/socket_event.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

// The first of the keys, else the id of the person under `record`.
QJsonValue person(const QJsonObject &data, std::initializer_list<const char *> keys, const char *record)
{
    // With the keys of handleRemoved, {"user": {"id": 42}} has neither user_id nor userId, so 42
    // comes from the record. A record that is missing or no object counts as an empty one, and
    // nothing is found there.
    const QJsonValue id = json::firstOf(data, keys);
    return id.isUndefined() ? json::firstOf(data[QLatin1String(record)].toObject(), {"id"}) : id;
}

// Wraps the bare value in an object, because requiredInt reads by key.
qint64 number(const QJsonValue &value)
{
    return json::requiredInt({{"id"_L1, value}}, "id");
}

} // namespace

void ContactHooks::install(WebSocketService &socket)
{
    socket.on("contact.request", &m_parts.provider, [this](const SocketEvent &event) { handleRequest(event.data); });
    socket.on("contact.accepted", &m_parts.provider, [this](const SocketEvent &event) { handleAccepted(event.data); });
    socket.on("contact.removed", &m_parts.provider, [this](const SocketEvent &event) { handleRemoved(event.data); });
    socket.on("contact.blocked", &m_parts.provider, [this](const SocketEvent &event) {
        handleBlocked(json::requiredStrictInt(event.data, "user_id"));
    });
}

void ContactHooks::handleRequest(const QJsonObject &data)
{
    DebugLogService::chat(u"Contact request received"_s);
    const QJsonValue requestId = json::firstOf(data, {"request_id", "id"});
    const QJsonValue userId = person(data, {"from_user_id", "user_id"}, "from_user");
    // Both ids are needed to note the request. The sound and the reload below don't depend on
    // them, so an incomplete event still has its effect.
    if (!requestId.isUndefined() && !userId.isUndefined())
        m_parts.contacts.noteContactRequest(number(userId), number(requestId));
    emit m_parts.notices.contactRequestSoundDue();
    inBackground(m_parts.chatLoader.loadChats());
}

void ContactHooks::handleAccepted(const QJsonObject &data)
{
    DebugLogService::chat(u"Contact accepted"_s);
    const QJsonValue named = person(data, {"user_id", "from_user_id", "userId"}, "user");
    if (!named.isUndefined()) {
        const qint64 userId = number(named);
        m_parts.contacts.forgetContactRequest(userId);
        // ContactProvider answers this signal by loading its contacts anew.
        emit m_parts.services.contactEvents.accepted(userId);
        m_parts.contacts.markContactAccepted(userId);
    }
    m_parts.notify();
    inBackground(m_parts.chatLoader.loadChats());
}

void ContactHooks::handleRemoved(const QJsonObject &data)
{
    const QJsonValue named = person(data, {"user_id", "userId"}, "user");
    // Without a user there is no chat to look for, and no reload is started either.
    if (named.isUndefined())
        return;
    const qint64 userId = number(named);
    emit m_parts.services.contactEvents.removed(userId);
    bool isChanged = false;
    for (const ChatPtr &chat : m_parts.list.table().personalChatsWith(userId)) {
        // Only an accepted contact can end here; a chat with another status keeps it. Of two chats
        // with "accepted" and "none", just the first is patched.
        if (chat->contactStatus != u"accepted")
            continue;
        // The |= evaluates its right side each time, so later chats are patched even when
        // isChanged is already true.
        isChanged |= m_parts.list.patchChat(chat->id, [](Chat chat) {
            chat.contactStatus = u"none"_s;
            return chat;
        });
    }
    if (isChanged)
        m_parts.notify();
}

void ContactHooks::handleBlocked(qint64 userId)
{
    m_parts.list.markBlocked(userId);
    m_parts.notify();
}
