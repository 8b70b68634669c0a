#pragma once

#include "providers/chat/messages/message_events.h"
#include "providers/chat/people/contact_hooks.h"

class WebSocketService;

// The way in for what is told of chats and messages: by the socket, by the service's log of events, and by the outbox.
class ChatEvents
{
public:
    explicit ChatEvents(ChatParts &parts) : m_parts(parts) {}
    ~ChatEvents();

    void followLog();                           // and the outbox; at every sign-in
    void followSocket();                        // before it opens: the first events count, too
    void reset() { m_messages.forget(); }

    // The service doesn't have it any more, and nobody has told.
    void onFoundGone(qint64 chatId, qint64 messageId) { m_messages.handleMessageDeleted(chatId, messageId, true); }

private:
    void installMessages(WebSocketService &socket);
    void installChats(WebSocketService &socket);
    void installMembers(WebSocketService &socket);
    void installGroups(WebSocketService &socket);
    void followConnection(WebSocketService &socket);
    void handleMemberRemoved(qint64 chatId, std::optional<qint64> userId);
    void handleMemberMuted(qint64 chatId, std::optional<qint64> userId, bool isMuted);
    void handleJoinApproved(const QJsonObject &data);

    ChatParts &m_parts;
    MessageEvents m_messages{m_parts};
    ContactHooks m_contacts{m_parts};
    std::function<void()> m_leaveOutbox;
    bool m_followsSocket = false;
};
