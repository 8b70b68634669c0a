/*
 * Brings the messages of a chat from the database and the service into the store, and takes out
 * what the service no longer holds. Opening a chat shows stored messages and the chat list's
 * preview first, then takeFirstPage() builds the lists anew; later pages are merged into them by
 * takeRefreshedPage(). Both let a confirmed message take the place of its temporary one and keep
 * what is known only here. After a wait, a Turn tells whether the session is still the one that
 * asked, and the count in m_pagesTaken whether another page was quicker.
 */
#include "message_loader.h"

#include "database/chat_debug_log.h"
#include "database/database_service.h"
#include "file_types.h"
#include "message_merge.h"
#include "message_store.h"
#include "providers/chat/chat_events.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/sending/unsent_changes.h"
#include "providers/chat/uploads/media_uploads.h"
#include "server_page.h"
#include "services/chat/chat_service.h"
#include "services/chat/reaction_guard.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"
#include "warm_up.h"

#include <QDebug>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr auto patience = 10s;
static constexpr auto longPatience = 25s;                    // what is deleted meanwhile is known for 30 s
static constexpr auto confirmationCounts = 90s + 1ms;        // to the end of the 90th second
static constexpr auto secondLook = 30s;
static constexpr auto longBefore = 300s;
static constexpr int unsentMinutes = 60;
static constexpr int storedRowsToCheck = 600;

// Opening a chat

QCoro::Task<> MessageLoader::loadMessages(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const milliseconds start = Clock::current().elapsed();
    const auto spent = [start] { return QString::number((Clock::current().elapsed() - start).count()) + "ms"_L1; };
    MessageStore &store = m_parts.messages;
    log(u"LOAD chatId=%1 mem=%2"_s.arg(chatId).arg(store.getMessages(chatId).size()));
    store.setLoadingMessages(chatId, true);
    m_parts.notify();

    // The database is read just for a chat with nothing cached. What it gives is shown at once,
    // while the service is still to be asked.
    if (!store.hasCachedMessages(chatId)) {
        const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, ServerPage::size);
        if (!turn.isCurrent())
            co_return;
        if (!stored.isEmpty()) {
            store.addToLists(chatId, shared(store.withoutGone(stored)));
            // The count is that of the rows read, before gone ones were left out: a full page with
            // two gone messages still means that there may be older ones.
            store.setHasMore(chatId, stored.size() >= ServerPage::size);
            store.bumpMessageVersion(chatId);
            log(u"DB %1 msgs %2"_s.arg(stored.size()).arg(spent()));
            m_parts.notify();
        }
    }
    showPreview(chatId);

    // Remembered before the question is asked, so that takeLatePage() can tell whether another
    // page has been taken since.
    const int taken = m_pagesTaken.value(chatId);
    const Deferred<QList<Message>> answer;
    // The answer goes into a Deferred that outlives the wait: after 10 s the wait below ends, but
    // the question goes on, and its first page has 25 s to come.
    detail::forward(fetchNewest(chatId, longPatience), answer);
    bool isLate = false;
    std::exception_ptr failure;
    try {
        auto limited = withLimit(answer.task(), patience);
        const QList<Message> page = co_await limited;
        if (!turn.isCurrent())
            co_return;
        log(u"SERVER %1 msgs %2"_s.arg(page.size()).arg(spent()));
        takeFirstPage(chatId, page);
        log(u"DONE %1 total %2"_s.arg(store.getAllMessages(chatId).size()).arg(spent()));
        co_return;
    } catch (...) {
        // The exception may come from the limit or from the question itself. If there is no answer
        // yet it was the limit, and the page may still come; otherwise the question has failed and
        // is left to noteRefusal().
        isLate = !answer.isReady();
        failure = std::current_exception();
    }
    if (!turn.isCurrent())
        co_return;
    log(u"ERROR %1 %2"_s.arg(errorText(failure), spent()));
    if (isLate)
        takeLatePage(chatId, answer, taken);
    else
        noteRefusal(chatId, failure);
    store.setLoadingMessages(chatId, false);
    if (store.hasCachedMessages(chatId))
        store.bumpMessageVersion(chatId);
    m_parts.notify();
}

// On a slow line the page comes when nobody waits for it any more.
QCoro::Task<> MessageLoader::takeLatePage(qint64 chatId, Deferred<QList<Message>> page, int taken)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        const QList<Message> answer = co_await page;
        // The count is compared as well as the session: if it was 1 when the chat was opened and
        // is 2 now, a refresh has brought a page meanwhile, and this older answer must not be laid
        // over it.
        if (turn.isCurrent() && m_pagesTaken.value(chatId) == taken)        // else another was quicker
            takeRefreshedPage(chatId, answer);
    } catch (...) {
        DebugLogService::chat("a late page never came: " + errorText(std::current_exception()));
        if (turn.isCurrent() && m_pagesTaken.value(chatId) == taken)
            noteRefusal(chatId, std::current_exception());
    }
}

// The chat list may know a newer message than the database does.
void MessageLoader::showPreview(qint64 chatId)
{
    MessageStore &store = m_parts.messages;
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || !chat->lastMessage)
        return;
    const Message &preview = *chat->lastMessage;
    // Without the check for gone messages, opening a chat could bring a deleted message back from
    // the chat list, into the lists and into the database.
    if (preview.id <= 0 || store.findShownMessage(chatId, preview.id) || store.isGone(chatId, preview.id))
        return;
    store.addToLists(chatId, shared({preview}));
    store.bumpMessageVersion(chatId);
    m_parts.services.database.upsertMessage(preview);
    log(u"INJECT lastMsg id=%1"_s.arg(preview.id));
    m_parts.notify();
}

QCoro::Task<QList<Message>> MessageLoader::fetchNewest(qint64 chatId, milliseconds limit, QSet<qint64> mayBeKept)
{
    // Two turns for two purposes: the session decides whether the pages are handed out, the
    // connection whether the chat may be noted as whole. After a reconnect the pages are still
    // returned, but nothing is noted.
    const Turn turn = m_parts.session.generation.current(), connection = m_gaps.connection();
    auto asking = m_parts.fetcher.ask(chatId, [=, this] { return newestPages(chatId, limit, mayBeKept); });
    const QList<Message> pages = co_await asking;
    if (connection.isCurrent())
        m_gaps.noteWhole(chatId, bool(m_parts.list.getChat(chatId)));
    co_return turn.isCurrent() ? m_parts.fileTypes.applyFileTypeOverrides(pages) : QList<Message>();
}

QCoro::Task<QList<Message>> MessageLoader::newestPages(qint64 chatId, milliseconds limit, QSet<qint64> mayBeKept)
{
    const Turn turn = m_parts.session.generation.current();
    // The limit covers this first question alone. withDoubted() and withMissed() start from its
    // result, one after the other, and get no limit from here.
    const QList<Message> newest = co_await withLimit(m_parts.services.chats.getMessages(chatId, ServerPage::size), limit);
    if (!turn.isCurrent())
        co_return QList<Message>();
    const QList<Message> certain = co_await withDoubted(chatId, newest);
    if (!turn.isCurrent())
        co_return QList<Message>();
    const QList<Message> whole = co_await withMissed(chatId, certain);
    if (!turn.isCurrent())
        co_return QList<Message>();
    for (const Message &message : whole) {
        if (mayBeKept.contains(message.id))             // what is deleted during the question is noted as gone anew after it
            m_parts.messages.unshield(message.id);
    }
    co_return whole;
}

void MessageLoader::takeFirstPage(qint64 chatId, const QList<Message> &answer)
{
    MessageStore &store = m_parts.messages;
    const ServerPage page(answer);
    ++m_pagesTaken[chatId];
    // This comes before keptTemporaries() below: a temporary message that the page confirms has to
    // be exchanged first, or it would be listed beside its confirmed copy.
    for (const Message &message : answer)
        replaceTwin(chatId, message);

    MessageList all = mergedWithLocal(chatId, answer);
    // Marks where the page's own messages end, for the write to the database below.
    const qsizetype accepted = all.size();
    for (const MessagePtr &message : store.getAllMessages(chatId)) {
        // Of the messages that the page lacks, those stay that are fresh and newer than its
        // newest, or were confirmed in the last 90 s. The rest leaves the lists, earlier loaded
        // older pages too; setHasMore() below is set by this page, so paging back can fetch them
        // again.
        const bool isNewer = message->id > page.newestId() && ServerPage::isFresh(*message);
        if ((isNewer || isRecentlyConfirmed(message->id)) && !page.contains(message->id))
            all.append(message);
    }
    all.append(keptTemporaries(chatId));
    all = store.resolveReplyTo(chatId, all);
    // This has to come before the sorting, while the page's messages still stand in front. With 20
    // of them, one newer message and two temporary ones, `all` has 23, and the first 20 are
    // written.
    m_parts.services.database.upsertMessages(values(all.first(accepted)));
    sortMessages(all);
    store.setLists(chatId, all, all);

    replaceLostPreview(chatId, page);
    m_parts.previews.syncPreviewFromMessages(chatId, all);
    store.bumpMessageVersion(chatId);
    store.setHasMore(chatId, answer.size() >= ServerPage::size);
    store.setLoadingMore(chatId, false);
    store.setLoadingMessages(chatId, false);
    m_parts.notify();

    m_parts.reads.noteShown(chatId);
    purgeDriftGhosts(chatId, answer);
    inBackground(m_parts.services.chats.markDelivered(chatId));
    m_parts.temps.reconcileSendingTemps();
}

// Those that are still on their way, or that the user may send again.
MessageList MessageLoader::keptTemporaries(qint64 chatId)
{
    MessageList kept;
    for (const MessagePtr &message : m_parts.messages.temporaryMessages(chatId)) {
        const UploadTask *upload = m_parts.uploads.getUploadTask(message->id);
        // An upload that hasn't failed keeps its message, whatever status the message has. One
        // that is neither failed, uploading nor sending is left out.
        const bool isUploading = upload && upload->phase() != UploadTask::Failed;
        if (message->status == MessageStatus::failed || isUploading) {
            kept.append(message);
        } else if (message->status == MessageStatus::sending) {
            // The seconds are divided as whole numbers: 3599 s give 59 minutes and the message
            // stays as it is, 3600 s give 60 and it is given up.
            if (message->createdAt.secsTo(Clock::current().now()) / 60 >= unsentMinutes)
                m_parts.sender.giveUpForAge(chatId, message->id);
            // Looked up again by id, because giving up may have put another object in its place.
            kept.append(m_parts.messages.findLoadedMessage(chatId, message->id));
        }
    }
    return kept;
}

// Bringing a loaded chat up to date

QCoro::Task<bool> MessageLoader::refreshMessages(qint64 chatId)
{
    return m_refreshes[chatId].run([this, chatId] { return refresh(chatId); });
}

QCoro::Task<> MessageLoader::refreshAfresh(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    // A refresh that is already running may have asked its question before this call, so its
    // answer isn't enough: it is waited for, and then another one is made.
    if (m_refreshes[chatId].isRunning())
        co_await refreshMessages(chatId);
    if (turn.isCurrent())
        co_await refreshMessages(chatId);
}

bool MessageLoader::isRefreshing(qint64 chatId) const
{
    const auto known = m_refreshes.find(chatId);
    return known != m_refreshes.end() && known->second.isRunning();
}

QCoro::Task<bool> MessageLoader::refresh(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        const QList<Message> page = co_await fetchNewest(chatId, patience);
        // True means that a message has come that wasn't shown before, or one has replaced a
        // temporary. A failure ends in false like a page without news.
        co_return turn.isCurrent() && takeRefreshedPage(chatId, page);
    } catch (...) {
        DebugLogService::chat("refresh failed: " + errorText(std::current_exception()));
        if (turn.isCurrent()) {
            m_parts.warmUp.forget(chatId);              // the next warm-up tries again
            noteRefusal(chatId, std::current_exception());
        }
    }
    co_return false;
}

// No warm-up serves the chat that the user looks at.
void MessageLoader::noteRefusal(qint64 chatId, const std::exception_ptr &failure)
{
    if (m_parts.session.activeChatId != chatId || !isPassing(failure))
        return;
    // The later attempt compares this count again. If the user has left the chat by then, or
    // another page has been taken in the meantime, it does nothing.
    const int taken = m_pagesTaken.value(chatId);
    m_parts.services.api.askLater(m_parts.session.generation.current(), [this, chatId, taken] {
        if (m_parts.session.activeChatId == chatId && m_pagesTaken.value(chatId) == taken)
            inBackground(refreshMessages(chatId));
    });
}

bool MessageLoader::takeRefreshedPage(qint64 chatId, const QList<Message> &answer)
{
    MessageStore &store = m_parts.messages;
    ++m_pagesTaken[chatId];
    QList<Message> others = answer;
    // The predicate does the work itself: a message that has taken the place of its temporary one
    // is settled and leaves `others`. `answer` stays whole, because ghosts, statuses and the page
    // size are judged by it further down.
    const bool hasReplaced = others.removeIf([&](const Message &message) { return replaceTwin(chatId, message); }) > 0;

    const MessageList merged = store.resolveReplyTo(chatId, mergedWithLocal(chatId, others));
    MessageList added;
    for (const MessagePtr &message : merged) {
        const bool isShown = bool(store.findShownMessage(chatId, message->id));
        store.exchange(chatId, message);
        if (!isShown)
            added.append(message);
    }
    store.addToLists(chatId, added);
    store.bumpMessageVersion(chatId);
    m_parts.services.database.upsertMessages(values(merged));

    const ChatPtr chat = m_parts.list.getChat(chatId);
    const qint64 previewId = chat && chat->lastMessage ? chat->lastMessage->id : 0;
    for (const Message &message : answer) {
        if (message.id == previewId)
            m_parts.previews.patchChatLastMessageStatus(previewId, message.status);
    }
    if (!added.isEmpty())
        m_parts.previews.syncPreviewFromMessages(chatId, store.getAllMessages(chatId));
    // Ghosts go after the new messages have been added, so that a lost preview is replaced by the
    // newest of what is loaded now.
    removeGhosts(chatId, ServerPage(answer));
    purgeDriftGhosts(chatId, answer);
    store.showTemporaries(chatId);
    store.setHasMore(chatId, answer.size() >= ServerPage::size);
    m_parts.notify();
    m_parts.reads.noteShown(chatId);
    inBackground(m_parts.services.chats.markDelivered(chatId));
    return hasReplaced || !added.isEmpty();
}

// An own message that is new here may be what a temporary one has become. Without an operation id only texts tell, and
// what was written long before can't be it.
bool MessageLoader::replaceTwin(qint64 chatId, const Message &message)
{
    const MessageStore &store = m_parts.messages;
    // takeBack() stands last on purpose: it is asked only about an own message that is neither
    // shown nor gone. If it agrees, no twin is looked for, and the message is treated like the
    // others of its page.
    if (!m_parts.session.isMe(message.userId) || store.findShownMessage(chatId, message.id)
        || store.isGone(chatId, message.id) || m_parts.unsent.takeBack(message)) {
        return false;
    }
    const MessagePtr twin = m_parts.temps.findTempForServerCopy(chatId, message);
    // A message without an operation id, written at 12:00:00, can replace a temporary one made at
    // 12:05:00, but not one made a second later, as 301 is more than 300. With an operation id the
    // age doesn't count.
    if (!twin || (message.clientOpId().isEmpty() && message.createdAt.secsTo(twin->createdAt) > longBefore.count()))
        return false;
    m_parts.temps.replaceTempMessage(chatId, twin->id, m_parts.uploads.withTaskKnowledge(twin->id, message), *twin);
    m_parts.uploads.noteArrived(twin->id);
    m_doubted[chatId].remove(message.id);                       // the page holds it
    return true;
}

// The page without what was deleted here a moment ago. Where nothing is new, the message stays the same object.
MessageList MessageLoader::mergedWithLocal(qint64 chatId, const QList<Message> &messages) const
{
    const ReactionGuard &guard = m_parts.services.reactionGuard;
    const QList<Message> wanted = m_parts.messages.withoutGone(messages);
    MessageList merged;
    for (const Message &message : wanted) {
        const MessagePtr local = m_parts.messages.findLoadedMessage(chatId, message.id);
        Message copy = local ? mergeServerCopy(*local, message) : message;
        // The merge has taken the service's reactions. For a message that the guard remembers,
        // they are replaced by what it makes of them, before the comparison below decides whether
        // anything has changed.
        if (guard.isRemembered(message.id)) {
            DebugLogService::general(u"reaction REFRESH reconcile msg=%1 server=%2"_s.arg(message.id)
                                         .arg(message.reactions.size()));
            copy.reactions = guard.reconcile(message.id, message.reactions);
        }
        merged.append(local && *local == copy ? local : std::make_shared<const Message>(std::move(copy)));
    }
    return merged;
}

Message MessageLoader::mergeServerCopy(const Message &local, const Message &server)
{
    Message merged = server;
    // The status can rise but not fall, so an answer that lags behind doesn't take back what is
    // known here. This rests on the order of the values in MessageStatus.
    merged.status = std::max(local.status, server.status);
    merged.meta = message_merge::overlaidMeta(local.meta, server.meta);
    message_merge::keepLocalFiles(merged, local);
    // A copy that names no reply at all doesn't erase a known one. At least one of the two local
    // fields is set in here, so the log line can take the id from replyTo when replyToId is empty.
    if (!server.replyTo && !server.replyToId && (local.replyTo || local.replyToId)) {
        merged.replyTo = local.replyTo;
        merged.replyToId = local.replyToId;
        DebugLogService::chat(u"reply dropped by server copy: msg=%1 reply_to_id=%2 type=%3 — kept local"_s.arg(server.id)
                                  .arg(local.replyToId ? *local.replyToId : local.replyTo->id)
                                  .arg(server.type));
    }
    return merged;
}

// Messages that were deleted elsewhere

void MessageLoader::noteConfirmedId(qint64 messageId)
{
    // The old entry goes first, so that a message confirmed again counts for the full time from
    // now on.
    m_confirmed.remove(messageId);
    m_confirmed.add(messageId, confirmationCounts);
}

bool MessageLoader::isGhost(const Message &message, const ServerPage &page) const
{
    // A page may have been asked for before the message was confirmed, so its absence there proves
    // nothing for a while.
    return page.isGhost(message) && !isRecentlyConfirmed(message.id);
}

void MessageLoader::removeGhosts(qint64 chatId, const ServerPage &page)
{
    MessageStore &store = m_parts.messages;
    for (const MessagePtr &message : store.getAllMessages(chatId)) {
        if (!isGhost(*message, page))
            continue;
        dropGhost(chatId, message->id);
    }
    replaceLostPreview(chatId, page);
}

void MessageLoader::dropGhost(qint64 chatId, qint64 messageId)
{
    m_parts.messages.forgetMessage(chatId, messageId);
    m_parts.messages.removeQuotes(chatId, messageId);
    m_parts.services.database.deleteMessage(messageId);
}

// The chat list may show a message that was deleted while it was not loaded.
void MessageLoader::replaceLostPreview(qint64 chatId, const ServerPage &page)
{
    MessageStore &store = m_parts.messages;
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || !chat->lastMessage || !(store.isRecentlyDeleted(chat->lastMessage->id) || isGhost(*chat->lastMessage, page)))
        return;
    const MessageList remaining = store.getAllMessages(chatId);
    // The search goes from the newest backwards and passes over system messages. When nothing else
    // remains, the preview becomes null.
    const auto newest = std::find_if(remaining.rbegin(), remaining.rend(),
                                     [](const MessagePtr &message) { return !message->isSystem(); });
    store.setPreview(chatId, newest == remaining.rend() ? nullptr : *newest);
}

QCoro::Task<> MessageLoader::bringBack(qint64 chatId, qint64 messageId)
{
    const Turn turn = m_parts.session.generation.current();
    co_await refreshMessages(chatId);
    if (!turn.isCurrent() || m_parts.messages.findLoadedMessage(chatId, messageId))
        co_return;
    const auto message = co_await m_parts.fetcher.fetchMessage(chatId, messageId);     // further back
    if (!turn.isCurrent() || !message)
        co_return;
    // Only a message within the loaded range may join the lists; an older one would stand beside a
    // gap. With 100 as the oldest confirmed id, 150 is added and 80 just stored. When nothing
    // confirmed is loaded, the id is compared with itself, and the message is stored as well.
    if (m_parts.messages.oldestConfirmedId(chatId).value_or(messageId) < messageId)
        m_parts.messages.addMessageToBothCaches(chatId, *message);
    else
        m_parts.services.database.upsertMessage(*message);
    m_parts.notify();
}

QCoro::Task<bool> MessageLoader::isClearedThere(qint64 chatId, qint64 upTo)
{
    // One message before upTo + 1 is asked for: with upTo 40 that is 40 or the next older one. If
    // none comes, nothing up to there is left.
    const QList<Message> left = co_await m_parts.services.chats.getMessages(chatId, 1, upTo + 1);
    co_return left.isEmpty();
}

QCoro::Task<> MessageLoader::undoClear(qint64 chatId)
{
    // The clear has to be forgotten before the refresh, because the fetcher strikes cleared
    // messages out of its answers.
    m_parts.messages.forgetClear(chatId);
    m_parts.reads.countAnew(chatId);
    co_await refreshMessages(chatId);
}

QCoro::Task<> MessageLoader::settleClear(qint64 chatId, qint64 firstKept, QSet<qint64> mayBeKept)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        const QList<Message> held = co_await fetchNewest(chatId, patience, mayBeKept);
        if (!turn.isCurrent())
            co_return;
        // A short answer reaches back to the beginning, so it can speak for older messages too; a
        // full one says nothing about what lies before its first.
        const qint64 oldestId = held.size() < ServerPage::size ? 0 : held.first().id;
        QSet<qint64> ids;
        for (const Message &message : held)
            ids.insert(message.id);
        // The page is taken in only if the service still holds one of the messages in question;
        // otherwise it just serves as a measure for the stored ones.
        if (mayBeKept.intersects(ids))
            takeRefreshedPage(chatId, held);
        const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, storedRowsToCheck);
        for (const Message &message : stored) {
            if (!turn.isCurrent())
                co_return;
            // With a full page from 150 on and firstKept 200, stored messages from 150 to 199 that
            // the page lacks are deleted, while 120 stays because the page doesn't reach it. The
            // lower bound of 1 leaves ids of 0 and below alone.
            if (message.id < std::max(oldestId, qint64(1)) || message.id >= firstKept || ids.contains(message.id)
                || isRecentlyConfirmed(message.id))
                continue;
            m_parts.messages.removeMessageFromChat(chatId, message.id);
            m_parts.services.database.deleteMessage(message.id);
        }
        m_parts.notify();
    } catch (...) {
        DebugLogService::chat("a clear was not settled: " + errorText(std::current_exception()));
    }
}

void MessageLoader::refreshChatShowing(qint64 messageId)
{
    if (const ChatPtr chat = m_parts.list.table().findByPreview(messageId))
        inBackground(refreshMessages(chat->id));
}

// As removeGhosts(), for what is stored, but not loaded. It never fails: the database answers an empty list when it can't read.
QCoro::Task<> MessageLoader::purgeDriftGhosts(qint64 chatId, QList<Message> messages)
{
    const Turn turn = m_parts.session.generation.current();
    const ServerPage page(messages);
    // An empty page gives no range by which stored messages could be judged.
    if (page.isEmpty())
        co_return;
    const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, storedRowsToCheck);
    for (const Message &message : stored) {
        if (!turn.isCurrent())
            co_return;
        // The message is spared just because it was confirmed a short while ago. Another refresh
        // is planned for when that no longer protects it.
        if (page.isGhost(message) && isRecentlyConfirmed(message.id))
            askOnceMore(chatId);
        if (!isGhost(message, page))
            continue;
        co_await m_parts.services.database.deleteMessage(message.id);
        if (!turn.isCurrent())
            co_return;
        m_parts.messages.forgetMessage(chatId, message.id);
        m_parts.messages.removeQuotes(chatId, message.id);
    }
}

// When the message doesn't count as confirmed any more: it may have been deleted during a break, and nobody tells.
void MessageLoader::askOnceMore(qint64 chatId)
{
    Timer &later = m_askedLater[chatId];
    // A timer that is already running is left alone, so further messages of this kind neither put
    // the refresh off nor add a second one.
    if (!later.isActive())
        later.start(confirmationCounts, [this, chatId] { inBackground(refreshMessages(chatId)); });
}

// Whatever is sent in one go is asked about together.
void MessageLoader::doubt(qint64 chatId, qint64 messageId)
{
    m_doubted[chatId].insert(messageId);
    m_doubtTimers[chatId].start(1s, [this, chatId] { inBackground(settleDoubts(chatId)); });
}

QCoro::Task<> MessageLoader::settleDoubts(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    // take() empties the set, so doubts that arise during the waits below gather for a round of
    // their own.
    const QSet<qint64> doubted = m_doubted.take(chatId);
    std::exception_ptr failure;
    try {
        QSet<qint64> gone = co_await missingThere(chatId, doubted);
        if (!gone.isEmpty())
            co_await sleepFor(secondLook);                      // no message is given up for answers of one moment
        // Just what was missing the first time is asked about again. If 6 and 7 of {5, 6, 7} are
        // missing at first and 7 alone half a minute later, only 7 is reported as gone.
        if (turn.isCurrent())
            gone = co_await missingThere(chatId, gone);
        if (!turn.isCurrent())
            co_return;
        for (const qint64 messageId : std::as_const(gone))
            m_parts.events.onFoundGone(chatId, messageId);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!failure || !turn.isCurrent() || !isPassing(failure))
        co_return;
    // Added to the set instead of replacing it, since new doubts may have come in meanwhile. The
    // whole question is then asked again, both looks included.
    m_doubted[chatId] += doubted;
    m_parts.services.api.askLater(turn, [this, chatId] { inBackground(settleDoubts(chatId)); });
}

QCoro::Task<QSet<qint64>> MessageLoader::missingThere(qint64 chatId, QSet<qint64> messageIds)
{
    const Turn turn = m_parts.session.generation.current();
    QSet<qint64> missing;
    while (!messageIds.isEmpty() && turn.isCurrent()) {
        // Each round asks for the page that ends with the newest id still open. For a single id
        // one message is enough: it is either that one or an older one, which shows that it is
        // missing.
        const int count = messageIds.size() == 1 ? 1 : ServerPage::size;
        const qint64 newestId = *std::max_element(messageIds.cbegin(), messageIds.cend());
        const QList<Message> page = co_await withLimit(m_parts.services.chats.getMessages(chatId, count, newestId + 1), patience);
        // A page settles the ids from its oldest message on. With {10, 90} open and a full page
        // from 60 to 89, 90 is missing and 10 waits for the next round. A short page reaches the
        // beginning, so 0 settles whatever is left. The newest id is settled in each round, which
        // is what brings the loop to an end.
        const qint64 oldestId = page.size() < count ? 0 : page.first().id;
        QSet<qint64> asked = messageIds;
        asked.removeIf([oldestId](qint64 messageId) { return messageId < oldestId; });
        messageIds -= asked;
        for (const Message &message : page)
            asked.remove(message.id);
        missing += asked;
    }
    co_return missing;
}

// Paging back

QCoro::Task<bool> MessageLoader::loadOlderMessages(qint64 chatId, std::optional<qint64> explicitOldestId)
{
    const Turn turn = m_parts.session.generation.current();
    MessageStore &store = m_parts.messages;
    // A second call during a load asks nothing and just tells whether there is more, so that the
    // same page isn't fetched twice.
    if (store.isLoadingMore(chatId) || !store.hasMoreMessages(chatId))
        co_return store.hasMoreMessages(chatId);
    const auto beforeId = explicitOldestId ? explicitOldestId : store.oldestConfirmedId(chatId);
    if (!beforeId)
        co_return false;
    const MessageStore::Hold whole = store.hold(chatId);        // or the page would lie beside a gap
    store.setLoadingMore(chatId, true);
    m_parts.notify();
    try {
        const QList<Message> answer = co_await m_parts.fetcher.fetchPage(chatId, ServerPage::size, beforeId);
        if (!turn.isCurrent())
            co_return false;
        takeOlderPage(chatId, m_parts.fileTypes.applyFileTypeOverrides(answer));
        inBackground(purgeGhostsWithin(chatId, answer));
    } catch (const std::exception &failure) {
        // A failure leaves the mark for further messages as it was, so a later call can try the
        // same page again.
        qWarning().noquote() << "loadOlderMessages error:" << failure.what();
    }
    if (!turn.isCurrent())
        co_return false;
    // This has to happen after a failure too: with the mark still set, the check at the top would
    // turn later calls away.
    store.setLoadingMore(chatId, false);
    m_parts.notify();
    co_return store.hasMoreMessages(chatId);
}

void MessageLoader::takeOlderPage(qint64 chatId, const QList<Message> &page)
{
    MessageStore &store = m_parts.messages;
    const QList<Message> wanted = store.withoutGone(page);
    m_parts.services.database.upsertMessages(wanted);
    // If nothing is loaded in the chat by now, the page is only stored: shown alone, it would pass
    // for the newest messages.
    if (!wanted.isEmpty() && !store.getAllMessages(chatId).isEmpty()) {
        store.showOlder(chatId, shared(wanted));
        store.bumpMessageVersion(chatId);
    }
    // The size of the page as it came counts, not what is left without the gone ones; else one
    // deleted message in a full page would end the paging.
    store.setHasMore(chatId, page.size() >= ServerPage::size);
}

void MessageLoader::log(const QString &line)
{
    m_parts.services.debugLog.add(line);
}

void MessageLoader::reset()
{
    m_refreshes.clear();
    // The counts begin at 0 again and may equal one remembered earlier, so those who compare them
    // after a wait check their Turn as well.
    m_pagesTaken.clear();
    m_gaps.forget();
    m_confirmed.clear();
    m_askedLater.clear();
    m_doubted.clear();
    m_doubtTimers.clear();
}
