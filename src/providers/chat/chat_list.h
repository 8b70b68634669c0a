#pragma once

#include "models/chat.h"
#include "utils/timer.h"

#include <QSet>

#include <functional>

struct ChatRooms;

using ChatPtr = std::shared_ptr<const Chat>;

// The chats of the account in display order, with their previews, counts and pins.
class ChatList
{
public:
    explicit ChatList(ChatRooms &rooms);

    // Readers
    QList<ChatPtr> chats() const;
    QList<ChatPtr> visibleChats() const;
    ChatPtr getChat(qint64 chatId) const;                           // null when it is not in the list
    ChatPtr getChatByUserId(qint64 userId) const;                   // the personal chat with that user
    ChatPtr selfChat() const;
    bool isLoadingChats() const;
    int totalUnreadCount() const;
    int badgeUnreadCount() const;
    QList<qint64> badgeExcludedChatIds() const;

    // Loading
    QCoro::Task<> loadChats();
    QCoro::Task<> showCachedChats();
    void attachChatsStream();
    void detachChatsStream();
    QCoro::Task<> refreshChatInfo(qint64 chatId);                   // never fails

    // For the other parts of the conversation state; the caller notifies
    using Change = std::function<Chat(const Chat &)>;
    bool patchChat(qint64 chatId, const Change &change);            // also stored; false when it is not listed
    void insertChat(const Chat &chat);                              // at the front, stored; nothing when it is listed
    void removeChat(qint64 chatId);                                 // from the list, until the service lists it again
    void sortAndIdentifySelfChat();
    void updateChatLastMessage(qint64 chatId, const Message &message);
    void syncPreviewFromMessages(qint64 chatId, const QList<std::shared_ptr<const Message>> &messages);
    bool patchChatLastMessageStatus(qint64 messageId, const QString &status);

    // What a user does to whole chats
    QCoro::Task<> togglePinChat(qint64 chatId);
    bool isChatPinned(qint64 chatId) const;
    QCoro::Task<> hideChat(qint64 chatId);
    bool isChatHidden(qint64 chatId) const;
    bool hasHiddenChats() const;
    QCoro::Task<> toggleMute(qint64 chatId);
    QCoro::Task<bool> clearChat(qint64 chatId, bool forAll);
    QCoro::Task<bool> deleteChat(qint64 chatId, bool forAll = false);
    QCoro::Task<ChatPtr> createChat(qint64 userId);                 // null on failure
    QCoro::Task<ChatPtr> getOrCreateSelfChat(bool silent = false);  // null on failure

    void loadPinnedChats();
    void loadHiddenChats();
    void loadVoiceBlocked();
    void applyServerPins(const std::optional<QList<qint64>> &chatIds);
    void markVoiceBlocked(qint64 chatId);
    bool isVoiceAllowed(qint64 chatId) const;
    void incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId);
    void cancelNotificationsOf(qint64 chatId);                      // and all of them when nothing is unread
    void unreadLog(const QString &line);

    void reset();
};
