#include "chat_provider.h"

#include "database/database_service.h"
#include "services/chat/chat_service.h"
#include "services/sync/v2_sync_service.h"
#include "utils/background.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

void ChatRooms::notify()
{
    provider.notify();
}

ChatProvider::ChatProvider(ChatServices services, QObject *parent) : QObject(parent), m_rooms(std::move(services), *this) {}

ChatProvider::~ChatProvider()
{
    m_rooms.presence.stop();
    m_rooms.list.detachChatsStream();
    if (m_removeOutboxListener) {
        m_removeOutboxListener();
        EventApplier &applier = m_rooms.services.applier;
        applier.onReactionApplied = {};
        applier.onLocationEvent = {};
        applier.onChatCleared = {};
        applier.onTempAdopted = {};
        applier.isRecentlyDeletedId = {};
        applier.isWithdrawn = {};
        applier.onMessageDeleted = {};
        applier.onMessageEdited = {};
    }
    m_rooms.services.socket.disconnect();
}

void ChatProvider::notify()
{
    if (std::exchange(m_isNotifying, true))
        return;
    QMetaObject::invokeMethod(this, [this] {
        m_isNotifying = false;
        emit changed();
    }, Qt::QueuedConnection);
}

// The start after a sign-in

void ChatProvider::setCurrentUser(qint64 userId)
{
    ChatSession &session = m_rooms.session;
    if (session.currentUserId && session.currentUserId != userId)
        inBackground(reset());
    session.currentUserId = userId;
    m_rooms.memory.setAccount(userId);
    tell(m_rooms.services.neighbours.setLocationUser, userId);
    followApplier(userId);
    if (!m_removeOutboxListener) {
        m_removeOutboxListener = m_rooms.services.worker.onComplete(
            [this](const DbOutboxData &row, const OutboxResult &result) { m_rooms.temps.onOutboxComplete(row, result); });
    }
}

void ChatProvider::followApplier(qint64 userId)
{
    EventApplier &applier = m_rooms.services.applier;
    applier.myUserId = userId;
    applier.onReactionApplied = [this](const ReactionApplied &change) { m_rooms.reactions.onV2ReactionApplied(change); };
    applier.onLocationEvent = [this](const LocationChanged &change) {
        tell(m_rooms.services.neighbours.locationEvent, change.kind, change.payload);
    };
    applier.onChatCleared = [this](const ChatCleared &change) { m_rooms.temps.onV2ChatClearedApplied(change); };
    applier.onTempAdopted = [this](const TempAdopted &change) { m_rooms.temps.onApplierTempReconciled(change); };
    applier.isRecentlyDeletedId = [this](qint64 messageId) { return m_rooms.messages.isRecentlyDeleted(messageId); };
    applier.isWithdrawn = [this](qint64 chatId, qint64 messageId, const QString &clientOpId) {
        return m_rooms.withdrawn.takeBack(chatId, messageId, clientOpId);
    };
    applier.onMessageEdited = [this](const MessageEdited &change) { m_rooms.temps.onEditApplied(change.message); };
    applier.onMessageDeleted = [this](const MessageDeleted &change) {
        m_rooms.messages.shieldRecentlyDeleted(change.messageId, std::chrono::seconds(30));
        if (!m_rooms.messages.findLoadedMessage(change.chatId, change.messageId)) {
            m_rooms.loader.replacePreview(change.messageId);
            m_rooms.services.database.deleteMessage(change.messageId);      // a page may have stored it anew meanwhile
            return;
        }
        m_rooms.messages.removeMessageFromChat(change.chatId, change.messageId);
        m_rooms.messages.bumpMessageVersion(change.chatId);
        notify();
    };
}

QCoro::Task<> ChatProvider::init()
{
    const Turn session = m_rooms.session.generation.current();
    m_rooms.memory.loadFileTypeOverrides();
    m_rooms.list.loadHiddenChats();
    m_rooms.list.loadPinnedChats();
    m_rooms.list.loadVoiceBlocked();
    inBackground(m_rooms.uploads.restoreMediaUploads());
    if (!std::exchange(m_followsSocket, true)) {            // before it opens: the first events count too
        m_rooms.events.install();
        m_rooms.services.socket.addResubscribed([this] { m_rooms.actions.onConnectionRestored(); });
    }
    co_await m_rooms.services.socket.connect();
    if (!session.isCurrent())
        co_return;
    m_rooms.list.attachChatsStream();
    inBackground(m_rooms.actions.coldStartResumeSends());
}

// No wait before the wipe: nobody sees a half-empty state.
QCoro::Task<> ChatProvider::reset(bool wipeDatabase)
{
    ChatSession &session = m_rooms.session;
    session.generation.next();
    m_rooms.sender.reset();
    m_rooms.withdrawn.reset();
    m_rooms.actions.reset();
    m_rooms.list.reset();
    m_rooms.messages.reset();
    session.currentUserId.reset();
    session.activeChatId.reset();
    m_rooms.presence.reset();
    m_rooms.memory.reset();
    if (wipeDatabase)
        m_rooms.memory.forgetAccount();
    m_rooms.people.reset();
    m_rooms.uploads.suspendUploads();
    m_rooms.uploads.reset();
    m_rooms.temps.reset();
    m_rooms.loader.reset();
    m_rooms.events.reset();
    tell(m_rooms.services.neighbours.resetTitle);
    m_rooms.services.socket.disconnect();
    notify();
    if (wipeDatabase)
        co_await m_rooms.services.database.clearAll();
}

// What the user looks at

void ChatProvider::setAppFocused(bool isFocused)
{
    ChatSession &session = m_rooms.session;
    const bool wasFocused = std::exchange(session.isAppFocused, isFocused);
    if (!session.activeChatId || wasFocused == isFocused)
        return;
    const qint64 chatId = *session.activeChatId;
    if (!isFocused) {
        m_rooms.services.chats.unfocus(m_rooms.services.socket.socketId());
        m_rooms.presence.stopFocusHeartbeat();
        return;
    }
    m_rooms.presence.sendFocus(chatId);
    m_rooms.presence.startFocusHeartbeat(chatId);
    inBackground(m_rooms.services.chats.markRead(chatId));
    tell(m_rooms.services.neighbours.cancelNotification, chatId);
    const ChatPtr chat = m_rooms.list.getChat(chatId);
    if (!chat || chat->unreadCount < 1)
        return;
    m_rooms.list.patchChat(chatId, [](Chat chat) {
        chat.unreadCount = 0;
        return chat;
    });
    notify();
}

QCoro::Task<> ChatProvider::refreshActiveChat(qint64 chatId)
{
    const Turn session = m_rooms.session.generation.current();
    co_await m_rooms.loader.refreshMessages(chatId);
    if (session.isCurrent() && m_rooms.session.activeChatId)
        co_await m_rooms.memory.markRead(*m_rooms.session.activeChatId);
}

QCoro::Task<> ChatProvider::onAppResumed()
{
    DebugLogService::chat(u"App resumed — resyncing"_s);
    std::vector<QCoro::Task<>> steps;
    steps.push_back(m_rooms.list.loadChats());
    steps.push_back(m_rooms.services.sync.probe(m_rooms.services.api));
    inBackground(m_rooms.sender.kickV1SendsNow());
    m_rooms.uploads.kickWaitingUploads();
    if (m_rooms.session.activeChatId)
        steps.push_back(refreshActiveChat(*m_rooms.session.activeChatId));
    std::exception_ptr failure;
    for (QCoro::Task<> &step : steps) {
        try {
            co_await step;
        } catch (...) {
            failure = failure ? failure : std::current_exception();
        }
    }
    if (failure)
        std::rethrow_exception(failure);
}

QString ChatProvider::titleOf(const Chat &chat) const
{
    const auto me = m_rooms.session.currentUserId;
    const QString title = chat.displayNameFor(me);
    const User *other = chat.isPersonal() ? chat.otherMember(me) : nullptr;
    const auto &displayName = m_rooms.services.neighbours.displayName;
    const QString known = other && displayName ? displayName(other->id, title) : QString();
    return known.isNull() ? title : known;
}

void ChatProvider::setActiveChat(std::optional<qint64> chatId)
{
    const ChatNeighbours &neighbours = m_rooms.services.neighbours;
    const bool wasOpen = std::exchange(m_rooms.session.activeChatId, chatId).has_value();
    tell(neighbours.setActiveChat, chatId);
    const ChatPtr chat = chatId ? m_rooms.list.getChat(*chatId) : nullptr;
    tell(neighbours.setChatTitle, chat ? titleOf(*chat) : QString());
    if (!chatId) {
        m_rooms.presence.stopStatusPolling();
        m_rooms.presence.stopFocusHeartbeat();
        if (wasOpen)
            m_rooms.services.chats.unfocus(m_rooms.services.socket.socketId());
        return;
    }
    tell(neighbours.cancelNotification, *chatId);
    m_rooms.presence.startStatusPolling(*chatId);
    m_rooms.presence.sendFocus(*chatId);
    m_rooms.presence.startFocusHeartbeat(*chatId);
}

void ChatProvider::setOutboxWritesEnabled(bool isEnabled)
{
    m_rooms.session.outboxWritesEnabled = isEnabled;
}

void ChatProvider::setRepositoryReadsEnabled(bool isEnabled)
{
    m_rooms.session.repositoryReadsEnabled = isEnabled;
}
