#include "bubble_layout.h"

#include "utils/jumbo_emoji.h"
#include "utils/markup.h"
#include "utils/public_links.h"

#include <limits>

using namespace Qt::StringLiterals;

namespace {

bool isMedia(const Attachment &attachment)
{
    return attachment.isImage() || attachment.isVideo();
}

BubbleLayout::Kind kindOf(const Message &message, qsizetype media, bool isAlbum)
{
    const QList<Attachment> &files = message.attachments;
    const bool hasText = !message.text.isEmpty();
    const bool standsAlone = !message.replyTo && !message.forwardedFrom;
    if (hasText && media == 0 && standsAlone && !message.honeycomb && !message.isSticker() && isJumbomojiText(message.text))
        return BubbleLayout::Jumbo;
    if (message.isSticker() || (files.size() == 1 && files.first().isSticker() && !hasText && standsAlone))
        return BubbleLayout::Sticker;
    if (std::any_of(files.begin(), files.end(), [](const Attachment &file) { return file.isLocation(); }))
        return BubbleLayout::Location;
    if (media > 0 && (isAlbum || (media == files.size() && !hasText && standsAlone && !message.honeycomb)))
        return BubbleLayout::Media;
    return message.honeycomb && !hasText && standsAlone ? BubbleLayout::RoundVideo : BubbleLayout::General;
}

} // namespace

BubbleLayout decide(const Message &message, bool isAlbum, bool hasActions)
{
    const qsizetype media = std::count_if(message.attachments.begin(), message.attachments.end(), isMedia);
    const QJsonObject meta = message.meta.value_or(QJsonObject());
    const bool namesPage = meta["link_preview"_L1].isObject();
    const bool namesPlace = !handleIn(message.text).isNull();           // which has a card of its own
    BubbleLayout layout;
    layout.kind = kindOf(message, media, isAlbum);
    layout.hasMedia = media > 0;
    layout.isSoundOnly = layout.kind == BubbleLayout::General && message.text.isEmpty() && !message.attachments.isEmpty() && !message.honeycomb
        && std::all_of(message.attachments.begin(), message.attachments.end(), [](const Attachment &file) { return file.isAudio() || file.isVoice(); });
    const auto isPicture = [](const Attachment &file) { return isMedia(file) && !file.isSticker(); };
    layout.hasPictures = (layout.kind == BubbleLayout::Media || layout.kind == BubbleLayout::General) && !message.honeycomb
                         && std::any_of(message.attachments.begin(), message.attachments.end(), isPicture);
    layout.hasCard = media == 0 && namesPage && !namesPlace && meta["no_link_preview"_L1] != true;
    layout.isTrailing = !message.text.isEmpty() && message.attachments.isEmpty() && !namesPage && !namesPlace && !hasActions
        && !hasCodeBlock(message.text);
    return layout;
}

qreal BubbleLayout::maximumWidth(qreal windowWidth) const
{
    const bool isWide = windowWidth > 600;
    if (kind == Media)
        return (isWide ? 350 : 0.7 * windowWidth) + 4;
    if (kind == Location)
        return (isWide ? 320 : 0.7 * windowWidth) + 4;
    if (isSoundOnly)
        return isWide ? 400 : 0.85 * windowWidth;
    if (hasMedia)
        return isWide ? 400 : 0.75 * windowWidth;
    if (hasCard)
        return isWide ? 380 : 0.66 * windowWidth;
    return isWide ? 560 : std::numeric_limits<qreal>::infinity();
}
