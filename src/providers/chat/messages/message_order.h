#pragma once

#include "models/message.h"

using MessagePtr = std::shared_ptr<const Message>;
using MessageList = QList<MessagePtr>;      // a snapshot: whoever holds one keeps it as it was

// The order of messages in a chat: a temporary message after everybody else's confirmed ones, else by time,
// then by absolute id. Not transitive in mixed cases: sort with sortMessages alone.
int chronoCompare(const Message &a, const Message &b);
void sortMessages(MessageList &messages);   // stable; quick where most of the list is in order

inline MessageList shared(const QList<Message> &messages)
{
    MessageList list;
    list.reserve(messages.size());
    for (const Message &message : messages)
        list.append(std::make_shared<const Message>(message));
    return list;
}

inline QList<Message> values(const MessageList &messages)
{
    QList<Message> list;
    list.reserve(messages.size());
    for (const MessagePtr &message : messages)
        list.append(*message);
    return list;
}
