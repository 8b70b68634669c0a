#include "chat_list.h"

#include "database/database_service.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/presence_tracker.h"
#include "repositories/chats_repository.h"
#include "services/chat/chat_service.h"
#include "services/sync/v2_stack.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/errors.h"
#include "utils/waiting.h"

#include <QDebug>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

bool hasSameRow(const Chat &one, const Chat &other)
{
    const auto row = [](const Chat &chat) {
        return std::tuple(chat.lastMessage ? chat.lastMessage->id : 0, chat.unreadCount, chat.isMuted, chat.isMutedInGroup,
                          chat.pendingJoinRequests);
    };
    return row(one) == row(other);
}

// The copy of the last message that comes may be older than the row: a status never falls.
ChatPtr withRisenStatus(const ChatPtr &before, const ChatPtr &after)
{
    const auto &shown = before->lastMessage;
    const auto &next = after->lastMessage;
    if (!shown || !next || next->id != shown->id || next->isTemporary() || next->status >= shown->status)
        return after;
    Chat risen = *after;
    risen.lastMessage->status = shown->status;
    return std::make_shared<const Chat>(std::move(risen));
}

// Of several chats with oneself: the one with the latest message, else the oldest.
bool isBetterSelfChat(const ChatPtr &one, const ChatPtr &other)
{
    if (one->lastMessage.has_value() != other->lastMessage.has_value())
        return one->lastMessage.has_value();
    const QDateTime a = ChatTable::activityTime(*one), b = ChatTable::activityTime(*other);
    return one->lastMessage ? a > b : a < b;
}

} // namespace

ChatList::ChatList(ChatParts &parts)
    : m_parts(parts), m_marks(parts.services.preferences, parts.services.accounts), m_writer(parts.services.database),
      m_infoCalls("refreshChatInfo", [this](qint64 chatId) { return refreshChatInfo(chatId); })
{
    m_writer.onWritten = [this] {
        if (m_stream)
            m_stream->disregardChange();
        if (m_stream && !m_writer.isWriting() && std::exchange(m_isStreamBehind, false))
            m_stream->refresh();
    };
}

ChatList::~ChatList() = default;

QList<ChatPtr> ChatList::visibleChats() const
{
    QList<ChatPtr> visible = m_table.rows();
    if (hasHiddenChats())
        visible.removeIf([this](const ChatPtr &chat) { return isChatHidden(chat->id); });
    return visible;
}

// A personal chat without any message may only be out of the list.
bool ChatList::hasEnded(const Chat &chat, bool wasListed) const
{
    const bool isDeleted = chat.isPersonal() && m_deleted.contains(chat.id);       // a channel may be looked at by anybody
    const bool isGone = isDeleted || (wasListed && (chat.lastMessage || chat.isGroup()));
    return isGone && !m_table.contains(chat.id) && !chat.isSelfChat(m_parts.session.currentUserId);
}

ChatPtr ChatList::getChatByUserId(qint64 userId) const
{
    const QList<ChatPtr> found = m_table.personalChatsWith(userId);
    return found.isEmpty() ? nullptr : found.first();
}

bool ChatList::isBlocked(const Chat &chat) const
{
    if (const ChatPtr listed = m_table.find(chat.id))
        return listed->isBlocked;
    const User *other = chat.isPersonal() ? chat.otherMember(m_parts.session.currentUserId) : nullptr;
    return other && m_blocked.contains(other->id);
}

// A channel that names its chat is never found by its name: several may share it.
ChatPtr ChatList::chatOfChannel(std::optional<qint64> chatId, const QString &name) const
{
    const auto isIt = [&](const ChatPtr &chat) { return chat->isChannel() && (chatId ? chat->id == *chatId : chat->name == name); };
    const auto found = std::find_if(m_table.rows().begin(), m_table.rows().end(), isIt);
    return found == m_table.rows().end() ? nullptr : *found;
}

QList<qint64> ChatList::badgeExcludedChatIds() const
{
    QList<qint64> ids;
    for (const ChatPtr &chat : m_table.rows()) {
        if (chat->isChannel() || chat->isMuted || isChatHidden(chat->id))
            ids.append(chat->id);
    }
    return ids;
}

// Loading

QCoro::Task<> ChatList::loadChats()
{
    if (!m_parts.session.currentUserId)             // one has left, the next isn't there yet
        co_return;
    const Turn session = m_parts.session.generation.current();
    const int asked = m_changes.ask();
    if (m_table.rows().isEmpty())
        m_isLoadingChats = true;
    const Deferred<QList<Chat>> answer;
    detail::forward(fetchChats(), answer);
    bool isLate = false;
    std::exception_ptr failure;
    try {
        auto limited = withLimit(answer.task(), 8s);
        co_await limited;
    } catch (const TimeLimitExceeded &) {
        isLate = true;
    } catch (...) {
        failure = std::current_exception();
    }
    if (!session.isCurrent())
        co_return;
    if (!isLate && !failure) {
        takeServerChats(answer.get(), asked);
        co_return;
    }
    qInfo().noquote() << "[ChatProvider] loadChats:" << (isLate ? u"no answer yet"_s : errorText(failure));
    if (isLate)
        inBackground(takeLateAnswer(answer, asked, session));
    else
        noteRefusal(asked, failure);
    co_await showStoredChatsOffline(session);
}

QCoro::Task<QList<Chat>> ChatList::fetchChats()
{
    const Turn session = m_parts.session.generation.current();
    const milliseconds askedAt = Clock::current().elapsed();
    const QList<Chat> chats = co_await m_parts.services.chats.getChats();
    if (session.isCurrent()) {
        QList<User> people;
        for (const Chat &chat : chats)
            people += chat.members;
        emit m_parts.notices.peopleTold(people, askedAt);
    }
    co_return chats;
}

QCoro::Task<> ChatList::takeLateAnswer(Deferred<QList<Chat>> answer, int asked, Turn session)
{
    std::exception_ptr failure;
    try {
        co_await answer;
    } catch (...) {
        failure = std::current_exception();
    }
    if (!session.isCurrent())
        co_return;
    if (failure)
        noteRefusal(asked, failure);
    else
        takeServerChats(answer.get(), asked);
}

void ChatList::noteRefusal(int asked, const std::exception_ptr &failure)
{
    if (isPassing(failure))
        m_refused = std::max(m_refused, asked);
}

void ChatList::askAgain()
{
    tellPins();
    if (std::exchange(m_refused, 0) > 0)
        inBackground(loadChats());
}

QCoro::Task<> ChatList::showStoredChatsOffline(Turn session)
{
    if (m_table.rows().isEmpty()) {
        QList<Chat> stored = co_await m_parts.services.database.getAllChats();
        if (!session.isCurrent())
            co_return;
        if (m_table.rows().isEmpty()) {
            QList<ChatPtr> chats;
            for (Chat &chat : stored) {
                if (chat.isRemovedFromGroup || (chat.isPersonal() && !chat.lastMessage))
                    continue;
                chat.unreadCount = 0;
                chats.append(std::make_shared<const Chat>(std::move(chat)));
            }
            m_table.assign(chats);
            takeStoredCounts(chats);
            identifySelfChat();
        }
    }
    for (const ChatPtr &chat : m_table.rows())
        m_parts.services.socket.subscribeToChat(chat->id);
    m_isLoadingChats = false;
    m_parts.notify();
}

QCoro::Task<> ChatList::showCachedChats()
{
    if (!m_table.rows().isEmpty())
        co_return;
    const Turn session = m_parts.session.generation.current();
    if (m_marks.pinned().isEmpty())
        loadPinnedChats();
    if (!hasHiddenChats())
        loadHiddenChats();
    QList<Chat> stored = co_await m_parts.services.database.getAllChats();
    if (!session.isCurrent() || !m_table.rows().isEmpty())
        co_return;
    QList<ChatPtr> chats;
    for (Chat &chat : stored) {
        if (chat.isRemovedFromGroup)
            m_parts.loader.noteLost(chat);
        else
            chats.append(std::make_shared<const Chat>(std::move(chat)));
    }
    if (chats.isEmpty())
        co_return;
    m_table.assign(chats);
    takeStoredCounts(chats);
    identifySelfChat();
    m_parts.notify();
}

void ChatList::takeBlock(const Chat &answer, int asked)
{
    const User *other = answer.isPersonal() ? answer.otherMember(m_parts.session.currentUserId) : nullptr;
    if (!other)
        return;
    if (answer.isBlocked)
        m_blocked.insert(other->id, std::max(asked, m_blocked.value(other->id)));
    else if (m_blocked.value(other->id) < asked)
        m_blocked.remove(other->id);
}

// Personal chats without a message stay out of the list, but nobody loses what is being written to, or the notes.
bool ChatList::isWorthListing(const Chat &chat, int asked) const
{
    if (chat.isRemovedFromGroup)
        return false;
    if (!chat.isPersonal() || chat.lastMessage)
        return true;
    const ChatPtr local = m_table.find(chat.id);
    if (!local || local->id == m_selfChatId || !m_parts.messages.temporaryMessages(local->id).isEmpty())
        return bool(local);
    return local->lastMessage && (local->lastMessage->isTemporary() || m_changes.hasNewPreview(chat.id, asked));
}

void ChatList::takeServerChats(const QList<Chat> &answer, int asked)
{
    if (asked < std::exchange(m_listAsked, std::max(m_listAsked, asked)))
        return;                                 // a later list was quicker
    if (m_refused < asked)
        m_refused = 0;
    QList<qint64> voiceBlocked, voiceAllowed;
    QStringList unread;
    QList<Chat> chats;
    chats.reserve(answer.size());
    for (const Chat &chat : answer) {
        (chat.voiceAllowed ? voiceAllowed : voiceBlocked).append(chat.id);
        takeBlock(chat, asked);
        if (!isWorthListing(chat, asked))
            continue;
        chats.append(chat);
        if (chat.unreadCount > 0)
            unread.append(u"%1=%2"_s.arg(chat.id).arg(chat.unreadCount));
    }
    m_marks.setVoiceBlocked(voiceBlocked, voiceAllowed);
    if (!unread.isEmpty())
        unreadLog("SERVER loadChats: "_L1 + unread.join(u','));

    mergeChats(chats, asked);
    tellChangedPeople();
    const auto pins = m_parts.services.chats.serverPinnedChatIds();
    if (pins && m_pinsChanged < asked)
        setPins(*pins);
    identifySelfChat();
    for (const Chat &chat : std::as_const(chats))
        takeUnseenReactions(chat, asked);
    inBackground(findPreviews());
    finishLoading();
    if (m_askedBeforeBreak && asked > *m_askedBeforeBreak) {
        m_askedBeforeBreak.reset();
        emit m_parts.notices.caughtUp();
    }
}

void ChatList::finishLoading()
{
    for (const ChatPtr &chat : m_table.rows()) {
        m_parts.services.socket.subscribeToChat(chat->id);
        if (chat->unreadCount < 1 && hasUnseenReaction(chat))
            emit m_parts.notices.nothingUnreadIn(chat->id);
        else if (chat->unreadCount < 1)
            emit m_parts.notices.nothingNewIn(chat->id);
    }
    cancelAllIfNothingIsNew();
    m_parts.presence.startChatListStatusPolling();
    m_isLoadingChats = false;
    m_parts.notify();
    inBackground(m_parts.loader.warmUpChatsInBackground());
    inBackground(m_parts.memory.tellReadAgain());
}

// The stored rows

void ChatList::attachChatsStream()
{
    V2Stack &stack = m_parts.services.stack;
    if (m_stream || !m_parts.session.repositoryReadsEnabled || !stack.isReady())
        return;
    m_stream = stack.chats().watchAll();
    QObject::connect(m_stream.get(), &ChatStream::emitted, m_stream.get(),
                     [this](const QList<Chat> &chats) { takeStoredChats(chats); });
}

void ChatList::detachChatsStream()
{
    m_stream.reset();
    m_isStreamBehind = false;
}

void ChatList::takeStoredChats(const QList<Chat> &chats)
{
    if (m_writer.isWriting()) {                 // what is here is newer
        m_isStreamBehind = true;
        return;
    }
    QSet<qint64> ids;
    bool isChanged = false;
    for (const Chat &stored : chats) {
        if (stored.isRemovedFromGroup)
            continue;
        ids.insert(stored.id);
        const ChatPtr local = m_table.find(stored.id);
        if (local && hasSameRow(*local, stored))
            continue;
        const auto chat = std::make_shared<const Chat>(stored);
        m_table.put(chat);
        takeStoredCounts({chat});
        isChanged = true;
    }
    for (const QList<ChatPtr> rows = m_table.rows(); const ChatPtr &chat : rows) {
        if (!ids.contains(chat->id)) {
            m_table.remove(chat->id);
            isChanged = true;
        }
    }
    if (!isChanged)
        return;
    identifySelfChat();
    m_parts.notify();
}

// Single chats

void ChatList::put(const ChatPtr &chat, int asked)
{
    ChatPtr changed = chat;
    if (const ChatPtr before = m_table.find(chat->id)) {
        changed = withRisenStatus(before, chat);
        m_changes.note(*before, *changed, asked);
    } else {
        m_changes.noteJoinedOrLeft(chat->id);
        m_deleted.remove(chat->id);
        m_joining.insert(chat->id);
    }
    m_table.put(changed);
    m_writer.store(changed);
    identifySelfChat();
}

void ChatList::identifySelfChat()
{
    if (!m_parts.session.currentUserId)
        return;
    QList<ChatPtr> candidates = m_table.chatsWithOneself(*m_parts.session.currentUserId);
    if (candidates.isEmpty()) {
        m_selfChatId.reset();
        return;
    }
    std::stable_sort(candidates.begin(), candidates.end(), isBetterSelfChat);
    m_selfChatId = candidates.takeFirst()->id;
    for (const ChatPtr &surplus : std::as_const(candidates)) {
        m_table.remove(surplus->id);
        if (!surplus->lastMessage)
            m_writer.remove(surplus->id);
    }
}

bool ChatList::patchChat(qint64 chatId, const Change &change)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return false;
    put(std::make_shared<const Chat>(change(*chat)), m_changes.now());
    return true;
}

void ChatList::insertChat(const Chat &chat)
{
    if (!m_table.contains(chat.id))
        replaceChat(chat);
}

void ChatList::replaceChat(const Chat &chat)
{
    const auto added = std::make_shared<const Chat>(chat);
    takeStoredCounts({added});
    put(added, m_changes.now());
}

// What happened between the answer that brought the chat and now was told to nobody here.
void ChatList::onJoined(qint64 chatId)
{
    if (!m_joining.remove(chatId))
        return;
    emit m_parts.notices.chatJoined(chatId);
    m_infoCalls.request(chatId);
    const bool isBack = m_parts.loader.lostChats().contains(chatId);        // the next run wouldn't know of the gap
    if (isBack || m_parts.messages.hasList(chatId) || m_parts.messages.isLoadingMessages(chatId)
        || m_parts.loader.isRefreshing(chatId)) {
        inBackground(m_parts.loader.refreshAfresh(chatId));
    }
}

void ChatList::markBlocked(qint64 userId)
{
    m_blocked.insert(userId, m_changes.now());
    for (const ChatPtr &chat : m_table.personalChatsWith(userId)) {
        patchChat(chat->id, [](Chat chat) {
            chat.isBlocked = true;
            return chat;
        });
        m_infoCalls.request(chat->id);          // it may be over already: nobody tells when it ends
    }
}

void ChatList::removeChat(qint64 chatId)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return;
    m_table.remove(chatId);
    m_unread.forget(chatId);
    m_changes.noteJoinedOrLeft(chatId);
    storeAsRemoved(chat);
    identifySelfChat();
    emit m_parts.notices.nothingNewIn(chatId);
}

void ChatList::eraseChat(qint64 chatId)
{
    forgetFileTypes(chatId);
    m_table.remove(chatId);
    m_deleted.insert(chatId);
    m_unread.forget(chatId);
    m_changes.noteJoinedOrLeft(chatId);
    m_writer.remove(chatId);
    identifySelfChat();
    emit m_parts.notices.nothingNewIn(chatId);
}

// The row stays with its messages, but no reading of the stored chats brings it back.
void ChatList::storeAsRemoved(const ChatPtr &chat)
{
    m_parts.loader.noteLost(*chat);
    Chat removed = *chat;
    removed.isRemovedFromGroup = true;
    m_writer.store(std::make_shared<const Chat>(std::move(removed)));
}

void ChatList::reset()
{
    m_writer.flush();
    detachChatsStream();
    m_table = {};
    m_marks.forget();
    m_selfChatId.reset();
    m_isLoadingChats = false;
    m_refused = 0;
    m_askedBeforeBreak.reset();
    m_changes.forget();
    m_pinsChanged = 0;
    m_pinCalls.next();
    m_unread.forget();
    m_infoCalls.forget();
    m_blocked.clear();
    m_deleted.clear();
    m_joining.clear();
    m_awaitingPreview.clear();
    m_noticesLookedBehind.clear();
    m_unlistedPreviews.clear();
    m_mutesUnderWay.clear();
    m_changedPeople.clear();
}
