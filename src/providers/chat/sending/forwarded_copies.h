#pragma once

#include "providers/chat/messages/message_order.h"

#include <QCoroTask>

struct ChatParts;

// Tells whether forwarded messages have come to their chats, for when the service's answer was lost: who sends them
// again then sends them twice.
class ForwardedCopies
{
public:
    ForwardedCopies(ChatParts &parts, const QList<qint64> &messageIds, const QList<qint64> &chatIds)
        : m_parts(parts), m_messageIds(messageIds), m_chatIds(chatIds) {}

    QCoro::Task<> noteWhatIsThere();                    // before they are sent
    QCoro::Task<bool> haveCome();                       // all of them; takes a few seconds when they haven't

private:
    QCoro::Task<bool> areIn(qint64 chatId);

    ChatParts &m_parts;
    const QList<qint64> m_messageIds;
    const QList<qint64> m_chatIds;
    MessageList m_originals;                            // null: not known here
    QHash<qint64, qint64> m_newest;                     // by chat: what came before the copies
};
