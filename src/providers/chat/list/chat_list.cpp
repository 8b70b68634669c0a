#include "chat_list.h"

#include "chat_merge.h"
#include "database/database_service.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/presence_tracker.h"
#include "repositories/chats_repository.h"
#include "services/chat/chat_service.h"
#include "services/sync/v2_stack.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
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
    : m_parts(parts), m_marks(parts.services.preferences, parts.services.accounts), m_writer(parts.services.database)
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

ChatPtr ChatList::getChatByUserId(qint64 userId) const
{
    const QList<ChatPtr> found = m_table.personalChatsWith(userId);
    return found.isEmpty() ? nullptr : found.first();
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
    const Turn session = m_parts.session.generation.current();
    const int load = ++m_loads;
    if (m_table.rows().isEmpty())
        m_isLoadingChats = true;
    const Deferred<QList<Chat>> answer;
    detail::forward(m_parts.services.chats.getChats(), answer);
    bool isLate = false;
    QString failure;
    try {
        auto limited = withLimit(answer.task(), 8s);
        co_await limited;
    } catch (const TimeLimitExceeded &) {
        isLate = true;
    } catch (const std::exception &error) {
        failure = QString::fromUtf8(error.what());
    }
    if (!session.isCurrent())
        co_return;
    if (!isLate && failure.isNull()) {
        takeServerChats(answer.get(), load);
        co_return;
    }
    qInfo().noquote() << "[ChatProvider] loadChats:" << (isLate ? u"no answer yet"_s : failure);
    if (isLate)
        inBackground(takeLateAnswer(answer, load, session));
    co_await showStoredChatsOffline(session);
}

QCoro::Task<> ChatList::takeLateAnswer(Deferred<QList<Chat>> answer, int load, Turn session)
{
    const QList<Chat> chats = co_await answer;
    if (session.isCurrent())
        takeServerChats(chats, load);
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
        if (!chat.isRemovedFromGroup)
            chats.append(std::make_shared<const Chat>(std::move(chat)));
    }
    if (chats.isEmpty())
        co_return;
    m_table.assign(chats);
    identifySelfChat();
    m_parts.notify();
}

// Personal chats without a message stay out of the list, but nobody loses what is being written to, or the notes.
bool ChatList::isWorthListing(const Chat &chat) const
{
    if (chat.isRemovedFromGroup)
        return false;
    if (!chat.isPersonal() || chat.lastMessage)
        return true;
    const ChatPtr local = m_table.find(chat.id);
    return local && (local->id == m_selfChatId || (local->lastMessage && local->lastMessage->isTemporary())
                     || !m_parts.messages.temporaryMessages(local->id).isEmpty());
}

void ChatList::takeServerChats(const QList<Chat> &answer, int load)
{
    if (m_parts.services.neighbours.absorbEmojiStatuses) {
        QList<User> people;
        for (const Chat &chat : answer)
            people += chat.members;
        m_parts.services.neighbours.absorbEmojiStatuses(people);
    }
    QList<qint64> voiceBlocked, voiceAllowed;
    QStringList unread;
    QList<Chat> chats;
    chats.reserve(answer.size());
    for (const Chat &chat : answer) {
        (chat.voiceAllowed ? voiceAllowed : voiceBlocked).append(chat.id);
        if (!isWorthListing(chat))
            continue;
        chats.append(chat);
        if (chat.unreadCount > 0)
            unread.append(u"%1=%2"_s.arg(chat.id).arg(chat.unreadCount));
    }
    m_marks.setVoiceBlocked(voiceBlocked, voiceAllowed);
    if (!unread.isEmpty())
        unreadLog("SERVER loadChats: "_L1 + unread.join(u','));

    mergeChats(chats, load);
    applyServerPins(m_parts.services.chats.serverPinnedChatIds());
    identifySelfChat();
    for (const Chat &chat : std::as_const(chats)) {
        if (chat.unseenReactionsCount == 0)
            m_parts.reactions.forgetUnseen(chat.id);
    }
    if (!m_awaitingPreview.isEmpty())
        inBackground(resolveSystemLastMessages());
    finishLoading();
}

void ChatList::mergeChats(const QList<Chat> &chats, int load)
{
    const ChatMerge merge{
        .myUserId = m_parts.session.currentUserId,
        .watchedChatId = m_parts.session.isAppFocused ? m_parts.session.activeChatId : std::nullopt,
        .readUpTo = [this](qint64 chatId) { return m_parts.memory.readWatermark(chatId); },
        .isRecentlyDeleted = [this](qint64 messageId) { return m_parts.messages.isRecentlyDeleted(messageId); },
        .newestReadable = [this](qint64 chatId) {
            const MessageList messages = m_parts.messages.getAllMessages(chatId);
            const auto found = std::find_if(messages.rbegin(), messages.rend(),
                                            [](const MessagePtr &message) { return !message->isSystem(); });
            return found == messages.rend() ? nullptr : *found;
        },
        .arrivedSince = [this](qint64 chatId, qint64 messageId) {
            const MessageList messages = m_parts.messages.getAllMessages(chatId);
            int count = 0;
            for (auto message = messages.rbegin(); message != messages.rend() && (*message)->id != messageId; ++message)
                count += (*message)->id > messageId && !m_parts.session.isMe((*message)->userId);
            return count;
        },
    };
    // What joined or left the list since the request is not for this answer to say.
    const auto isNewer = [this, load](qint64 chatId) { return m_joinedOrLeft.value(chatId) >= load; };

    QList<ChatPtr> listed, changed;
    QSet<qint64> ids;
    for (const Chat &server : chats) {
        const ChatPtr local = m_table.find(server.id);
        if (!local && isNewer(server.id))
            continue;
        const ChatMerge::Result result = merge.merge(local, server);
        if (result.lacksPreview)
            m_awaitingPreview.insert(server.id);
        if (result.keptCount) {
            unreadLog(u"MERGE clamp chat=%1 server=%2→%3 (%4)"_s.arg(server.id).arg(server.unreadCount)
                          .arg(result.chat->unreadCount).arg(QLatin1String(result.keptCount)));
        }
        if (result.chat != local)
            changed.append(result.chat);
        listed.append(result.chat);
        ids.insert(server.id);
    }
    QList<ChatPtr> dropped;
    for (const ChatPtr &chat : m_table.rows()) {
        if (!ids.contains(chat->id))
            (isNewer(chat->id) ? listed : dropped).append(chat);
    }
    if (changed.isEmpty() && dropped.isEmpty())
        return;
    m_table.assign(listed);
    m_writer.store(changed);
    for (const ChatPtr &chat : std::as_const(dropped)) {
        m_parts.messages.dropChat(chat->id);
        m_parts.services.socket.unsubscribeFromChat(chat->id);
        storeAsRemoved(chat);
    }
}

void ChatList::finishLoading()
{
    const auto &cancelNotification = m_parts.services.neighbours.cancelNotification;
    for (const ChatPtr &chat : m_table.rows()) {
        m_parts.services.socket.subscribeToChat(chat->id);
        if (chat->unreadCount < 1)
            tell(cancelNotification, chat->id);
    }
    if (totalUnreadCount() < 1)
        tell(m_parts.services.neighbours.cancelAllNotifications);
    m_parts.presence.startChatListStatusPolling();
    m_isLoadingChats = false;
    m_parts.notify();
    inBackground(m_parts.loader.warmUpChatsInBackground());
}

QCoro::Task<> ChatList::resolveSystemLastMessages()
{
    const Turn session = m_parts.session.generation.current();
    const QSet<qint64> chatIds = std::exchange(m_awaitingPreview, {});
    for (const qint64 chatId : chatIds) {
        QList<Message> page;
        try {
            page = co_await m_parts.services.chats.getMessages(chatId, 20);
        } catch (const std::exception &error) {
            qInfo() << "[ChatProvider] no preview for chat" << chatId << error.what();
        }
        if (!session.isCurrent())
            co_return;
        const auto found = std::find_if(page.rbegin(), page.rend(), [](const Message &message) { return !message.isSystem(); });
        const ChatPtr chat = getChat(chatId);
        if (found == page.rend() || !chat || !chat->lastMessage || !chat->lastMessage->isSystem())
            continue;
        patchChat(chatId, [&](Chat chat) {
            chat.lastMessage = *found;
            return chat;
        });
        m_parts.notify();
    }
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
        m_table.put(std::make_shared<const Chat>(stored));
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

void ChatList::put(const ChatPtr &chat)
{
    m_table.put(chat);
    m_writer.store(chat);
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
    put(std::make_shared<const Chat>(change(*chat)));
    return true;
}

void ChatList::insertChat(const Chat &chat)
{
    if (!m_table.contains(chat.id))
        replaceChat(chat);
}

void ChatList::replaceChat(const Chat &chat)
{
    if (!m_table.contains(chat.id))
        m_joinedOrLeft.insert(chat.id, m_loads);
    put(std::make_shared<const Chat>(chat));
}

void ChatList::removeChat(qint64 chatId)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return;
    m_table.remove(chatId);
    m_joinedOrLeft.insert(chatId, m_loads);
    storeAsRemoved(chat);
    identifySelfChat();
}

void ChatList::eraseChat(qint64 chatId)
{
    m_table.remove(chatId);
    m_joinedOrLeft.insert(chatId, m_loads);
    m_writer.remove(chatId);
    identifySelfChat();
}

// The row stays with its messages, but no reading of the stored chats brings it back.
void ChatList::storeAsRemoved(const ChatPtr &chat)
{
    Chat removed = *chat;
    removed.isRemovedFromGroup = true;
    m_writer.store(std::make_shared<const Chat>(std::move(removed)));
}

void ChatList::updateChatLastMessage(qint64 chatId, const Message &message)
{
    if (message.isSystem())
        return;
    const ChatPtr chat = m_table.find(chatId);
    if (!chat) {
        const bool isFetching = m_unlistedPreviews.contains(chatId);
        m_unlistedPreviews.insert(chatId, message);
        if (!isFetching)
            fetchUnlistedChat(chatId);
        return;
    }
    const auto &present = chat->lastMessage;
    if (present && present->id != message.id && !present->isTemporary() && chronoCompare(*present, message) > 0)
        return;
    patchChat(chatId, [&](Chat chat) {
        chat.lastMessage = message;
        return chat;
    });
}

QCoro::Task<> ChatList::fetchUnlistedChat(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> chat;
    try {
        chat = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] ⚠️ Failed to fetch chat" << chatId << ":" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    const Message message = m_unlistedPreviews.take(chatId);
    if (m_table.contains(chatId)) {
        updateChatLastMessage(chatId, message);
    } else if (chat && !chat->isRemovedFromGroup) {
        if (!chat->lastMessage || chat->lastMessage->isSystem() || chronoCompare(message, *chat->lastMessage) > 0)
            chat->lastMessage = message;
        insertChat(*chat);
        m_parts.services.socket.subscribeToChat(chatId);
    }
    m_parts.notify();
}

void ChatList::syncPreviewFromMessages(qint64 chatId, const QList<MessagePtr> &messages)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return;
    const auto found = std::find_if(messages.rbegin(), messages.rend(), [this](const MessagePtr &message) {
        return !message->isSystem() && !m_parts.messages.isRecentlyDeleted(message->id);
    });
    if (found == messages.rend())
        return;
    const auto &present = chat->lastMessage;
    if (!present || (present->id != (*found)->id && !ChatMerge::isAhead(*present, **found)))
        updateChatLastMessage(chatId, **found);
}

bool ChatList::patchChatLastMessageStatus(qint64 messageId, MessageStatus status)
{
    const ChatPtr chat = m_table.findByPreview(messageId);
    if (!chat || status <= chat->lastMessage->status)
        return false;
    return patchPreview(messageId, [&](Message preview) {
        preview.status = status;
        return preview;
    });
}

bool ChatList::patchPreview(qint64 messageId, const std::function<Message(const Message &)> &change)
{
    const ChatPtr chat = m_table.findByPreview(messageId);
    return chat && patchChat(chat->id, [&](Chat chat) {
        chat.lastMessage = change(*chat.lastMessage);
        return chat;
    });
}

QCoro::Task<> ChatList::refreshChatInfo(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> fresh;
    QList<Chat> all;
    try {
        fresh = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo via getChatInfo failed:" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    if (fresh) {
        takeFreshInfo(*fresh, false);
        co_return;
    }
    try {
        all = co_await m_parts.services.chats.getChats();
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo fallback also failed:" << error.what();
    }
    const auto found = std::find_if(all.cbegin(), all.cend(), [chatId](const Chat &chat) { return chat.id == chatId; });
    if (session.isCurrent() && found != all.cend())
        takeFreshInfo(*found, true);
}

// A record that names more people than it counts is wrong about them.
void ChatList::takeFreshInfo(const Chat &fresh, bool isWhole)
{
    const bool isKnown = patchChat(fresh.id, [&](const Chat &local) {
        Chat chat = fresh;
        if (!isWhole) {
            if (fresh.membersCount && *fresh.membersCount < fresh.members.size())
                chat.members = local.members;
            chat.membersCount = fresh.membersCount.value_or(int(chat.members.size()));
        }
        chat.lastMessage = local.lastMessage;
        chat.unreadCount = local.unreadCount;
        return chat;
    });
    if (isKnown)
        m_parts.notify();
}

void ChatList::reset()
{
    m_writer.flush();
    detachChatsStream();
    m_table = {};
    m_marks.forget();
    m_selfChatId.reset();
    m_isLoadingChats = false;
    m_joinedOrLeft.clear();
    m_awaitingPreview.clear();
    m_unlistedPreviews.clear();
    m_mutesUnderWay.clear();
    m_countedFromPush.clear();
}
