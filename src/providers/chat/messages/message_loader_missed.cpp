// What happened during a break, where the service keeps no log of events: the chats' own pages have to tell.

#include "database/database_service.h"
#include "message_loader.h"
#include "providers/chat/chat_parts.h"
#include "server_page.h"
#include "services/sync/v2_capabilities.h"
#include "services/sync/v2_stack.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr auto patience = 10s;
static constexpr int mostPages = 10;

// The newest page with those before it that lie between it and what is stored.
QCoro::Task<QList<Message>> MessageLoader::withMissed(qint64 chatId, QList<Message> newest)
{
    const V2Capabilities &offered = m_parts.services.capabilities;
    const bool isKnown = offered.isProbed() && !offered.isUnanswered();
    if (isKnown && offered.supportsGlobal(u"read_v2"_s))
        co_return newest;
    const Turn turn = m_parts.session.generation.current();
    bool isWhole = newest.size() < ServerPage::size;
    for (int pages = 1; !isWhole && pages < mostPages; ++pages) {
        const bool follows = co_await followsStored(newest.first());
        if (follows || !turn.isCurrent())
            co_return newest;
        const QList<Message> before = co_await withLimit(fetchBefore(chatId, newest.first().id, ServerPage::size), patience);
        if (!turn.isCurrent())
            co_return newest;
        isWhole = before.size() < ServerPage::size;
        newest = before + newest;
    }
    if (isKnown)
        forgetOlder(chatId, newest);
    co_return newest;
}

// Or nothing older is stored.
QCoro::Task<bool> MessageLoader::followsStored(Message message)
{
    const V2Stack &stack = m_parts.services.stack;
    if (!stack.isReady())
        co_return true;
    const Turn turn = m_parts.session.generation.current();
    const bool isStored = co_await stack.messages().hasMessage(message.chatId, message.id);
    if (isStored || !turn.isCurrent())
        co_return true;
    const QList<Message> older = co_await stack.messages().loadOlderThan(message.chatId, message);
    co_return std::all_of(older.begin(), older.end(), [](const Message &stored) { return stored.isTemporary(); });
}

// It was deleted meanwhile, or is too far back to be joined: then scrolling there fetches it again.
void MessageLoader::forgetOlder(qint64 chatId, const QList<Message> &page)
{
    const qint64 oldestId = page.isEmpty() ? std::numeric_limits<qint64>::max() : page.first().id;
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId)) {
        if (message->id > 0 && message->id < oldestId && !ServerPage::isFresh(*message))
            m_parts.messages.forgetMessage(chatId, message->id);
    }
    m_parts.services.database.deleteOlderMessages(chatId, oldestId, ServerPage::freshSince());
}
