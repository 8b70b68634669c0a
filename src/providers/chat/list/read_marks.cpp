#include "read_marks.h"

#include "chat_changes.h"
#include "chat_list.h"
#include "chat_loader.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/text_sender.h"
#include "services/account/account_prefs.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/sync/outbox_worker.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"
#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

static const auto untoldReadsKey = u"untold_reads"_s;
static constexpr milliseconds tellAgainAfter{15'000};

// By chat: up to where. The program may end before the service has heard of them.
static void storeReads(AccountPrefs preferences, const QHash<qint64, qint64> &reads)
{
    QJsonObject all;
    for (auto read = reads.cbegin(); read != reads.cend(); ++read)
        all.insert(QString::number(read.key()), read.value());
    if (all.isEmpty())
        preferences.remove(untoldReadsKey);
    else
        preferences.setString(untoldReadsKey, json::compact(all));
}

static QHash<qint64, qint64> storedReads(const AccountPrefs &preferences)
{
    QHash<qint64, qint64> reads;
    const QJsonObject all = json::parseObject(preferences.getString(untoldReadsKey).value_or(QString()).toUtf8());
    for (auto read = all.begin(); read != all.end(); ++read)
        reads.insert(read.key().toLongLong(), json::looseInt(*read).value_or(0));
    return reads;
}

QCoro::Task<> ReadMarks::markRead(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const QString line = u"CLIENT markRead chat=%1"_s.arg(chatId);
    emit m_parts.notices.lookWanted();
    if (!m_parts.session.isAppFocused) {
        unreadLog(line + " SKIPPED — window not visible"_L1);
        co_return;
    }
    unreadLog(line);

    const qint64 upTo = markAllRead(chatId);
    account().readUpTo.insert(chatId, upTo);
    m_parts.notify();
    cancelNotificationsOf(chatId);

    if (upTo > 0 && m_parts.sender.isOutboxOpen()) {
        const bool isQueued = co_await queueReadMark(chatId, upTo);
        if (isQueued || !turn.isCurrent())
            co_return;
    }
    co_await tellRead(chatId);
}

void ReadMarks::noteSeen(qint64 chatId, qint64 messageId)
{
    qint64 &upTo = account().readUpTo[chatId];
    upTo = std::max(upTo, messageId);
    markReadUpTo(chatId, messageId);
}

// Whoever opens a chat marks it read, but its messages may come later than that.
void ReadMarks::noteShown(qint64 chatId)
{
    const auto marked = readWatermark(chatId);
    if (!marked || !m_parts.session.isLookingAt(chatId))
        return;
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    const bool hasNewer = std::any_of(messages.begin(), messages.end(), [&](const MessagePtr &message) {
        return message->id > *marked && !m_parts.session.isMe(message->userId);
    });
    if (hasNewer)
        inBackground(markRead(chatId));
}

QCoro::Task<> ReadMarks::tellRead(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const qint64 upTo = readWatermark(chatId).value_or(0);
    std::exception_ptr failure;
    try {
        co_await m_parts.services.chats.markRead(chatId);
    } catch (...) {
        failure = std::current_exception();
        DebugLogService::chat("markRead failed: " + errorText(failure));
    }
    if (!turn.isCurrent())
        co_return;
    QHash<qint64, qint64> &untold = account().untold;
    if (failure && TextSender::isTransientSendError(failure)) {
        untold.insert(chatId, std::max(untold.value(chatId), upTo));
        storeReads(preferences(), untold);
        tellLater();
        co_return;
    }
    if (untold.value(chatId) <= upTo && untold.remove(chatId))
        storeReads(preferences(), untold);
    if (!failure)
        noteReadThere(chatId);
}

// The service's list comes first: nobody may have seen what it counts.
void ReadMarks::tellLater()
{
    m_tellingAgain.start(tellAgainAfter, [this] {
        const QHash<qint64, qint64> untold = account().untold;
        if (untold.isEmpty())
            return;
        tellLater();                        // what is unread may be deleted
        bool isAnyDue = false;
        for (auto mark = untold.cbegin(); mark != untold.cend(); ++mark)
            isAnyDue |= canTellAgain(mark.key(), mark.value());
        if (isAnyDue)
            inBackground(m_parts.chatLoader.loadChats());
    });
}

// A direct mark covers all that the service holds: where something unread has come since, the user's next one will do.
bool ReadMarks::canTellAgain(qint64 chatId, qint64 upTo) const
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    return (upTo > 0 && m_parts.sender.isOutboxOpen()) || (chat && chat->unreadCount == 0);
}

QCoro::Task<> ReadMarks::tellReadAgain()
{
    const Turn turn = m_parts.session.generation.current();
    const QHash<qint64, qint64> untold = account().untold;
    for (auto mark = untold.cbegin(); mark != untold.cend() && turn.isCurrent(); ++mark) {
        if (mark.value() > 0 && m_parts.sender.isOutboxOpen()) {
            const bool isQueued = co_await queueReadMark(mark.key(), mark.value());
            if (isQueued && turn.isCurrent() && account().untold.remove(mark.key()))
                storeReads(preferences(), account().untold);
        } else if (canTellAgain(mark.key(), mark.value())) {
            co_await tellRead(mark.key());
        }
    }
}

QCoro::Task<bool> ReadMarks::queueReadMark(qint64 chatId, qint64 upTo)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        co_await m_parts.services.outbox.enqueueMarkRead(chatId, upTo);
    } catch (...) {
        DebugLogService::v2("markRead(v2) enqueue failed: " + errorText(std::current_exception()) + " — fallback", true);
        co_return false;
    }
    if (turn.isCurrent())
        m_parts.services.worker.tick();
    DebugLogService::v2(u"markRead(v2): chat=%1 upTo=%2"_s.arg(chatId).arg(upTo));
    co_return true;
}

std::optional<qint64> ReadMarks::readWatermark(qint64 chatId) const
{
    const Account account = this->account();
    const auto found = account.readUpTo.constFind(chatId);
    return found == account.readUpTo.cend() ? std::nullopt : std::optional(*found);
}

bool ReadMarks::countUnread(qint64 chatId, qint64 messageId)
{
    const bool isNews = m_unread.isNews(chatId, messageId);
    const bool isCounted = m_unread.add(chatId, messageId, m_parts.changes.now());
    if (isCounted)
        showUnread(chatId, m_unread.isCertain(chatId));
    return isCounted || isNews;
}

void ReadMarks::incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId)
{
    if (m_parts.session.isLookingAt(chatId) || m_parts.list.isSelfChat(chatId))
        return;
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat)
        return;
    if (messageId && (m_parts.messages.findLoadedMessage(chatId, *messageId)
                      || !m_unread.add(chatId, *messageId, m_parts.changes.now()))) {
        qInfo() << "[ChatProvider] incrementUnreadIfNeeded: msg" << *messageId << "already in cache, skipping";
        return;
    }
    if (!messageId)
        m_unread.addUnknown(chatId);
    showUnread(chatId);
    unreadLog(u"INC chat=%1 %2→%3"_s.arg(chatId).arg(chat->unreadCount).arg(chat->unreadCount + 1));
    m_parts.notify();
}

qint64 ReadMarks::markAllRead(qint64 chatId)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    const qint64 previewId = chat && chat->lastMessage ? chat->lastMessage->id : 0;
    const qint64 upTo = std::max({m_parts.messages.newestConfirmedId(chatId).value_or(0), previewId, m_unread.newestKnown(chatId)});
    m_unread.readAll(chatId, upTo, m_parts.changes.now());
    showUnread(chatId);
    return upTo;
}

void ReadMarks::markReadUpTo(qint64 chatId, qint64 upTo)
{
    const bool isCertain = m_unread.read(chatId, upTo, m_parts.changes.now());
    showUnread(chatId, isCertain);
}

void ReadMarks::noteReadThere(qint64 chatId)
{
    m_unread.noteReadThere(chatId, m_parts.changes.now());
    if (const ChatPtr chat = m_parts.list.getChat(chatId); chat && chat->unreadCount > 0)
        m_parts.chatLoader.askAbout(chatId);
}

void ReadMarks::countAnew(qint64 chatId)
{
    m_unread.forget(chatId);
    m_parts.chatLoader.askAbout(chatId);
}

int ReadMarks::merged(const ChatPtr &local, const Chat &answer, int asked)
{
    const qint64 chatId = answer.id;
    const bool isWatched = answer.unreadCount > 0 && m_parts.session.isLookingAt(chatId);
    const bool isCertain = isWatched || m_unread.take(chatId, {
        .unread = answer.unreadCount,
        .upTo = answer.lastMessage ? answer.lastMessage->id : 0,
        .asked = asked,
        .readUpTo = readWatermark(chatId).value_or(0),
    });
    if (!isCertain)
        m_parts.chatLoader.askAbout(chatId);
    const int count = isWatched ? (local ? local->unreadCount : 0) : m_unread.count(chatId);
    if (count != answer.unreadCount) {
        const char *reason = isWatched ? "active" : count < answer.unreadCount ? "watermark" : "newer";
        unreadLog(u"MERGE clamp chat=%1 server=%2→%3 (%4)"_s.arg(chatId).arg(answer.unreadCount).arg(count)
                      .arg(QLatin1String(reason)));
    }
    return count;
}

void ReadMarks::takeStoredCounts(const QList<ChatPtr> &chats)
{
    for (const ChatPtr &chat : chats) {
        m_unread.take(chat->id, {.unread = chat->unreadCount,
                                 .upTo = chat->lastMessage ? std::max(chat->lastMessage->id, qint64(0)) : 0,
                                 .asked = m_parts.changes.now()});
    }
}

void ReadMarks::showUnread(qint64 chatId, bool isCertain)
{
    const int count = m_unread.count(chatId);
    if (const ChatPtr chat = m_parts.list.getChat(chatId); chat && chat->unreadCount != count) {
        m_parts.list.patchChat(chatId, [count](Chat chat) {
            chat.unreadCount = count;
            return chat;
        });
    }
    if (!isCertain)
        m_parts.chatLoader.askAbout(chatId);
}

void ReadMarks::cancelNotificationsOf(qint64 chatId)
{
    emit m_parts.notices.nothingNewIn(chatId);
    cancelAllIfNothingIsNew();
}

void ReadMarks::cancelAllIfNothingIsNew()
{
    const QList<ChatPtr> &chats = m_parts.list.table().rows();
    if (m_parts.list.totalUnreadCount() < 1 && !std::ranges::any_of(chats, std::bind_front(&ReadMarks::hasUnseenReaction, this)))
        emit m_parts.notices.nothingNew();
}

bool ReadMarks::hasUnseenReaction(const ChatPtr &chat) const
{
    return !m_parts.reactions.getUnseenReactionIds(chat->id).isEmpty();
}

void ReadMarks::unreadLog(const QString &line)
{
    DebugLogService::chat("unread: "_L1 + line);
}

void ReadMarks::forget(qint64 chatId, qint64 messageId)
{
    const bool isCertain = m_unread.remove(chatId, messageId, m_parts.changes.now());
    showUnread(chatId, isCertain);
}

void ReadMarks::forgetCleared(qint64 chatId, qint64 upTo)
{
    const bool isCertain = m_unread.read(chatId, upTo, m_parts.changes.now());
    showUnread(chatId, isCertain && upTo > 0);
    if (m_unread.count(chatId) == 0)
        emit m_parts.notices.nothingNewIn(chatId);
}

ReadMarks::Account &ReadMarks::account()
{
    return m_accounts[m_parts.session.owner];
}

ReadMarks::Account ReadMarks::account() const
{
    return m_accounts.value(m_parts.session.owner);
}

AccountPrefs ReadMarks::preferences() const
{
    return AccountPrefs(m_parts.services.preferences, m_parts.services.accounts.scope());
}

void ReadMarks::setAccount()
{
    const qint64 owner = m_parts.session.owner;
    m_accounts.remove(0);                       // what a screen has marked after the logout
    if (m_accounts.contains(owner))
        return;
    const QHash<qint64, qint64> stored = storedReads(preferences());
    m_accounts.insert(owner, {.readUpTo = stored, .untold = stored});
}

void ReadMarks::forgetAccount()
{
    m_accounts.remove(m_parts.session.owner);
}

void ReadMarks::reset()
{
    m_tellingAgain.stop();
    m_unread.forget();
}
