#pragma once

#include <QtGlobal>

class QJsonObject;
struct ChatRooms;
class WebSocketService;

// Folds contact requests, and the ends of contacts, into the personal chats.
class ContactHooks
{
public:
    explicit ContactHooks(ChatRooms &rooms) : m_rooms(rooms) {}

    void install(WebSocketService &socket);

private:
    void handleRequest(const QJsonObject &data);
    void handleAccepted(const QJsonObject &data);
    void handleRemoved(const QJsonObject &data);
    void handleBlocked(qint64 userId);

    ChatRooms &m_rooms;
};
