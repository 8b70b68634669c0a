/*
 * Turns a message's forwarding data into the names, picture and icon of its badge, or into nothing
 * when it wasn't forwarded.
 */
#include "forward_badge.h"

#include "texts/interface_text.h"

using namespace Qt::StringLiterals;

std::optional<ForwardBadge> ForwardBadge::of(const Message &message, std::optional<qint64> myUserId)
{
    if (!message.forwardedFrom)
        return std::nullopt;
    const ForwardedFrom &origin = *message.forwardedFrom;
    const bool hasChat = !origin.chatName.isEmpty();
    // A nameless user in a named chat counts as the chat itself: "News" with user 0 is a chat, but
    // "News" with user 7, "Ann", is a person unless it is a channel.
    const bool isFromChat = origin.isChannel() || (hasChat && (origin.userId == 0 || origin.userName.isEmpty()));
    ForwardBadge badge;
    badge.chatId = origin.chatId.value_or(0);
    badge.avatarUrl = origin.fullAvatarUrl();
    if (isFromChat || origin.isGroup()) {
        if (const QString picture = origin.fullChatAvatarUrl(); !picture.isEmpty())
            badge.avatarUrl = picture;
    }
    if (isFromChat) {
        badge.chat = hasChat ? origin.chatName : fixedText<"forwardedChannel">();
        badge.icon = u"campaign"_s;
        return badge;
    }
    badge.person = origin.userName.isEmpty() ? fixedText<"forwardedPerson">() : origin.userName;
    badge.personId = origin.userId;
    // While the own id is unknown the last test holds for everybody.
    badge.opensPerson = origin.isSearchable && origin.userId > 0 && origin.userId != myUserId;
    badge.chat = origin.chatName;
    badge.icon = origin.isGroup() || hasChat ? u"group"_s : u"person"_s;
    return badge;
}
