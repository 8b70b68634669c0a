#include "withdrawn_sends.h"

#include "message_actions.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"
#include "unsent_changes.h"

void WithdrawnSends::add(qint64 chatId, qint64 tempId, const QString &clientOpId)
{
    m_sends.append({clientOpId, tempId});
    unsent_changes::keep(m_parts, {.temporaryId = tempId, .clientOpId = clientOpId, .chatId = chatId});
}

void WithdrawnSends::recall(const UnsentChange &change)
{
    m_sends.removeIf([&](const Send &send) { return send.tempId == change.temporaryId; });
    m_sends.append({change.clientOpId, change.temporaryId});
    if (change.confirmedId)
        takeBack(m_sends.last(), change.chatId, *change.confirmedId);
}

void WithdrawnSends::forget(qint64 tempId)
{
    m_sends.removeIf([tempId](const Send &send) { return send.tempId == tempId; });
    unsent_changes::forget(m_parts, tempId);
}

bool WithdrawnSends::takeBack(qint64 chatId, qint64 messageId, const QString &clientOpId)
{
    if (m_sends.isEmpty() || clientOpId.isEmpty())
        return false;
    const auto send = std::find_if(m_sends.begin(), m_sends.end(),
                                   [&](const Send &send) { return send.clientOpId == clientOpId; });
    return send != m_sends.end() && takeBack(*send, chatId, messageId);
}

bool WithdrawnSends::takeBackTemp(qint64 chatId, qint64 messageId, qint64 tempId)
{
    const auto send = std::find_if(m_sends.begin(), m_sends.end(), [&](const Send &send) { return send.tempId == tempId; });
    return send != m_sends.end() && takeBack(*send, chatId, messageId);
}

bool WithdrawnSends::takeBack(Send &send, qint64 chatId, qint64 messageId)
{
    if (send.isTakenBack)                               // shown again only when the service refused the deletion
        return m_parts.messages.isRecentlyDeleted(messageId);
    send.isTakenBack = true;
    deleteCopy(chatId, messageId, send.tempId);
    return true;
}

QCoro::Task<> WithdrawnSends::deleteCopy(qint64 chatId, qint64 messageId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.actions.deleteMessage(chatId, messageId, true);
    if (session.isCurrent())                // also when it was refused: then the message is back, and its author knows
        unsent_changes::forget(m_parts, tempId);
}
