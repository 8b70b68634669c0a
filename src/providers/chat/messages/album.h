#pragma once

#include "message_order.h"

// An album is what one author has sent in a row under one number, ten parts at most. The number alone says nothing:
// everybody in the chat sees it, and may send it with files of their own.
constexpr qsizetype mostInAlbum = 10;

// The album of the message at this place, oldest part first; the message alone when it belongs to none.
MessageList albumAt(const MessageList &messages, qsizetype place);
