#include "chat_provider.h"

#include "chat_ends.h"
#include "chat_events.h"
#include "chat_notices.h"
#include "chat_parts.h"
#include "database/database_service.h"
#include "providers/chat/list/chat_changes.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/list/pinned_chats.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/file_types.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/people/public_profiles.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/reconnection.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/sending/unsent_changes.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/chat/reaction_guard.h"
#include "services/sync/v2_sync_service.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"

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
    m_parts.services.socket.disconnect();
}

ChatList &ChatProvider::list() { return m_parts.list; }
MessageStore &ChatProvider::messages() { return m_parts.messages; }
MessageLoader &ChatProvider::loader() { return m_parts.loader; }
ChatMemory &ChatProvider::memory() { return m_parts.memory; }
ReadMarks &ChatProvider::reads() { return m_parts.reads; }
FileTypes &ChatProvider::fileTypes() { return m_parts.fileTypes; }
PublicProfiles &ChatProvider::profiles() { return m_parts.profiles; }
WarmUp &ChatProvider::warmUp() { return m_parts.warmUp; }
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
    session.owner = userId;
    m_parts.memory.forgetNobody();
    m_parts.reads.setAccount();
    m_parts.events.followLog();
    if (m_parts.services.database.isReady())
        inBackground(m_parts.actions.recallChanges());
}

QCoro::Task<> ChatProvider::init()
{
    const Turn session = m_parts.session.generation.current();
    m_parts.fileTypes.loadFileTypeOverrides();
    m_parts.list.loadHiddenChats();
    m_parts.pins.loadPinnedChats();
    m_parts.list.loadVoiceBlocked();
    inBackground(m_parts.uploads.restoreMediaUploads());
    m_parts.events.followSocket();
    co_await m_parts.services.socket.connect();
    if (!session.isCurrent())
        co_return;
    m_parts.list.attachChatsStream();
    inBackground(m_parts.reconnection.coldStartResumeSends());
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
    m_parts.unsent.reset();
    m_parts.reconnection.reset();
    m_parts.list.reset();
    m_parts.changes.forget();
    m_parts.chatLoader.reset();
    m_parts.previews.reset();
    m_parts.pins.reset();
    m_parts.reads.reset();
    m_parts.ends.reset();
    m_parts.messages.reset();
    session.currentUserId.reset();
    session.activeChatId.reset();
    m_parts.presence.reset();
    m_parts.memory.reset();
    m_parts.fileTypes.reset();
    m_parts.profiles.reset();
    if (wipeDatabase) {
        m_parts.memory.forgetAccount();
        m_parts.reads.forgetAccount();
        session.owner = 0;
    }
    m_parts.contacts.reset();
    m_parts.uploads.suspendUploads();
    m_parts.uploads.reset();
    m_parts.temps.reset();
    m_parts.fetcher.reset();
    m_parts.loader.reset();
    m_parts.warmUp.reset();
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
        m_parts.presence.tellFocus();
        m_parts.presence.stopFocusHeartbeat();
        return;
    }
    m_parts.presence.startStatusPolling(chatId);
    m_parts.presence.tellFocus();
    m_parts.presence.startFocusHeartbeat(chatId);
    m_parts.reads.noteSeen(chatId, m_parts.reads.markAllRead(chatId));
    inBackground(m_parts.reads.tellRead(chatId));
    emit m_parts.notices.nothingNewIn(chatId);
    notify();
}

void ChatProvider::setOffline(bool isOffline)
{
    if (std::exchange(m_parts.session.isOffline, isOffline) == isOffline)
        return;
    notify();
    if (!isOffline)
        m_parts.reconnection.onServiceBack();
}

QCoro::Task<> ChatProvider::refreshActiveChat(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.loader.refreshMessages(chatId);
    if (session.isCurrent() && m_parts.session.activeChatId)
        co_await m_parts.reads.markRead(*m_parts.session.activeChatId);
}

QCoro::Task<> ChatProvider::onAppResumed()
{
    if (!m_parts.session.currentUserId)
        co_return;
    DebugLogService::chat(u"App resumed — resyncing"_s);
    m_parts.pins.tellPins();
    std::vector<QCoro::Task<>> steps;
    steps.push_back(m_parts.chatLoader.loadChats());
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
            m_parts.presence.tellFocus();
        return;
    }
    m_parts.presence.startStatusPolling(*chatId);
    if (!m_parts.session.isAppFocused)
        return;                             // a call over it has ended, say: nobody sees it before setAppFocused()
    emit m_parts.notices.nothingNewIn(*chatId);
    m_parts.presence.tellFocus();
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
