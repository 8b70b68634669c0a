/*
 * Rebuilds the rows from the chat table when the provider reports a change or the hidden-chats
 * switch flips, and hands the whole snapshot to show().
 */
#include "chat_list_model.h"

#include "chat_list.h"
#include "providers/chat/chat_provider.h"

ChatListModel::ChatListModel(ChatProvider &chats, QObject *parent) : SnapshotModel(parent), m_chats(chats)
{
    connect(&chats, &ChatProvider::changed, this, &ChatListModel::update);
    update();
}

void ChatListModel::setShowsHidden(bool showsHidden)
{
    if (std::exchange(m_showsHidden, showsHidden) == showsHidden)
        return;
    emit showsHiddenChanged();
    update();
}

void ChatListModel::update()
{
    const ChatList &list = m_chats.list();
    const ChatPtr self = list.selfChat();
    const std::optional<qint64> me = m_chats.session().currentUserId;
    const bool leavesOut = !m_showsHidden && list.hasHiddenChats();
    Snapshot rows;
    rows.reserve(size_t(list.table().rows().size()));
    for (const ChatPtr &chat : list.table().rows()) {
        // Either test keeps the chat with oneself out: being the row the list names, or being
        // recognised by the current user's id.
        if (chat != self && !chat->isSelfChat(me) && !(leavesOut && list.isChatHidden(chat->id)))
            rows.push_back(&chat);
    }
    show(rows);
}
