#pragma once

#include "models/chat.h"
#include "models/user_status.h"
#include "services/transport/web_socket_service.h"

struct ChatRooms;

// Who is online, who types, who looks at a chat; and telling the service what this device looks at.
class PresenceTracker
{
public:
    explicit PresenceTracker(ChatRooms &rooms);

    std::optional<UserStatus> getUserStatus(qint64 userId) const;
    int getGroupOnlineCount(qint64 chatId) const;
    std::optional<qint64> getTypingUserId(qint64 chatId) const;
    QString getTypingUser(qint64 chatId) const;                     // null when nobody types
    bool isViewingChat(qint64 chatId, qint64 userId) const;
    void sendTypingEvent(qint64 chatId);

    void setSmart(qint64 userId, bool isSmart);
    void handleUserStatusChanged(const SocketEvent &event);
    void handleUserTyping(const SocketEvent &event);
    void handleChatViewing(const SocketEvent &event);

    void startStatusPolling(qint64 chatId);
    void stopStatusPolling();
    void startChatListStatusPolling();
    void sendFocus(qint64 chatId);
    void startFocusHeartbeat(qint64 chatId);
    void stopFocusHeartbeat();

    void reset();
    void stop();                                                    // every timer, for good
};
