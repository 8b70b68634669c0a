#pragma once

#include "bubble_layout.h"
#include "contents.h"
#include "message_surroundings.h"
#include "utils/official_actions.h"

// The text of the service's own account, without the lines that are shown as buttons; any other as it is.
OfficialText officialText(const Message &message, const MessageSurroundings &around);

// What a message's bubble holds. A new kind of content is a value with a function that makes it from the message, a QML
// file that draws it, and its line here.
Contents bubbleContents(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout);
