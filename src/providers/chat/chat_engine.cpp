#include "chat_engine.h"

#include "chat_notices.h"
#include "chat_services.h"
#include "database/chat_debug_log.h"
#include "database/database_service.h"
#include "database/storage_janitor.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/person_copies.h"
#include "providers/chat/sending/per_chat_calls.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/chat/contact_events.h"
#include "services/chat/contact_service.h"
#include "services/groups/group_service.h"
#include "services/media/media_file_cache.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/waiting.h"

static constexpr milliseconds socketPatience{3000};

struct ChatEngine::Parts
{
    explicit Parts(const Ports &ports)
        : device(ports.secrets, ports.accounts),
          api(ports.secrets, ports.accounts, device),
          socket(api),
          database(ports.folders.support),
          chatService(api, socket),
          groupService(api),
          sync(database, api, device, reactionGuard, [this](qint64 chatId) { return chatService.markDelivered(chatId); }),
          contactService(api, ports.addressBook),
          nicknames(api),
          chats(ChatServices{
              .api = api,
              .chats = chatService,
              .groups = groupService,
              .socket = socket,
              .database = database,
              .stack = sync.stack,
              .capabilities = sync.capabilities,
              .outbox = sync.outbox,
              .worker = sync.worker,
              .untaken = sync.untaken,
              .applier = sync.applier,
              .sync = sync.catchUp,
              .reactionGuard = reactionGuard,
              .contacts = contactService,
              .contactEvents = contactEvents,
              .nicknames = nicknames,
              .debugLog = debugLog,
              .preferences = ports.preferences,
              .accounts = ports.accounts,
              .mediaCache = ports.mediaCache,
              .mediaTools = ports.mediaTools,
              .folders = ports.folders,
          }),
          profiles(database, contactEvents, personCopies(chats)),
          pins(api, chatService, socket, ports.preferences, ports.accounts),
          contacts(contactService, contactEvents)
    {
    }

    DeviceIdentity device;
    ApiService api;
    WebSocketService socket;
    DatabaseService database;
    StorageJanitor janitor;
    ReactionGuard reactionGuard;
    ChatDebugLog debugLog;
    ChatService chatService;
    GroupService groupService;
    EventSync sync;
    ContactService contactService;
    ContactEvents contactEvents;
    NicknameProvider nicknames;
    ChatProvider chats;
    ProfileUpdates profiles;
    PinnedMessagesProvider pins;
    PerChatCalls pinCalls{"refreshFromServer", [this](qint64) { return pins.refreshFromServer(); }};     // one tells of all chats
    ContactProvider contacts;
};

ChatEngine::ChatEngine(const Ports &ports)
    : m_parts(std::make_unique<Parts>(ports)), m_accounts(ports.accounts), mediaTools(ports.mediaTools),
      device(m_parts->device), api(m_parts->api), socket(m_parts->socket), database(m_parts->database),
      janitor(m_parts->janitor), reactionGuard(m_parts->reactionGuard), debugLog(m_parts->debugLog),
      chatService(m_parts->chatService), groupService(m_parts->groupService), sync(m_parts->sync),
      contactService(m_parts->contactService), contactEvents(m_parts->contactEvents), nicknames(m_parts->nicknames),
      chats(m_parts->chats), pins(m_parts->pins), contacts(m_parts->contacts)
{
    connectParts(ports);
}

ChatEngine::~ChatEngine() = default;

void ChatEngine::connectParts(const Ports &ports)
{
    sync.follow(socket);
    QObject::connect(&socket, &WebSocketService::resubscribed, &chats, [this] {
        if (!contacts.isLoading())
            inBackground(contacts.loadContacts());          // others may have been accepted or removed meanwhile
        inBackground(nicknames.load());
    });
    QObject::connect(&chats, &ChatProvider::chatCleared, &pins, &PinnedMessagesProvider::forgetCleared);
    QObject::connect(&chats, &ChatProvider::messageDeleted, &pins, [this](qint64 chatId, qint64 messageId) {
        if (pins.isPinned(chatId, messageId))
            pins.applyRemoteChange(chatId, messageId, {}, true);
    });
    QObject::connect(&chats, &ChatProvider::messageChanged, &pins, &PinnedMessagesProvider::changeBody);
    QObject::connect(&chats.notices(), &ChatNotices::chatJoined, &pins, [this] { m_parts->pinCalls.request(0); });
    QObject::connect(&contactEvents, &ContactEvents::userPatched, &pins, &PinnedMessagesProvider::patchAuthor);
    ProfileUpdates &profiles = m_parts->profiles;
    socket.on("user.updated", &chats, [&profiles](const SocketEvent &event) { profiles.handleUserUpdated(event); });
    socket.on("user.emoji_status", &chats, [&profiles](const SocketEvent &event) { profiles.handleEmojiStatus(event); });
    QObject::connect(&chats.notices(), &ChatNotices::profilesChanged, &chats,
                     [&profiles](const UserPatches &changed) { profiles.applyUserPatches(changed); });
    QObject::connect(&contacts, &ContactProvider::loaded, &chats.notices(), &ChatNotices::peopleTold);
    QObject::connect(&database, &DatabaseService::begunAnew, &chats, [this] {
        chats.storeAnew();
        inBackground(sync.stack.registerDevice());
        if (chats.session().currentUserId)
            inBackground(chats.onAppResumed());             // brings back what is on the screen
    });
    QObject::connect(&database, &DatabaseService::storageFailed, &chats, [this] { chats.messages().keepAll(); });
    janitor.addPendingSource([this] { return chats.uploads().filesInUse(); });
    QObject::connect(&database, &DatabaseService::mediaOrphaned, &database,
                     [&cache = ports.mediaCache](const QStringList &keys) { cache.removeKeys(keys); });
}

QCoro::Task<> ChatEngine::start()
{
    database.init(m_accounts.scope());
    co_await sync.stack.init();
}

QCoro::Task<> ChatEngine::open(qint64 userId)
{
    chats.setCurrentUser(userId);
    const Turn session = chats.session().generation.current();
    co_await chats.list().showCachedChats();
    if (!session.isCurrent())
        co_return;
    inBackground(goOnline(userId));
    inBackground(loadList());
    inBackground(contacts.loadContacts());
    inBackground(learnCapabilities());
    inBackground(nicknames.load());
    pins.load();
}

QCoro::Task<> ChatEngine::sendLast()
{
    constexpr milliseconds look{20}, patience{1000};
    const Turn session = chats.session().generation.current();
    milliseconds latest = Clock::current().elapsed();
    int least = std::numeric_limits<int>::max();
    while (session.isCurrent() && chats.session().currentUserId) {
        int left = sync.worker.isSendingText();             // asked first: one that was withdrawn leaves a deletion behind
        if (sync.capabilities.supports("write_v2"))
            left += co_await sync.stack.outbox().countFirstSends();
        if (!session.isCurrent())
            co_return;
        left += api.unansweredWrites();                     // also of what couldn't be queued just now
        const milliseconds now = Clock::current().elapsed();
        if (left < least)
            latest = now;
        least = std::min(least, left);
        if (left == 0 || now - latest > patience)
            co_return;
        sync.worker.tick();
        co_await sleepFor(look);
    }
}

void ChatEngine::leaveConnections()
{
    api.leaveConnections();
    socket.leaveConnection();
}

QCoro::Task<> ChatEngine::goOnline(qint64 userId)
{
    const Turn session = chats.session().generation.current();
    co_await chats.init();
    if (session.isCurrent())
        socket.subscribeToUser(userId);
}

QCoro::Task<> ChatEngine::loadList()
{
    const Turn session = chats.session().generation.current();
    co_await chats.list().loadChats();
    if (session.isCurrent())
        co_await chats.list().getOrCreateSelfChat(true);
}

QCoro::Task<> ChatEngine::learnCapabilities()
{
    const Turn session = chats.session().generation.current();
    co_await sync.capabilities.probe(api);
    if (!session.isCurrent())
        co_return;
    if (sync.capabilities.isUnanswered())
        api.askLater(session, [this] { inBackground(learnCapabilities()); });
    inBackground(chats.temps().reconcileSendingTemps());    // the outbox may have stopped
    if (sync.capabilities.supports("read_v2"))
        inBackground(sync.catchUp.probe(api));
    if (sync.capabilities.supportsGlobal("multi_device_v2"))
        co_await openSession();
}

// A socket that opens from now on announces the device itself. Where none opens, the device is announced without it.
QCoro::Task<> ChatEngine::openSession()
{
    const Turn session = chats.session().generation.current();
    if (!socket.isConnected()) {
        co_await sleepFor(socketPatience);
        if (!session.isCurrent() || socket.isConnected())
            co_return;
    }
    if (!sync.sessions.isConnected())
        co_await sync.sessions.connect(socket.socketId());
}
