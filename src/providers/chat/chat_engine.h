#pragma once

#include "chat_provider.h"
#include "platform/folders.h"

class AccountRegistry;
class AddressBook;
class ApiService;
class ChatDebugLog;
class ChatService;
class ContactEvents;
class ContactProvider;
class ContactService;
class DatabaseService;
class DeviceIdentity;
class EventSync;
class GroupService;
class MediaFileCache;
class MediaTools;
class NicknameProvider;
class PinnedMessagesProvider;
class Preferences;
class ReactionGuard;
class SecureStore;
class StorageJanitor;
class WebSocketService;

// Everything that an account's conversations need, built in order and hooked up with each other: from the REST client
// and the stored data to the state that screens read. A process may hold several. Whoever uses a part includes its header.
class ChatEngine
{
public:
    struct Ports                                            // they outlive the engine
    {
        SecureStore &secrets;
        Preferences &preferences;
        AccountRegistry &accounts;
        AddressBook &addressBook;
        MediaFileCache &mediaCache;
        MediaTools &mediaTools;
        Folders folders;
    };

    explicit ChatEngine(const Ports &ports);
    ~ChatEngine();

    QCoro::Task<> start();                                  // once: binds the active account's data
    // Shows what is stored, then goes online by itself. The account's token must be there.
    QCoro::Task<> open(qint64 userId);
    QCoro::Task<> learnCapabilities();                      // what the service offers; open() asks, too
    void leaveConnections();                                // the machine has slept, or is on another network
    // Before the program ends: what the user has just done, for as long as the service takes one thing after the other. Others
    // would see until the next start what was deleted for them.
    QCoro::Task<> sendLast();

private:
    struct Parts;

    void connectParts(const Ports &ports);
    QCoro::Task<> goOnline(qint64 userId);
    QCoro::Task<> loadList();
    QCoro::Task<> openSession();

    const std::unique_ptr<Parts> m_parts;
    AccountRegistry &m_accounts;

public:
    MediaTools &mediaTools;
    DeviceIdentity &device;
    ApiService &api;
    WebSocketService &socket;
    DatabaseService &database;
    StorageJanitor &janitor;
    ReactionGuard &reactionGuard;
    ChatDebugLog &debugLog;
    ChatService &chatService;
    GroupService &groupService;
    EventSync &sync;
    ContactService &contactService;
    ContactEvents &contactEvents;
    NicknameProvider &nicknames;
    ChatProvider &chats;
    PinnedMessagesProvider &pins;
    ContactProvider &contacts;
};
