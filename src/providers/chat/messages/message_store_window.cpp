// How much of a chat its window shows.

#include "database/database_service.h"
#include "file_types.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/uploads/media_uploads.h"
#include "repositories/messages_repository.h"
#include "services/sync/v2_stack.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"

static constexpr int windowSize = 50;
static constexpr int wholeHistoryPage = 200;
static constexpr int pageBeforeMessage = 30;

void MessageStore::resetWindow(qint64 chatId)
{
    const MessageList all = getAllMessages(chatId);
    const qsizetype start = std::max<qsizetype>(0, all.size() - windowSize);
    if (hasList(chatId))
        lists(chatId).window = MessageLine(all.sliced(start));
    setHasMore(chatId, start > 0);
    setLoadingMore(chatId, false);
    m_parts.notify();
}

void MessageStore::showAll(qint64 chatId)
{
    if (hasList(chatId))
        lists(chatId).window = MessageLine(getAllMessages(chatId));
    setHasMore(chatId, false);
    m_parts.notify();
}

QCoro::Task<> MessageStore::expandWindowToMessage(qint64 chatId, qint64 messageId)
{
    if (findLoadedMessage(chatId, messageId))
        showAll(chatId);
    else if (hasList(chatId))
        co_await expandWindowFully(chatId);
}

QCoro::Task<> MessageStore::expandWindowFully(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const Hold whole = hold(chatId);
    while (hasMoreMessages(chatId)) {
        const auto oldest = oldestConfirmedId(chatId);
        if (!oldest)
            break;
        const QList<Message> answer = co_await m_parts.fetcher.fetchPage(chatId, wholeHistoryPage, *oldest);
        if (!turn.isCurrent())
            co_return;
        if (!hasList(chatId))
            break;
        const QList<Message> page = m_parts.fileTypes.applyFileTypeOverrides(answer);
        lists(chatId).all.prepend(shared(withoutGone(page)));
        // A page that brings nothing older would be asked for again and again.
        if (page.size() < wholeHistoryPage || oldestConfirmedId(chatId) == oldest)
            setHasMore(chatId, false);
    }
    showAll(chatId);
}

// How much of it stays in memory

MessageStore::Hold MessageStore::hold(qint64 chatId)
{
    std::weak_ptr<void> &known = m_holds[chatId];
    if (Hold hold = known.lock(); !known.expired())
        return hold;
    const Hold hold(nullptr, [this, life = m_life.current()](void *) {
        if (life.isCurrent())
            trimSoon();
    });
    known = hold;
    return hold;
}

bool MessageStore::isHeld(qint64 chatId) const
{
    return m_parts.session.activeChatId == chatId || !m_holds.value(chatId).expired();
}

void MessageStore::trimSoon()
{
    if (!m_trimming.isActive())
        m_trimming.start(std::chrono::minutes(1), [this] { trim(); });
}

void MessageStore::trim()
{
    if (m_keepsAll || !m_parts.session.repositoryReadsEnabled || !m_parts.services.stack.isReady())
        return;
    for (const qint64 chatId : std::as_const(m_chatIds)) {
        const MessageList all = getAllMessages(chatId);
        if (all.size() <= keptInMemory || isHeld(chatId))
            continue;
        int confirmed = 0;
        MessageList kept;
        std::copy_if(all.rbegin(), all.rend(), std::back_inserter(kept),
                     [&confirmed](const MessagePtr &message) { return message->isTemporary() || ++confirmed <= keptInMemory; });
        if (kept.size() == all.size())
            continue;
        std::reverse(kept.begin(), kept.end());
        MessageList window = getMessages(chatId);
        window.removeIf([line = MessageLine(kept)](const MessagePtr &message) { return !line.find(message->id); });
        setLists(chatId, kept, window);
        setHasMore(chatId, true);
    }
    // Who jumps there again fetches them again.
    m_distant.removeIf([this](std::pair<const qint64 &, MessagePtr &> known) { return !isHeld(known.second->chatId); });
}

QCoro::Task<bool> MessageStore::bringMessageIntoWindow(qint64 chatId, qint64 messageId)
{
    return fetchUnless(&MessagesRepository::ensureMessageInWindow, chatId, messageId,
                       QStringLiteral("bringMessageIntoWindow"));
}

QCoro::Task<MessagePtr> MessageStore::loadUnsent(qint64 tempId)
{
    const Turn turn = m_parts.session.generation.current();
    const MessagePtr message = co_await findMessage(tempId);
    if (!turn.isCurrent() || !message)
        co_return MessagePtr();
    const qint64 chatId = message->chatId;
    if (!hasList(chatId)) {                 // a list with this message alone would hide the rest of the chat
        const QList<Message> newest = co_await m_parts.services.database.getMessages(chatId, windowSize);
        if (!turn.isCurrent())
            co_return MessagePtr();
        if (!hasList(chatId))
            setHasMore(chatId, newest.size() >= windowSize);
        addToLists(chatId, shared(withoutGone(newest)));
    }
    if (!isRecentlyDeleted(tempId) && !m_parts.temps.realIdForTemp(tempId))     // while it was looked for
        addToLists(chatId, {message});
    const MessagePtr unsent = findLoadedMessage(chatId, tempId);
    const MessageList all = unsent ? getAllMessages(chatId) : MessageList();
    const auto sent = std::find_if(all.begin(), all.end(), [key = message->clientOpId()](const MessagePtr &other) {
        return !key.isEmpty() && !other->isTemporary() && other->clientOpId() == key;
    });
    if (sent == all.end())
        co_return unsent;
    m_parts.temps.replaceTempMessage(chatId, tempId, **sent, *unsent);          // a page was quicker than its copy
    m_parts.uploads.noteArrived(tempId);
    co_return MessagePtr();
}

QCoro::Task<bool> MessageStore::ensureMessageCached(qint64 chatId, qint64 messageId)
{
    return fetchUnless(&MessagesRepository::hasMessage, chatId, messageId, QStringLiteral("ensureMessageCached"));
}

QCoro::Task<bool> MessageStore::fetchUnless(Question isStored, qint64 chatId, qint64 messageId, QString operation)
{
    V2Stack &stack = m_parts.services.stack;
    if (!m_parts.session.repositoryReadsEnabled || !stack.isReady())
        co_return false;
    const Turn turn = m_parts.session.generation.current();
    if (co_await (stack.messages().*isStored)(chatId, messageId))
        co_return true;
    if (!turn.isCurrent())
        co_return false;
    try {
        const auto message = co_await m_parts.fetcher.fetchMessage(chatId, messageId);
        if (!message || !turn.isCurrent())
            co_return false;
        co_await m_parts.services.database.upsertMessage(*message);
        if (turn.isCurrent())
            co_await fetchPageUpTo(chatId, messageId);
        if (!turn.isCurrent())
            co_return false;
        co_return co_await (stack.messages().*isStored)(chatId, messageId);
    } catch (...) {
        DebugLogService::error(operation + " fetch failed: " + errorText(std::current_exception()));
    }
    co_return false;
}

// The message has something above it where it is jumped to. It is shown without that as well.
QCoro::Task<> MessageStore::fetchPageUpTo(qint64 chatId, qint64 messageId)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, pageBeforeMessage, messageId + 1);
        if (turn.isCurrent() && !page.isEmpty())
            co_await m_parts.services.database.upsertMessages(withoutGone(page));
    } catch (...) {
        DebugLogService::chat("the page before a message was not fetched: " + errorText(std::current_exception()));
    }
}
