#pragma once

#include "missed_messages.h"
#include "platform/push_port.h"
#include "providers/chat/chat_provider.h"
#include "utils/turns.h"

class Texts;

// Stands in for the push service, which no desktop has: tells the notifications of messages and reactions that the
// program has heard of by itself.
class ChatPushes : public QObject
{
    Q_OBJECT

public:
    ChatPushes(ChatProvider &chats, const Texts &texts, PushPort &port);

signals:
    void changed(const PushMessage &push);  // what the chat's last one told of; without a body that was taken back

private:
    struct Told
    {
        Message message;
        std::optional<qint64> reactorId = {};       // without one the message itself is told
    };

    void tellOfMessage(const Message &message);
    QCoro::Task<> tellOfReaction(qint64 messageId, qint64 userId);
    void followChange(qint64 chatId, qint64 messageId, const ChatProvider::MessageChange &change);
    void tell(const Told &told);
    PushMessage pushOf(const Told &told, const Chat *chat) const;
    QString bodyOf(const Told &told, const Chat *chat) const;           // null without the reaction

    ChatProvider &m_chats;
    const Texts &m_texts;
    PushPort &m_port;
    QHash<qint64, Told> m_told;             // the last message of each chat
    QHash<qint64, Told> m_reactions;        // likewise
    MissedMessages m_missed;
    Turns m_life;
};
