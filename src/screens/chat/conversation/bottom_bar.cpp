#include "bottom_bar.h"

BottomBar bottomBarOf(const Chat &chat, std::optional<qint64> myUserId)
{
    if (chat.isChannel())
        return BottomBar::Channel;
    if (chat.isBroadcast)
        return BottomBar::Nothing;
    if (chat.isBlocked)
        return BottomBar::Blocked;
    if (chat.isOtherUserDeleted(myUserId))
        return BottomBar::DeletedAccount;
    if (chat.isRemovedFromGroup)
        return BottomBar::Removed;
    return chat.isMutedInGroup ? BottomBar::Muted : BottomBar::Composer;
}
