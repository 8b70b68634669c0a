/*
 * Works out everything a chat row shows as one plain value, without changing the chat. The state
 * of the chat and its partner is filled in first, then the last message is added by showMessage.
 * That step relies on the lock flag being set already, since a locked chat must not reveal its
 * message. The small helpers for partner, picture and title can also be used on their own.
 */
#include "chat_row_look.h"

#include "l10n/texts.h"
#include "last_message.h"
#include "utils/dead_media_urls.h"

using namespace Qt::StringLiterals;

namespace {

void showMessage(ChatRowLook &look, const Chat &chat, const ChatSurroundings &around, const Texts &texts)
{
    // Without a message the time, icons and thumbnail keep their empty defaults.
    if (!chat.lastMessage)
        return;
    const Message &message = *chat.lastMessage;
    look.time = shortTime(message.createdAt, texts);
    // Delivery status is worked out for the user's own messages only.
    if (message.userId == around.myUserId) {
        const MessageStatus status = shownStatus(message.status, chat);
        look.statusIcon = statusIcon(status);
        look.isRead = status == MessageStatus::read;
        look.isFailed = status == MessageStatus::failed;
    }
    // A locked row still shows time and delivery status, but keeps the preview it was given before
    // this call.
    if (look.isLocked)
        return;
    look.preview = lastMessageRuns(&message, &chat, around.myUserId, texts);
    // Channels show the text of the message without a media icon or thumbnail.
    if (chat.isChannel())
        return;
    const MediaMark mark = mediaMark(&message);
    look.mediaIcon = mark.icon;
    look.thumbnailUrl = mark.thumbnailUrl;
    look.thumbnailKey = mark.thumbnailKey;
    look.isVideo = mark.isVideo;
}

} // namespace

const User *partnerIn(const Chat &chat, std::optional<qint64> myUserId)
{
    return chat.isPersonal() ? chat.otherMember(myUserId) : nullptr;
}

QString avatarOf(const Chat &chat, const User *partner)
{
    if (!chat.isPersonal())
        return DeadMediaUrls::avatarUrl(chat.avatar);
    return partner ? DeadMediaUrls::avatarUrl(partner->avatar) : QString();
}

QString chatTitle(const Chat &chat, const ChatSurroundings &around, const Texts &texts)
{
    // Tested first, so a nickname can't replace the title of the chat with oneself.
    if (chat.isSelfChat(around.myUserId))
        return texts.get<"savedMessages">();
    return around.nickname.isEmpty() ? chat.displayNameFor(around.myUserId) : around.nickname;
}

ChatRowLook chatRowLook(const Chat &chat, const ChatSurroundings &around, const Texts &texts)
{
    const User *partner = partnerIn(chat, around.myUserId);
    ChatRowLook look;
    look.title = chatTitle(chat, around, texts);
    look.partner = EmojiWearer::of(partner);
    look.avatarUrl = avatarOf(chat, partner);
    look.isGroup = chat.isGroup();
    look.isChannel = chat.isChannel();
    look.isDeleted = chat.isOtherUserDeleted(around.myUserId);
    // Deletion wins over blocking, so a row doesn't show both.
    look.isBlocked = chat.isBlocked && !look.isDeleted;
    if (around.status && around.status->online && !look.isDeleted && !look.isBlocked) {
        look.isOnline = true;
        look.isSmart = around.status->isSmart;
        look.device = around.status->device;
    }
    // Asks the chat and not look.isBlocked, which is false for a blocked partner whose account is
    // deleted.
    look.hasBirthday = partner && !chat.isBlocked && partner->hasBirthdayToday();
    look.isMuted = chat.isMuted;
    look.isPinned = around.isPinned;
    look.isLocked = around.isLocked;
    if (around.hasPin)
        look.lockIcon = around.isLocked ? u"lock"_s : u"lock_open"_s;
    // A negative count is shown as 0.
    look.unreadCount = std::max(0, chat.unreadCount);
    look.hasUnseenReactions = chat.unseenReactionsCount > 0 || around.hasUnseenReactions;
    if (around.isLocked)
        look.preview = {{{.text = fixedText<"chatIsLocked">(), .italic = true}}};
    showMessage(look, chat, around, texts);
    return look;
}
