#include "chat_provider.h"

#include "chat_events.h"
#include "chat_notices.h"
#include "chat_parts.h"
#include "database/database_service.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/refused_changes.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/sending/withdrawn_sends.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/chat/reaction_guard.h"
#include "services/sync/event_applier.h"
#include "services/sync/v2_sync_service.h"
#include "utils/background.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

ChatProvider::ChatProvider(ChatServices services, QObject *parent)
    : QObject(parent), m_owned(std::make_unique<ChatParts>(std::move(services), *this)), m_parts(*m_owned)
{
    connect(this, &ChatProvider::changed, this, &ChatProvider::tellTitle);          // the chat may have got another name
    connect(&m_parts.services.nicknames, &NicknameProvider::changed, this, &ChatProvider::tellTitle);
}

ChatProvider::~ChatProvider()
{
    m_parts.presence.stop();
    m_parts.list.detachChatsStream();
    if (m_removeOutboxListener) {
        m_removeOutboxListener();
        EventApplier &applier = m_parts.services.applier;
        applier.onReactionApplied = {};
        applier.onLocationEvent = {};
        applier.onChatCleared = {};
        applier.onTempAdopted = {};
        applier.isRecentlyDeletedId = {};
        applier.isWithdrawn = {};
        applier.onMessageDeleted = {};
        applier.onMessageEdited = {};
    }
    m_parts.services.socket.disconnect();
}

ChatList &ChatProvider::list() { return m_parts.list; }
MessageStore &ChatProvider::messages() { return m_parts.messages; }
MessageLoader &ChatProvider::loader() { return m_parts.loader; }
ChatMemory &ChatProvider::memory() { return m_parts.memory; }
TextSender &ChatProvider::sender() { return m_parts.sender; }
MessageActions &ChatProvider::actions() { return m_parts.actions; }
MediaUploads &ChatProvider::uploads() { return m_parts.uploads; }
PresenceTracker &ChatProvider::presence() { return m_parts.presence; }
ReactionState &ChatProvider::reactions() { return m_parts.reactions; }
ContactActions &ChatProvider::contacts() { return m_parts.contacts; }
GroupActions &ChatProvider::groups() { return m_parts.groups; }
TempReconciler &ChatProvider::temps() { return m_parts.temps; }
const ChatSession &ChatProvider::session() const { return m_parts.session; }
ChatNotices &ChatProvider::notices() { return m_parts.notices; }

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
    ChatSession &session = m_parts.session;
    if (session.currentUserId && session.currentUserId != userId)
        inBackground(reset());
    else if (!session.currentUserId)
        session.generation.next();                  // what began while nobody was signed in is nobody's
    session.currentUserId = userId;
    m_parts.memory.setAccount(userId);
    followApplier(userId);
    if (!m_removeOutboxListener) {
        m_removeOutboxListener = m_parts.services.worker.onComplete(
            [this](const DbOutboxData &row, const OutboxResult &result) { m_parts.temps.onOutboxComplete(row, result); });
    }
    if (m_parts.services.database.isReady())
        inBackground(m_parts.actions.recallUnsentChanges());
}

void ChatProvider::followApplier(qint64 userId)
{
    EventApplier &applier = m_parts.services.applier;
    applier.myUserId = userId;
    applier.onReactionApplied = [this](const ReactionApplied &change) { m_parts.reactions.onV2ReactionApplied(change); };
    applier.onLocationEvent = [this](const LocationChanged &change) {
        emit m_parts.notices.locationTold(change.kind, change.payload);
    };
    applier.onChatCleared = [this](const ChatCleared &change) { m_parts.temps.onV2ChatClearedApplied(change); };
    applier.onTempAdopted = [this](const TempAdopted &change) { m_parts.temps.onApplierTempReconciled(change); };
    applier.isRecentlyDeletedId = [this](qint64 messageId) { return m_parts.messages.isRecentlyDeleted(messageId); };
    applier.isWithdrawn = [this](qint64 chatId, qint64 messageId, const QString &clientOpId) {
        return m_parts.withdrawn.takeBack(chatId, messageId, clientOpId);
    };
    applier.onMessageEdited = [this](const MessageEdited &change) { m_parts.temps.onEditApplied(change.message); };
    applier.onMessageDeleted = [this](const MessageDeleted &change) {
        m_parts.messages.noteDeleted(change.messageId);
        m_parts.list.forgetMessage(change.chatId, change.messageId);
        if (change.isForAll)
            m_parts.messages.removeQuotes(change.chatId, change.messageId);
        if (!m_parts.messages.findLoadedMessage(change.chatId, change.messageId)) {
            m_parts.loader.replacePreview(change.messageId);
            m_parts.services.database.deleteMessage(change.messageId);      // a page may have stored it anew meanwhile
            notify();                                                       // its row may have lost a badge or a heart
            return;
        }
        m_parts.messages.removeMessageFromChat(change.chatId, change.messageId);
        m_parts.messages.bumpMessageVersion(change.chatId);
        notify();
    };
}

QCoro::Task<> ChatProvider::init()
{
    const Turn session = m_parts.session.generation.current();
    m_parts.memory.loadFileTypeOverrides();
    m_parts.list.loadHiddenChats();
    m_parts.list.loadPinnedChats();
    m_parts.list.loadVoiceBlocked();
    inBackground(m_parts.uploads.restoreMediaUploads());
    if (!std::exchange(m_followsSocket, true)) {            // before it opens: the first events count too
        m_parts.events.install();
        connect(&m_parts.services.socket, &WebSocketService::resubscribed, this, [this] {
            m_parts.list.noteBreak();
            m_parts.loader.noteBreak();
            m_parts.presence.noteBreak();
            m_parts.contacts.noteBreak();
            m_parts.actions.onConnectionRestored();
        });
        connect(&m_parts.services.socket, &WebSocketService::closed, this, [this] {
            if (m_parts.session.currentUserId)              // else it is closed because they leave
                emit m_parts.notices.lineLost();
        });
        connect(&m_parts.services.socket, &WebSocketService::pinged, this, [this] {
            m_parts.list.askAgain();
            m_parts.loader.askAgain();
            m_parts.refused.askAgain();
        });
    }
    co_await m_parts.services.socket.connect();
    if (!session.isCurrent())
        co_return;
    m_parts.list.attachChatsStream();
    inBackground(m_parts.actions.coldStartResumeSends());
}

// No wait before the wipe: nobody sees a half-empty state.
QCoro::Task<> ChatProvider::reset(bool wipeDatabase)
{
    ChatSession &session = m_parts.session;
    const bool isQueueOpen = session.outboxWritesEnabled;
    session.outboxWritesEnabled = isQueueOpen && !wipeDatabase;     // what is queued now would be wiped unsent
    m_parts.actions.leave();
    session.outboxWritesEnabled = isQueueOpen;
    session.generation.next();
    m_parts.sender.reset();
    m_parts.withdrawn.reset();
    m_parts.actions.reset();
    m_parts.list.reset();
    m_parts.messages.reset();
    session.currentUserId.reset();
    session.activeChatId.reset();
    session.beingLeft.clear();
    m_parts.presence.reset();
    m_parts.memory.reset();
    if (wipeDatabase)
        m_parts.memory.forgetAccount();
    m_parts.contacts.reset();
    m_parts.uploads.suspendUploads();
    m_parts.uploads.reset();
    m_parts.temps.reset();
    m_parts.fetcher.reset();
    m_parts.loader.reset();
    m_parts.events.reset();
    m_parts.services.reactionGuard = {};
    emit m_parts.notices.activeChatChanged(std::nullopt);
    emit m_parts.notices.accountLeft();
    m_parts.services.socket.disconnect();
    notify();
    if (wipeDatabase)
        co_await m_parts.services.database.clearAll();
}

QCoro::Task<> ChatProvider::resetButUnsent()
{
    reset(false);
    return m_parts.services.database.clearAll(true);
}

// What the user looks at

void ChatProvider::setAppFocused(bool isFocused)
{
    ChatSession &session = m_parts.session;
    const bool wasFocused = std::exchange(session.isAppFocused, isFocused);
    if (!session.activeChatId || wasFocused == isFocused)
        return;
    const qint64 chatId = *session.activeChatId;
    if (!isFocused) {
        m_parts.services.chats.unfocus(m_parts.services.socket.socketId());
        m_parts.presence.stopFocusHeartbeat();
        return;
    }
    m_parts.presence.startStatusPolling(chatId);
    m_parts.presence.sendFocus(chatId);
    m_parts.presence.startFocusHeartbeat(chatId);
    m_parts.memory.noteSeen(chatId, m_parts.list.markAllRead(chatId));
    inBackground(m_parts.memory.tellRead(chatId));
    emit m_parts.notices.nothingNewIn(chatId);
    notify();
}

void ChatProvider::setOffline(bool isOffline)
{
    if (std::exchange(m_parts.session.isOffline, isOffline) != isOffline)
        notify();
}

QCoro::Task<> ChatProvider::refreshActiveChat(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.loader.refreshMessages(chatId);
    if (session.isCurrent() && m_parts.session.activeChatId)
        co_await m_parts.memory.markRead(*m_parts.session.activeChatId);
}

QCoro::Task<> ChatProvider::onAppResumed()
{
    if (!m_parts.session.currentUserId)
        co_return;
    DebugLogService::chat(u"App resumed — resyncing"_s);
    m_parts.list.tellPins();
    std::vector<QCoro::Task<>> steps;
    steps.push_back(m_parts.list.loadChats());
    steps.push_back(m_parts.services.sync.probe(m_parts.services.api));
    inBackground(m_parts.sender.kickV1SendsNow());
    m_parts.uploads.kickWaitingUploads();
    if (m_parts.session.activeChatId)
        steps.push_back(refreshActiveChat(*m_parts.session.activeChatId));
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

void ChatProvider::storeAnew()
{
    m_parts.list.storeAnew();
    for (const qint64 chatId : m_parts.messages.chatIds())
        m_parts.services.database.upsertMessages(values(m_parts.messages.getAllMessages(chatId)));
}

QString ChatProvider::titleOf(const Chat &chat) const
{
    const auto me = m_parts.session.currentUserId;
    const QString title = chat.displayNameFor(me);
    const User *other = chat.isPersonal() ? chat.otherMember(me) : nullptr;
    return other ? m_parts.services.nicknames.displayName(other->id, title) : title;
}

void ChatProvider::tellTitle()
{
    const auto chatId = m_parts.session.activeChatId;
    const ChatPtr chat = chatId ? m_parts.list.getChat(*chatId) : nullptr;
    const QString title = chat ? titleOf(*chat) : QString();
    if (std::exchange(m_title, title) != title)
        emit m_parts.notices.titleChanged(title);
}

void ChatProvider::setActiveChat(std::optional<qint64> chatId)
{
    const bool wasOpen = std::exchange(m_parts.session.activeChatId, chatId).has_value();
    if (chatId) {                           // closed, it keeps its place until another one is open
        m_parts.list.setOpenChat(*chatId);
        m_parts.notify();
    }
    emit m_parts.notices.activeChatChanged(chatId);
    tellTitle();
    if (!chatId) {
        m_parts.presence.stopStatusPolling();
        m_parts.presence.stopFocusHeartbeat();
        if (wasOpen)
            m_parts.services.chats.unfocus(m_parts.services.socket.socketId());
        return;
    }
    m_parts.presence.startStatusPolling(*chatId);
    if (!m_parts.session.isAppFocused)
        return;                             // a call over it has ended, say: nobody sees it before setAppFocused()
    emit m_parts.notices.nothingNewIn(*chatId);
    m_parts.presence.sendFocus(*chatId);
    m_parts.presence.startFocusHeartbeat(*chatId);
}

void ChatProvider::setOutboxWritesEnabled(bool isEnabled)
{
    m_parts.session.outboxWritesEnabled = isEnabled;
}

void ChatProvider::setRepositoryReadsEnabled(bool isEnabled)
{
    m_parts.session.repositoryReadsEnabled = isEnabled;
}
