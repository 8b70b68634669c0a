#include "bubble_contents.h"

#include "answered_story.h"
#include "forward_badge.h"
#include "link_card.h"
#include "message_sender.h"
#include "official_text.h"
#include "quoted_message.h"
#include "screens/chat/files/file_card.h"
#include "screens/chat/media/round_video.h"
#include "screens/chat/sounds/sound_file.h"
#include "screens/chat/stickers/message_sticker.h"
#include "screens/media/media_tile.h"
#include "texts/interface_text.h"
#include "utils/public_links.h"

using namespace Qt::StringLiterals;

namespace {

// Pictures and videos as themselves, documents as what can be opened; all else in one line, as a quote would name it.
void addFiles(Contents &contents, const Message &message, const MessageSurroundings &around)
{
    const auto add = [&](const QuotePreview &file) { contents.add("FileLine"_L1, file); };
    if (message.honeycomb) {
        contents.add("HoneycombMessage"_L1, RoundVideo::of(message, message.userId == around.myUserId, false), 4);
        return;
    }
    if (message.type == "honeycomb"_L1 && message.attachments.isEmpty()) {
        Message round;
        round.type = message.type;
        add(QuotePreview::of(round));
    }
    for (const Attachment &attachment : message.attachments) {
        if (attachment.kind() == Attachment::Image || attachment.isVideo()) {
            contents.add("MediaBlock"_L1, MediaTiles{{MediaTile::of(message, attachment)}});
            continue;
        }
        if (attachment.isSticker()) {
            add({.label = fixedText<"sticker">(), .thumbnailUrl = attachment.fullUrl(), .thumbnailKey = attachment.cacheKey()});
            continue;
        }
        if (FileCard::isDocument(attachment)) {
            contents.add("DocumentLine"_L1, FileCard::of(attachment, message), 6);
            continue;
        }
        if (attachment.isVoice() || attachment.isAudio()) {
            const SoundFile sound{attachment, message.id, message.chatId, message.user ? message.user->name : QString(), message.createdAt};
            contents.add(attachment.isVoice() ? "VoiceLine"_L1 : "AudioLine"_L1, sound, 4);
            continue;
        }
        Message file;
        file.attachments = {attachment};
        add(QuotePreview::of(file));
    }
}

QList<MessageText> textOf(const Message &message, const QString &shown, const MessageSurroundings &around, const BubbleLayout &layout)
{
    QList<MessageText> parts = layout.isJumbo() ? QList{jumboText(message)} : messageText(message, shown, around.search, around.textParts);
    for (MessageText &part : parts)
        part.fontSize = qRound(part.fontSize * around.textScale);
    return parts;
}

void addActions(Contents &contents, const QList<OfficialAction> &actions)
{
    QVariantList buttons;
    for (const OfficialAction &action : actions)
        buttons.append(QVariant::fromValue(action));
    if (!buttons.isEmpty())
        contents.add("OfficialActions"_L1, buttons, 3);
}

// The time comes last: on the text's last line, or in a row of its own.
void addTextAndTime(Contents &contents, const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    if (message.text.isEmpty()) {
        contents.add("TimeLine"_L1);
        return;
    }
    const OfficialText official = officialText(message, around.isOfficial);
    const QList<MessageText> text = textOf(message, official.text, around, layout);
    if (layout.isTrailing && !layout.isJumbo() && text.size() == 1 && !text.first().goesOn()) {
        contents.add("TextWithTime"_L1, text.first());
        return;
    }
    if (!official.text.isEmpty()) {
        for (const MessageText &part : text)
            contents.add(part.hasCode() ? "CodeText"_L1 : "PlainText"_L1, part);
        contents.list.last().below = layout.isJumbo() ? 4 : 3;
        if (text.last().goesOn())
            contents.add("ReadOnLine"_L1);
    }
    addActions(contents, official.actions);
    if (const QString handle = handleIn(message.text); !handle.isNull() && handle != around.chatHandle)
        contents.add("ShortLinkCard"_L1, handle, 3);
    contents.add("TimeLine"_L1);
}

void addAnsweredStory(Contents &contents, const Message &message)
{
    contents.add("StoryReplyPill"_L1, AnsweredStory::of(message), 6);
}

// Whose it is, where it comes from, and what it answers.
void addHead(Contents &contents, const Message &message, const MessageSurroundings &around)
{
    if (!around.senderName.isEmpty())
        contents.add("SenderLine"_L1, MessageSender::of(message, around), 4);
    contents.add("ForwardLine"_L1, ForwardBadge::of(message, around.myUserId), 4);
    contents.add("ReplyQuote"_L1, QuotedMessage::of(message, around), 6);
    addAnsweredStory(contents, message);
}

// Pictures and videos; an album's documents and its text stand below them.
Contents mediaContents(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    const Message &caption = captioned(message, around.album);
    MediaTiles tiles = MediaTiles::ofAlbum(around.album, around.selectedOfAlbum);
    Contents others;
    for (const MessagePtr &part : around.album) {
        if (std::none_of(tiles.list.begin(), tiles.list.end(), [&](const MediaTile &tile) { return tile.messageId == part->id; }))
            addFiles(others, *part, around);
    }
    if (around.album.isEmpty()) {
        tiles.isAlbum = false;
        for (const Attachment &file : message.attachments)
            tiles.list.append(MediaTile::of(message, file));
    }
    Contents contents;
    if (!around.album.isEmpty())
        addHead(contents, message, around);
    tiles.isAlone = caption.text.isEmpty() && others.list.isEmpty() && contents.list.isEmpty();
    contents.add("MediaBlock"_L1, tiles);
    contents.list += others.list;
    if (!tiles.isAlone)
        addTextAndTime(contents, caption, around, layout);
    return contents;
}

// Beside pictures everything else keeps its distance from the bubble's edge by itself.
void spaceAroundPictures(Contents &contents, bool isAlbum)
{
    struct Space
    {
        QLatin1StringView file;
        qreal side, above, below;
    };
    static constexpr Space spaces[]{
        {"SenderLine"_L1, 12, 8, 4}, {"ForwardLine"_L1, 12, 8, 4}, {"ReplyQuote"_L1, 12, 8, 6}, {"MediaBlock"_L1, 2, 2, 0},
        {"StoryReplyPill"_L1, 12, 8, 6}, {"LinkPreview"_L1, 12, 6, 0}, {"OfficialActions"_L1, 12, 10, 4}, {"TimeLine"_L1, 10, 4, 6},
    };
    for (Content &content : contents.list) {
        const auto space = std::find_if(std::begin(spaces), std::end(spaces), [&](const Space &space) { return space.file == content.file; });
        const Space found = space == std::end(spaces) ? Space{{}, 12, isAlbum ? 8.0 : 6.0, isAlbum ? 2.0 : 0.0} : *space;
        content.side = found.side;
        content.above = found.above;
        content.below = found.below;
    }
    if (contents.list.last().file == "MediaBlock"_L1)
        contents.list.last().below = 2;
    else if (isAlbum) {
        contents.list.last().side = 12;
        contents.list.last().above = 0;
        contents.list.last().below = 8;
    }
}

} // namespace

const Message &captioned(const Message &message, const MessageList &album)
{
    const auto part = std::find_if(album.begin(), album.end(), [](const MessagePtr &part) { return !part->text.isEmpty(); });
    return message.text.isEmpty() && part != album.end() ? **part : message;
}

Contents bubbleContents(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    Contents contents;
    if (layout.isRound()) {
        contents.add("HoneycombMessage"_L1, RoundVideo::of(message, message.userId == around.myUserId, true));
        return contents;
    }
    if (layout.kind == BubbleLayout::Media && layout.hasPictures) {
        contents = mediaContents(message, around, layout);
        spaceAroundPictures(contents, !around.album.isEmpty());
        return contents;
    }
    if (layout.kind == BubbleLayout::Location) {
        contents.add("LocationBubble"_L1);
        return contents;
    }
    if (layout.kind == BubbleLayout::Sticker) {
        contents.add("ReplyQuote"_L1, QuotedMessage::of(message, around), 6);
        addAnsweredStory(contents, message);
        contents.add("StickerContent"_L1, MessageSticker::of(message), 2);
        contents.add("TimeLine"_L1);
        return contents;
    }
    if (layout.isJumbo())
        addAnsweredStory(contents, message);
    else
        addHead(contents, message, around);
    if (around.album.isEmpty())
        addFiles(contents, message, around);
    for (const MessagePtr &member : around.album)
        addFiles(contents, *member, around);
    contents.add("LinkPreview"_L1, LinkCard::of(message), 6);
    addTextAndTime(contents, captioned(message, around.album), around, layout);
    if (layout.hasPictures)
        spaceAroundPictures(contents, false);
    return contents;
}
