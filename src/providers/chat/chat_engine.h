#pragma once

#include "chat_provider.h"
#include "database/chat_debug_log.h"
#include "database/database_service.h"
#include "database/storage_janitor.h"
#include "platform/folders.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/profile_updates.h"
#include "services/chat/chat_service.h"
#include "services/chat/contact_events.h"
#include "services/chat/contact_service.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"

class MediaFileCache;
class MediaTools;

// Everything that an account's conversations need, built in order and hooked up with each other: from the REST client
// and the stored data to the state that screens read. A process may hold several.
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

    QCoro::Task<> start();                                  // once: binds the active account's data
    // Shows what is stored, then goes online by itself. The account's token must be there.
    QCoro::Task<> open(qint64 userId);
    QCoro::Task<> learnCapabilities();                      // what the service offers; open() asks, too
    void leaveConnections();                                // the machine has slept, or is on another network

    MediaTools &mediaTools;
    std::function<void()> onDataSetAside;                   // the account's stored data couldn't be read

    DeviceIdentity device;
    ApiService api;
    WebSocketService socket;
    DatabaseService database;
    StorageJanitor janitor;
    ReactionGuard reactionGuard;
    ChatDebugLog debugLog;
    ChatService chatService;
    EventSync sync;
    ContactService contactService;
    ContactEvents contactEvents;
    ChatProvider chats;
    ProfileUpdates profiles;
    PinnedMessagesProvider pins;
    ContactProvider contacts;
    NicknameProvider nicknames;

private:
    QCoro::Task<> goOnline(qint64 userId);
    QCoro::Task<> loadList();
    QCoro::Task<> openSession();

    AccountRegistry &m_accounts;
};
