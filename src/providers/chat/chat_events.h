#pragma once

#include "contact_hooks.h"
#include "message_events.h"

// Folds what others do into the chats: their messages, read marks, memberships and contacts.
class ChatEvents
{
public:
    explicit ChatEvents(ChatRooms &rooms) : m_rooms(rooms) {}

    void install();                             // the socket's hooks, each replacing the one before
    void reset() { m_messages.forget(); }

private:
    void installChats(WebSocketService &socket);
    void installMembers(WebSocketService &socket);
    void installGroups(WebSocketService &socket);
    void handleMemberRemoved(qint64 chatId, std::optional<qint64> userId);
    void handleMemberMuted(qint64 chatId, std::optional<qint64> userId, bool isMuted);
    void handleJoinApproved(const QJsonObject &data);

    ChatRooms &m_rooms;
    MessageEvents m_messages{m_rooms};
    ContactHooks m_contacts{m_rooms};
};
