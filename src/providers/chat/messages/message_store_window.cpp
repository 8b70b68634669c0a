// How much of a chat its window shows.

#include "chat_memory.h"
#include "database/database_service.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/sending/temp_reconciler.h"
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
    while (hasMoreMessages(chatId)) {
        const auto oldest = oldestConfirmedId(chatId);
        if (!oldest)
            break;
        const QList<Message> answer = co_await m_parts.fetcher.fetchPage(chatId, wholeHistoryPage, *oldest);
        if (!turn.isCurrent())
            co_return;
        if (!hasList(chatId))
            break;
        const QList<Message> page = m_parts.memory.applyFileTypeOverrides(answer);
        lists(chatId).all.prepend(shared(withoutGone(page)));
        // A page that brings nothing older would be asked for again and again.
        if (page.size() < wholeHistoryPage || oldestConfirmedId(chatId) == oldest)
            setHasMore(chatId, false);
    }
    showAll(chatId);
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
    co_return findLoadedMessage(chatId, tempId);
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
