#pragma once

#include "message_order.h"

#include <QHash>

// An album is what one author has sent in a row under one number, a hundred parts at most. The number alone says nothing:
// everybody in the chat sees it, and may send it with files of their own.
//
// Answers for each message that is part of one all of its parts, in the order of the messages.
QHash<qint64, MessageList> albumsAmong(const MessageList &messages);
