#include "chat_engine.h"

#include "chat_services.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/person_copies.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/media/media_file_cache.h"
#include "utils/background.h"
#include "utils/waiting.h"

static constexpr milliseconds socketPatience{3000};

ChatEngine::ChatEngine(const Ports &ports)
    : mediaTools(ports.mediaTools),
      device(ports.secrets, ports.accounts),
      api(ports.secrets, ports.accounts, device),
      socket(api),
      database(ports.folders.support),
      chatService(api, socket),
      sync(database, api, device, reactionGuard, [this](qint64 chatId) { return chatService.markDelivered(chatId); }),
      contactService(api, ports.addressBook),
      chats(ChatServices{
          .api = api,
          .chats = chatService,
          .socket = socket,
          .database = database,
          .stack = sync.stack,
          .capabilities = sync.capabilities,
          .outbox = sync.outbox,
          .worker = sync.worker,
          .applier = sync.applier,
          .sync = sync.catchUp,
          .reactionGuard = reactionGuard,
          .contacts = contactService,
          .contactEvents = contactEvents,
          .debugLog = debugLog,
          .preferences = ports.preferences,
          .accounts = ports.accounts,
          .mediaCache = ports.mediaCache,
          .mediaTools = ports.mediaTools,
          .neighbours = {},
          .folders = ports.folders,
      }),
      profiles(database, contactEvents, personCopies(chats)),
      pins(api, chatService, socket, ports.preferences, ports.accounts),
      contacts(contactService, contactEvents),
      nicknames(api),
      m_accounts(ports.accounts)
{
    sync.follow(socket);
    socket.addResubscribed([this] {                         // it was offline when these were asked for
        if (sync.capabilities.isUnanswered())
            inBackground(learnCapabilities());
        if (contacts.isMissing())
            inBackground(contacts.loadContacts());
        inBackground(nicknames.load());
    });
    QObject::connect(&chats, &ChatProvider::chatCleared, &pins, &PinnedMessagesProvider::forgetCleared);
    QObject::connect(&chats, &ChatProvider::messageDeleted, &pins, [this](qint64 chatId, qint64 messageId) {
        if (pins.isPinned(chatId, messageId))
            pins.applyRemoteChange(chatId, messageId, {}, true);
    });
    QObject::connect(&chats, &ChatProvider::messageChanged, &pins, &PinnedMessagesProvider::changeBody);
    socket.on("user.updated", [this](const SocketEvent &event) { profiles.handleUserUpdated(event); });
    socket.on("user.emoji_status", [this](const SocketEvent &event) { profiles.handleEmojiStatus(event); });
    contacts.absorbEmojiStatuses = [this](const QList<User> &people, milliseconds askedAt) {
        tell(chats.neighbours().absorbEmojiStatuses, people, askedAt);
    };
    chats.neighbours().displayName = [this](qint64 userId, const QString &name) { return nicknames.displayName(userId, name); };
    database.onBegunAnew = [this] {
        inBackground(sync.stack.registerDevice());
        if (chats.session().currentUserId)
            inBackground(chats.onAppResumed());             // brings back what is on the screen
        if (onDataSetAside)
            onDataSetAside();
    };
    janitor.addPendingSource([this] { return chats.uploads().filesInUse(); });
    database.evictMedia = [&cache = ports.mediaCache](const QStringList &keys) { cache.removeKeys(keys); };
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
