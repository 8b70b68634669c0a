#include "bubble_contents.h"

#include "forward_badge.h"
#include "link_card.h"
#include "message_sender.h"
#include "quoted_message.h"
#include "texts/interface_text.h"
#include "utils/public_links.h"

using namespace Qt::StringLiterals;

namespace {

// Each file in one line, as a quote would name it.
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
        Message file;
        file.attachments = {attachment};
        add(QuotePreview::of(file));
    }
    if (message.attachments.isEmpty() && message.isSticker())
        add({.label = fixedText<"sticker">(), .thumbnailUrl = message.stickerUrl()});
}

MessageText textOf(const Message &message, const QString &shown, const MessageSurroundings &around, const BubbleLayout &layout)
{
    MessageText text = layout.isJumbo() ? jumboText(message) : messageText(message, shown, around.search);
    text.fontSize = qRound(text.fontSize * around.textScale);
    return text;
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
    const OfficialText official = officialText(message, around);
    const MessageText text = textOf(message, official.text, around, layout);
    if (layout.isTrailing && !layout.isJumbo()) {
        contents.add("TextWithTime"_L1, text);
        return;
    }
    if (!official.text.isEmpty())
        contents.add(text.hasCode() ? "CodeText"_L1 : "PlainText"_L1, text, layout.isJumbo() ? 4 : 3);
    addActions(contents, official.actions);
    if (const QString handle = handleIn(message.text); !handle.isNull() && handle != around.chatHandle)
        contents.add("ShortLinkCard"_L1, handle, 3);
    contents.add("TimeLine"_L1);
}

} // namespace

OfficialText officialText(const Message &message, const MessageSurroundings &around)
{
    const QJsonValue answered = message.meta.value_or(QJsonObject())["answered"_L1];
    if (!around.isOfficial || !(answered.isUndefined() || answered.isNull()))
        return {message.text, {}};
    return splitOfficialActions(message.text);
}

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
