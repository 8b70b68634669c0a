#include "bubble_contents.h"

#include "forward_badge.h"
#include "link_card.h"
#include "message_sender.h"
#include "quoted_message.h"
#include "screens/chat/files/file_card.h"
#include "texts/interface_text.h"

using namespace Qt::StringLiterals;

namespace {

// Documents can be opened; all else in one line, as a quote would name it.
void addFiles(Contents &contents, const Message &message)
{
    const auto add = [&](const QuotePreview &file) { contents.add("FileLine"_L1, file); };
    if (message.honeycomb || message.type == "honeycomb"_L1) {
        Message round;
        round.type = message.type;
        round.honeycomb = message.honeycomb;
        add(QuotePreview::of(round));
        return;
    }
    for (const Attachment &attachment : message.attachments) {
        if (attachment.isSticker()) {
            add({.label = fixedText<"sticker">(), .thumbnailUrl = attachment.fullUrl(), .thumbnailKey = attachment.cacheKey()});
            continue;
        }
        if (FileCard::isDocument(attachment)) {
            contents.add("DocumentLine"_L1, FileCard::of(attachment, message), 6);
            continue;
        }
        Message file;
        file.attachments = {attachment};
        add(QuotePreview::of(file));
    }
    if (message.attachments.isEmpty() && message.isSticker())
        add({.label = fixedText<"sticker">(), .thumbnailUrl = message.stickerUrl()});
}

MessageText textOf(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    MessageText text = layout.isJumbo() ? jumboText(message) : messageText(message, message.text, around.search);
    text.fontSize = qRound(text.fontSize * around.textScale);
    return text;
}

// The time comes last: on the text's last line, or in a row of its own.
void addTextAndTime(Contents &contents, const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    if (message.text.isEmpty()) {
        contents.add("TimeLine"_L1);
        return;
    }
    const MessageText text = textOf(message, around, layout);
    if (layout.isTrailing && !layout.isJumbo()) {
        contents.add("TextWithTime"_L1, text);
        return;
    }
    contents.add(text.hasCode() ? "CodeText"_L1 : "PlainText"_L1, text, layout.isJumbo() ? 4 : 3);
    contents.add("TimeLine"_L1);
}

} // namespace

Contents bubbleContents(const Message &message, const MessageSurroundings &around, const BubbleLayout &layout)
{
    Contents contents;
    if (!around.senderName.isEmpty() && !layout.isJumbo())
        contents.add("SenderLine"_L1, MessageSender::of(message, around), 4);
    contents.add("ForwardLine"_L1, ForwardBadge::of(message, around.myUserId), 4);
    contents.add("ReplyQuote"_L1, QuotedMessage::of(message, around), 6);
    if (around.album.isEmpty())
        addFiles(contents, message);
    for (const MessagePtr &member : around.album)
        addFiles(contents, *member);
    contents.add("LinkPreview"_L1, LinkCard::of(message), 6);
    addTextAndTime(contents, message, around, layout);
    return contents;
}
