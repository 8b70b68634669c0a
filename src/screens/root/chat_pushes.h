#pragma once

#include "platform/push_port.h"

#include <QObject>

class ChatProvider;
class Texts;
struct Chat;
struct Message;

// Stands in for the push service, which no desktop has: tells the notifications of messages and reactions that the
// program has heard of by itself.
class ChatPushes : public QObject
{
    Q_OBJECT

public:
    ChatPushes(ChatProvider &chats, const Texts &texts, PushPort &port);

private:
    void tellOfMessage(const Message &message);
    void tellOfReaction(qint64 messageId, qint64 userId);
    PushMessage about(const Message &message, const Chat *chat, const QString &type) const;
    void hand(const PushMessage &push);

    ChatProvider &m_chats;
    const Texts &m_texts;
    PushPort &m_port;
};
