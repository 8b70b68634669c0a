/*
 * Brings chats from the service into the shared list, and falls back on the database when the
 * service is late or fails. A request takes its number from changes.ask() before it waits, and the
 * answer keeps that number, so what happened here in between can win over it. After a wait the
 * session's turn is checked before shared state is touched, because the user may have changed.
 * Whole lists pass through takeServerChats, which merges them and ends in finishLoading; single
 * chats come through refreshChatInfo or fetchUnlisted.
 */
#include "chat_loader.h"

#include "chat_changes.h"
#include "chat_list.h"
#include "chat_previews.h"
#include "database/database_service.h"
#include "pinned_chats.h"
#include "preview_order.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/people/presence_tracker.h"
#include "read_marks.h"
#include "services/chat/chat_service.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/errors.h"
#include "utils/waiting.h"

#include <QDebug>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

ChatLoader::ChatLoader(ChatParts &parts)
    : m_parts(parts), m_infoCalls("refreshChatInfo", [this](qint64 chatId) { return refreshChatInfo(chatId); })
{
}

// Gives the service 8 seconds. A list that comes in time is taken and the database isn't asked. A
// late one is still awaited in the background, a failed one may be asked for again, and in both
// cases the stored chats are shown meanwhile.
QCoro::Task<> ChatLoader::loadChats()
{
    if (!m_parts.session.currentUserId)             // one has left, the next isn't there yet
        co_return;
    const Turn session = m_parts.session.generation.current();
    const int asked = m_parts.changes.ask();
    // A retry planned by noteRefusal is given the turn of its list, and a newer request moves that
    // turn on.
    m_lists.next();
    if (m_parts.list.table().rows().isEmpty())
        m_isLoadingChats = true;
    // The request runs apart from the limited wait. Running out of time ends only the wait, and
    // takeLateAnswer can go on with the same answer.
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
        noteRefusal(failure);
    co_await showStoredChatsOffline(session);
}

QCoro::Task<QList<Chat>> ChatLoader::fetchChats()
{
    const Turn session = m_parts.session.generation.current();
    // Read before the request, so the people in the answer are dated by when they were asked for,
    // not by when they arrived.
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

QCoro::Task<> ChatLoader::takeLateAnswer(Deferred<QList<Chat>> answer, int asked, Turn session)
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
        noteRefusal(failure);
    else
        takeServerChats(answer.get(), asked);
}

void ChatLoader::noteRefusal(const std::exception_ptr &failure)
{
    // Only a failure that passes by itself plans another list. After others nothing is repeated
    // from here.
    if (isPassing(failure))
        m_parts.services.api.askLater(m_lists.current(), [this] { inBackground(loadChats()); });
}

QCoro::Task<> ChatLoader::showStoredChatsOffline(Turn session)
{
    if (m_parts.list.table().rows().isEmpty()) {
        QList<Chat> stored = co_await m_parts.services.database.getAllChats();
        if (!session.isCurrent())
            co_return;
        // Checked again because another answer may have filled the list during the wait, and
        // assign() would put older stored rows in its place.
        if (m_parts.list.table().rows().isEmpty()) {
            QList<ChatPtr> chats;
            for (Chat &chat : stored) {
                if (chat.isRemovedFromGroup || (chat.isPersonal() && !chat.lastMessage))
                    continue;
                chat.unreadCount = 0;
                chats.append(std::make_shared<const Chat>(std::move(chat)));
            }
            m_parts.list.assign(chats);
            m_parts.reads.takeStoredCounts(chats);
            m_parts.list.identifySelfChat();
        }
    }
    // Rows that were there before are subscribed too, not just those read from the database.
    for (const ChatPtr &chat : m_parts.list.table().rows())
        m_parts.services.socket.subscribeToChat(chat->id);
    m_isLoadingChats = false;
    m_parts.notify();
}

// Fills an empty list from the database without asking the service for chats. Rows that exist at
// the start or appear during the wait stop it, so stored chats don't replace them.
QCoro::Task<> ChatLoader::showCachedChats()
{
    if (!m_parts.list.table().rows().isEmpty())
        co_return;
    const Turn session = m_parts.session.generation.current();
    if (m_parts.pins.isEmpty())
        m_parts.pins.loadPinnedChats();
    if (!m_parts.list.hasHiddenChats())
        m_parts.list.loadHiddenChats();
    QList<Chat> stored = co_await m_parts.services.database.getAllChats();
    if (!session.isCurrent() || !m_parts.list.table().rows().isEmpty())
        co_return;
    QList<ChatPtr> chats;
    for (Chat &chat : stored) {
        // A group one was removed from gets no row, but the message loader is told of it; onJoined
        // asks there whether a chat has come back.
        if (chat.isRemovedFromGroup)
            m_parts.loader.noteLost(chat.id);
        else
            chats.append(std::make_shared<const Chat>(std::move(chat)));
    }
    if (chats.isEmpty())
        co_return;
    m_parts.list.assign(chats);
    m_parts.reads.takeStoredCounts(chats);
    m_parts.list.identifySelfChat();
    m_parts.notify();
}

// Personal chats without a message stay out of the list, but nobody loses what is being written to, or the notes.
bool ChatLoader::isWorthListing(const Chat &chat, int asked) const
{
    if (chat.isRemovedFromGroup)
        return false;
    if (!chat.isPersonal() || chat.lastMessage)
        return true;
    // Without a row here, an empty personal chat isn't listed. With one, it stays if it is the
    // chat with oneself or has messages still on their way.
    const ChatPtr local = m_parts.list.getChat(chat.id);
    if (!local || m_parts.list.isSelfChat(local->id) || !m_parts.messages.temporaryMessages(local->id).isEmpty())
        return bool(local);
    // The answer may have been asked for before the first message came. A preview newer than the
    // request keeps the row then.
    return local->lastMessage && (local->lastMessage->isTemporary() || m_parts.changes.hasNewPreview(chat.id, asked));
}

void ChatLoader::takeServerChats(const QList<Chat> &answer, int asked)
{
    // Say m_listAsked is 7. An answer asked for as 5 leaves it at 7 and is dropped; one asked for
    // as 9 raises it to 9 and goes on.
    if (asked < std::exchange(m_listAsked, std::max(m_listAsked, asked)))
        return;                                 // a later list was quicker
    QList<qint64> voiceBlocked, voiceAllowed;
    QStringList unread;
    QList<Chat> chats;
    chats.reserve(answer.size());
    for (const Chat &chat : answer) {
        (chat.voiceAllowed ? voiceAllowed : voiceBlocked).append(chat.id);
        // Blocks and voice permissions are taken before the test below, so they also count for
        // chats that get no row.
        m_parts.list.takeBlock(chat, asked);
        if (!isWorthListing(chat, asked))
            continue;
        chats.append(chat);
        if (chat.unreadCount > 0)
            unread.append(u"%1=%2"_s.arg(chat.id).arg(chat.unreadCount));
    }
    m_parts.list.setVoiceBlocked(voiceBlocked, voiceAllowed);
    if (!unread.isEmpty())
        ReadMarks::unreadLog("SERVER loadChats: "_L1 + unread.join(u','));

    mergeChats(chats, asked);
    // Merging has gathered the changed profiles; they are told together once the rows are in
    // place.
    tellChangedPeople();
    // No value leaves the pins alone, while an empty list is still an answer and is passed on.
    if (const auto pins = m_parts.services.chats.serverPinnedChatIds())
        m_parts.pins.takeListed(*pins, asked);
    m_parts.list.identifySelfChat();
    for (const Chat &chat : std::as_const(chats))
        takeUnseenReactions(chat, asked);
    inBackground(m_parts.previews.findPreviews());
    finishLoading();
    // If the break was noted at 12, a list asked for as 12 may lack what came during it and
    // doesn't count as catching up; one asked for as 13 does.
    if (m_askedBeforeBreak && asked > *m_askedBeforeBreak) {
        m_askedBeforeBreak.reset();
        emit m_parts.notices.caughtUp();
    }
}

void ChatLoader::finishLoading()
{
    for (const ChatPtr &chat : m_parts.list.table().rows()) {
        m_parts.services.socket.subscribeToChat(chat->id);
        // A chat without unread messages can still hold a reaction nobody has seen, and then it
        // isn't reported as having nothing new.
        if (chat->unreadCount < 1 && m_parts.reads.hasUnseenReaction(chat))
            emit m_parts.notices.nothingUnreadIn(chat->id);
        else if (chat->unreadCount < 1)
            emit m_parts.notices.nothingNewIn(chat->id);
    }
    m_parts.reads.cancelAllIfNothingIsNew();
    m_parts.presence.startChatListStatusPolling();
    // Cleared before notify(), so whoever reads the state on that signal no longer finds it
    // loading.
    m_isLoadingChats = false;
    m_parts.notify();
    inBackground(m_parts.warmUp.warmUpChatsInBackground());
    inBackground(m_parts.reads.tellReadAgain());
}

// Single chats

QCoro::Task<> ChatLoader::refreshChatInfo(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Chat> fresh;
    QList<Chat> all;
    int asked = m_parts.changes.ask();
    try {
        fresh = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo via getChatInfo failed:" << error.what();
    }
    if (!session.isCurrent())
        co_return;
    if (fresh) {
        takeFreshInfo(*fresh, false, asked);
        co_return;
    }
    // The fallback is a later request and needs its own number. With the old one, changes made
    // between the two would seem newer than this answer.
    asked = m_parts.changes.ask();
    try {
        all = co_await fetchChats();
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] refreshChatInfo fallback also failed:" << error.what();
        co_return;
    }
    if (!session.isCurrent())
        co_return;
    // If even the whole list lacks the chat, that list is merged, and mergeChats drops the row
    // unless the chat was joined or left since the request.
    const auto found = std::find_if(all.cbegin(), all.cend(), [chatId](const Chat &chat) { return chat.id == chatId; });
    if (found != all.cend())
        takeFreshInfo(*found, true, asked);
    else                                        // left on another device
        takeServerChats(all, asked);
}

// What happened between the answer that brought the chat and now was told to nobody here.
void ChatLoader::onJoined(qint64 chatId)
{
    // Works once for a new row: remove() fails unless noteListed or mergeChats has marked the
    // chat, so later events don't announce it again.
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

// Keeps one message for a chat while its record is fetched. The first call starts the fetch; later
// ones only replace the message, and a system message doesn't displace the one that is kept.
void ChatLoader::fetchUnlisted(qint64 chatId, const Message &message)
{
    const auto known = m_unlistedPreviews.constFind(chatId);
    // Settled before insert(), which may invalidate the iterator.
    const bool isFetching = known != m_unlistedPreviews.cend();
    if (!isFetching || !message.isSystem())
        m_unlistedPreviews.insert(chatId, message);
    if (!isFetching)
        fetchUnlistedChat(chatId);
}

QCoro::Task<> ChatLoader::fetchUnlistedChat(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    const int asked = m_parts.changes.ask();
    std::optional<Chat> chat;
    std::exception_ptr failure;
    try {
        chat = co_await m_parts.services.chats.getChatInfo(chatId);
    } catch (const std::exception &error) {
        qWarning() << "[ChatProvider] ⚠️ Failed to fetch chat" << chatId << ":" << error.what();
        failure = std::current_exception();
    }
    if (!session.isCurrent())
        co_return;
    // Taking the message also ends the fetching state, so the next message for a chat that is
    // still unlisted starts a new fetch.
    const Message message = m_unlistedPreviews.take(chatId);
    // The chat may have got its row during the wait. The message then competes with the preview
    // there like any other.
    if (m_parts.list.table().contains(chatId)) {
        m_parts.previews.updateChatLastMessage(chatId, message);
    } else if (failure) {
        noteRefusal(failure);                   // the list holds that chat, too
    } else if (chat && !chat->isRemovedFromGroup && !m_parts.changes.hasJoinedOrLeft(chatId, asked)) {
        Chat listed = merged(nullptr, *chat, asked);
        const auto &told = listed.lastMessage;
        // Without a preview in the record even a system message is used. Otherwise a system
        // message changes nothing, and a readable one wins unless the record's preview is
        // readable, too, and ahead of it.
        if (!told || (!message.isSystem() && (told->isSystem() || !isAhead(*told, message))))
            listed.lastMessage = message;
        m_parts.list.put(std::make_shared<const Chat>(listed), asked);
        m_parts.services.socket.subscribeToChat(chatId);
        inBackground(m_parts.previews.findPreviews());
    }
    m_parts.notify();
}

void ChatLoader::noteBreak()
{
    m_askedBeforeBreak = m_parts.changes.now();
}

void ChatLoader::reset()
{
    m_isLoadingChats = false;
    // Moves past the turn given to retries that were planned before the reset.
    m_lists.next();
    m_askedBeforeBreak.reset();
    m_infoCalls.forget();
    m_joining.clear();
    m_unlistedPreviews.clear();
    m_changedPeople.clear();
}
