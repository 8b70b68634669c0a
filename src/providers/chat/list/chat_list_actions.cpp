// What a user does to whole chats, and what counts as unread.

#include "chat_list.h"
#include "database/database_service.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/sync/outbox_worker.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

static constexpr int pinsUnderWay = std::numeric_limits<int>::max();        // newer than any list

QCoro::Task<> ChatList::togglePinChat(qint64 chatId)
{
    QList<qint64> pins = m_marks.pinned();
    if (!pins.removeOne(chatId))
        pins.prepend(chatId);
    setPins(pins);
    m_marks.setPinsUntold(true);
    m_parts.notify();
    inBackground(sendPins());
    co_return;
}

void ChatList::tellPins()
{
    if (m_marks.arePinsUntold())
        inBackground(sendPins());
}

// Until the service has heard of them, its lists have the old ones. When it can't be reached, the next connection tells it,
// and where that lasts, its next ping.
QCoro::Task<> ChatList::sendPins()
{
    const Turn latest = m_pinCalls.next();
    m_pinsChanged = pinsUnderWay;
    const Turnstile::Pass place = co_await m_pinLine.enter();
    if (!latest.isCurrent())
        co_return;
    std::exception_ptr failure;
    try {
        co_await m_parts.services.chats.setPinnedChats(m_marks.pinned());
    } catch (...) {
        failure = std::current_exception();
        DebugLogService::chat("pin sync failed: "_L1 + errorText(failure));
    }
    if (!latest.isCurrent() || (failure && TextSender::isTransientSendError(failure)))
        co_return;
    m_marks.setPinsUntold(false);
    m_pinsChanged = m_changes.now();
    if (failure)
        inBackground(loadChats());          // it keeps its own
}

void ChatList::takeToldPins(const QList<qint64> &chatIds)
{
    if (m_pinsChanged == pinsUnderWay)
        return;                             // the user's own are newer
    m_pinsChanged = m_changes.now();
    setPins(chatIds);
}

void ChatList::setPins(const QList<qint64> &chatIds)
{
    if (m_marks.setPinned(chatIds))
        m_table.setPins(m_marks.pinned());
}

void ChatList::loadPinnedChats()
{
    const bool isChanged = m_marks.loadPinned();
    if (m_marks.arePinsUntold())
        m_pinsChanged = pinsUnderWay;
    if (!isChanged)
        return;
    m_table.setPins(m_marks.pinned());
    m_parts.notify();
}

QCoro::Task<> ChatList::hideChat(qint64 chatId)
{
    m_marks.hide(chatId);
    m_parts.notify();
    co_return;
}

void ChatList::unhideChat(qint64 chatId)
{
    m_marks.unhide(chatId);
    m_parts.notify();
}

void ChatList::markVoiceBlocked(qint64 chatId)
{
    if (m_marks.setVoiceBlocked({chatId}))
        m_parts.notify();
}

QCoro::Task<> ChatList::toggleMute(qint64 chatId)
{
    const ChatPtr chat = getChat(chatId);
    if (!chat || m_mutesUnderWay.contains(chatId))
        co_return;
    const Turn session = m_parts.session.generation.current();
    const bool wasMuted = chat->isMuted;
    const auto setMuted = [this, chatId](bool isMuted) {
        patchChat(chatId, [isMuted](Chat chat) {
            chat.isMuted = isMuted;
            return chat;
        });
        m_parts.notify();
    };
    m_mutesUnderWay.insert(chatId);
    setMuted(!wasMuted);
    bool isDone = false;
    try {
        co_await m_parts.services.chats.toggleMute(chatId);
        isDone = true;
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] toggleMute error:" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    m_mutesUnderWay.remove(chatId);
    if (!isDone) {
        setMuted(wasMuted);
        m_infoCalls.request(chatId);        // only the answer may have been lost
    } else if (const ChatPtr muted = getChat(chatId)) {
        m_changes.note(*chat, *muted, m_changes.now());     // the service knows since this moment only
    }
}

void ChatList::forgetFileTypes(qint64 chatId)
{
    QList<qint64> ids;
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId))
        ids.append(message->id);
    m_parts.memory.removeFileTypeOverrides(ids);
}

QCoro::Task<bool> ChatList::clearChat(qint64 chatId, bool forAll)
{
    const Turn session = m_parts.session.generation.current();
    const qint64 newestId = markAllRead(chatId);
    cancelNotificationsOf(chatId);
    m_parts.reactions.forgetUnseen(chatId);
    const ChatServices &services = m_parts.services;
    forgetFileTypes(chatId);
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    m_parts.messages.clearChat(chatId);
    m_parts.actions.withdrawAll(chatId, unsent);
    patchChat(chatId, [](Chat chat) {
        chat.lastMessage.reset();
        chat.unseenReactionsCount = 0;
        return chat;
    });
    services.database.deleteMessagesForChat(chatId);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();

    if (m_parts.sender.isOutboxOpen()) {
        try {
            co_await services.outbox.enqueueClearChat(chatId, forAll, newestId);
            services.worker.tick();
            DebugLogService::v2(u"clearChat(v2): chat=%1 forAll=%2"_s.arg(chatId).arg(forAll ? u"true"_s : u"false"_s));
            co_return true;
        } catch (const std::exception &error) {
            DebugLogService::v2(u"clearChat(v2) enqueue failed: %1 — fallback to v1"_s.arg(QString::fromUtf8(error.what())),
                                true);
        }
        if (!session.isCurrent())
            co_return false;
    }
    try {
        co_await services.chats.clearChat(chatId, forAll);
        co_return true;
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] clearChat error:" << error.what();
    }
    bool isDone = false;                        // only the answer may have been lost
    try {
        if (session.isCurrent() && newestId > 0)
            isDone = co_await m_parts.loader.isClearedThere(chatId, newestId);
    } catch (const std::exception &error) {
        qInfo() << "[ChatProvider] whether the chat is cleared is unknown:" << error.what();
    }
    if (session.isCurrent() && !isDone) {
        m_parts.loader.undoClear(chatId);
        emit m_parts.provider.clearFailed(chatId);
    }
    co_return isDone;
}

QCoro::Task<bool> ChatList::deleteChat(qint64 chatId, bool forAll)
{
    const Turn session = m_parts.session.generation.current();
    if (const ChatPtr chat = getChat(chatId); chat && chat->isGroup()) {
        auto deletion = m_parts.groups.deleteGroupChat(chatId);
        const GroupActions::Outcome outcome = co_await deletion;
        co_return outcome == GroupActions::Outcome::Done;
    }
    try {
        co_await m_parts.services.chats.deleteChat(chatId, forAll);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] deleteChat error:" << error.what();
        co_return false;
    }
    if (!session.isCurrent())
        co_return true;
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    eraseChat(chatId);
    m_parts.messages.dropChat(chatId);
    m_parts.actions.withdrawAll(chatId, unsent);
    m_parts.services.socket.unsubscribeFromChat(chatId);
    m_parts.notify();
    co_return true;
}

void ChatList::tellEnd(const Chat &chat, bool isDeleted)
{
    if (chat.isGroup() && !m_parts.session.beingLeft.contains(chat.id))
        emit m_parts.provider.groupEnded(chat.id, chat.name, isDeleted);
}

QCoro::Task<ChatPtr> ChatList::createChat(qint64 userId)
{
    const Turn session = m_parts.session.generation.current();
    const int asked = m_changes.ask();
    std::optional<Chat> chat;
    try {
        chat = co_await m_parts.services.chats.createChat(userId);
    } catch (const std::exception &error) {
        qWarning() << "Create chat error:" << error.what();
    }
    if (!session.isCurrent())
        co_return ChatPtr();
    if (chat) {
        m_deleted.remove(chat->id);
        takeBlock(*chat, asked);
        if (chat->lastMessage)
            insertChat(*chat);
        m_parts.services.socket.subscribeToChat(chat->id);
    }
    m_parts.notify();
    if (!chat)
        co_return ChatPtr();
    const ChatPtr listed = getChat(chat->id);
    co_return listed ? listed : std::make_shared<const Chat>(*chat);
}

QCoro::Task<ChatPtr> ChatList::getOrCreateSelfChat(bool silent)
{
    const auto me = m_parts.session.currentUserId;
    if (!me)
        co_return ChatPtr();
    identifySelfChat();
    if (const ChatPtr known = selfChat())
        co_return known;
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> chat;
    try {
        chat = co_await m_parts.services.chats.createChat(*me);
    } catch (const std::exception &error) {
        qWarning() << "Self chat error:" << error.what();
    }
    if (!chat || !session.isCurrent())
        co_return ChatPtr();
    insertChat(*chat);
    m_parts.services.socket.subscribeToChat(chat->id);
    if (!silent)
        m_parts.notify();
    co_return selfChat();
}

// Unread messages

void ChatList::takeStoredCounts(const QList<ChatPtr> &chats)
{
    for (const ChatPtr &chat : chats) {
        m_unread.take(chat->id, {.unread = chat->unreadCount,
                                 .upTo = chat->lastMessage ? std::max(chat->lastMessage->id, qint64(0)) : 0,
                                 .asked = m_changes.now()});
    }
}

void ChatList::showUnread(qint64 chatId, bool isCertain)
{
    const int count = m_unread.count(chatId);
    if (const ChatPtr chat = getChat(chatId); chat && chat->unreadCount != count) {
        patchChat(chatId, [count](Chat chat) {
            chat.unreadCount = count;
            return chat;
        });
    }
    if (!isCertain)
        m_infoCalls.request(chatId);
}

bool ChatList::countUnread(qint64 chatId, qint64 messageId)
{
    const bool isUntold = m_unread.isUntold(chatId, messageId);
    const bool isNew = m_unread.add(chatId, messageId, m_changes.now());
    if (isNew)
        showUnread(chatId, m_unread.isCertain(chatId));
    return isNew || isUntold;
}

qint64 ChatList::markAllRead(qint64 chatId)
{
    const ChatPtr chat = getChat(chatId);
    const qint64 previewId = chat && chat->lastMessage ? chat->lastMessage->id : 0;
    const qint64 upTo = std::max({m_parts.messages.newestConfirmedId(chatId).value_or(0), previewId, m_unread.newestKnown(chatId)});
    m_unread.readAll(chatId, upTo, m_changes.now());
    showUnread(chatId);
    return upTo;
}

void ChatList::markRead(qint64 chatId, qint64 upTo)
{
    const bool isCertain = m_unread.read(chatId, upTo, m_changes.now());
    showUnread(chatId, isCertain);
}

void ChatList::noteReadThere(qint64 chatId)
{
    m_unread.noteReadThere(chatId, m_changes.now());
    if (const ChatPtr chat = getChat(chatId); chat && chat->unreadCount > 0)
        m_infoCalls.request(chatId);
}

void ChatList::countAnew(qint64 chatId)
{
    m_unread.forget(chatId);
    m_infoCalls.request(chatId);
}

void ChatList::noteLostReaction(qint64 chatId)
{
    noteReaction(chatId);
    if (const ChatPtr chat = getChat(chatId); chat && chat->unseenReactionsCount > 0)
        m_infoCalls.request(chatId);
}

void ChatList::forgetMessage(qint64 chatId, qint64 messageId)
{
    const bool isCertain = m_unread.remove(chatId, messageId, m_changes.now());
    m_parts.reactions.forgetUnseen(chatId, {messageId});
    noteLostReaction(chatId);
    showUnread(chatId, isCertain);
    m_parts.memory.noteDeleted(chatId, messageId);          // also when its chat isn't loaded
    emit m_parts.provider.messageDeleted(chatId, messageId);
}

void ChatList::forgetCleared(qint64 chatId, qint64 upTo)
{
    const bool isCertain = m_unread.read(chatId, upTo, m_changes.now());
    for (const qint64 messageId : m_parts.reactions.getUnseenReactionIds(chatId)) {
        if (messageId <= upTo)
            m_parts.reactions.forgetUnseen(chatId, {messageId});
    }
    noteLostReaction(chatId);
    showUnread(chatId, isCertain && upTo > 0);
    if (m_unread.count(chatId) == 0)
        emit m_parts.notices.nothingNewIn(chatId);
    emit m_parts.provider.chatCleared(chatId, upTo);
}

void ChatList::incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId)
{
    if (m_parts.session.isLookingAt(chatId) || chatId == m_selfChatId)
        return;
    const ChatPtr chat = getChat(chatId);
    if (!chat)
        return;
    if (messageId && (m_parts.messages.findLoadedMessage(chatId, *messageId)
                      || !m_unread.add(chatId, *messageId, m_changes.now()))) {
        qInfo() << "[ChatProvider] incrementUnreadIfNeeded: msg" << *messageId << "already in cache, skipping";
        return;
    }
    if (!messageId)
        m_unread.addUnknown(chatId);
    showUnread(chatId);
    unreadLog(u"INC chat=%1 %2→%3"_s.arg(chatId).arg(chat->unreadCount).arg(chat->unreadCount + 1));
    m_parts.notify();
}

void ChatList::cancelNotificationsOf(qint64 chatId)
{
    emit m_parts.notices.nothingNewIn(chatId);
    cancelAllIfNothingIsNew();
}

void ChatList::cancelAllIfNothingIsNew()
{
    if (totalUnreadCount() < 1 && !std::ranges::any_of(m_table.rows(), std::bind_front(&ChatList::hasUnseenReaction, this)))
        emit m_parts.notices.nothingNew();
}

bool ChatList::hasUnseenReaction(const ChatPtr &chat) const
{
    return !m_parts.reactions.getUnseenReactionIds(chat->id).isEmpty();
}

void ChatList::unreadLog(const QString &line)
{
    m_unreadLines.prepend(Clock::current().now().toString(u"HH:mm:ss "_s) + line);
    if (m_unreadLines.size() > 30)
        m_unreadLines.removeLast();
}
