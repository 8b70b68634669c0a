#pragma once

#include "providers/chat/messages/message_order.h"

#include <functional>

// Whether a row goes on showing this message when it learns of another one of its chat. An unsent text stands below
// everything in its chat; in the row it makes place for what others have written since.
bool isAhead(const Message &preview, const Message &message);

// The message that stands for a chat with these ones, in their order; null without any.
MessagePtr newestReadable(const MessageList &messages, const std::function<bool(qint64 messageId)> &isGone);
