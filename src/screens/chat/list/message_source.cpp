#include "message_source.h"

#include "providers/chat/chat_provider.h"
#include "repositories/message_stream.h"
#include "services/sync/v2_stack.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

MessageSource::MessageSource(ChatProvider &chats, V2Stack &stack, qint64 chatId) : m_chats(chats), m_stack(stack), m_chatId(chatId)
{
    connect(&chats, &ChatProvider::changed, this, &MessageSource::follow);
    follow();
}

MessageSource::~MessageSource() = default;

void MessageSource::follow()
{
    if (m_stream)
        return;
    if (m_chats.session().repositoryReadsEnabled && m_stack.isReady()) {
        m_stream = m_stack.messages().watchByChat(m_chatId);
        connect(m_stream.get(), &MessageStream::emitted, this, [this](const QList<Message> &messages) { take(shared(messages)); });
        return;
    }
    const int version = m_chats.messages().messageVersion(m_chatId);
    if (std::exchange(m_version, version) != version)
        take(m_chats.messages().getMessages(m_chatId));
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
    auto around = co_await m_stack.messages().loadAround(m_chatId, messageId);
    if (!around && life.isCurrent() && account.isCurrent()) {
        const bool isStored = co_await m_chats.messages().ensureMessageCached(m_chatId, messageId);
        if (isStored && life.isCurrent() && account.isCurrent())
            around = co_await m_stack.messages().loadAround(m_chatId, messageId);
    }
    co_return shared(around.value_or(QList<Message>()));
}

QCoro::Task<MessageList> MessageSource::loadBeside(MessagePtr message, bool isOlder)
{
    MessagesRepository &stored = m_stack.messages();
    QList<Message> page;
    if (isOlder)
        page = co_await stored.loadOlderThan(m_chatId, *message);
    else
        page = co_await stored.loadNewerThan(m_chatId, *message);
    co_return shared(page);
}
