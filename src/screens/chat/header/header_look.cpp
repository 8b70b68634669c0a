/*
 * Puts together the look of a chat's header from the chat, its state at opening and what is known
 * of the people in it. It keeps no state: headerLook() fills the fields one by one and leaves the
 * line below the title to presenceLine().
 */
#include "header_look.h"

#include "screens/home/list/chat_row_look.h"
#include "utils/dead_media_urls.h"
#include "utils/zid.h"

using namespace Qt::StringLiterals;

// Either the flag or the zid is enough. Null gives false, so a chat without a peer isn't shown as
// verified.
bool isOfficial(const User *user)
{
    return user && (user->isOfficial || isOfficialZid(user->zid));
}

namespace {

QString iconOf(const Chat &chat, bool isSelfChat)
{
    if (chat.isChannel())
        return u"campaign"_s;
    if (chat.isGroup())
        return u"group"_s;
    return isSelfChat ? u"bookmark"_s : QString();
}

} // namespace

HeaderLook headerLook(const Chat &chat, const Chat &opened, const ChatSurroundings &around, const QString &peerAvatar,
                      const ChatPresence &presence, const Texts &texts)
{
    const User *peer = partnerIn(chat, around.myUserId);
    HeaderLook look;
    look.isSelfChat = chat.isSelfChat(around.myUserId);
    look.title = chatTitle(chat, around, texts);
    // Self chats and groups are bright without a status; elsewhere an unknown status counts as
    // offline.
    look.isBright = look.isSelfChat || chat.isGroup() || (around.status && around.status->online);
    look.isVerified = isOfficial(peer);
    look.peer = EmojiWearer::of(peer);
    look.isMuted = chat.isMuted;
    // A channel's picture comes from the chat as opened, a group's from the chat as it is now. For
    // a person the profile's picture wins, and an empty one falls back to the chat's copy.
    if (!chat.isPersonal())
        look.avatarUrl = DeadMediaUrls::avatarUrl(chat.isGroup() ? chat.avatar : opened.avatar);
    else if (peer)
        look.avatarUrl = DeadMediaUrls::avatarUrl(peerAvatar.isEmpty() ? peer->avatar : peerAvatar);
    look.avatarIcon = iconOf(chat, look.isSelfChat);
    look.presence = presenceLine(chat, opened.contactStatus, around.myUserId, presence, texts);
    return look;
}
