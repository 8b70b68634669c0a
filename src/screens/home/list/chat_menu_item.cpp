/*
 * Puts together the menu of one chat in a fixed order, choosing labels and icons by the chat's
 * present state. A group gets five entries; a personal chat with a known partner gets six.
 */
#include "chat_menu_item.h"

#include "chat_row_look.h"

using namespace Qt::StringLiterals;

QList<ChatMenuItem> chatMenu(const Chat &chat, std::optional<qint64> myUserId, bool isPinned, bool isHidden, Language language)
{
    QList<ChatMenuItem> items;
    // The icon shows the state and the label the action: an unpinned chat has an outlined pin.
    items.append({u"pin"_s, isPinned ? fixedText<"unpinChat">() : fixedText<"pinChat">(), u"push_pin"_s, !isPinned});
    // Without a partner, as in a group, there is nobody to rename.
    if (partnerIn(chat, myUserId))
        items.append({u"rename"_s, fixedText<"renameInMenu">(), u"edit"_s});
    items.append({u"mute"_s, chat.isMuted ? interfaceText<"unmute">(language) : interfaceText<"mute">(language),
                  chat.isMuted ? u"notifications"_s : u"notifications_off"_s});
    if (isHidden)
        items.append({.name = u"unhide"_s, .label = fixedText<"unhideChat">(), .icon = u"visibility"_s, .isHiding = true});
    else
        items.append({.name = u"hide"_s, .label = fixedText<"hideChat">(), .icon = u"visibility_off"_s, .isHiding = true});
    items.append({u"clear"_s, interfaceText<"clearChat">(language), u"cleaning_services"_s});
    items.append({.name = u"delete"_s, .label = fixedText<"deleteInMenu">(), .icon = u"delete"_s, .isDanger = true});
    return items;
}
