#include "chat_list.h"

#include "chat_changes.h"
#include "chat_loader.h"
#include "pinned_chats.h"
#include "providers/chat/chat_ends.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_loader.h"
#include "read_marks.h"
#include "repositories/chats_repository.h"
#include "services/sync/v2_stack.h"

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

// What the other parts do for those who ask the list

QCoro::Task<> ChatList::loadChats() { return m_parts.chatLoader.loadChats(); }
bool ChatList::isLoadingChats() const { return m_parts.chatLoader.isLoadingChats(); }
QCoro::Task<> ChatList::showCachedChats() { return m_parts.chatLoader.showCachedChats(); }
QCoro::Task<> ChatList::refreshChatInfo(qint64 chatId) { return m_parts.chatLoader.refreshChatInfo(chatId); }
void ChatList::askAbout(qint64 chatId) { m_parts.chatLoader.askAbout(chatId); }
bool ChatList::countUnread(qint64 chatId, qint64 messageId) { return m_parts.reads.countUnread(chatId, messageId); }
void ChatList::incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId) { m_parts.reads.incrementUnreadIfNeeded(chatId, messageId); }
QCoro::Task<> ChatList::togglePinChat(qint64 chatId) { return m_parts.pins.togglePinChat(chatId); }
bool ChatList::isChatPinned(qint64 chatId) const { return m_parts.pins.isChatPinned(chatId); }
bool ChatList::hasEnded(const Chat &chat, bool wasListed) const { return m_parts.ends.hasEnded(chat, wasListed); }
void ChatList::noteOpened(qint64 chatId) { m_parts.ends.noteOpened(chatId); }

// People whom the user has blocked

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

void ChatList::markBlocked(qint64 userId)
{
    m_blocked.insert(userId, m_parts.changes.now());
    for (const ChatPtr &chat : m_table.personalChatsWith(userId)) {
        patchChat(chat->id, [](Chat chat) {
            chat.isBlocked = true;
            return chat;
        });
        m_parts.chatLoader.askAbout(chat->id);          // it may be over already: nobody tells when it ends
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
        const auto chat = std::make_shared<const Chat>(stored);
        m_table.put(chat);
        m_parts.reads.takeStoredCounts({chat});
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
        m_parts.changes.note(*before, *changed, asked);
    } else {
        m_parts.changes.noteJoinedOrLeft(chat->id);
        m_parts.ends.noteListed(chat->id);
        m_parts.chatLoader.noteListed(chat->id);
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

void ChatList::assign(const QList<ChatPtr> &rows, const QList<ChatPtr> &changed)
{
    m_table.assign(rows);
    m_writer.store(changed);
}

bool ChatList::patchChat(qint64 chatId, const Change &change)
{
    const ChatPtr chat = m_table.find(chatId);
    if (!chat)
        return false;
    put(std::make_shared<const Chat>(change(*chat)), m_parts.changes.now());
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
    m_parts.reads.takeStoredCounts({added});
    put(added, m_parts.changes.now());
}

void ChatList::takeOut(qint64 chatId)
{
    m_table.remove(chatId);
    m_parts.changes.noteJoinedOrLeft(chatId);
    identifySelfChat();
}

// The row stays with its messages, but no reading of the stored chats brings it back.
void ChatList::storeAsRemoved(const ChatPtr &chat)
{
    m_parts.loader.noteLost(chat->id);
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
    m_blocked.clear();
    m_mutesUnderWay.clear();
}
