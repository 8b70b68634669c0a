#include "chat_events.h"

#include "chat_ends.h"
#include "chat_notices.h"
#include "chat_parts.h"
#include "chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "providers/chat/list/pinned_chats.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/reconnection.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/unsent_changes.h"
#include "services/sync/event_applier.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

// Of the channel, else the one that the event names.
std::optional<qint64> chatOf(const SocketEvent &event)
{
    const auto chatId = event.channelChatId();
    const QJsonValue named = event.data["chat_id"_L1];
    return chatId || named.isUndefined() || named.isNull() ? chatId : json::requiredInt(event.data, "chat_id");
}

} // namespace

// The log of events, which also tells what happened while this device was away, and what has become of queued changes.
void ChatEvents::followLog()
{
    EventApplier &applier = m_parts.services.applier;
    applier.myUserId = m_parts.session.currentUserId;
    applier.onMessageEdited = [this](const MessageEdited &change) { m_messages.handleMessageEdited(change.message); };
    applier.onMessageDeleted = [this](const MessageDeleted &change) {
        m_messages.handleMessageDeleted(change.chatId, change.messageId, change.isForAll);
    };
    applier.onChatCleared = [this](const ChatCleared &change) { m_messages.onV2ChatClearedApplied(change); };
    applier.onReactionApplied = [this](const ReactionApplied &change) { m_parts.reactions.onV2ReactionApplied(change); };
    applier.onLocationEvent = [this](const LocationChanged &change) {
        emit m_parts.notices.locationTold(change.kind, change.payload);
    };
    applier.onTempAdopted = [this](const TempAdopted &change) { m_parts.temps.onApplierTempReconciled(change); };
    applier.onNotice = [this](const NoticeLogged &change) { m_messages.onNoticeLogged(change.notice); };
    applier.isRecentlyDeletedId = [this](qint64 messageId) { return m_parts.messages.isRecentlyDeleted(messageId); };
    applier.isWithdrawn = [this](qint64 chatId, qint64 messageId, const QString &clientOpId) {
        return m_parts.unsent.takeBack(chatId, messageId, clientOpId);
    };
    if (!m_leaveOutbox) {
        m_leaveOutbox = m_parts.services.worker.onComplete(
            [this](const DbOutboxData &row, const OutboxResult &result) { m_parts.temps.onOutboxComplete(row, result); });
    }
}

ChatEvents::~ChatEvents()
{
    if (!m_leaveOutbox)
        return;
    m_leaveOutbox();
    EventApplier &applier = m_parts.services.applier;
    applier.onMessageEdited = {};
    applier.onMessageDeleted = {};
    applier.onChatCleared = {};
    applier.onReactionApplied = {};
    applier.onLocationEvent = {};
    applier.onTempAdopted = {};
    applier.onNotice = {};
    applier.isRecentlyDeletedId = {};
    applier.isWithdrawn = {};
}

void ChatEvents::followSocket()
{
    if (std::exchange(m_followsSocket, true))
        return;
    WebSocketService &socket = m_parts.services.socket;
    followConnection(socket);
    installMessages(socket);
    installChats(socket);
    installMembers(socket);
    installGroups(socket);
    m_contacts.install(socket);
    socket.on("user.typing", &m_parts.provider, [this](const SocketEvent &event) { m_parts.presence.handleUserTyping(event); });
    socket.on("chat.viewing", &m_parts.provider, [this](const SocketEvent &event) { m_parts.presence.handleChatViewing(event); });
    socket.on("user.status", &m_parts.provider, [this](const SocketEvent &event) { m_parts.presence.handleUserStatusChanged(event); });
    socket.on("message.reaction", &m_parts.provider, [this](const SocketEvent &event) { m_parts.reactions.handleReactionChanged(event); });
    for (const char *kind : {"started", "updated", "stopped", "destination", "checkpoint"}) {
        socket.on("location."_L1 + QLatin1String(kind), &m_parts.provider, [this, kind](const SocketEvent &event) {
            emit m_parts.notices.locationTold(QString::fromLatin1(kind), event.data);
        });
    }
}

void ChatEvents::followConnection(WebSocketService &socket)
{
    QObject::connect(&socket, &WebSocketService::resubscribed, &m_parts.provider, [this] { m_parts.reconnection.onConnectionRestored(); });
    QObject::connect(&socket, &WebSocketService::closed, &m_parts.provider, [this] {
        if (m_parts.session.currentUserId)              // else it is closed because they leave
            emit m_parts.notices.lineLost();
    });
}

void ChatEvents::installChats(WebSocketService &socket)
{
    socket.on("chats.pinned", &m_parts.provider, [this](const SocketEvent &event) {
        if (!event.data["chat_ids"_L1].isArray())
            return;
        QList<qint64> ids;
        for (const QJsonValue &id : event.data["chat_ids"_L1].toArray()) {
            if (id.isDouble())
                ids.append(qint64(id.toDouble()));
        }
        m_parts.pins.takeTold(ids);
        m_parts.notify();
    });
    for (const char *name : {"chat.updated", "chat.member.joined", "chat.member.left"}) {
        socket.on(name, &m_parts.provider, [this](const SocketEvent &event) {
            if (const auto chatId = event.channelChatId())
                m_parts.chatLoader.askAbout(*chatId);
        });
    }
    socket.on("pusher_internal:subscription_succeeded", &m_parts.provider, [this](const SocketEvent &event) {
        if (const auto chatId = event.channelChatId())
            m_parts.chatLoader.onJoined(*chatId);
    });
    socket.on("chat.deleted", &m_parts.provider, [this](const SocketEvent &event) {
        if (const auto chatId = event.channelChatId())
            m_parts.ends.end(*chatId, ChatEnds::DeletedElsewhere);
    });
    socket.on("chat.muted", &m_parts.provider, [this](const SocketEvent &event) {
        const bool isMuted = json::isTrue(event.data["is_muted"_L1]);
        const bool isListed = m_parts.list.patchChat(json::requiredStrictInt(event.data, "chat_id"), [isMuted](Chat chat) {
            chat.isMuted = isMuted;
            return chat;
        });
        if (isListed)
            m_parts.notify();
    });
}

void ChatEvents::installMembers(WebSocketService &socket)
{
    socket.on("chat.member.removed", &m_parts.provider, [this](const SocketEvent &event) {
        if (const auto chatId = chatOf(event))
            handleMemberRemoved(*chatId, json::looseInt(event.data["user_id"_L1]));
    });
    for (const char *name : {"chat.member.muted", "chat.member.unmuted"}) {
        socket.on(name, &m_parts.provider, [this](const SocketEvent &event) {
            const bool isMuted = json::isTrue(event.data["is_muted"_L1]) || json::isTrue(event.data["muted"_L1]);
            if (const auto chatId = chatOf(event))
                handleMemberMuted(*chatId, json::looseInt(event.data["user_id"_L1]), isMuted);
        });
    }
    socket.on("member_smart_status", &m_parts.provider, [this](const SocketEvent &event) {
        const auto userId = json::looseInt(event.data["user_id"_L1]);
        if (!userId || m_parts.session.isMe(*userId))
            return;
        m_parts.presence.setSmart(*userId, json::isTrue(event.data["is_smart"_L1]));
        m_parts.notify();
    });
}

void ChatEvents::handleMemberRemoved(qint64 chatId, std::optional<qint64> userId)
{
    DebugLogService::chat(u"[ChatProvider] chat.member.removed: chatId=%1 userId=%2"_s.arg(chatId).arg(userId.value_or(0)));
    if (!userId || !m_parts.session.isMe(*userId)) {
        m_parts.chatLoader.askAbout(chatId);
        return;
    }
    m_parts.ends.end(chatId, ChatEnds::RemovedByOthers);
}

void ChatEvents::handleMemberMuted(qint64 chatId, std::optional<qint64> userId, bool isMuted)
{
    DebugLogService::chat(u"[ChatProvider] chat.member.muted: chatId=%1 userId=%2 muted=%3"_s.arg(chatId).arg(userId.value_or(0))
                              .arg(isMuted ? "true"_L1 : "false"_L1));
    if (!userId || !m_parts.session.isMe(*userId)) {
        m_parts.chatLoader.askAbout(chatId);
        return;
    }
    const bool isListed = m_parts.list.patchChat(chatId, [isMuted](Chat chat) {
        chat.isMutedInGroup = isMuted;
        return chat;
    });
    if (isListed)
        m_parts.notify();
}

void ChatEvents::installGroups(WebSocketService &socket)
{
    socket.on("group.join_request", &m_parts.provider, [this](const SocketEvent &event) {
        const auto chatId = event.channelChatId();
        if (!chatId)
            return;
        m_parts.list.patchChat(*chatId, [](Chat chat) {
            ++chat.pendingJoinRequests;
            return chat;
        });
        m_parts.notify();
    });
    socket.on("group.join_approved", &m_parts.provider, [this](const SocketEvent &event) {
        const qint64 chatId = json::requiredInt(event.data, "chat_id");
        DebugLogService::chat(u"[ChatProvider] group.join_approved: chatId=%1"_s.arg(chatId));
        handleJoinApproved(event.data);
    });
    socket.on("group.join_rejected", &m_parts.provider, [this](const SocketEvent &event) {
        const qint64 chatId = json::requiredInt(event.data, "chat_id");
        DebugLogService::chat(u"[ChatProvider] group.join_rejected: chatId=%1"_s.arg(chatId));
        m_parts.notify();
    });
}

void ChatEvents::handleJoinApproved(const QJsonObject &data)
{
    if (!data["chat"_L1].isObject()) {
        inBackground(m_parts.chatLoader.loadChats());
        return;
    }
    const Chat chat = Chat::fromJson(data["chat"_L1].toObject());
    m_parts.list.replaceChat(chat);
    m_parts.services.socket.subscribeToChat(chat.id);
    m_parts.notify();
}
