#include "message_source.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "repositories/message_stream.h"
#include "services/sync/v2_stack.h"
#include "utils/debug_log_service.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

MessageSource::MessageSource(ChatProvider &chats, V2Stack &stack, qint64 chatId, bool startsSmall)
    : m_chats(chats), m_stack(stack), m_chatId(chatId), m_whole(chats.messages().hold(chatId))
{
    constexpr int firstPage = 60;                           // more than a tall window shows
    connect(&chats, &ChatProvider::changed, this, [this] { follow(); });
    follow(startsSmall ? firstPage : 0);
}

MessageSource::~MessageSource() = default;

void MessageSource::follow(int firstPage)
{
    if (m_stream)
        return;
    if (m_chats.session().repositoryReadsEnabled && m_stack.isReady() && !m_hasLeftDatabase) {
        m_stream = m_stack.messages().watchByChat(m_chatId, firstPage);
        connect(m_stream.get(), &MessageStream::emitted, this, [this](const QList<Message> &messages) { take(shared(messages)); });
        connect(&m_stack.database(), &AccountDatabase::storageFailed, this, &MessageSource::leaveDatabase);
        return;
    }
    const int version = m_chats.messages().messageVersion(m_chatId);
    if (std::exchange(m_version, version) != version)
        take(m_chats.messages().getMessages(m_chatId));
}

// Only memory has what comes from now on, until the chat is opened again.
void MessageSource::leaveDatabase()
{
    MessageStore &messages = m_chats.messages();
    if (!m_stream || !messages.hasCachedMessages(m_chatId))
        return;
    m_stream.reset();
    m_hasLeftDatabase = true;
    MessageList stored = m_latest;
    stored.removeIf([&](const MessagePtr &message) { return message->isTemporary() || messages.isGone(m_chatId, message->id); });
    messages.addToLists(m_chatId, stored);
    follow();
}

void MessageSource::take(const MessageList &messages)
{
    m_latest = messages;
    m_hasLatest = true;
    emit changed();
}

bool MessageSource::hasOlder() const
{
    const bool isWindowFull = m_stream && m_latest.size() >= m_stack.messages().windowSizeFor(m_chatId);
    return isWindowFull || m_chats.messages().hasMoreMessages(m_chatId);
}

QCoro::Task<> MessageSource::loadOlder(const MessageList &displayed)
{
    constexpr auto pause = 500ms;
    if (m_isLoadingOlder || m_chats.messages().isLoadingMore(m_chatId) || !hasOlder())
        co_return;
    const Turn life = m_life.current();
    m_isLoadingOlder = true;
    if (m_stream)
        m_stack.messages().expandWindow(m_chatId);
    const auto oldest = std::find_if(displayed.begin(), displayed.end(), [](const MessagePtr &message) { return message->id > 0; });
    const std::optional<qint64> oldestId = oldest == displayed.end() ? std::nullopt : std::optional((*oldest)->id);
    co_await m_chats.loader().loadOlderMessages(m_chatId, oldestId);
    co_await sleepFor(pause);
    if (life.isCurrent())
        m_isLoadingOlder = false;
}

QCoro::Task<MessageList> MessageSource::loadAround(qint64 messageId)
{
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    const auto stored = co_await m_stack.messages().loadAround(m_chatId, messageId);
    if (stored || !life.isCurrent() || !account.isCurrent())
        co_return shared(stored.value_or(QList<Message>()));
    try {
        const QList<Message> older = co_await m_chats.loader().fetchUpTo(m_chatId, messageId, MessagesRepository::pageSize + 1);
        if (older.isEmpty() || older.last().id != messageId || !life.isCurrent() || !account.isCurrent())
            co_return MessageList();
        const MessageList newer = co_await loadNewer(std::make_shared<const Message>(older.last()));
        co_return shared(older) + newer;
    } catch (const std::exception &failure) {
        DebugLogService::chat(QStringLiteral("message %1 can't be jumped to: ").arg(messageId) + QString::fromUtf8(failure.what()));
    }
    co_return MessageList();
}

QCoro::Task<MessageList> MessageSource::loadBeside(MessagePtr message, bool isOlder)
{
    if (!isOlder)
        co_return co_await loadNewer(message);
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    const bool isStored = co_await m_stack.messages().hasMessage(m_chatId, message->id);
    if (!life.isCurrent() || !account.isCurrent())
        co_return MessageList();
    QList<Message> page;
    if (isStored)
        page = co_await m_stack.messages().loadOlderThan(m_chatId, *message);
    else
        page = co_await m_chats.loader().fetchUpTo(m_chatId, message->id - 1, MessagesRepository::pageSize);
    co_return shared(page);
}

QCoro::Task<MessageList> MessageSource::loadAgain(MessageList messages)
{
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    MessageList stored;
    if (messages.isEmpty())
        co_return stored;
    Message last = *messages.constFirst();
    last.createdAt = last.createdAt.addSecs(-1);            // so that the first is among them
    while (last.createdAt <= messages.constLast()->createdAt) {
        const QList<Message> page = co_await m_stack.messages().loadNewerThan(m_chatId, last);
        if (!life.isCurrent() || !account.isCurrent())
            co_return MessageList();
        if (page.isEmpty())
            break;
        stored += shared(page);
        last = page.constLast();
    }
    for (const MessagePtr &message : std::as_const(messages)) {
        if (const MessagePtr distant = m_chats.messages().findDistant(message->id))
            stored.prepend(distant);                        // where it is stored by now, that copy counts
    }
    co_return stored;
}

// A whole page, or all there are: from the service until the stored messages begin.
QCoro::Task<MessageList> MessageSource::loadNewer(MessagePtr message)
{
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    const auto isOver = [&] { return !life.isCurrent() || !account.isCurrent(); };
    QList<Message> page;
    Message last = *message;
    while (page.size() < MessagesRepository::pageSize) {
        const QList<Message> stored = co_await m_stack.messages().loadNewerThan(m_chatId, last);
        if (stored.isEmpty() || isOver())
            break;
        bool isStored = last.isTemporary();                 // or was, until it was sent: the service doesn't know its id
        if (!isStored)
            isStored = co_await m_stack.messages().hasMessage(m_chatId, last.id);
        if (isOver())
            break;
        if (isStored) {
            page += stored;
            break;
        }
        const QList<Message> next = co_await m_chats.loader().fetchAfter(m_chatId, last.id, stored.first().id);
        if (isOver())
            break;
        if (next.isEmpty()) {
            if (!stored.first().isTemporary())              // nothing lies between: the first one was deleted
                page += stored;
            break;
        }
        page += next;
        last = page.last();
    }
    co_return shared(page);
}
