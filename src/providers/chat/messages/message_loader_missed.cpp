// What happened during a break, where the service keeps no log of events: the chats' own pages have to tell.

#include "database/database_service.h"
#include "message_loader.h"
#include "providers/chat/chat_parts.h"
#include "server_page.h"
#include "services/sync/v2_capabilities.h"
#include "services/sync/v2_stack.h"
#include "utils/background.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr auto patience = 10s;
static constexpr int mostPages = 10;
static constexpr int storedRowsToCheck = 600;

static bool isAnswered(const V2Capabilities &offered)
{
    return offered.isProbed() && !offered.isUnanswered();
}

// What the service told of a message before doesn't speak against a page that lacks it afterwards.
void MessageLoader::noteLost(qint64 chatId)
{
    m_gaps.noteLost(chatId);
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId))
        m_confirmed.remove(message->id);
}

// The service's log tells nobody what was written in a chat while they were out of it.
bool MessageLoader::isLogged(qint64 chatId) const
{
    return m_parts.services.capabilities.supportsGlobal(u"read_v2"_s) && !m_gaps.isLost(chatId);
}

// Once a page is full of what came since the break, it follows what is stored, and nothing tells of those before it.
void MessageLoader::noteLive(qint64 chatId)
{
    if (isAnswered(m_parts.services.capabilities) && !isLogged(chatId) && !m_gaps.isJoined(chatId))
        inBackground(refreshMessages(chatId));
}

// The newest page with those before it that lie between it and what is stored.
QCoro::Task<QList<Message>> MessageLoader::withMissed(qint64 chatId, QList<Message> newest)
{
    const bool isKnown = isAnswered(m_parts.services.capabilities);
    if (isKnown && isLogged(chatId))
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
    if (isKnown || m_gaps.isLost(chatId))
        forgetOlder(chatId, newest);
    co_return newest;
}

// Or nothing older is stored. Of a chat that the user was out of any stored message may have been changed or deleted since.
QCoro::Task<bool> MessageLoader::followsStored(Message message)
{
    const V2Stack &stack = m_parts.services.stack;
    if (!stack.isReady())
        co_return true;
    const Turn turn = m_parts.session.generation.current();
    const bool isStored = co_await stack.messages().hasMessage(message.chatId, message.id);
    if (!turn.isCurrent() || (isStored && !m_gaps.isLost(message.chatId)))
        co_return true;
    const QList<Message> older = co_await stack.messages().loadOlderThan(message.chatId, message);
    co_return std::all_of(older.begin(), older.end(), [](const Message &stored) { return stored.isTemporary(); });
}

// It was deleted meanwhile, or is too far back to be joined: then scrolling there fetches it again.
// Of an empty page nobody knows whether what is stored has come after it.
void MessageLoader::forgetOlder(qint64 chatId, const QList<Message> &page)
{
    const qint64 oldestId = page.isEmpty() ? std::numeric_limits<qint64>::max() : page.first().id;
    const QDateTime before = page.isEmpty() ? ServerPage::freshSince() : page.first().createdAt.addSecs(1);
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId)) {
        if (message->id > 0 && message->id < oldestId && message->createdAt < before)
            m_parts.messages.forgetMessage(chatId, message->id);
    }
    m_parts.services.database.deleteOlderMessages(chatId, oldestId, before);
}

// A page that ends before what is stored here says that all of that is gone. It may as well have been cut short, so no
// message is given up for one answer: this is the page with what it should have held once its place is asked for, too.
QCoro::Task<QList<Message>> MessageLoader::withDoubted(qint64 chatId, QList<Message> newest)
{
    const Turn turn = m_parts.session.generation.current();
    qint64 undecided = std::numeric_limits<qint64>::max();      // before this
    for (int asked = 0; asked < mostPages; ++asked) {
        const qint64 id = co_await doubted(chatId, newest, undecided);
        if (id == 0 || !turn.isCurrent())
            co_return newest;
        const bool isNewer = newest.isEmpty() || id > newest.last().id;
        const qint64 place = isNewer ? id + 1 : newest.first().id;
        const QList<Message> there = co_await withLimit(fetchBefore(chatId, place, ServerPage::size), patience);
        if (!turn.isCurrent())
            co_return newest;
        if (there.isEmpty() && isNewer && !newest.isEmpty())
            throw std::runtime_error("two pages of a chat contradict each other");
        if (there.isEmpty())
            co_return newest;
        if (!isNewer)
            newest = there + newest;
        else if (newest.isEmpty() || there.last().id > newest.last().id)
            newest = there;
        else
            undecided = newest.first().id;
    }
    co_return newest;
}

// The newest stored message that lies beyond the page's ends and would go for that; 0 = none.
QCoro::Task<qint64> MessageLoader::doubted(qint64 chatId, QList<Message> newest, qint64 beforeId)
{
    const Turn turn = m_parts.session.generation.current();
    const bool isShort = newest.size() < ServerPage::size;
    const qint64 firstId = newest.isEmpty() ? 0 : newest.first().id, lastId = newest.isEmpty() ? 0 : newest.last().id;
    const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, isShort ? storedRowsToCheck : ServerPage::size);
    if (!turn.isCurrent())
        co_return 0;
    qint64 id = 0;
    for (const Message &message : stored) {
        const bool isBeyond = message.id > lastId ? !ServerPage::isFresh(message) : isShort && message.id < firstId;
        const bool isKnownGone = m_parts.messages.isGone(chatId, message.id);
        if (message.id > 0 && message.id < beforeId && isBeyond && !isKnownGone && !isRecentlyConfirmed(message.id))
            id = std::max(id, message.id);
    }
    co_return id;
}
