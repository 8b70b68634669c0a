#include "contact_hooks.h"

#include "chat_rooms.h"
#include "services/chat/contact_events.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

// The first of the keys, else the id of the person under `record`.
QJsonValue person(const QJsonObject &data, std::initializer_list<const char *> keys, const char *record)
{
    const QJsonValue id = json::firstOf(data, keys);
    return id.isUndefined() ? json::firstOf(data[QLatin1String(record)].toObject(), {"id"}) : id;
}

qint64 number(const QJsonValue &value)
{
    return json::requiredInt({{"id"_L1, value}}, "id");
}

} // namespace

void ContactHooks::install(WebSocketService &socket)
{
    socket.on("contact.request", [this](const SocketEvent &event) { handleRequest(event.data); });
    socket.on("contact.accepted", [this](const SocketEvent &event) { handleAccepted(event.data); });
    socket.on("contact.removed", [this](const SocketEvent &event) { handleRemoved(event.data); });
    socket.on("contact.blocked", [this](const SocketEvent &event) {
        handleBlocked(json::requiredStrictInt(event.data, "user_id"));
    });
}

void ContactHooks::handleRequest(const QJsonObject &data)
{
    DebugLogService::chat(u"Contact request received"_s);
    const QJsonValue requestId = json::firstOf(data, {"request_id", "id"});
    const QJsonValue userId = person(data, {"from_user_id", "user_id"}, "from_user");
    if (!requestId.isUndefined() && !userId.isUndefined())
        m_rooms.people.noteContactRequest(number(userId), number(requestId));
    tell(m_rooms.services.neighbours.playContactRequestSound);
    inBackground(m_rooms.list.loadChats());
}

void ContactHooks::handleAccepted(const QJsonObject &data)
{
    DebugLogService::chat(u"Contact accepted"_s);
    const QJsonValue named = person(data, {"user_id", "from_user_id", "userId"}, "user");
    if (!named.isUndefined()) {
        const qint64 userId = number(named);
        m_rooms.people.forgetContactRequest(userId);
        emit m_rooms.services.contactEvents.accepted(userId);
        m_rooms.people.markContactAccepted(userId);
    }
    m_rooms.notify();
    inBackground(m_rooms.list.loadChats());
}

void ContactHooks::handleRemoved(const QJsonObject &data)
{
    const QJsonValue named = person(data, {"user_id", "userId"}, "user");
    if (named.isUndefined())
        return;
    const qint64 userId = number(named);
    emit m_rooms.services.contactEvents.removed(userId);
    bool isChanged = false;
    for (const ChatPtr &chat : m_rooms.list.table().personalChatsWith(userId)) {
        if (chat->contactStatus != u"accepted")
            continue;
        isChanged |= m_rooms.list.patchChat(chat->id, [](Chat chat) {
            chat.contactStatus = u"none"_s;
            return chat;
        });
    }
    if (isChanged)
        m_rooms.notify();
}

void ContactHooks::handleBlocked(qint64 userId)
{
    m_rooms.people.erasePersonalChats(userId);
    m_rooms.notify();
}
