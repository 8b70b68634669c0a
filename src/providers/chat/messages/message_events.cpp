#include "message_events.h"

#include "chat_memory.h"
#include "database/chat_debug_log.h"
#include "database/database_service.h"
#include "message_loader.h"
#include "message_merge.h"
#include "message_store.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/withdrawn_sends.h"
#include "providers/chat/uploads/media_uploads.h"
#include "reaction_state.h"
#include "services/chat/chat_service.h"
#include "services/sync/event_applier.h"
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

MessageEvents::MessageEvents(ChatParts &parts)
    : m_parts(parts),
      m_deliveredAcks("markDelivered", [&parts](qint64 chatId) { return parts.services.chats.markDelivered(chatId); }),
      m_readMarks("markRead", [&parts](qint64 chatId) { return parts.memory.tellRead(chatId); })
{
}

void MessageEvents::install(WebSocketService &socket)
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
        handleNewMessage(Message::fromJson(withOperationKey(message, event.data["client_op_id"_L1])),
                         QSet<qint64>(readers.begin(), readers.end()));
    });
    socket.on("message.status", &m_parts.provider, [this](const SocketEvent &event) {
        const QJsonValue id = json::firstOf(event.data, {"message_id", "id"});
        const QString status = json::text(event.data["status"_L1]);
        if (!id.isNull() && !id.isUndefined() && !status.isNull())
            handleStatusChanged(requiredMessageId(id), messageStatusOf(status));
    });
    socket.on("message.edited", &m_parts.provider, [this](const SocketEvent &event) {
        const QJsonObject edited = event.data["message"_L1].toObject();
        if (!edited["chat_id"_L1].isNull() && edited.contains("chat_id"_L1))
            handleMessageEdited(json::requiredInt(edited, "chat_id"), edited);
    });
    for (const bool isForAll : {true, false}) {
        socket.on(isForAll ? "message.deleted" : "message.deleted_for_me", &m_parts.provider, [this, isForAll](const SocketEvent &event) {
            handleMessageDeleted(event.channelChatId(), requiredMessageId(event.data["message_id"_L1]), isForAll);
        });
    }
    socket.on("message.read", &m_parts.provider, [this](const SocketEvent &event) {
        const auto named = json::looseInt(event.data["chat_id"_L1]);
        const auto chatId = event.data["chat_id"_L1].isUndefined() ? event.channelChatId() : named;
        const auto readerId = json::looseInt(event.data["user_id"_L1]);
        if (chatId && readerId)
            handleMessagesRead(*chatId, *readerId, requiredIds(event.data["message_ids"_L1]));
    });
    socket.on("chat.read", &m_parts.provider, [this](const SocketEvent &event) {
        const auto chatId = json::looseInt(event.data["chat_id"_L1]);
        if (!chatId) {
            qWarning() << "WebSocket chat.read: missing chat_id in" << event.data.keys();
            return;
        }
        m_parts.list.unreadLog(u"WS chat.read chat=%1 upTo=%2 device=%3"_s.arg(*chatId)
                                   .arg(json::looseInt(event.data["up_to_message_id"_L1]).value_or(0))
                                   .arg(event.data["device_id"_L1].toVariant().toString()));
        handleChatReadOnOtherDevice(*chatId, json::looseInt(event.data["up_to_message_id"_L1]));
    });
    socket.on("chat.reaction.seen", &m_parts.provider, [this](const SocketEvent &event) {
        handleReactionsSeenOnOtherDevice(json::requiredInt(event.data, "chat_id"), readableIds(event.data["message_ids"_L1]));
    });
}

bool MessageEvents::isOwn(const Message &message) const
{
    const ChatSession &session = m_parts.session;
    if ((message.userId != 0 && session.isMe(message.userId)) || (message.user && session.isMe(message.user->id)))
        return true;
    const QString opId = message.clientOpId();
    return !opId.isNull() && m_parts.messages.findByClientOpId(message.chatId, opId);
}

void MessageEvents::handleNewMessage(const Message &message, const QSet<qint64> &autoReadByUserIds)
{
    const qint64 chatId = message.chatId;
    m_parts.services.debugLog.add(u"WS NEW msgId=%1 chat=%2 type=%3"_s.arg(message.id).arg(chatId).arg(message.type));
    DebugLogService::chat(u"New message: id=%1, chatId=%2, type=%3"_s.arg(message.id).arg(chatId).arg(message.type));
    const bool isMine = isOwn(message);
    if (message.userId == 0)
        m_parts.list.unreadLog(u"WS msg userId=0 chat=%1 id=%2 own=%3"_s.arg(chatId).arg(message.id)
                                   .arg(isMine ? "true"_L1 : "false"_L1));

    if (m_parts.messages.isRecentlyDeleted(message.id))
        return;
    const auto me = m_parts.session.currentUserId;
    const bool isAutoRead = me && autoReadByUserIds.contains(*me);
    if (!isMine)
        emit m_parts.notices.lookWanted();
    if (m_parts.messages.findLoadedMessage(chatId, message.id)) {
        m_parts.list.updateChatLastMessage(chatId, message);
        if (!isMine)
            countForeignMessage(message, isAutoRead);               // a page may have been quicker
        m_parts.notify();
        return;
    }
    if (isMine && (m_parts.withdrawn.takeBack(message) || replaceOwnTemporary(message)))
        return;

    const Message shown = withKnownReply(message);
    m_parts.messages.addMessageToBothCaches(chatId, shown);
    m_parts.list.updateChatLastMessage(chatId, shown);
    if (shown.replyTo != message.replyTo)
        m_parts.services.database.upsertMessage(message);           // as it came
    m_parts.loader.noteConfirmedId(message.id);
    m_parts.loader.noteLive(chatId);
    m_parts.memory.precacheMessageMedia(shown);
    if (!isMine)
        noteForeignMessage(message, isAutoRead);
    m_parts.notify();
}

Message MessageEvents::withKnownReply(const Message &message) const
{
    Message shown = message;
    if (message.replyToId && !message.replyTo)
        shown.replyTo = m_parts.messages.findLoadedMessage(message.chatId, *message.replyToId);
    return shown;
}

void MessageEvents::noteForeignMessage(const Message &message, bool isAutoRead)
{
    m_parts.presence.noteWritten(message.chatId, message.userId);
    m_deliveredAcks.request(message.chatId);
    const ChatPtr chat = m_parts.list.getChat(message.chatId);
    if (chat && chat->isPersonal() && chat->isBlocked)      // not any more, or nobody could write: another device has ended it
        m_parts.list.askAbout(chat->id);
    const bool isWatched = m_parts.session.isLookingAt(message.chatId);
    if (!isWatched && !isAutoRead && !(chat && chat->isMuted))
        emit m_parts.notices.messageSoundDue();
    countForeignMessage(message, isAutoRead);
}

void MessageEvents::countForeignMessage(const Message &message, bool isAutoRead)
{
    if (m_parts.session.isLookingAt(message.chatId)) {
        m_parts.memory.noteSeen(message.chatId, message.id);
        m_readMarks.request(message.chatId);
    } else if (!isAutoRead && m_parts.list.countUnread(message.chatId, message.id)) {
        const ChatPtr chat = m_parts.list.getChat(message.chatId);
        if (!chat || !chat->isMuted)
            emit m_parts.notices.messageArrived(message);
    }
}

// The message that this device has shown since it was sent becomes the service's, in its place.
bool MessageEvents::replaceOwnTemporary(const Message &echo)
{
    const qint64 chatId = echo.chatId;
    const MessagePtr temporary = m_parts.temps.matchTempForEcho(chatId, echo);
    if (!temporary)
        return false;
    m_parts.actions.onTaken(temporary->id, echo.text, echo.meta);
    m_parts.temps.noteRealId(temporary->id, echo.id);

    Message confirmed = m_parts.uploads.withTaskKnowledge(temporary->id, echo);
    if (!confirmed.replyTo)
        confirmed.replyTo = temporary->replyTo;
    confirmed.meta = message_merge::overlaidMeta(temporary->meta, confirmed.meta);
    m_parts.temps.swapInMemory(chatId, temporary->id, std::make_shared<const Message>(confirmed));
    m_parts.services.database.replaceTempMessage(temporary->id, confirmed);
    m_parts.loader.noteConfirmedId(confirmed.id);
    DebugLogService::v2(u"ws-swap: temp=%1 → real=%2 (chat=%3, via ws-inline)"_s.arg(temporary->id).arg(confirmed.id).arg(chatId));
    m_parts.uploads.noteArrived(temporary->id);
    m_parts.list.updateChatLastMessage(chatId, echo);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();
    return true;
}

void MessageEvents::handleStatusChanged(qint64 messageId, MessageStatus status)
{
    DebugLogService::chat(u"Status changed: msg=%1, status=%2"_s.arg(messageId).arg(nameOf(status)));
    const auto chatId = m_parts.messages.chatOfMessage(messageId);
    m_parts.messages.setStatus(chatId.value_or(0), messageId, status);
    if (m_parts.list.patchChatLastMessageStatus(messageId, status) || chatId)
        m_parts.notify();
}

void MessageEvents::handleMessageEdited(qint64 chatId, const QJsonObject &edited)
{
    const qint64 messageId = requiredMessageId(edited["id"_L1]);
    const QJsonValue text = edited["text"_L1];
    m_parts.fetcher.noteTold(messageId, text.toString());
    const QJsonValue editTime = edited["edited_at"_L1];
    const auto editedAt = editTime.isNull() || editTime.isUndefined() ? std::optional(Clock::current().now()) : json::time(editTime);
    const QJsonObject meta = edited["meta"_L1].toObject();
    const bool hasEmoji = edited.contains("custom_emoji"_L1) || meta.contains("custom_emoji"_L1);
    const QJsonValue ownEmoji = edited["custom_emoji"_L1];
    const QJsonValue emoji = ownEmoji.isUndefined() || ownEmoji.isNull() ? meta["custom_emoji"_L1] : ownEmoji;

    const auto withEdit = [=](Message message) {
        if (text.isString())
            message.text = text.toString();
        if (editedAt)
            message.editedAt = editedAt;
        if (hasEmoji) {
            const auto entries = emoji.isArray() ? std::optional(emoji.toArray()) : std::nullopt;
            message.meta = MessageStore::withCustomEmoji(message.meta, entries);
        }
        return message;
    };
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, withEdit);
    const MessageList window = m_parts.messages.getMessages(chatId);
    if (!window.isEmpty() && window.last()->id == messageId)
        m_parts.list.updateChatLastMessage(chatId, *window.last());
    else
        m_parts.list.patchPreview(messageId, withEdit);             // its chat may not be loaded
    m_parts.notify();
}

void MessageEvents::handleMessageDeleted(std::optional<qint64> toldChatId, qint64 messageId, bool isForAll)
{
    DebugLogService::chat(u"Message deleted: id=%1"_s.arg(messageId));
    m_parts.messages.noteDeleted(messageId);
    m_parts.services.database.deleteMessage(messageId);
    const auto chatId = m_parts.messages.chatOfMessage(messageId);
    if (const auto itsChat = chatId ? chatId : toldChatId) {
        m_parts.list.forgetMessage(*itsChat, messageId);
        if (isForAll)
            m_parts.messages.removeQuotes(*itsChat, messageId);
    }
    if (chatId) {
        m_parts.messages.removeMessageFromChat(*chatId, messageId);
        m_parts.messages.bumpMessageVersion(*chatId);
    } else {
        m_parts.loader.replacePreview(messageId);
    }
    m_parts.notify();                               // its row may have lost a badge or a heart
}

void MessageEvents::handleMessagesRead(qint64 chatId, qint64 readerId, const QList<qint64> &messageIds)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (chat && !m_parts.session.isMe(readerId)) {
        for (const qint64 messageId : messageIds) {
            const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, messageId);
            if (!chat->isGroup())
                m_parts.memory.bumpMessageStatusToRead(chatId, messageId);
            else if (!message || m_parts.session.isMe(message->userId))
                handleStatusChanged(messageId, MessageStatus::delivered);       // who reads it has got it
        }
    }
    m_parts.notify();
}

void MessageEvents::handleChatReadOnOtherDevice(qint64 chatId, std::optional<qint64> upTo)
{
    if (upTo)
        m_parts.list.markRead(chatId, *upTo);
    else
        m_parts.list.markAllRead(chatId);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || chat->unreadCount < 1)
        m_parts.list.cancelNotificationsOf(chatId);
    m_parts.notify();
}

void MessageEvents::handleReactionsSeenOnOtherDevice(qint64 chatId, const QList<qint64> &messageIds)
{
    m_parts.reactions.forgetUnseen(chatId, messageIds);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!messageIds.isEmpty()) {
        m_parts.list.noteLostReaction(chatId);
    } else if (chat && chat->unseenReactionsCount != 0) {
        m_parts.list.patchChat(chatId, [](Chat chat) {
            chat.unseenReactionsCount = 0;
            return chat;
        });
    }
    m_parts.notify();
}
