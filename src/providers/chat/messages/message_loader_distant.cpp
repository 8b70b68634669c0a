// Messages from long ago, which are looked at without becoming part of what is stored.

#include "file_types.h"
#include "message_fetcher.h"
#include "message_loader.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "server_page.h"

QCoro::Task<QList<Message>> MessageLoader::fetchBefore(qint64 chatId, std::optional<qint64> messageId, int count)
{
    const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, count, messageId);
    co_return m_parts.fileTypes.applyFileTypeOverrides(page);
}

QCoro::Task<QList<Message>> MessageLoader::fetchUpTo(qint64 chatId, qint64 messageId, int count)
{
    const Turn session = m_parts.session.generation.current();
    const QList<Message> page = co_await fetchBefore(chatId, messageId + 1, count);
    if (session.isCurrent())
        m_parts.messages.noteDistant(page);
    co_return page;
}

// The service only tells what lies before a message. So a place is looked for from where a page reaches back to the
// message, first by how close together the messages were, then by larger and larger steps.
QCoro::Task<QList<Message>> MessageLoader::fetchAfter(qint64 chatId, qint64 messageId, qint64 newerId)
{
    const Turn session = m_parts.session.generation.current();
    qint64 empty = messageId + 1;                           // nothing lies between the message and here
    qint64 end = newerId + 1;
    qint64 place = end;
    while (empty < end) {
        QList<Message> page = co_await fetchBefore(chatId, place, ServerPage::size);
        if (!session.isCurrent())
            break;
        const bool reachesBack = page.size() < ServerPage::size || page.first().id <= messageId;
        page.removeIf([messageId](const Message &message) { return message.id <= messageId; });
        if (reachesBack && !page.isEmpty()) {
            m_parts.messages.noteDistant(page);
            co_return page;
        }
        if (reachesBack) {
            empty = place;
            place = messageId + 2 * (place - messageId);
        } else {
            end = page.first().id + 1;
            place = messageId + (place - page.first().id) / 2;
        }
        place = std::clamp(place, empty + 1, std::max(empty + 1, end));
    }
    co_return QList<Message>();
}
