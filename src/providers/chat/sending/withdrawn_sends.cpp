#include "withdrawn_sends.h"

#include "message_actions.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"

void WithdrawnSends::add(qint64 tempId, const QString &clientOpId)
{
    m_sends.append({clientOpId, tempId});
}

void WithdrawnSends::forget(qint64 tempId)
{
    m_sends.removeIf([tempId](const Send &send) { return send.tempId == tempId; });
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
    m_parts.actions.deleteMessage(chatId, messageId, true);
    return true;
}
