/*
 * Works out what a row shows from its message and the surroundings, without keeping any state. A
 * hidden message, a system line and a call each return early, with the bubble's fields left at
 * their defaults. For the rest the layout is decided first, since the bubble's contents depend on
 * it. The result can be compared as a whole, which lets a row see whether anything has changed.
 */
#include "message_look.h"

#include "bubble_contents.h"
#include "call_record.h"
#include "official_text.h"
#include "screens/chat/list/day_label.h"
#include "system_line.h"
#include "texts/interface_text.h"
#include "utils/time_text.h"

using namespace Qt::StringLiterals;

MessageLook MessageLook::loading()
{
    MessageLook look;
    look.row.add("LoadingLine"_L1);
    return look;
}

// The one of an album that shows how far it got: one that failed, else the one that has got the least far.
static const Message &hindmost(const Message &message, const MessageList &album)
{
    // Relies on MessageStatus listing its values from the least far to the furthest. Of read,
    // failed and sending the failed one is taken; among equals the first.
    const auto rank = [](const MessagePtr &part) { return part->status == MessageStatus::failed ? -1 : int(part->status); };
    const auto part = std::ranges::min_element(album, {}, rank);
    // The reference points into the album or to the message itself, so both must outlive its use.
    return part == album.end() ? message : **part;
}

MessageLook messageLook(const Message &message, const MessageSurroundings &around, const Texts &texts)
{
    MessageLook look;
    if (around.isHidden)
        return look;
    if (message.isSystem()) {
        look.row.add("SystemLine"_L1, systemLine(message, texts));
        return look;
    }
    if (CallRecord::isIn(message)) {
        look.row.add("CallLine"_L1, CallRecord::of(message, around.myUserId));
        return look;
    }
    if (around.isSelecting && around.beginsDay)
        look.row.add("DateChip"_L1, dayLabel(texts, message.createdAt));
    look.row.add("MessageBubble"_L1);
    look.layout = decide(message, !around.album.isEmpty(), !officialText(message, around.isOfficial).actions.isEmpty());
    look.bubble = bubbleContents(message, around, look.layout);
    // While the own id is unknown no message counts as mine.
    look.isMine = around.myUserId == message.userId;
    look.isLastInRun = around.isLastInRun;
    look.hasAvatar = around.isGroup && !look.isMine;
    look.sender = MessageSender::of(message, around);
    look.time = time_text::hourAndMinute(message.createdAt);
    // In an album the edit is looked up on the message that captioned() picks, which needn't be
    // this one.
    look.isEdited = captioned(message, around.album).editedAt.has_value();
    if (look.isMine) {
        const Message &last = hindmost(message, around.album);
        look.status = DeliveryStatus::of(last, around.isGroup, around.showsRead);
        // If the second of three pictures failed, the first one's row shows the failure but offers
        // no retry.
        look.status.canRetry &= last.id == message.id;      // others are sent again from their own places
    }
    look.reactions = ReactionChips::of(message.reactions, around.myUserId.value_or(0), around.reactingAvatars);
    look.reactionsPlay = around.hasFreshReaction;
    look.reactionsBurst = around.hasFreshOwnReaction;
    look.isSelecting = around.isSelecting;
    look.isSelected = around.isSelected;
    return look;
}
