#include "forwarded_copies.h"

#include "database/database_service.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

static bool isCopy(const Message &copy, const MessagePtr &original)
{
    const auto content = [](const Message &message) {
        return std::tuple(message.type, message.text, message.stickerPath, message.attachments.size());
    };
    return copy.forwardedFrom && (!original || content(copy) == content(*original));
}

QCoro::Task<> ForwardedCopies::noteWhatIsThere()
{
    const Turn session = m_parts.session.generation.current();
    for (const qint64 id : m_messageIds) {
        const MessagePtr original = co_await m_parts.messages.findMessage(id);
        if (!session.isCurrent())
            co_return;
        m_originals.append(original);
    }
    for (const qint64 chatId : m_chatIds) {
        const QList<Message> stored = co_await m_parts.services.database.getMessages(chatId, 1);
        if (!session.isCurrent())
            co_return;
        const ChatPtr chat = m_parts.list.getChat(chatId);
        m_newest[chatId] = std::max({stored.isEmpty() ? 0 : stored.first().id, m_parts.messages.newestConfirmedId(chatId).value_or(0),
                                     chat && chat->lastMessage ? chat->lastMessage->id : 0});
    }
}

// A service that was slow to answer may be slow to write them, too.
QCoro::Task<bool> ForwardedCopies::haveCome()
{
    const Turn session = m_parts.session.generation.current();
    for (const milliseconds pause : {0ms, 2000ms, 5000ms}) {
        co_await sleepFor(pause);
        bool areThere = session.isCurrent();
        for (qsizetype i = 0; i < m_chatIds.size() && areThere; ++i)
            areThere = co_await areIn(m_chatIds[i]);
        if (areThere || !session.isCurrent())
            co_return areThere;
    }
    co_return false;
}

QCoro::Task<bool> ForwardedCopies::areIn(qint64 chatId)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.loader.refreshMessages(chatId);
    if (!session.isCurrent())
        co_return false;
    MessageList newer = m_parts.messages.getAllMessages(chatId);
    newer.removeIf([&](const MessagePtr &message) {
        return message->id <= m_newest.value(chatId) || !m_parts.session.isMe(message->userId);
    });
    for (const MessagePtr &original : std::as_const(m_originals)) {
        const auto copy = std::find_if(newer.begin(), newer.end(), [&](const MessagePtr &message) { return isCopy(*message, original); });
        if (copy == newer.end())
            co_return false;
        newer.erase(copy);                              // two may be equal
    }
    co_return true;
}
