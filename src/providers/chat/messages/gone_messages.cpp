#include "gone_messages.h"

void GoneMessages::noteUnquoted(qint64 messageId)
{
    m_unquoted.add(messageId, std::chrono::seconds(60));
}

void GoneMessages::noteCleared(qint64 chatId, qint64 upToId)
{
    qint64 &cleared = m_clearedUpTo[chatId];
    cleared = std::max(cleared, upToId);
}

void GoneMessages::bringBack(qint64 messageId)
{
    m_deleted.remove(messageId);
    m_unquoted.remove(messageId);
}

bool GoneMessages::isCleared(qint64 chatId, qint64 messageId) const
{
    return messageId > 0 && messageId <= m_clearedUpTo.value(chatId);
}

QList<Message> GoneMessages::withoutGone(QList<Message> messages) const
{
    messages.removeIf([this](const Message &message) { return isGone(message.chatId, message.id); });
    for (Message &message : messages) {
        if (message.replyTo && m_unquoted.contains(message.replyTo->id))
            message.replyTo.reset();
    }
    return messages;
}

void GoneMessages::forget()
{
    m_deleted.clear();
    m_unquoted.clear();
    m_clearedUpTo.clear();
}
