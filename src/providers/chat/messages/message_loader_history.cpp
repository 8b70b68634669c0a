// A chat's whole history, for those who look through it.

#include "database/database_service.h"
#include "message_fetcher.h"
#include "message_loader.h"
#include "providers/chat/chat_parts.h"
#include "repositories/messages_repository.h"
#include "services/sync/v2_stack.h"

QCoro::Task<bool> MessageLoader::storeOlderMessages(qint64 chatId)
{
    constexpr int longPage = 200;
    const Turn turn = m_parts.session.generation.current();
    const std::optional<qint64> oldestId = co_await m_parts.services.stack.messages().oldestId(chatId);
    if (!turn.isCurrent())
        co_return false;
    const QList<Message> page = co_await fetchBefore(chatId, oldestId, longPage);
    if (!turn.isCurrent())
        co_return false;
    const QList<Message> wanted = m_parts.messages.withoutGone(page);
    if (wanted.isEmpty())
        co_return false;
    co_await m_parts.services.database.upsertMessages(wanted);
    if (!turn.isCurrent() || page.size() < longPage)
        co_return false;
    const std::optional<qint64> reached = co_await m_parts.services.stack.messages().oldestId(chatId);
    co_return reached != oldestId;                          // a full disk must not make this go on for ever
}

// Of a deletion that nobody told this client, only the page around it tells: it may have been out of the group then.
QCoro::Task<> MessageLoader::purgeGhostsWithin(qint64 chatId, QList<Message> olderPage)
{
    const V2Stack &stack = m_parts.services.stack;
    if (olderPage.isEmpty() || !stack.isReady())
        co_return;
    const Turn turn = m_parts.session.generation.current();
    const QList<Message> stored = co_await stack.messages().loadOlderThan(chatId, olderPage.last());
    if (!turn.isCurrent())
        co_return;
    QSet<qint64> held;
    for (const Message &message : std::as_const(olderPage))
        held.insert(message.id);
    for (const Message &message : stored) {
        if (message.id > olderPage.first().id && message.id < olderPage.last().id && !held.contains(message.id))
            dropGhost(chatId, message.id);
    }
}
