#pragma once

#include "providers/chat/messages/message_events.h"
#include "providers/chat/people/contact_hooks.h"

// Folds what others do into the chats: their messages, read marks, memberships and contacts.
class ChatEvents
{
public:
    explicit ChatEvents(ChatParts &parts) : m_parts(parts) {}

    void install();                             // the socket's hooks, each replacing the one before
    void reset() { m_messages.forget(); }

private:
    void installChats(WebSocketService &socket);
    void installMembers(WebSocketService &socket);
    void installGroups(WebSocketService &socket);
    void handleMemberRemoved(qint64 chatId, std::optional<qint64> userId);
    void handleMemberMuted(qint64 chatId, std::optional<qint64> userId, bool isMuted);
    void handleJoinApproved(const QJsonObject &data);

    ChatParts &m_parts;
    MessageEvents m_messages{m_parts};
    ContactHooks m_contacts{m_parts};
};
