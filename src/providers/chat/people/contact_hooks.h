#pragma once

#include <QtGlobal>

class QJsonObject;
struct ChatParts;
class WebSocketService;

// Folds contact requests, and the ends of contacts, into the personal chats.
class ContactHooks
{
public:
    explicit ContactHooks(ChatParts &parts) : m_parts(parts) {}

    void install(WebSocketService &socket);

private:
    void handleRequest(const QJsonObject &data);
    void handleAccepted(const QJsonObject &data);
    void handleRemoved(const QJsonObject &data);
    void handleBlocked(qint64 userId);

    ChatParts &m_parts;
};
