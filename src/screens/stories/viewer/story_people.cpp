/*
 * Finds the picture of a user and the chat with them, looking at what the chat list already holds
 * before a chat is created.
 */
#include "story_people.h"

#include "utils/dead_media_urls.h"

QString story_people::avatarOf(const ChatList &list, qint64 userId, const QString &avatar)
{
    if (const QString own = DeadMediaUrls::avatarUrl(avatar); !own.isNull())
        return own;
    for (const ChatPtr &chat : list.chats()) {
        for (const User &member : chat->members) {
            // A member entry without a picture is passed over, since another chat may know the
            // same user with one.
            if (member.id == userId && !member.fullAvatarUrl().isNull())
                return member.fullAvatarUrl();
        }
    }
    return {};
}

QCoro::Task<ChatPtr> story_people::chatWith(ChatList &list, qint64 userId)
{
    if (ChatPtr known = list.getChatByUserId(userId))
        co_return known;
    co_return co_await list.createChat(userId);
}
