#pragma once

#include "models/message.h"
#include "platform/folders.h"
#include "utils/clock.h"

#include <functional>

class AccountRegistry;
class ApiService;
class ChatDebugLog;
class ChatService;
class ContactEvents;
class ContactService;
class DatabaseService;
class EventApplier;
class MediaFileCache;
class MediaTools;
class OutboxService;
class OutboxWorker;
class Preferences;
class ReactionGuard;
class V2Capabilities;
class V2Stack;
class V2SyncService;
class WebSocketService;

// Parts of the program that the conversation state tells things, or asks, when they are there.
struct ChatNeighbours
{
    // Desktop notifications
    std::function<void(std::optional<qint64> chatId)> setActiveChat;
    std::function<void(qint64 chatId)> cancelNotification;
    std::function<void()> cancelAllNotifications;
    std::function<void(const Message &)> messageArrived;            // another person's, which the user hasn't seen
    std::function<void()> lookAround;                               // setAppFocused() follows when nobody sees it
    // Sounds and the window's title
    std::function<void()> playMessageSound;
    std::function<void()> playContactRequestSound;
    std::function<void(const QString &title)> setChatTitle;         // null = no chat is open
    std::function<void()> resetTitle;
    // Emoji statuses of people, and live locations
    std::function<void(const QList<User> &, milliseconds askedAt)> absorbEmojiStatuses;
    std::function<void(qint64 userId, const std::optional<EmojiStatus> &)> noteEmojiStatus;
    std::function<void(std::optional<qint64> userId)> setLocationUser;
    std::function<void(const QString &kind, const QJsonObject &)> locationEvent;
    // Decodes a picture for the screens before it is looked at; false when it can't begin
    std::function<bool(const QString &url, const QString &cacheKey, int width)> warmPicture;
    std::function<bool()> isOffline;                                // the network state
    std::function<QString(qint64 userId, const QString &name)> displayName;    // the user's own names for people
};

// What the conversation state works with.
struct ChatServices
{
    ApiService &api;
    ChatService &chats;
    WebSocketService &socket;
    DatabaseService &database;
    V2Stack &stack;
    V2Capabilities &capabilities;
    OutboxService &outbox;
    OutboxWorker &worker;
    EventApplier &applier;
    V2SyncService &sync;
    ReactionGuard &reactionGuard;
    ContactService &contacts;
    ContactEvents &contactEvents;
    ChatDebugLog &debugLog;
    Preferences &preferences;
    AccountRegistry &accounts;
    MediaFileCache &mediaCache;
    MediaTools &mediaTools;
    ChatNeighbours neighbours;
    Folders folders;
};

// Calls a neighbour that may be absent.
template<typename Result, typename... Args, typename... Given>
void tell(const std::function<Result(Args...)> &neighbour, Given &&...given)
{
    if (neighbour)
        neighbour(std::forward<Given>(given)...);
}
