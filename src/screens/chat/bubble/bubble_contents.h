#pragma once

#include "bubble_layout.h"
#include "contents.h"
#include "message_surroundings.h"

// What a message's bubble holds. A new kind of content is a value with a function that makes it from the message, a QML
// file that draws it, and its line here.
Contents bubbleContents(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout);

// The part of the message's album that has its text: that came with the first one, which may have arrived later.
const Message &captioned(const Message &message, const MessageList &album);
