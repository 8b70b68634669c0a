/*
 * Decides what of a chat in the server's listing replaces the local state. merge() first raises an
 * unread count that lags behind, then puts a readable message in place of a notice, and only then
 * compares with the local chat; one that differs may still keep the local count and preview.
 */
#include "chat_merge.h"

const char *ChatMerge::reasonToKeepCount(const Chat *local, const Chat &server) const
{
    const int localCount = local ? local->unreadCount : 0;
    if (server.unreadCount < 1 || server.unreadCount == localCount)
        return nullptr;
    if (server.id == watchedChatId)
        return "active";
    if (!server.lastMessage)
        return nullptr;
    // A last message at or below the read mark leaves nothing new: with both at 50, a server count
    // of 3 gives way to the local one.
    if (const auto upTo = readUpTo(server.id); upTo && server.lastMessage->id <= *upTo)
        return "watermark";
    return server.lastMessage->userId == myUserId && localCount == 0 ? "own-last" : nullptr;
}

bool ChatMerge::isAhead(const Message &preview, const Message &message)
{
    // A temporary message and what has become of it are one, whichever clock is ahead.
    const bool hasArrived = preview.isTemporary() && !preview.clientOpId().isEmpty()
        && preview.clientOpId() == message.clientOpId();
    return !hasArrived && preview.id != message.id && chronoCompare(preview, message) > 0;
}

ChatMerge::Result ChatMerge::merge(const ChatPtr &local, Chat server) const
{
    Result result;
    if (local && local->unreadCount > server.unreadCount && server.lastMessage && local->lastMessage
        && local->lastMessage->id > server.lastMessage->id) {                       // live events are ahead of the list
        const int arrived = arrivedSince(server.id, server.lastMessage->id);
        // With 2 listed, 5 local and 4 arrived, min(6, 5) gives 5; with 1 arrived it is 3.
        server.unreadCount = std::min(server.unreadCount + arrived, local->unreadCount);
    }
    const Message *localPreview = local && local->lastMessage && !local->lastMessage->isSystem() ? &*local->lastMessage : nullptr;
    if (server.lastMessage && server.lastMessage->isSystem()) {
        if (localPreview)
            server.lastMessage = *localPreview;
        else if (const MessagePtr message = newestReadable(server.id))
            server.lastMessage = *message;
        else
            result.lacksPreview = true;
    }
    if (local && local->hasSameVisibleState(server)) {
        result.chat = local;
        return result;
    }

    // Must come before the local preview is put in, since the reasons are judged by the message
    // that the listing brought or that replaced its notice.
    result.keptCount = reasonToKeepCount(local.get(), server);
    if (result.keptCount)
        server.unreadCount = local ? local->unreadCount : 0;
    const bool isKept = localPreview && !isRecentlyDeleted(localPreview->id)
        && (!server.lastMessage || isAhead(*localPreview, *server.lastMessage));
    if (isKept)
        server.lastMessage = *localPreview;
    result.chat = std::make_shared<const Chat>(std::move(server));
    return result;
}
