#pragma once

#include "chat_table.h"
#include "providers/chat/messages/message_store.h"

// How a chat that the service lists joins what is known here: live events may be ahead of the list.
struct ChatMerge
{
    std::optional<qint64> myUserId;
    std::optional<qint64> watchedChatId;                                        // open in the focused window
    std::function<std::optional<qint64>(qint64 chatId)> readUpTo;               // the newest message marked as read
    std::function<bool(qint64 messageId)> isRecentlyDeleted;
    std::function<MessagePtr(qint64 chatId)> newestReadable;                    // no notice of the service; may be null
    std::function<int(qint64 chatId, qint64 messageId)> arrivedSince;           // other people's messages after that one

    struct Result
    {
        ChatPtr chat;                       // `local` itself when nothing that shows has changed
        bool lacksPreview = false;          // a notice of the service stands where a message should
        const char *keptCount = nullptr;    // why the local unread count stayed
    };
    Result merge(const ChatPtr &local, Chat server) const;      // no `local`: the chat is new

    // Whether a chat's preview is later than another of its messages.
    static bool isAhead(const Message &preview, const Message &message);

private:
    const char *reasonToKeepCount(const Chat *local, const Chat &server) const;
};
