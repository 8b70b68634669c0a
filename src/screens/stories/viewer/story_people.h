#pragma once

#include "providers/chat/list/chat_list.h"

// What the viewer needs to know of an author, or of somebody who has watched.
namespace story_people {

// The whole address of their own picture, else of the one that a chat knows them by; null without any.
QString avatarOf(const ChatList &list, qint64 userId, const QString &avatar);

// The personal chat with them; it is made when there is none. Null on failure.
QCoro::Task<ChatPtr> chatWith(ChatList &list, qint64 userId);

} // namespace story_people
