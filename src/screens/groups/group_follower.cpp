/*
 * Gives a group's pages its current chat, its actions and a way to read it anew.
 */
#include "group_follower.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"

ChatPtr GroupFollower::group() const
{
    // The chat in the list goes before the record.
    const ChatPtr current = listed();
    return current ? current : record();
}

GroupActions &GroupFollower::actions() const
{
    return providers().chat.groups();
}

QCoro::Task<> GroupFollower::reread()
{
    const Turn life = m_life.current();
    co_await providers().chat.list().refreshChatInfo(chatId());
    if (!life.isCurrent())
        co_return;
    // Looked up after the wait, as the chat may have left the list meanwhile.
    if (const ChatPtr chat = listed(); chat && chat->isGroup())
        providers().chat.presence().fetchGroupMemberStatuses(chat);
}
