#include "chat_events.h"

#include "chat_notices.h"
#include "chat_parts.h"
#include "chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/uploads/media_uploads.h"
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

void ChatEvents::install()
{
    WebSocketService &socket = m_parts.services.socket;
    m_messages.install(socket);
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
        m_parts.list.takeToldPins(ids);
        m_parts.notify();
    });
    for (const char *name : {"chat.updated", "chat.member.joined", "chat.member.left"}) {
        socket.on(name, &m_parts.provider, [this](const SocketEvent &event) {
            if (const auto chatId = event.channelChatId())
                m_parts.list.askAbout(*chatId);
        });
    }
    socket.on("pusher_internal:subscription_succeeded", &m_parts.provider, [this](const SocketEvent &event) {
        if (const auto chatId = event.channelChatId())
            m_parts.list.onJoined(*chatId);
    });
    socket.on("chat.deleted", &m_parts.provider, [this](const SocketEvent &event) {
        const auto chatId = event.channelChatId();
        if (!chatId)
            return;
        if (const ChatPtr chat = m_parts.list.getChat(*chatId))
            m_parts.list.tellEnd(*chat, true);
        const MessageList unsent = m_parts.messages.temporaryMessages(*chatId);
        m_parts.messages.dropChat(*chatId);
        m_parts.actions.withdrawAll(*chatId, unsent);       // a film would go on its way to nobody
        m_parts.services.socket.unsubscribeFromChat(*chatId);
        m_parts.list.eraseChat(*chatId);
        m_parts.notify();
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
        m_parts.list.askAbout(chatId);
        return;
    }
    const ChatPtr chat = m_parts.list.getChat(chatId);
    const QString name = chat && !chat->name.isEmpty() ? chat->name : u"Group"_s;
    m_parts.uploads.endUploadsOf(chatId);
    m_parts.list.removeChat(chatId);
    m_parts.messages.dropChat(chatId);
    m_parts.services.socket.unsubscribeFromChat(chatId);
    if (m_parts.session.activeChatId == chatId) {
        m_parts.session.activeChatId.reset();
        emit m_parts.notices.activeChatChanged(std::nullopt);
        emit m_parts.provider.removedFromGroup(chatId, name);
    } else if (chat) {
        m_parts.list.tellEnd(*chat, false);
    }
    m_parts.notify();
}

void ChatEvents::handleMemberMuted(qint64 chatId, std::optional<qint64> userId, bool isMuted)
{
    DebugLogService::chat(u"[ChatProvider] chat.member.muted: chatId=%1 userId=%2 muted=%3"_s.arg(chatId).arg(userId.value_or(0))
                              .arg(isMuted ? "true"_L1 : "false"_L1));
    if (!userId || !m_parts.session.isMe(*userId)) {
        m_parts.list.askAbout(chatId);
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
        inBackground(m_parts.list.loadChats());
        return;
    }
    const Chat chat = Chat::fromJson(data["chat"_L1].toObject());
    m_parts.list.replaceChat(chat);
    m_parts.services.socket.subscribeToChat(chat.id);
    m_parts.notify();
}
