#pragma once

#include "message_order.h"
#include "utils/custom_emoji_text.h"

// One text that is being written in a chat.
struct ChatDraft : EncodedText
{
    MessagePtr answered = nullptr;
    MessagePtr edited = nullptr;        // whose new text it is; null = it will be a new message

    static EncodedText textOf(const Message &message);
    bool isChanged() const;                                 // an edit that says something else than the message
    bool isEmpty() const { return text.isEmpty() && !answered && !edited; }
    void noteDeleted(qint64 messageId);                     // what was written for it stays, as a new message
};
