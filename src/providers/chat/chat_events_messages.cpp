// What the socket tells of messages.

#include "chat_events.h"
#include "chat_parts.h"
#include "chat_provider.h"
#include "models/message_meta.h"
#include "providers/chat/list/read_marks.h"
#include "services/sync/event_applier.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

namespace {

QList<qint64> requiredIds(const QJsonValue &value)
{
    QList<qint64> ids;
    for (const QJsonValue &id : value.toArray())
        ids.append(json::requiredInt({{"id"_L1, id}}, "id"));
    return ids;
}

QList<qint64> readableIds(const QJsonValue &value)
{
    QList<qint64> ids;
    for (const QJsonValue &id : value.toArray()) {
        if (const auto number = json::looseInt(id))
            ids.append(*number);
    }
    return ids;
}

// Ids below 1 are those of messages that this device has yet to send: the service has no say in them.
qint64 requiredMessageId(const QJsonValue &value)
{
    const qint64 id = json::requiredInt({{"id"_L1, value}}, "id");
    if (id < 1)
        throw JsonError(u"%1 is no message of the service"_s.arg(id));
    return id;
}

// The operation's key may stand beside the message: it belongs to its meta.
QJsonObject withOperationKey(QJsonObject message, const QJsonValue &clientOpId)
{
    const QJsonValue meta = message["meta"_L1];
    if (clientOpId.isNull() || clientOpId.isUndefined() || !(meta.isObject() || meta.isNull() || meta.isUndefined()))
        return message;
    QJsonObject known = meta.toObject();
    if (!known.contains("client_op_id"_L1)) {
        known.insert("client_op_id"_L1, clientOpId);
        message.insert("meta"_L1, known);
    }
    return message;
}

} // namespace

void ChatEvents::installMessages(WebSocketService &socket)
{
    socket.on("message.sent", &m_parts.provider, [this](const SocketEvent &event) {
        const QJsonObject inner = json::object(event.data["message"_L1]).value_or(QJsonObject());
        const QJsonObject message = event.data.contains("message"_L1) ? inner : event.data;
        if (message["id"_L1].isNull() || message["id"_L1].isUndefined())
            return;
        DebugLogService::ws("message.sent: msgId="_L1 + message["id"_L1].toVariant().toString());
        const auto chatId = json::looseInt(message["chat_id"_L1]);
        const auto seq = json::looseInt(event.data["seq"_L1]);
        if (chatId && seq && m_parts.services.applier.isCleared(*chatId, *seq))     // it was late
            return;
        const QJsonValue autoRead = event.data["auto_read_by_user_ids"_L1];
        const QList<qint64> readers = readableIds(autoRead.isArray() ? autoRead : message["auto_read_by_user_ids"_L1]);
        const Message sent = Message::fromJson(withOperationKey(message, event.data["client_op_id"_L1]));
        if (event.channelChatId())
            m_messages.noteToldToMembers(sent);
        m_messages.handleNewMessage(sent, QSet<qint64>(readers.begin(), readers.end()));
    });
    socket.on("message.status", &m_parts.provider, [this](const SocketEvent &event) {
        const QJsonValue id = json::firstOf(event.data, {"message_id", "id"});
        const QString status = json::text(event.data["status"_L1]);
        if (!id.isNull() && !id.isUndefined() && !status.isNull())
            m_messages.handleStatusChanged(requiredMessageId(id), messageStatusOf(status));
    });
    socket.on("message.edited", &m_parts.provider, [this](const SocketEvent &event) {
        const QJsonObject edited = message_meta::withKnown(event.data["message"_L1].toObject());
        if (!edited["chat_id"_L1].isNull() && edited.contains("chat_id"_L1))
            m_messages.handleMessageEdited(json::requiredInt(edited, "chat_id"), requiredMessageId(edited["id"_L1]), edited);
    });
    for (const bool isForAll : {true, false}) {
        socket.on(isForAll ? "message.deleted" : "message.deleted_for_me", &m_parts.provider, [this, isForAll](const SocketEvent &event) {
            m_messages.handleMessageDeleted(event.channelChatId(), requiredMessageId(event.data["message_id"_L1]), isForAll);
        });
    }
    socket.on("message.read", &m_parts.provider, [this](const SocketEvent &event) {
        const auto named = json::looseInt(event.data["chat_id"_L1]);
        const auto chatId = event.data["chat_id"_L1].isUndefined() ? event.channelChatId() : named;
        const auto readerId = json::looseInt(event.data["user_id"_L1]);
        if (chatId && readerId)
            m_messages.handleMessagesRead(*chatId, *readerId, requiredIds(event.data["message_ids"_L1]));
    });
    socket.on("chat.read", &m_parts.provider, [this](const SocketEvent &event) {
        const auto chatId = json::looseInt(event.data["chat_id"_L1]);
        if (!chatId) {
            qWarning() << "WebSocket chat.read: missing chat_id in" << event.data.keys();
            return;
        }
        ReadMarks::unreadLog(u"WS chat.read chat=%1 upTo=%2 device=%3"_s.arg(*chatId)
                                 .arg(json::looseInt(event.data["up_to_message_id"_L1]).value_or(0))
                                 .arg(event.data["device_id"_L1].toVariant().toString()));
        m_messages.handleChatReadOnOtherDevice(*chatId, json::looseInt(event.data["up_to_message_id"_L1]));
    });
    socket.on("chat.reaction.seen", &m_parts.provider, [this](const SocketEvent &event) {
        m_messages.handleReactionsSeenOnOtherDevice(json::requiredInt(event.data, "chat_id"), readableIds(event.data["message_ids"_L1]));
    });
}
