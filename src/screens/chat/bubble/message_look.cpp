#include "message_look.h"

#include "screens/chat/list/day_label.h"
#include "system_line.h"
#include "utils/time_text.h"

#include <array>

using namespace Qt::StringLiterals;

namespace {

QColor senderNameColor(qint64 userId)
{
    constexpr std::array<QRgb, 7> palette{0xFF5B8DEF, 0xFF32D74B, 0xFFFF6B6B, 0xFFFFBE0B, 0xFFBB86FC, 0xFFFF8A65, 0xFF4DD0E1};
    return QColor::fromRgb(palette[size_t(std::abs(userId % qint64(palette.size())))]);
}

MessageSender senderOf(const Message &message, const MessageSurroundings &around)
{
    return {message.userId, around.senderName, senderNameColor(message.userId), around.senderAvatarUrl,
            around.senderRole == MemberRole::owner, around.senderRole == MemberRole::admin};
}

void takeQuote(MessageLook &look, const Message &quoted, const Message *resolved)
{
    const auto nameIn = [](const Message *message) { return message && message->user ? message->user->name : QString(); };
    look.isAnswer = true;
    look.quotedId = quoted.id;
    look.quotedName = nameIn(&quoted);
    if (look.quotedName.isEmpty())
        look.quotedName = nameIn(resolved);
    if (look.quotedName.isEmpty())
        look.quotedName = u"Unknown"_s;
    look.quote = QuotePreview::of(quoted, resolved);
}

// Each file in one line, as a quote would name it.
QVariantList filesOf(const Message &message)
{
    QVariantList files;
    const auto add = [&](const QuotePreview &file) { files.append(QVariant::fromValue(file)); };
    if (message.honeycomb || message.type == "honeycomb"_L1) {
        Message round;
        round.type = message.type;
        round.honeycomb = message.honeycomb;
        add(QuotePreview::of(round));
        return files;
    }
    for (const Attachment &attachment : message.attachments) {
        if (attachment.isSticker()) {
            add({.label = u"Стикер"_s, .thumbnailUrl = attachment.fullUrl(), .thumbnailKey = attachment.cacheKey()});
            continue;
        }
        Message file;
        file.attachments = {attachment};
        add(QuotePreview::of(file));
    }
    if (files.isEmpty() && message.isSticker())
        add({.label = u"Стикер"_s, .thumbnailUrl = message.stickerUrl()});
    return files;
}

} // namespace

MessageLook messageLook(const Message &message, const MessageSurroundings &around, const Texts &texts)
{
    MessageLook look;
    if (around.isHidden)
        return look;
    if (message.isSystem()) {
        look.kind = MessageLook::SystemLine;
        look.line = systemLine(message, texts);
        return look;
    }
    if (CallRecord::isIn(message)) {
        look.kind = MessageLook::Call;
        look.call = CallRecord::of(message, around.myUserId);
        return look;
    }
    const bool isAlbum = around.album.size() > 1;
    look.kind = MessageLook::Bubble;
    look.layout = decide(message, isAlbum);
    look.isMine = around.myUserId == message.userId;
    look.isLastInRun = around.isLastInRun;
    look.hasAvatar = around.isGroup && !look.isMine;
    look.sender = senderOf(message, around);
    look.isForwarded = message.forwardedFrom.has_value();
    if (message.forwardedFrom)
        look.forward = ForwardBadge::of(*message.forwardedFrom);
    if (message.replyTo)
        takeQuote(look, *message.replyTo, around.quoted.get());
    if (isAlbum) {
        for (const MessagePtr &member : around.album)
            look.files += filesOf(*member);
    } else {
        look.files = filesOf(message);
    }
    look.hasText = !message.text.isEmpty();
    if (look.hasText)
        look.text = look.layout.kind == BubbleLayout::Jumbo ? jumboText(message) : messageText(message, message.text, around.search);
    look.text.fontSize = qRound(look.text.fontSize * around.textScale);
    look.time = time_text::hourAndMinute(message.createdAt);
    look.isEdited = message.editedAt.has_value();
    look.isSelecting = around.isSelecting;
    look.isSelected = around.isSelected;
    if (around.isSelecting && around.beginsDay)
        look.day = dayLabel(texts, message.createdAt);
    look.canAnswer = !around.isRemoved;
    look.canEdit = !around.isRemoved && look.isMine && look.hasText;
    if (look.isMine)
        look.status = DeliveryStatus::of(message, around.isGroup, around.showsRead);
    return look;
}
